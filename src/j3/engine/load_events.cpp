/*
 * Collects registered materials once none of their textures waits any more. J3_RegEvtMaterial
 * lists a material and sets its flag; J3_NotifyEvent then reports it, clears the flag and drops it
 * from the list.
 */
#include "j3/engine/load_events.h"

#include "j3/surface/material.h"

namespace {

bool has_texture_in_state(const J3Material& material, J3LoadState state)
{
    const auto is_so = [&](const std::optional<J3Texture>& texture) {
        return texture && texture->base->load_state == state;
    };
    return is_so(material.texture) || is_so(material.backside_texture);
}

}  // namespace

void J3_RegEvtMaterial(J3Material& material)
{
    material.context.events->materials.emplace_back(&material);
    material.is_load_event_pending = true;
}

Vector<J3LoadEvent> J3_NotifyEvent(J3EvtMgr& events)
{
    Vector<J3LoadEvent> due;
    // Clears the flag even if some materials go on waiting; those are looked at again only after
    // the next J3_SetMaterialEvent.
    if (!std::exchange(events.is_pending, false)) return due;

    for (size_t i = events.materials.size(); i-- > 0;) {
        J3Material* const material = events.materials[i].get();
        if (!material || !material->is_load_event_pending) continue;
        if (has_texture_in_state(*material, J3LoadState::waiting)) continue;
        due.push_back({Shared<J3Material>::of(material),
                       has_texture_in_state(*material, J3LoadState::failed)});
        // A material registered twice has two entries; with the flag cleared here, the loop skips
        // the second.
        material->is_load_event_pending = false;
    }
    std::erase_if(events.materials, [](const Link<J3Material>& material) {
        return !material || !material->is_load_event_pending;
    });
    return due;
}
