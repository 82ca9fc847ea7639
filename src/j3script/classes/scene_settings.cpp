// The methods of Scene3D that say how the whole world is drawn.

#include "j3/engine/file_names.h"
#include "j3/engine/resource_registry.h"
#include "j3/render/skybox.h"
#include "j3script/classes/scene3d.h"

namespace {

template <class Field>
void change_setting(J3World& world, Field& field, Field value)
{
    if (std::exchange(field, value) != value) world.flags |= kWorldRedrawAll;
}

template <bool J3World::*flag>
void set_switch(J3World& world, int32_t value)
{
    change_setting(world, world.*flag, value != 0);
}

void set_z_sort(J3World& world, int32_t mode) { change_setting(world, world.z_sort, mode); }

void set_lazy_loads(J3World& world, int32_t count)
{
    world.context.resources->lazy_loads_per_call = count;
}

void set_lowest_frame_rate(J3World& world, int32_t rate)
{
    world.context.resources->frame_budget = divide(1000, rate);
}

struct State {
    std::string_view key;  // in any case
    void (*set)(J3World& world, int32_t value);
};

constexpr State kStates[] = {
    {"FullUpdate", set_switch<&J3World::full_update>},
    {"FrustumCull", set_switch<&J3World::frustum_cull>},
    {"DepthTest", set_switch<&J3World::depth_test>},
    {"ZSort", set_z_sort},
    {"Light", set_switch<&J3World::lighting>},
    {"LazyLoad", set_lazy_loads},
    {"MinFrameRate", set_lowest_frame_rate},
};

void give_sky_material(J3World& world, J3Material* material)
{
    if (J3_GetSkyboxMaterial(*world.skybox) == material) return;
    J3_SetSkyboxMaterial(*world.skybox, material);
    world.flags |= kWorldRedrawAll;
}

}  // namespace

bool J3i_Scene3D_SetState(J3Scene& scene, CallArguments& arguments)
{
    const auto key = arguments.text();
    const int32_t value = arguments.integer();
    if (arguments.has_ended()) return false;

    const auto is_meant = [&](const State& state) { return J3_fieldcmp(state.key, *key) == 0; };
    const State* const state = std::ranges::find_if(kStates, is_meant);
    if (state == std::end(kStates)) return false;
    state->set(scene.world, value);
    return true;
}

bool J3i_Scene3D_ActivateFog(J3Scene& scene, CallArguments& arguments)
{
    const uint32_t colour = arguments.natural(0xFFFFFFFF);
    const VFIXED mode = arguments.fixed(kFixedOne);
    const VFIXED start = arguments.fixed(100 * kFixedOne);
    const VFIXED end = arguments.fixed(1000 * kFixedOne);
    const bool full_update = arguments.boolean(true);
    const VFIXED share = arguments.fixed(100 * kFixedOne) / 100;
    if (share == 0) {
        J3_FogOff(scene.world);
    } else {
        J3_FogOn(scene.world, colour, mode, start, end, full_update, share);
    }
    return true;
}

void J3i_Scene3D_DeactivateFog(J3Scene& scene, CallArguments&) { J3_FogOff(scene.world); }

bool J3i_Scene3D_ActivateSkybox(J3Scene& scene, CallArguments& arguments)
{
    const VFIXED width = arguments.fixed(100 * kFixedOne);
    const VFIXED height = arguments.fixed(width);
    const VFIXED depth = arguments.fixed(width);
    if (width == 0 || height == 0 || depth == 0) return false;
    set_skybox(scene.world, J3_CreateSkybox(width, height, depth));
    return true;
}

void J3i_Scene3D_DeactivateSkybox(J3Scene& scene, CallArguments&)
{
    set_skybox(scene.world, nullptr);
}

J3Material* J3i_Scene3D_SetSkyboxMaterial(J3Scene& scene, CallArguments& arguments)
{
    const auto material = arguments.material_or_null();
    if (!material || !scene.world.skybox) return nullptr;
    give_sky_material(scene.world, *material);
    return *material;
}

J3Material* J3i_Scene3D_GetSkyboxMaterial(J3Scene& scene, CallArguments&)
{
    return scene.world.skybox ? J3_GetSkyboxMaterial(*scene.world.skybox) : nullptr;
}

bool J3i_Scene3D_RemoveSkyboxMaterial(J3Scene& scene, CallArguments& arguments)
{
    if (!J3i_Scene3D_GetSkyboxMaterial(scene, arguments)) return false;
    give_sky_material(scene.world, nullptr);
    return true;
}

void J3i_Scene3D_SetSkyboxVisible(J3Scene& scene, CallArguments& arguments)
{
    J3World& world = scene.world;
    if (world.skybox) change_setting(world, world.skybox->is_visible, arguments.is_not_false());
}
