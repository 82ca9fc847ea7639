#include "display/input/button_state.h"

#include "base/results.h"
#include "content/characters/button_payload.h"
#include "content/library/resource_cache.h"
#include "display/sound/play_registry.h"
#include "display/tree/actor_pool.h"
#include "display/tree/actor_removal.h"
#include "display/tree/placement.h"
#include "kernel/sound_service.h"

namespace {

Shared<ButtonPayload> definition_of(ActorPool& pool, const Actor& button)
{
    return q5_cacheGetResource<ButtonPayload>(pool.cache, button.character_id, button.pool_index);
}

// Buttons of the first kind get their colours from a tag of their own.
const vcolor_transform& colour_of(const ButtonPayload& definition, size_t record)
{
    const auto& later = definition.color_transforms;
    return later && record < later->size() ? (*later)[record]
                                           : definition.records[record].color_transform;
}

void play_sound_of(ActorPool& pool, const Actor& button, ButtonState state)
{
    const auto definition = definition_of(pool, button);
    if (!definition || !definition->sounds) return;
    const uint16_t id = definition->sounds->transitions[uint8_t(state) / 2].sound_id;
    const auto sound = q5_cacheGetResource<SoundPayload>(pool.cache, id, button.pool_index);
    if (!sound) return;
    q5a_soundPlay(pool.kernel, {.format = &sound->format, .data = sound->data}, {},
                  q5_actorPoolGetSoundPlayID(pool, id));
}

}  // namespace

int32_t place_button_looks(ActorPool& pool, const Actor& button, Actor& parent, ButtonState state)
{
    const auto definition = definition_of(pool, button);
    if (!definition) return kSuccess;

    const CurrentParentScope into_parent(pool, &parent);
    const auto shown = uint8_t(parent.button_state);
    for (size_t i = 0; i < definition->records.size(); ++i) {
        const ButtonRecord& look = definition->records[i];
        if (!(look.states & uint8_t(state)) || look.states & shown) continue;
        PlacementRecord record;
        record.depth = look.depth;
        record.pool_index = button.pool_index;
        record.character_id = look.character_id;
        record.matrix = look.matrix;
        record.colour = colour_of(*definition, i);
        record.button_state_mask = look.states;
        Actor* placed = nullptr;
        const int32_t result =
            q5_actorPoolSet(pool, std::move(record), PlacementMode::insert, placed);
        if (result != kSuccess) return result;
    }
    return kSuccess;
}

int32_t q5_eventProcess_Util_ChangeButtonState(ActorPool& pool, Actor& button, ButtonState state)
{
    if (button.removed || button.button_state == state) return kSuccess;
    for (Actor *child = button.first_child, *next; child; child = next) {
        next = child->next;
        if (!(child->button_state_mask & uint8_t(state))) {
            q5_actorPoolRemoveActorAndLink(pool, *child);
        }
    }
    const uint32_t actors_made = pool.serial_counter;
    const int32_t result = place_button_looks(pool, button, button, state);
    button.button_state = state;
    // A state that brings no look of its own is silent.
    if (pool.serial_counter != actors_made) play_sound_of(pool, button, state);
    return result;
}
