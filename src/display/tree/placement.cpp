#include "display/tree/placement.h"

#include <charconv>

#include "base/results.h"
#include "content/characters/text_payload.h"
#include "content/library/resource_cache.h"
#include "content/shapes/morph_blend.h"
#include "display/tree/actor_life.h"
#include "display/tree/actor_pool.h"
#include "display/tree/actor_removal.h"
#include "display/tree/clip_content.h"
#include "display/upward_calls.h"

namespace {

// First frames that may run inside one another.
constexpr uint32_t kDeepestFirstFrame = 100;

// Characters of other kinds have no looks of their own.
bool can_be_placed(ActorTypeCode type)
{
    return type == ActorTypeCode::sprite || is_button(type) || is_shape(type) ||
           is_static_text(type) || type == ActorTypeCode::edit_text ||
           type == ActorTypeCode::morph_shape || type == ActorTypeCode::video;
}

ActorTypeCode type_of(const ActorPool& pool, const PlacementRecord& record)
{
    if (record.type != ActorTypeCode::none || !record.character_id) return record.type;
    return q5_cacheGetResourceType(pool.cache, *record.character_id, record.pool_index);
}

String next_instance_name(ActorPool& pool)
{
    char name[24] = "instance";
    const auto end = std::to_chars(name + 8, std::end(name), ++pool.instance_counter).ptr;
    return String(name, end);
}

void make_mask(ActorPool& pool, Actor& actor, uint16_t clip_depth)
{
    if (actor.clip_depth == clip_depth) return;
    actor.clip_depth = clip_depth;
    actor.flags |= ActorFlag::is_mask;
    add_dirty_place_of(pool, actor);
}

Actor& q5_actorPoolCreateCopyActor(ActorPool& pool, Actor& parent, ActorTypeCode type,
                                   PlacementRecord& record)
{
    String name;
    if (record.name) {
        name = std::move(*record.name);
    } else if (has_placement_link(type) || type == ActorTypeCode::edit_text) {
        name = next_instance_name(pool);
    }

    Actor& actor = q5_actorPool_Util_CreateActor(pool, type);
    actor.name = std::move(name);
    actor.depth = record.depth;
    actor.flags = parent.flags & ActorFlag::no_events;
    actor.movie = parent.movie;
    actor.pool_index = record.pool_index;
    actor.character_id = record.character_id.value_or(0);
    actor.local_matrix = record.matrix.value_or(vmatrix{});
    actor.local_colour = record.colour.value_or(vcolor_transform{});
    actor.ratio = record.ratio.value_or(0);
    actor.clip_actions = std::move(record.clip_actions);
    actor.cache_as_bitmap = record.cache_as_bitmap;
    actor.button_state_mask = record.button_state_mask;
    actor.script_made = record.script_made;
    actor.drawn_shape = std::move(record.drawn_shape);
    actor.made_text = std::move(record.made_text);
    actor.stopped = record.stopped;

    link_actor(parent, actor);
    if (record.clip_depth) make_mask(pool, actor, *record.clip_depth);
    mark_changed(actor, ActorFlag::matrix_changed | ActorFlag::colour_changed);
    return actor;
}

// Scripts may ask for the bounds before the shape is blended.
void measure_morph(ActorPool& pool, Actor& actor)
{
    const auto morph =
        q5_cacheGetResource<MorphPayload>(pool.cache, actor.character_id, actor.pool_index);
    if (morph) actor.own_bounds = q5_actorPoolBuildMorphBound(*morph, actor.ratio);
}

// What the library knows of a character before it is shown.
void take_character_facts(ActorPool& pool, Actor& actor)
{
    if (actor.drawn_shape) actor.own_bounds = actor.drawn_shape->bounds;
    if (actor.character_id == 0) return;
    if (is_shape(actor.type)) {
        const ResourceIndex* const entry =
            q5_cacheGetResourceIndex(pool.cache, actor.character_id, actor.pool_index);
        if (entry) actor.own_bounds = entry->bounds;
    } else if (is_static_text(actor.type)) {
        const auto text =
            q5_cacheGetResource<TextPayload>(pool.cache, actor.character_id, actor.pool_index);
        if (text) actor.own_bounds = text->bounds;
    } else if (actor.type == ActorTypeCode::morph_shape) {
        measure_morph(pool, actor);
    } else if (actor.character_id == kMainTimeline) {
        share_loaded_movie(pool, actor);
    } else if (actor.type == ActorTypeCode::sprite) {
        const String* const name =
            q5_cacheFindAssetByResID(pool.cache, actor.character_id, actor.pool_index);
        if (name) actor.export_name = *name;
    }
}

void set_matrix(Actor& actor, const vmatrix& matrix)
{
    if (actor.local_matrix == matrix) return;
    change_local_matrix(actor, matrix);
    actor.script_transform_stale = true;
}

void set_colour(Actor& actor, const vcolor_transform& colour)
{
    if (actor.local_colour == colour) return;
    actor.local_colour = colour;
    mark_changed(actor, ActorFlag::colour_changed);
}

void take_name(ActorPool& pool, Actor& actor, String name)
{
    if (actor.name == name) return;
    tell_scripts_of_name(pool, actor, name);
    actor.name = std::move(name);
}

// A timeline changes the actor that it placed earlier. In a replay the actor may be one that only a
// later frame has made what it is; that stays.
void q5_actorPoolUpdateActor(ActorPool& pool, Actor& actor, PlacementRecord& record)
{
    if (!actor.transform_locked) {
        if (record.matrix) set_matrix(actor, *record.matrix);
        if (record.colour) set_colour(actor, *record.colour);
        const uint16_t ratio = record.ratio.value_or(0);
        if (actor.ratio != ratio) {
            actor.ratio = ratio;
            measure_morph(pool, actor);
            mark_changed(actor, ActorFlag::ratio_changed);
        }
    }
    if (actor.flags & ActorFlag::keep_in_replay) return;
    if (record.name) take_name(pool, actor, std::move(*record.name));
    if (record.clip_depth) make_mask(pool, actor, *record.clip_depth);
    if (record.clip_actions) actor.clip_actions = std::move(record.clip_actions);
}

// True when the character would stand inside itself, which has no end. A script may place a symbol
// inside itself, so the look upwards ends with the first clip that a script has made.
bool stands_in_itself(const Actor& parent, const PlacementRecord& record)
{
    for (const Actor* above = &parent; above; above = above->parent) {
        if (above->character_id != 0 && above->character_id == record.character_id &&
            above->pool_index == record.pool_index) {
            return true;
        }
        if (above->script_made != ActorOrigin::timeline) return false;
    }
    return false;
}

// What a tag with the move flag leaves out, the new actor has from the one that it replaces.
void inherit_place(const Actor& earlier, PlacementRecord& record)
{
    if (!record.matrix) record.matrix = earlier.local_matrix;
    if (!record.colour) record.colour = earlier.local_colour;
    if (!record.clip_depth && earlier.clip_depth != 0) record.clip_depth = earlier.clip_depth;
}

}  // namespace

int32_t q5_actorPoolSet(ActorPool& pool, PlacementRecord record, PlacementMode mode, Actor*& actor)
{
    actor = nullptr;
    Actor* const parent = pool.current_parent.get();
    if (!parent || parent->removed) return kSuccess;

    Actor* const present =
        mode == PlacementMode::insert ? nullptr : find_child_at(*parent, record.depth);
    if (mode == PlacementMode::timeline) {
        if (present && present->swapped) return kSuccess;
        if (present && (!record.character_id || present->flags & ActorFlag::keep_in_replay)) {
            q5_actorPoolUpdateActor(pool, *present, record);
            actor = present;
            return kSuccess;
        }
        if (!record.character_id) return kSuccess;
    }

    if (present && present == pool.level0) return kSuccess;
    if (pool.running_first_frames >= kDeepestFirstFrame) return kSuccess;
    if (mode != PlacementMode::script && stands_in_itself(*parent, record)) return kSuccess;
    if (present) {
        if (record.move) inherit_place(*present, record);
        q5_actorPoolRemoveActorAndLink(pool, *present);
    }

    const ActorTypeCode type = type_of(pool, record);
    if (!can_be_placed(type)) return kSuccess;
    Actor& placed = q5_actorPoolCreateCopyActor(pool, *parent, type, record);
    take_character_facts(pool, placed);
    const int32_t result = q5_actorPoolInitializeActor(pool, placed);
    if (result == kSuccess) actor = &placed;
    return result;
}

void place_kept_actor(ActorPool&, Actor& actor, PlacementRecord record)
{
    if (!actor.transform_locked) {
        if (record.matrix) set_matrix(actor, *record.matrix);
        set_colour(actor, record.colour.value_or(vcolor_transform{}));
    }
    actor.clip_actions = std::move(record.clip_actions);
    if (actor.type == ActorTypeCode::sprite) actor.flags |= ActorFlag::first_frame_pending;
}

void q5_actorPoolInitializeScriptProperty(Actor& actor, const vmatrix& matrix,
                                          const vcolor_transform& colour)
{
    set_matrix(actor, matrix);
    set_colour(actor, colour);
}
