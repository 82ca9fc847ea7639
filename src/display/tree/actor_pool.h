// The display list of one player: the tree of actors, and the state that all operations on it
// share.

#pragma once

#include <cstdint>
#include <deque>
#include <optional>

#include "base/memory.h"
#include "base/rectangles.h"
#include "content/tags/replay_mode.h"
#include "display/masks/mask_targets.h"
#include "display/render/clip_stack.h"
#include "display/render/dirty_region.h"
#include "display/render/eye_position.h"
#include "display/render/renderer.h"
#include "display/sound/play_registry.h"
#include "display/tree/actor.h"
#include "display/tree/stage.h"
#include "kernel/movie_clock.h"

class BorrowedStage;
struct BitmapDataRecord;
struct LoaderState;
struct PlayerHandle;
struct ResourceCache;
struct ScriptEngine;
struct TagParser;

// What most operations on the display list need, in one.
struct VgI {
    PlayerHandle* kernel = nullptr;
    ResourceCache* cache = nullptr;
    ActorPool* actor_pool = nullptr;
    TagParser* parser = nullptr;
};

struct Replay {
    ReplayMode mode = ReplayMode::none;
    bool rewound = false;  // the timeline started again at its first frame
    ActorRef target;       // the clip whose frames are read

    bool is_running() const { return mode != ReplayMode::none; }
};

// The clip that follows the pointer.
struct DragState {
    ActorRef actor;
    std::optional<vrect> constraint = std::nullopt;  // for `_x` and `_y`
    // The point of the clip that stays under the pointer; none: its origin.
    std::optional<vpoint> grab_offset = std::nullopt;
};

// A clip that shows a 3D scene.
struct SceneClip {
    ActorRef clip;
    Shared<StageMovie> movie;  // whose code has bound the scene; it takes it along
    uint32_t last_step = 0;    // the pass of the timelines in which the scene has moved
};

struct ActorPool {
    ActorPool(PlayerHandle& handle, ResourceCache& characters);
    ~ActorPool();
    ActorPool(const ActorPool&) = delete;
    ActorPool& operator=(const ActorPool&) = delete;

    PlayerHandle& kernel;
    ResourceCache& cache;
    TagParser* parser = nullptr;
    VgI* vgi = nullptr;
    Renderer renderer;
    Vector<BitmapDataRecord*> changed_bitmaps;  // they take themselves out; outlives the actors

    // ---- The tree
    std::deque<Actor, KernelAllocator<Actor>> records;  // of all actors, dead ones too
    Actor* free_records = nullptr;                      // linked by next_record, as all three
    Actor* dead_records = nullptr;                      // free once the tick ends
    Actor* removed_clips = nullptr;                     // die when the tick ends; oldest first
    Actor* last_removed_clip = nullptr;
    Actor* root = nullptr;
    Actor* level0 = nullptr;
    ActorRef current_parent;  // the clip whose tags are being read
    uint32_t serial_counter = 0x10000;
    uint32_t instance_counter = 0;  // of automatic instance names
    uint32_t running_first_frames = 0;
    Replay replay;
    bool is_need_search_due = false;  // the next tick asks who needs what old movies have left

    // ---- The main movie, from its header
    vsrect frame_rect;
    uint16_t frame_count = 0;
    uint8_t frame_rate = 0;
    uint8_t swf_version = 0;

    // ---- The stage on the screen
    const vsrect2* screen_rect;  // the player's own record, in 1/32 pixel
    vsrect stage_clip;           // what can be seen of the movie
    StageAlign align = StageAlign::centre;
    StageScaleMode scale_mode = StageScaleMode::show_all;
    bool show_menu = false;
    uint8_t quality = 1;      // 1: smooth edges
    uint8_t orientation = 0;  // quarter turns
    vsrect2 turned_screen;    // takes the place of the player's record while the screen is turned

    // ---- From tree to pixels
    DirtyRectList dirty;
    ClipStack clip_stack;
    MaskSheets mask_sheets;
    const BorrowedStage* borrowed_stage = nullptr;  // the innermost one
    BitmapDataRecord* draw_context = nullptr;       // the BitmapData that is being drawn into
    bool is_moving = false;  // the update carries an actor onto a borrowed stage, or back

    bool has_had_perspective = false;  // only then the eye is watched
    EyePosition eye;

    Vector<SceneClip> scene_clips;
    uint32_t timeline_passes = 0;  // 3D scenes move once for each

    // ---- Input
    DragState drag;
    vpoint mouse_position;        // pixels
    vspoint mouse_position_fine;  // 1/32 pixel
    uint32_t mouse_state = 17;    // four bits of visibility, then four of the cursor
    ActorRef over_actor;
    ActorRef pressed_actor;
    ActorRef focused_actor;  // the root once the focus was taken away; see input/focus.h
    bool show_focus_rect = false;
    vsrect focus_rectangle = kEmptyBounds;  // as the last update has found it
    MovieClock clock;

    // ---- Text fields
    Vector<ActorRef> edited_fields;   // whose onChanged is still to come
    Vector<ActorRef> watched_fields;  // whose variable does not tell them of its changes
    int32_t writing_fields = 0;       // each writes the variable of the one before

    // ---- Registries of the loaders and of sounds
    Shared<LoaderState> loaders;  // none before the first load
    SoundPlayList event_sounds;
    SoundPlayList stream_sounds;
    uint32_t stream_block_sequence = 0;
    bool is_first_stream_block = false;
};

// ---- Life of the pool

Owned<ActorPool> q5_actorPoolCreate(PlayerHandle& handle, ResourceCache& cache);

// Fills the record and makes it known to the pool.
void q5_vgInitialize(PlayerHandle& handle, VgI& vgi, ResourceCache& cache, ActorPool& pool,
                     TagParser& parser);

// The player's scripts; null before they start.
ScriptEngine* script_engine_of(const ActorPool& pool);

// ---- Actors

// An empty record with a serial, in no tree yet.
Actor& q5_actorPool_Util_CreateActor(ActorPool& pool, ActorTypeCode type);

// The record of an actor without links goes back. References to it are dead from now on.
void free_actor(ActorPool& pool, Actor& actor);

// Ends the clips that were removed during the tick.
void q5_actorPoolRemoveTempActor(ActorPool& pool);

// Lets the next update take a changed matrix into account, for the actor and with it for all below.
void q5_actorPoolSetTransMatrix(ActorPool& pool, Actor* actor);

// From the actor down along the newest placements.
Actor& q5_actorPoolGetLastSetActor(Actor& actor);

// From there through all clips and buttons: children before their parents, newer ones before older
// ones. Null behind the root.
Actor* next_in_placement_order(const Actor& actor);

// Tells the library whether the character of the actor is shown.
void q5_cacheSetActorResourceMark(ResourceCache& cache, const Actor& actor, bool in_use);

// While it lives, placements go into another clip.
class CurrentParentScope {
public:
    CurrentParentScope(ActorPool& pool, Actor* parent)
        : pool_(pool), earlier_(std::exchange(pool.current_parent, ActorRef(parent)))
    {
    }
    ~CurrentParentScope() { pool_.current_parent = earlier_; }
    CurrentParentScope(const CurrentParentScope&) = delete;
    CurrentParentScope& operator=(const CurrentParentScope&) = delete;

private:
    ActorPool& pool_;
    ActorRef earlier_;
};
