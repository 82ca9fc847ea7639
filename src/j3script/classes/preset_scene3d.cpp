// The classes PresetScene3D, a scene of ready-made rigs, and Controller3D, one such rig: a camera,
// a model and a channel under one name. No script reaches them.

#include "j3/animation/channel_player.h"
#include "j3/animation/controller.h"
#include "j3script/classes/channel3d.h"
#include "j3script/classes/class_rows.h"
#include "j3script/classes/scene3d.h"

namespace {

// ---- Controller3D

Shared<J3Controller> J3i_Controller3D_Create(CallArguments& arguments)
{
    Shared<J3Controller> controller = J3_CreateController(arguments.context());
    J3_SetControllerName(*controller, arguments.new_name("controller"));
    return controller;
}

ScriptValue J3i_Controller3D_SetMaterial(J3Controller& controller, CallArguments& arguments)
{
    const auto material = arguments.material_or_null();
    if (!material) return {};
    return wrapper_of(arguments.engine,
                      J3_SetControllerMaterial(controller, *material, arguments.integer()));
}

J3Material* J3i_Controller3D_GetMaterial(J3Controller& controller, CallArguments& arguments)
{
    return J3_GetControllerMaterial(controller, arguments.integer());
}

bool J3i_Controller3D_RemoveMaterial(J3Controller& controller, CallArguments& arguments)
{
    J3_SetControllerMaterial(controller, nullptr, arguments.integer());
    return true;
}

template <int32_t (*get)(const J3Channel&), int32_t without_channel>
int32_t frame_number_of(J3Controller& controller, CallArguments&)
{
    return controller.channel ? get(*controller.channel) : without_channel;
}

void J3i_Controller3D_SetCurrentFrame(J3Controller& controller, CallArguments& arguments)
{
    const int32_t frame = arguments.integer();
    if (!controller.channel || arguments.has_ended()) return;
    J3i_Channel3D_SetCurrentFrame(*controller.channel, frame);
}

void J3i_Controller3D_Play(J3Controller& controller, CallArguments& arguments)
{
    J3Channel* const channel = controller.channel.get();
    if (!channel) return;
    const bool loop = arguments.is_true();
    const int32_t start = arguments.integer(J3_GetStartFrame(*channel));
    J3i_Channel3D_Play(*channel, loop, start, arguments.integer(J3_GetEndFrame(*channel)));
}

void J3i_Controller3D_Stop(J3Controller& controller, CallArguments&)
{
    if (controller.channel) J3_StopChannel(*controller.channel);
}

constexpr ClassMethod kControllerMethods[] = {
    method_3d<J3i_Controller3D_SetMaterial>("setMaterial"),
    method_3d<J3i_Controller3D_GetMaterial>("getMaterial"),
    method_3d<J3i_Controller3D_RemoveMaterial>("removeMaterial"),
    method_3d<frame_number_of<J3_GetFrameCount, 0>>("getFrameCount"),
    method_3d<J3i_Controller3D_SetCurrentFrame>("setCurrentFrame"),
    method_3d<frame_number_of<J3_GetChannelCurFrame, -1>>("getCurrentFrame"),
    method_3d<frame_number_of<J3_GetStartFrame, -1>>("getStartFrame"),
    method_3d<frame_number_of<J3_GetEndFrame, -1>>("getEndFrame"),
    method_3d<J3i_Controller3D_Play>("play"),
    method_3d<J3i_Controller3D_Stop>("stop"),
    method_3d<name_of<J3Controller>>("getName"),
    method_3d<name_of<J3Controller>>("toString"),
};

// ---- PresetScene3D

J3Controller* J3i_PresetScene3D_GetActivatedController(J3Scene& scene, CallArguments&)
{
    return scene.world.active_controller.get();
}

ScriptValue J3i_PresetScene3D_GetControllerByName(J3Scene& scene, CallArguments& arguments)
{
    J3Controller* const found = find_by_name<&J3World::controllers>(scene, arguments);
    return arguments.has_ended() ? ScriptValue() : wrapper_of(arguments.engine, found);
}

// True whether there was one or not.
bool J3i_PresetScene3D_RemoveControllerByName(J3Scene& scene, CallArguments& arguments)
{
    const auto name = arguments.text();
    if (name) J3_DeleteWorldObjectByName(scene.world, J3ObjectKind::controller, *name);
    return name.has_value();
}

void J3i_PresetScene3D_RemoveAllControllers(J3Scene& scene, CallArguments&)
{
    J3_DeleteAllWorldObjects(scene.world, J3ObjectKind::controller);
}

bool J3i_PresetScene3D_AddController(J3World& world, J3Controller& controller)
{
    if (!J3_AddCamera(world, *controller.camera)) return false;
    J3_SetAspect(*controller.camera, kFixedOne);
    return J3_AddModel(world, *controller.model) && J3_AddChannel(world, *controller.channel) &&
           J3_AddController(world, controller);
}

J3Controller* J3i_PresetScene3D_makeBoxRotation(J3Scene& scene, CallArguments& arguments)
{
    std::array<J3Material*, 4> sides;
    for (J3Material*& side : sides) side = arguments.object<J3Material>();
    const Shared<J3Controller> controller = J3i_Controller3D_Create(arguments);
    J3_MakeBoxRotation(*controller);
    if (!J3i_PresetScene3D_AddController(scene.world, *controller)) return nullptr;

    for (size_t i = 0; i < sides.size(); ++i) {
        if (sides[i]) J3_SetControllerMaterial(*controller, sides[i], int32_t(i));
    }
    scene.world.frustum_cull = false;
    return controller.get();
}

// The other makers (makeScreenRotation, makeScreenTwist, makeBoxTwist, makeDoorRotation,
// makePageTurn, makeScreenSwitch) and toString do nothing, as all names that are not here.
constexpr ClassMethod kPresetMethods[] = {
    method_3d<activate_by_name<J3ObjectKind::controller>>("activateController"),
    method_3d<J3i_PresetScene3D_GetActivatedController>("getActivatedController"),
    method_3d<J3i_PresetScene3D_GetControllerByName>("getControllerByName"),
    method_3d<J3i_PresetScene3D_RemoveControllerByName>("removeControllerByName"),
    method_3d<J3i_PresetScene3D_RemoveAllControllers>("removeAllControllers"),
    method_3d<names_in<&J3World::controllers>>("controllersList"),
    method_3d<J3i_PresetScene3D_makeBoxRotation>("makeBoxRotation"),
};

constexpr auto kSceneMethods = joined(kSharedSceneMethods, kPresetMethods);

}  // namespace

constinit const ClassRow controller_3d_row =
    row_3d<J3i_Controller3D_Create>(ObjectType::controller_3d, kControllerMethods);

constinit const ClassRow preset_scene_3d_row =
    row_3d<q5_initializeNewJ3Scene3D>(ObjectType::scene_3d, kSceneMethods);
