#include "j3/engine/context.h"

#include "j3/engine/load_events.h"
#include "j3/engine/resource_registry.h"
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
