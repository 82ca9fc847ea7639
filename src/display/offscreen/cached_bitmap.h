// A cached clip is drawn once into a picture of its own, and from then on only the picture is
// drawn: flat, turned in space, or bent by a filter. Moving the clip does not renew the picture.
//
// A picture holds the clip as if its origin lay on a whole pixel, and is put on the nearest one. So
// it is the same wherever it was made, and a clip at whole pixels looks the same cached or not.
// Where no picture can be had, the clip is drawn directly.

#pragma once

#include <cstdint>
#include <optional>

#include "base/affine_matrix.h"
#include "base/color_transform.h"
#include "base/memory.h"
#include "display/offscreen/offscreen_target.h"
#include "display/offscreen/script_filter.h"

struct Actor;
struct ActorPool;

struct CacheAsBitmapState {
    bool rebuild_requested = true;  // something inside the clip has changed
    bool is_being_built = false;
    bool bypass = false;     // scripts have set the filters to null: only a turn needs the picture
    bool was_drawn = false;  // since unseen pictures were last looked for

    vsrect content = kEmptyBounds;  // what the picture has to hold, on the screen; from the update

    Owned<OffscreenTarget> target;
    vmatrix matrix;  // from the clip to the target, when that was drawn
    vcolor_transform colour;
};

// ---- What scripts set

void q5_actorPoolCacheAsBitmapSet(ActorPool& pool, Actor& actor);

// A clip with filters keeps its picture.
void q5_actorPoolCacheAsBitmapUnset(ActorPool& pool, Actor& actor);

// The clip keeps its picture.
void q5_scriptRemoveFilters(ActorPool& pool, Actor& actor);

// After that: gives it others, of which only the first is drawn, or has it drawn directly until
// then.
void set_filters(Actor& actor, Vector<ScriptFilter> filters);
void bypass_cache(Actor& actor);

// ---- The update

// The pictures of all clips above the actor are out of date.
void q5_actorPoolCacheAsBitmapSetUpdateMovieClip(const Actor& actor);

enum class PictureUse {
    none,  // the actor is drawn directly
    flat,
    turned_about_y,  // _rotationxz
    turned_about_x,  // _rotationyz
    perspective,     // _xrotation, _yrotation
    filtered,
};
PictureUse picture_use(const Actor& actor);

// Such pictures show what the clip's scroll rectangle shows.
inline bool is_turned(PictureUse use)
{
    return use != PictureUse::none && use != PictureUse::flat && use != PictureUse::filtered;
}

// Notes where the content of a cached clip lies, and gives all that the clip may paint: its
// picture, or the content itself.
vsrect measure_picture(const ActorPool& pool, Actor& actor, const vsrect& content);

// ---- The draw

// Whole pixels, by their edges: the right and the bottom one do not belong to it.
struct PixelBox {
    int32_t left = 0, top = 0, right = 0, bottom = 0;

    int32_t width() const { return right - left; }
    int32_t height() const { return bottom - top; }
};

inline vsrect pixels_of(const PixelBox& box)
{
    return {box.left * kUnitsPerPixel, box.top * kUnitsPerPixel, (box.right - 1) * kUnitsPerPixel,
            (box.bottom - 1) * kUnitsPerPixel};
}

// Where a picture lies when it is drawn flat, and where the bounds of its clip lie then.
struct PicturePlace {
    PixelBox picture, bounds;
};

bool is_being_built(const Actor& actor);

// Brings the picture of a cached clip up to date; nothing when it has none.
std::optional<PicturePlace> q5_actorPoolCacheAsBitmapMake(ActorPool& pool, Actor& actor);

// Draws a picture that is up to date, inside the scissor rectangle: as the clip asks, or flat.
void q5_actorPoolCacheAsBitmapDraw(const ActorPool& pool, const Actor& actor,
                                   const PicturePlace& place);
void draw_picture_flat(const ActorPool& pool, const Actor& actor, const PixelBox& picture);
