// Whether a point of the screen lies on an actor. Points are in 1/32 pixel, and edges count.

#pragma once

#include <optional>
#include <span>

#include "content/shapes/curve_record.h"
#include "display/tree/actor.h"

struct ActorPool;

inline bool contains(const vsrect& bounds, vspoint point)
{
    return bounds.x1 <= point.x && point.x <= bounds.x2 && bounds.y1 <= point.y &&
           point.y <= bounds.y2;
}

// ---- By bounds

inline bool q5_actorPoolShapeHitTestWithPoint(const Actor& actor, vspoint point)
{
    return contains(actor.screen_bounds, point);
}

inline bool q5_actorPoolMaskHitTestWithPoint(const Actor& mask, vspoint point)
{
    return contains(mask.screen_bounds, point);
}

// A button by its hit area, whatever it shows.
inline bool q5_ButtonCheckHitArea(const Actor& actor, vspoint point)
{
    return contains(is_button(actor.type) ? actor.hit_box : actor.screen_bounds, point);
}

// ---- Where a search need not look

// Outside of it the pointer finds nothing in the actor.
inline const vsrect& pointer_reach(const Actor& actor)
{
    return has_placement_link(actor.type) ? actor.hit_box : actor.screen_bounds;
}

// What a clip reaches besides its children. A hitArea can stand anywhere, and it and a 3D scene
// move without telling the clip.
inline vsrect own_pointer_reach(const Actor& clip)
{
    constexpr vsrect everywhere = {INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX};
    return extras_of(clip).hit_area.is_set() || clip.scene ? everywhere : kEmptyBounds;
}

// ---- The player calls none of this

// A clip by its hitArea, if it has one. Once that is gone, all that is placed stands in for it.
bool q5_spriteHitAreaPointIn(const ActorPool& pool, const Actor& clip, vspoint point);

// The pointer is taken within `pixels`, where both slabs let it through.
struct HitImage {
    vrect pixels;
    Shared<MaskSlab> slab;
    Shared<MaskSlab> mask;  // may be null
};

// Kept beside a button by whoever tests it so finely; the pointer's search goes by bounds.
struct ButtonHitInfo {
    Shared<MaskSlab> slab;          // the hit area, drawn as a mask
    bool is_pending = false;        // the slab is newer than the image
    std::optional<HitImage> image;  // none until it is ready, and where nothing can be hit
};

// Makes the image anew, under the slab of a mask layer, which may be null. False, with nothing
// changed, without a slab, or when there is no mask and nothing is pending.
bool q5_actorPoolMakeButtonHitInfo2(ButtonHitInfo& info, const Shared<MaskSlab>& mask);

// Its curves each go only up or only down.
struct StyledOutline {
    std::span<const CurveRecord> curves;
    std::span<const StyleRun> runs;
};

// By how many borders of the filled area lie to the left of the point.
bool q5_actorPoolShapeHitTestWithPointCore(const StyledOutline& outline, vspoint point);

// By the fill behind the nearest edge to the left, unless `coarse`.
bool q5_actorPoolShapeHitTestWithPointCoreFine(const StyledOutline& outline, vspoint point,
                                               bool coarse);
