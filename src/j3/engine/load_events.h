// Tells which materials have got the pictures that they waited for. Nothing in the player asks at
// present.

#pragma once

#include "base/memory.h"
#include "j3/engine/link.h"

struct J3Material;

struct J3EvtMgr {
    bool is_pending = false;             // a picture has been loaded since the last notification
    Vector<Link<J3Material>> materials;  // the oldest first
};

inline void J3_SetMaterialEvent(J3EvtMgr& events) { events.is_pending = true; }

// ---- The player calls none of this

struct J3LoadEvent {
    Shared<J3Material> material;
    bool has_failed = false;
};

// From now on the material waits for its event.
void J3_RegEvtMaterial(J3Material& material);

// When something is pending: the materials that wait no longer, the newest first, each once.
Vector<J3LoadEvent> J3_NotifyEvent(J3EvtMgr& events);
