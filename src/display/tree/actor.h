// An actor is one thing on the stage: a clip, a button, a text or a shape.
//
// The children of an actor form a list by ascending depth. Clips and buttons stand in a second
// list, the newest first, which is the order in which timelines advance and pointer events arrive.
// The unnamed root is the top of the tree, and `_level0`, the main movie, its only child.
//
// Actors belong to the ActorPool, which keeps the records of dead ones and uses them again. Each
// actor has a serial number of its own, a dead record has 0: whoever remembers an actor beyond the
// current call holds an ActorRef, which tells the difference. That is the only test there is:
// whoever has an Actor at hand has a living one, and what scripts ask of a dead reference is
// refused. A removed clip lives on until the tick ends, because scripts of the same frame may still
// ask it things, but it takes no more children, masks or focus.
//
// Whoever changes what an actor looks like tells so with mark_changed. Everything else on the stage
// is left alone by the next update.

#pragma once

#include <cstdint>
#include <optional>

#include "base/affine_matrix.h"
#include "base/color_transform.h"
#include "base/memory.h"
#include "base/rectangles.h"
#include "display/tree/actor_ref.h"
#include "display/tree/stage_movie.h"
#include "kernel/actor_type.h"

struct ActorScriptData;
struct BitmapDataRecord;
struct CacheAsBitmapState;
struct ClipActionBlock;
struct ClipRotation;
struct DeviceTextField;
struct DynamicShape;
struct EditTextPayload;
struct J3Scene;
struct MaskSlab;
struct ScriptFilter;
struct ScriptObject;
struct ShapeObject;
struct TextFieldState;

// Bits of Actor::flags.
struct ActorFlag {
    enum : uint32_t {
        // What changed since the last update.
        matrix_changed = 0x4,
        colour_changed = 0x8,
        ratio_changed = 0x10,
        child_changed = 0x1000,   // its children are others, or its scene
        only_moved = 0x10000000,  // the matrix changed in its translation only

        is_mask = 0x40,                // or inside one
        first_frame_pending = 0x2000,  // and the load event
        keep_in_replay = 0x40000,      // until a rewound timeline has been read again
        no_events = 0x80000,           // nor scripts; children inherit it
        unload_told = 0x100000,        // its unload handlers run before its end, or have run
        unloaded = 0x200000,           // by a script, and asked to load nothing since
    };
};

// How an actor came onto the stage.
enum class ActorOrigin : uint8_t {
    timeline = 0,
    duplicated = 1,
    attached = 2,
    level = 3,  // loadMovieNum, MovieClipLoader
    empty_clip = 4,
};

// The looks of a button; a button record can belong to several.
enum class ButtonState : uint8_t { none = 0, up = 1, over = 2, down = 4, hit_area = 8 };

// A clip's window on its content (scrollRect).
struct ScrollRect {
    vsrect local;
    vsrect screen;
};

// Scripts count depths from here, so that theirs never meet those of timelines.
inline constexpr int32_t kScriptDepth = 16384;

inline constexpr uint8_t kUnsetByte = 0xFF;
inline constexpr uint16_t kUnsetTabIndex = 0xFFFF;

// What few actors have. Walks over thousands of actors wait for memory, so it stands apart.
struct ActorExtras {
    // The two ends of setMask.
    ActorRef mask;    // of this actor
    ActorRef maskee;  // what this actor masks

    ActorRef hit_area;
    String drop_target;
    std::optional<vspoint> hit_box_origin;  // of a button on the screen, when that was measured

    // The first child at each depth, once a search was long.
    std::optional<Map<int32_t, Actor*>> depth_index;
};

struct Actor {
    Actor() = default;
    Actor(const Actor&) = delete;
    Actor& operator=(const Actor&) = delete;

    // ---- The tree
    Actor* next = nullptr;  // sibling of higher or equal depth
    Actor* prev = nullptr;
    Actor* parent = nullptr;
    Actor* first_child = nullptr;
    Actor* last_child = nullptr;
    Actor* placement_head = nullptr;  // newest child that is a clip or a button
    Actor* placement_next = nullptr;  // the next older sibling of that kind
    Actor* placement_prev = nullptr;
    Actor* last_found = nullptr;   // child where the last search by depth ended
    Actor* next_record = nullptr;  // in the pool's lists of removed, dead and free records

    // ---- What it is
    uint32_t flags = 0;
    uint32_t serial = 0;
    int32_t depth = 0;
    ActorTypeCode type = ActorTypeCode::none;
    uint16_t character_id = 0;  // 0: none; kMainTimeline: a whole movie
    uint8_t pool_index = 0;     // that of its movie, which defines the character
    ActorOrigin script_made = ActorOrigin::timeline;
    bool removed = false;
    bool invisible = false;
    bool needs_update = false;  // itself or something below; set by mark_changed, as the next
    bool bounds_stale = false;  // own_bounds and bounds_in_parent; see render/bounds_update
    bool is_settled = false;    // the parent's settled_bounds count on it as it is
    bool has_settled_bounds = false;
    bool transform_locked = false;  // a script set it, so the timeline no longer does
    bool matrix_locked = false;     // the actor is being drawn into a picture
    bool swapped = false;           // swapDepths moved it, so the timeline leaves it alone
    uint16_t clip_depth = 0;        // masks its siblings up to this depth; 0: no such mask
    uint16_t ratio = 0;             // of a morph shape
    Owned<ActorExtras> extras;      // see extras_of
    Shared<StageMovie> movie;       // that it belongs to

    // ---- Where it is. Rectangles are in 1/32 pixel and empty when there is nothing to see.
    vmatrix world_matrix;
    vspoint world_remainder;  // what rounding took from its place; 1/65536 of its unit
    vmatrix local_matrix;
    vcolor_transform world_colour;
    vcolor_transform local_colour;
    vsrect screen_bounds = kEmptyBounds;
    vsrect drawn_bounds = kEmptyBounds;  // on screen too: all that it and those below may paint
    vsrect hit_box = kEmptyBounds;       // where a button, or anything in a clip, takes the pointer
    vsrect bounds_in_parent = kEmptyBounds;
    vsrect own_bounds = kEmptyBounds;
    vsrect settled_bounds;  // of all children but the newest clips; see render/bounds_update

    // ---- What is drawn
    Shared<ShapeObject> render_object;    // of shapes, morphs and texts in outline fonts
    Shared<DeviceTextField> device_text;  // of edit texts in the host's fonts
    Shared<ShapeObject> drawn_shape;      // made by attachBitmap or the drawing methods
    Shared<EditTextPayload> made_text;    // the definition of a text made by a script
    Shared<TextFieldState> text_field;    // of edit texts
    Shared<BitmapDataRecord> attached_bitmap;
    Shared<MaskSlab> mask_slab;
    Owned<ScrollRect> scroll_rect;
    Shared<CacheAsBitmapState> cache_state;
    Shared<Vector<ScriptFilter>> filters;
    Shared<ClipRotation> rotation;  // the values of the pseudo-3D rotations
    Shared<DynamicShape> drawing;   // of a drawing layer

    bool cache_as_bitmap = false;
    bool has_opaque_background = false;
    uint32_t opaque_background = 0;  // 0xRRGGBB

    // ---- Timeline of a clip
    bool stopped = false;
    uint32_t frame = 0;           // the current one, from 1; 0 before the first
    uint32_t placed_at = 0;       // the parent's frame index when this actor was placed
    int64_t stream_position = 0;  // behind the last ShowFrame that was read

    // ---- Scripts
    String name;
    String export_name;                     // of the library symbol it shows
    ScriptObject* script_object = nullptr;  // the script engine keeps it alive
    Shared<ClipActionBlock> clip_actions;
    Shared<ActorScriptData> script_data;  // none until scripts keep something here
    ActorRef script_parent;               // `_parent`
    bool shares_name = false;             // with a sibling, now or earlier
    bool lock_root = false;
    bool class_bound = false;  // the registered class of its symbol
    uint32_t level = 0;

    // Scale and rotation as scripts set them, since a matrix alone does not tell them apart. Ask
    // for them with update_script_transform.
    double script_scale_x = 100, script_scale_y = 100;  // per cent
    double script_skew = 0, script_rotation = 0;  // of the y axis and of the x axis, in degrees
    bool script_transform_stale = true;           // the timeline has set the matrix

    // ---- Input
    ButtonState button_state = ButtonState::none;
    uint8_t button_state_mask = 0;  // the states that show this child of a button
    bool no_hand_cursor = false;
    bool disabled = false;
    bool track_as_menu = false;
    bool focus_enabled = false;
    uint8_t focus_rect = kUnsetByte;
    uint8_t tab_enabled = kUnsetByte;
    uint8_t tab_children = kUnsetByte;
    uint16_t tab_index = kUnsetTabIndex;

    // ---- A 3D scene, which takes itself out when it ends
    J3Scene* scene = nullptr;
    bool scene_disabled = false;  // it takes no steps
    bool scene_hidden = false;
    uint32_t view_width = 0, view_height = 0;  // pixels; 0: the scene keeps the size it has

    // ---- Only of the root
    uint32_t background_colour = 0;  // 0xRRGGBB
    uint8_t background_alpha = 0;
};

inline Actor* ActorRef::get() const
{
    return serial_ != 0 && actor_->serial == serial_ ? actor_ : nullptr;
}

extern const ActorExtras no_extras;

// For reading, and for writing, which makes the record if need be.
inline const ActorExtras& extras_of(const Actor& actor)
{
    return actor.extras ? *actor.extras : no_extras;
}
ActorExtras& own_extras(Actor& actor);

// Tells that the actor looks different: `changes` are bits of ActorFlag, or 0 when only its own
// content changed.
inline void mark_changed(Actor& actor, uint32_t changes)
{
    actor.flags |= changes;
    for (Actor* above = &actor; above && !(above->needs_update && above->bounds_stale);
         above = above->parent) {
        above->needs_update = above->bounds_stale = true;
        if (above->is_settled) above->parent->has_settled_bounds = false;
    }
}

// The first child at this depth, or null.
Actor* find_child_at(Actor& parent, int32_t depth);

// Puts an actor among the children of a parent, below those of the same depth, and with clips and
// buttons at the head of the placement list.
void link_actor(Actor& parent, Actor& actor);

// Takes it out of both lists. It still knows its parent.
void unlink_actor(Actor& actor);

// Other depths for actors that stand in the tree. The order in which timelines advance stays.
void move_to_depth(Actor& actor, int32_t depth);
void swap_depths(Actor& a, Actor& b);

// True for clips and buttons, which stand in the placement list of their parent.
inline bool has_placement_link(ActorTypeCode type)
{
    return type == ActorTypeCode::sprite || is_button(type);
}

// Whether the clip shows a movie of its own.
inline bool is_movie_root(const Actor& clip)
{
    return clip.movie && clip.movie->root.get() == &clip;
}

// It is not drawn itself, but limits what others show.
inline bool is_a_mask(const Actor& actor)
{
    return actor.clip_depth != 0 || extras_of(actor).maskee.is_set();
}

// Places the actor elsewhere in its parent.
void change_local_matrix(Actor& actor, const vmatrix& matrix);

// Gives the actor the world matrix that follows from its own and the parent's.
void place_in(Actor& actor, const Actor& parent);

// The world matrix as it is now, which world_matrix only is after the next update.
vmatrix current_world_matrix(const Actor& actor);

// A pixel of the screen in the actor's own pixels, and back.
vpoint point_in(const Actor& actor, vpoint on_screen);
vpoint point_on_screen(const Actor& actor, vpoint own);

// From the actor's own coordinates to those of the movie.
vmatrix q5_actorPoolGetAccumTransMatrix(const Actor& actor);

// Takes scale and rotation from the matrix when the timeline has set it.
void update_script_transform(Actor& actor);

// ---- The player calls none of this

// Makes it the highest and the newest of its siblings.
void q5_actorPoolSetActorLastAdded(Actor& actor);

// True when `a` is `b` or stands above it. `common` gets the nearest actor that is or holds both.
bool q5_eventProcess_Util_CheckRelation(const Actor* a, const Actor* b, const Actor*& common);
