// The class Model3D: its shape, its materials and its switches. Where a named frame is not there,
// setters do nothing and getters give 0, false or null.

#include "j3script/classes/model3d.h"

#include "j3/files/scene_reader.h"
#include "j3/mesh/gpu_skin.h"
#include "j3script/classes/class_rows.h"

namespace {

// The size of a shape when the script gives none: 1 along each axis, in fixed point.
constexpr VECTOR3 kUnitSize = {kFixedOne, kFixedOne, kFixedOne};

Shared<J3Model> J3i_Model3D_Create(CallArguments& arguments)
{
    Shared<J3Model> model = J3_CreateModel(arguments.context());
    J3_SetModelName(*model, arguments.new_name("model"));
    return model;
}

ScriptValue J3i_Model3D_Clone(J3Model& model, CallArguments& arguments)
{
    // The temporary that owns the copy lives to the end of this statement, so the bare pointer
    // stays valid while the wrapper is made.
    return wrapper_of(arguments.engine, J3_CopyModel(model, arguments.new_name("model")).get());
}

// ---- The shape

ScriptValue J3i_Model3D_LoadFile(J3Model& model, CallArguments& arguments)
{
    const auto path = arguments.text();
    if (!path) return {};
    const VFIXED scale = arguments.fixed(kFixedOne);
    // A scale of 0 counts as done, although no file is read and the model stays as it was.
    if (scale == 0) return true;
    if (!J3_LoadModelFromFile(model, *path)) return false;

    // The scale is multiplied into the placement that the model has already, so it adds to earlier
    // steps. A disabled model gets its shape but keeps its placement.
    if (!model.is_disabled) J3_MulScale(J3_SetModelTransform(model), scale, scale, scale);
    mark_moved(model);
    // It comes last, so that the matrices of the frames are worked out with the new scale in them.
    J3_TransformModel(model);
    return true;
}

// Only a model without a shape takes one.
template <void (*make)(J3Model&, CallArguments&)>
bool shaping(J3Model& model, CallArguments& arguments)
{
    // A second call, such as makeBox after makePlane, stops here before any argument is read. Once
    // a maker has run the answer is true, as the makers themselves return nothing.
    if (model.root) return false;
    make(model, arguments);
    return true;
}

void J3i_Model3D_MakePlane(J3Model& model, CallArguments& arguments)
{
    J3Material* const material = arguments.object<J3Material>();
    // The size is taken as three numbers, though a plane uses two. The third is read and dropped.
    const VECTOR3 size = arguments.vector(kUnitSize);
    J3_MakePlane(model, material, size.x, size.y);
}

void J3i_Model3D_MakeBox(J3Model& model, CallArguments& arguments)
{
    J3Material* const material = arguments.object<J3Material>();
    const VECTOR3 size = arguments.vector(kUnitSize);
    J3_MakeBox(model, material, size.x, size.y, size.z);
}

void J3i_Model3D_MakeCube(J3Model& model, CallArguments& arguments)
{
    std::array<J3Material*, 6> faces;
    // Six materials come before the size, so the size begins at argument 6, counted from 0. The
    // loop fills the whole array, which starts out without values.
    for (J3Material*& face : faces) face = arguments.object<J3Material>();
    const VECTOR3 size = arguments.vector(kUnitSize);
    J3_MakeCube(model, faces, size.x, size.y, size.z);
}

void J3i_Model3D_MakePage(J3Model& model, CallArguments& arguments)
{
    J3Material* const page = arguments.object<J3Material>();
    // The order of the statements is the order of the arguments: page, shadow, size. As with a
    // plane, the third number of the size goes unused.
    J3Material* const shadow = arguments.object<J3Material>();
    const VECTOR3 size = arguments.vector(kUnitSize);
    J3_MakePage(model, page, shadow, size.x, size.y);
}

void J3i_Model3D_FlipPage(J3Model& model, CallArguments& arguments)
{
    arguments.let_each_stand_alone();
    const auto mode = PageTurn(arguments.integer());
    std::array<int32_t, 4> points;
    // The division goes from fixed point to whole numbers and drops the fraction towards zero:
    // 10.7 becomes 10, and -10.7 becomes -10.
    for (int32_t& coordinate : points) coordinate = arguments.fixed() / kFixedOne;
    turn_page(model, mode, points[0], points[1], points[2], points[3]);
}

// A named frame is not in its own list.
ScriptValue J3i_Model3D_ChildrenList(J3Model& model, CallArguments& arguments)
{
    const ModelPart part = chosen_part(model, arguments);
    // Made before the frame is tested, so a name that is not found, or a model without a shape,
    // gives an empty array and not null.
    ScriptValue array = make_array(arguments.engine);
    if (!part.frame) return array;
    for_each_frame(*part.frame, [&](const J3Frame& frame) {
        // Frames are told apart by address, not by name. For the whole model the root is listed
        // too.
        if (part.is_whole || &frame != part.frame)
            append_element(*array.object(), frame.name.view());
    });
    return array;
}

// ---- Switches that the model and each of its frames have

template <bool J3Model::*of_model, bool J3Frame::*of_frame>
struct Switch {
    // Finds the one flag that a call means, so that setting and reading cannot differ about it.
    // For the whole model it is the model's own flag and not that of its root, which is why a
    // model without a shape has one as well.
    static bool* chosen(J3Model& model, CallArguments& arguments)
    {
        const ModelPart part = chosen_part(model, arguments);
        if (part.is_whole) return &(model.*of_model);
        return part.frame ? &(part.frame->*of_frame) : nullptr;
    }

    template <bool (CallArguments::*take_flag)()>
    static void set(J3Model& model, CallArguments& arguments)
    {
        // The flag has to be read before chosen is called, for the name of the frame follows it in
        // the arguments.
        const bool is_on = (arguments.*take_flag)();
        // A change to a frame is reported on the model that holds it.
        if (bool* const flag = chosen(model, arguments)) change(model, *flag, is_on);
    }

    static bool get(J3Model& model, CallArguments& arguments)
    {
        const bool* const flag = chosen(model, arguments);
        return flag && *flag;
    }
};

using Visible = Switch<&J3Model::is_visible, &J3Frame::is_visible>;
using DepthTest = Switch<&J3Model::wants_depth_test, &J3Frame::wants_depth_test>;

void J3i_Model3D_SetDisable(J3Model& model, CallArguments& arguments)
{
    // Set without marking anything. The flag is asked later, by the methods that place the model
    // and by the scaling in loadFile.
    model.is_disabled = arguments.is_not_false();
}

// ---- What only frames have

template <auto get>
auto of_frame(J3Model& model, CallArguments& arguments)
{
    const J3Frame* const frame = chosen_part(model, arguments).frame;
    // The empty value has the type that the getter returns, so one template gives 0 for a depth
    // and false for a switch. Without a name it is the root that is read.
    return frame ? get(*frame) : decltype(get(*frame)){};
}

void J3i_Model3D_SetDepth(J3Model& model, CallArguments& arguments)
{
    const int32_t layer = arguments.integer();
    const ModelPart part = chosen_part(model, arguments);
    // The last argument tells whether the root stands for the whole model or a single frame was
    // named.
    if (part.frame) J3_SetFrameDepth(*part.frame, layer, part.is_whole);
}

bool J3i_Model3D_SetGPUSkinning(J3Model& model, CallArguments& arguments)
{
    const bool is_on = arguments.is_not_false();
    const ModelPart part = chosen_part(model, arguments);
    // Both functions have the same form, so the choice is made once. The frame is tested before
    // the call, and a missing one gives false.
    const auto set = part.is_whole ? J3_SetFramesGPUSkin : J3_SetOneFrameGPUSkin;
    return part.frame && set(*part.frame, is_on);
}

void J3i_Model3D_SetBillboard(J3Model& model, CallArguments& arguments)
{
    const bool is_on = arguments.is_not_false();
    J3Frame* const frame = chosen_part(model, arguments).frame;
    // For the whole model only the root is compared and set. Setting the value it has already ends
    // here, so the model is not marked as moved for nothing.
    if (!frame || J3_GetFrameBillboard(*frame) == is_on) return;
    J3_SetFrameBillboard(*frame, is_on);
    mark_moved(model);
}

// ---- Materials and projectors

// For a part, whether all frames that it means are as the test says.
bool holds_throughout(const ModelPart& part, const auto& test)
{
    // The part must have a frame; both callers test that first. A named frame is judged alone,
    // while for the whole model each visited frame must pass too.
    bool holds = test(*part.frame);
    if (part.is_whole) for_each_frame(*part.frame, [&](J3Frame& each) { holds &= test(each); });
    return holds;
}

// The arguments name the part, and in a frame the mesh.
void give_material(J3Model& model, J3Material* material, CallArguments& arguments)
{
    const ModelPart part = chosen_part(model, arguments);
    const auto has_it = [&](const J3Frame& frame) {
        // A frame without meshes passes, since all_of is true for an empty list. With meshes of
        // materials A and B, giving B finds A and goes on; with B and B there is nothing to do.
        return std::ranges::all_of(
            frame.meshes, [&](const J3Mesh& mesh) { return mesh.material.get() == material; });
    };
    // The test looks at all the meshes of the frame, whichever mesh the call names. If they all
    // have the material, the number of the mesh is not even read.
    if (!part.frame || holds_throughout(part, has_it)) return;
    if (part.is_whole) {
        J3_SetFrameAllMaterial(*part.frame, material);
    } else {
        // The number of the mesh follows the name of the frame, so it can be taken only after
        // chosen_part. For the whole model there is none to take.
        J3_SetFrameMaterial(*part.frame, material, arguments.integer());
    }
    mark_changed(model);
}

ScriptValue J3i_Model3D_SetMaterial(J3Model& model, CallArguments& arguments)
{
    // There are two levels here: empty when the argument is neither a material nor null, and a
    // null pointer when the script passed null, which takes the material away.
    const auto material = arguments.material_or_null();
    if (!material) return {};
    give_material(model, *material, arguments);
    // The answer depends on the model having a shape, not on the frame being found. Without a
    // shape it is made from null.
    return wrapper_of(arguments.engine, model.root ? *material : nullptr);
}

J3Material* J3i_Model3D_GetMaterial(J3Model& model, CallArguments& arguments)
{
    J3Frame* const frame = chosen_part(model, arguments).frame;
    // The number of the mesh is read only once there is a frame to look in.
    const J3Mesh* const mesh = frame ? J3_GetFrameMesh(*frame, arguments.integer()) : nullptr;
    return mesh ? mesh->material.get() : nullptr;
}

bool J3i_Model3D_RemoveMaterial(J3Model& model, CallArguments& arguments)
{
    give_material(model, nullptr, arguments);
    // True even if there was nothing to take away or the frame is not there.
    return true;
}

void give_camera_map(J3Model& model, const J3Name& camera, CallArguments& arguments)
{
    const ModelPart part = chosen_part(model, arguments);
    const auto has_it = [&](const J3Frame& frame) { return frame.camera_map == camera.view(); };
    // Nothing is set or marked when every frame that is meant has this camera already.
    if (!part.frame || holds_throughout(part, has_it)) return;
    (part.is_whole ? J3_SetFrameAllCameraMap : J3_SetFrameCameraMap)(*part.frame, camera);
    mark_changed(model);
}

ScriptValue J3i_Model3D_SetCameraMap(J3Model& model, CallArguments& arguments)
{
    const ScriptValue& camera = arguments.any();
    // After a string the next line returns, because a string is not null. So a name sets the map
    // and gives an empty value, null clears the map and gives null, and anything else changes
    // nothing.
    if (camera.is_string()) give_camera_map(model, camera.string().view(), arguments);
    if (!camera.is_null()) return {};
    give_camera_map(model, {}, arguments);
    return nullptr;
}

ScriptValue J3i_Model3D_GetCameraMap(J3Model& model, CallArguments& arguments)
{
    const J3Frame* const frame = chosen_part(model, arguments).frame;
    // A missing frame and a frame without a map give the same null.
    if (!frame || !frame->camera_map) return nullptr;
    return std::string_view(*frame->camera_map);
}

bool J3i_Model3D_RemoveCameraMap(J3Model& model, CallArguments& arguments)
{
    give_camera_map(model, {}, arguments);
    return true;
}

// The two switches take their flags differently: setVisible through is_not_false, setDepthTest
// through is_true. getDisable reads the model's field directly and looks at no frame name.
constexpr ClassMethod kOwnMethods[] = {
    method_3d<J3i_Model3D_Clone>("clone"),
    method_3d<name_of<J3Model>>("getName"),
    method_3d<name_of<J3Model>>("toString"),

    method_3d<J3i_Model3D_LoadFile>("loadFile"),
    method_3d<shaping<J3i_Model3D_MakePlane>>("makePlane"),
    method_3d<shaping<J3i_Model3D_MakeBox>>("makeBox"),
    method_3d<shaping<J3i_Model3D_MakeCube>>("makeCube"),
    method_3d<shaping<J3i_Model3D_MakePage>>("makePage"),
    method_3d<J3i_Model3D_FlipPage>("flipPage"),
    method_3d<J3i_Model3D_ChildrenList>("childrenList"),

    method_3d<Visible::set<&CallArguments::is_not_false>>("setVisible"),
    method_3d<Visible::get>("getVisible"),
    method_3d<DepthTest::set<&CallArguments::is_true>>("setDepthTest"),
    method_3d<DepthTest::get>("getDepthTest"),
    method_3d<J3i_Model3D_SetDisable>("setDisable"),
    method_3d<field_of<J3Model, &J3Model::is_disabled>>("getDisable"),
    method_3d<J3i_Model3D_SetDepth>("setDepth"),
    method_3d<of_frame<J3_GetFrameDepth>>("getDepth"),
    method_3d<J3i_Model3D_SetGPUSkinning>("setGPUSkinning"),
    method_3d<of_frame<J3_GetOneFrameGPUSkin>>("getGPUSkinning"),
    method_3d<J3i_Model3D_SetBillboard>("setBillboard"),
    method_3d<of_frame<J3_GetFrameBillboard>>("getBillboard"),

    method_3d<J3i_Model3D_SetMaterial>("setMaterial"),
    method_3d<J3i_Model3D_GetMaterial>("getMaterial"),
    method_3d<J3i_Model3D_RemoveMaterial>("removeMaterial"),
    method_3d<J3i_Model3D_SetCameraMap>("setCameraMap"),
    method_3d<J3i_Model3D_GetCameraMap>("getCameraMap"),
    method_3d<J3i_Model3D_RemoveCameraMap>("removeCameraMap"),
};

// The placement methods are defined in another file, but are constant initialised. They are
// therefore ready when this join runs, in whatever order the files start up.
const auto kMethods = joined(kOwnMethods, placement_methods);

}  // namespace

constinit const ClassRow model_3d_row = row_3d<J3i_Model3D_Create>(ObjectType::model_3d, kMethods);
