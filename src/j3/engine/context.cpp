#include "j3/engine/context.h"

#include "j3/engine/load_events.h"
#include "j3/engine/resource_registry.h"
#include "j3/scene/world.h"
#include "j3/surface/material.h"
#include "j3/surface/shader.h"

J3Context::J3Context()
    : resources(make_owned<J3ResMgr>()),
      events(make_owned<J3EvtMgr>()),
      shader(make_owned<J3Shader>())
{
}

// Textures sign off from the registry as they end, so it must be whole until the last has.
J3Context::~J3Context() { resources->kept.clear(); }

Owned<J3Context> J3_CreateJ3() { return make_owned<J3Context>(); }

CurrentWorldScope::CurrentWorldScope(J3Context& context, J3World& world, bool activate)
    : context_(context), before_(std::exchange(context.current, {.world = &world}))
{
    if (!activate) return;
    J3CurrentWorld& current = context.current;
    current.culls_frames = world.was_partial_update && world.frustum_cull;
    if (!world.lighting) return;
    for (const Shared<J3Light>& light : world.lights) {
        current.light_count += light->is_activated;
        current.spot_light_count += light->is_activated && light->is_spot;
    }
}

bool J3_GetDepthTestEnabled(const J3Context& context)
{
    return context.current.world && context.current.world->depth_test;
}
