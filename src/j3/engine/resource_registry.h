// The pictures of a context by name, so that each is loaded once, and those of them that wait for
// their file. A base signs on when it is made and off when it ends.
//
// Meshes and key tracks are never looked up, so they are shared without a registry.

#pragma once

#include <cstdint>
#include <string_view>
#include <utility>

#include "base/memory.h"

struct J3MeshBase;
struct J3TextureBase;

struct J3ResMgr {
    // The name in the base, and whether it is a mask.
    using Key = std::pair<std::string_view, bool>;

    Map<Key, J3TextureBase*> textures;  // the newest of each key
    Vector<J3TextureBase*> waiting;     // the oldest first

    int32_t lazy_loads_per_call = 1;
    int32_t frame_budget = 50;  // milliseconds; without a limit unless above 0

    bool is_caching = false;
    Vector<Shared<J3TextureBase>> kept;  // while caching, also when nobody else uses them
};

void j3_RegTexture(J3ResMgr& registry, const Shared<J3TextureBase>& base);
void j3_UnregTexture(J3ResMgr& registry, J3TextureBase& base);

// Null when there is none.
Shared<J3TextureBase> J3_FindTexture(const J3ResMgr& registry, std::string_view name, bool is_mask);

// Lets a base wait for the file that its name tells.
void J3_AddLazyTexture(J3TextureBase& base);

// Loads the file of a base that waits. False when that fails, or has failed before.
bool J3_CheckTextureLoading(J3TextureBase& base);

// ---- The player calls none of this

// Always null: the bases of meshes have no names.
inline J3MeshBase* J3_FindMesh(const J3ResMgr&, std::string_view) { return nullptr; }

// While caching, a picture outlives its last user, until the registry is compacted.
void J3_SetResMgrCaching(J3ResMgr& registry, bool is_caching);
void J3_CompactResMgr(J3ResMgr& registry);

// Loads a few of those that wait, the newest first, unless the frame has taken too long already
// (in milliseconds). Returns how many.
int32_t J3_TextureLazyLoading(J3ResMgr& registry, int32_t frame_time);
