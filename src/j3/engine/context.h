// What all 3D objects of a movie share. There is one context for each script engine, and it
// outlives every object that was made in it.
//
// The 3D engine draws on the GL context of the vector library and remembers nothing of its state
// from one pass to the next. Whoever has let it draw calls vgUseLastProgramZKI afterwards.

#pragma once

#include <cstdint>

#include "base/affine_matrix.h"
#include "base/memory.h"
#include "j3/engine/link.h"

struct J3EvtMgr;
struct J3Material;
struct J3ResMgr;
struct J3Shader;
struct J3World;
struct PlayerHandle;

enum class J3Orientation : int32_t {
    upright = 0,
    quarter_turn = 1,
    half_turn = 2,
    three_quarter_turn = 3,
    mirrored_in_x = 4,
    mirrored_in_y = 5,
};

// The world that is being prepared, drawn or hit, and what holds for it meanwhile.
struct J3CurrentWorld {
    J3World* world = nullptr;
    int32_t light_count = 0;  // activated lights; 0 while the world's lighting is off
    int32_t spot_light_count = 0;
    bool culls_frames = false;  // partial update and frustum culling are both on
};

// Meshes that follow each other with one material apply it once.
struct J3AppliedMaterial {
    Link<J3Material> material;
    bool shows_back = false;
};

struct J3Context {
    J3Context();
    ~J3Context();

    PlayerHandle* player = nullptr;  // for the pictures and fonts of the host; tests have none
    J3Orientation orientation = J3Orientation::upright;
    VFIXED stage_scale = kFixedOne;  // height by width; views are stretched to undo it
    String base_directory;           // of relative file names; ends with a backslash unless empty

    uint64_t change_number = 0;       // of the latest change of any object
    int32_t random_seed = 0;          // of all particle systems
    uint32_t default_name_count = 0;  // of objects that scripts have not named
    J3CurrentWorld current;
    J3AppliedMaterial applied;

    Owned<J3ResMgr> resources;
    Owned<J3EvtMgr> events;
    Owned<J3Shader> shader;
    Shared<J3Material> default_material;  // made on first use
};

// Calls no GL yet.
Owned<J3Context> J3_CreateJ3();

// Makes a world the current one while it lives. Without `activate` its lights are not counted and
// nothing is culled.
class [[nodiscard]] CurrentWorldScope {
public:
    CurrentWorldScope(J3Context& context, J3World& world, bool activate);
    ~CurrentWorldScope() { context_.current = before_; }
    CurrentWorldScope(const CurrentWorldScope&) = delete;
    CurrentWorldScope& operator=(const CurrentWorldScope&) = delete;

private:
    J3Context& context_;
    J3CurrentWorld before_;
    CompactionHold hold_;
};

inline bool J3_GetLightEnabled(const J3Context& context) { return context.current.light_count > 0; }
inline bool J3_GetFrustumCullEnabled(const J3Context& context)
{
    return context.current.culls_frames;
}

// The setting of the current world; false without one.
bool J3_GetDepthTestEnabled(const J3Context& context);

// ---- The player calls none of this

inline bool J3_IsSpotLight(const J3Context& context)
{
    return context.current.spot_light_count > 0;
}
