#include "j3/scene/model.h"

#include "j3/mesh/page_mesh.h"
#include "j3/mesh/primitive_meshes.h"
#include "j3/scene/world.h"

namespace {

void add_mesh_with(J3Frame& frame, J3Mesh mesh, J3Material* material)
{
    J3_SetMeshMaterial(mesh, material);
    J3_AddMesh(frame, std::move(mesh), false);
}

Owned<J3Frame> frame_of_primitive(const J3Name& name, J3Mesh mesh, J3Material* material,
                                  const VECTOR3& size)
{
    Owned<J3Frame> frame = J3_CreateFrame(name);
    add_mesh_with(*frame, std::move(mesh), material);
    J3_MakeBoundModelForStaticMesh(*frame->bound, size.x, size.y, size.z);
    return frame;
}

}  // namespace

Shared<J3Model> J3_CreateModel(J3Context& context, bool static_buffers)
{
    auto model = make_shared_value<J3Model>(context);
    model->has_static_buffers = static_buffers;
    return model;
}

Shared<J3Model> J3_CopyModel(const J3Model& original, const std::optional<J3Name>& name)
{
    if (!original.root) return nullptr;
    Shared<J3Model> copy = J3_CreateModel(original.context, original.has_static_buffers);
    copy->name = name.value_or(original.name);
    copy->is_visible = original.is_visible;
    copy->wants_depth_test = original.wants_depth_test;
    copy->is_disabled = original.is_disabled;
    if (original.placement) copy->placement = make_owned<J3Transform>(*original.placement);
    set_root_frame(*copy, J3_CopyFrame(*original.root, true));
    return copy;
}

J3Frame& set_root_frame(J3Model& model, Owned<J3Frame> root)
{
    mark_frames_changed(model);
    model.root = std::move(root);
    J3_SetRoot(*model.root, &model);
    return *model.root;
}

void mark_frames_changed(J3Model& model)
{
    if (!model.frames_by_name.empty()) model.frames_by_name.clear();
    mark_moved(model);
    if (model.world) model.world->flags |= kWorldRebuild;
}

J3Frame* find_frame(J3Model& model, const J3Name& name)
{
    if (model.root && model.frames_by_name.empty()) {
        HashMap<std::string_view, J3Frame*> index;
        for_each_frame(*model.root,
                       [&](J3Frame& frame) { index.try_emplace(frame.name.view(), &frame); });
        model.frames_by_name = std::move(index);
    }
    const auto found = model.frames_by_name.find(name.view());
    return found == model.frames_by_name.end() ? nullptr : found->second;
}

J3Frame* J3_FindFrameInObjects(const ObjectList<J3Model>& models, const J3Name& name)
{
    for (const Shared<J3Model>& model : models) {
        if (J3Frame* const frame = find_frame(*model, name)) return frame;
    }
    return nullptr;
}

J3Transform& J3_SetModelTransform(J3Model& model)
{
    if (!model.placement) model.placement = make_owned<J3Transform>();
    return *model.placement;
}

bool J3_TransformModel(J3Model& model)
{
    if (!model.root || !model.moved) return false;
    J3_TransformFrame(*model.root, J3_GetModelTransform(model), true);
    return true;
}

void J3_MakePlane(J3Model& model, J3Material* material, VFIXED width, VFIXED height)
{
    set_root_frame(model, frame_of_primitive("root", J3_CreatePlaneMesh(width, height), material,
                                             {width, height, 0}));
}

void J3_MakeBox(J3Model& model, J3Material* material, VFIXED width, VFIXED height, VFIXED depth)
{
    set_root_frame(model, frame_of_primitive("root", J3_CreateBoxMesh(width, height, depth),
                                             material, {width, height, depth}));
}

void J3_MakeCube(J3Model& model, const std::array<J3Material*, 6>& materials, VFIXED width,
                 VFIXED height, VFIXED depth)
{
    constexpr const char* names[] = {"face0", "face1", "face2", "face3", "face4", "face5"};

    Owned<J3Frame> root = J3_CreateFrame("root");
    for (size_t face = 0; face < materials.size(); ++face) {
        root->children.push_back(
            frame_of_primitive(names[face], J3_CreateCubeMesh(width, height, depth, BoxFace(face)),
                               materials[face], {width, height, depth}));
    }
    set_root_frame(model, std::move(root));
}

void J3_MakePage(J3Model& model, J3Material* page_material, J3Material* shadow_material,
                 VFIXED width, VFIXED height)
{
    PageMeshes meshes = J3_CreatePageMesh(width, height);
    Owned<J3Frame> root = J3_CreateFrame("root");
    add_mesh_with(*root, std::move(meshes.self_shadow), shadow_material);
    add_mesh_with(*root, std::move(meshes.drop_shadow), shadow_material);
    add_mesh_with(*root, std::move(meshes.page), page_material);
    set_root_frame(model, std::move(root));
}

void turn_page(J3Model& model, PageTurn mode, int32_t ax, int32_t ay, int32_t bx, int32_t by)
{
    if (!model.root || model.root->meshes.size() != 3) return;
    Vector<J3Mesh>& meshes = model.root->meshes;
    J3_MakePageMesh(meshes[0], mode, ax, ay, bx, by);
    J3_MakePageDropShadowMesh(meshes[1], meshes[0]);
    J3_MakePageSelfShadowMesh(meshes[2], meshes[0]);
    mark_changed(model);
}

J3Frame& J3_AddFrame(J3Model& model, J3Frame* parent, const J3Name& name)
{
    if (!parent) parent = model.root.get();
    if (!parent) return set_root_frame(model, J3_CreateFrame(name));
    return J3_AddChild(*parent, J3_CreateFrame(name));
}

std::optional<MATRIX4> J3_GetModelBoneTransform(J3Model& model, const J3Name& frame)
{
    const J3Frame* const found = find_frame(model, frame);
    if (!found) return {};
    return found->combined;
}
