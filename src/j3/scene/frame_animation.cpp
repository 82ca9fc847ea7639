#include "j3/scene/frame_animation.h"

#include <algorithm>

#include "j3/mesh/mesh_deform.h"

void J3_BindBoneFrame(const ObjectList<J3Model>& models, J3Frame& frame)
{
    const auto find = [&](const J3Name& name) {
        J3Frame* const own = frame.model ? find_frame(*frame.model, name) : nullptr;
        return own ? own : J3_FindFrameInObjects(models, name);
    };
    for (J3Mesh& mesh : frame.meshes) {
        if (!mesh.base->skin) continue;
        const Bone* bone = mesh.base->skin->bones.data();
        for (BoneMover& mover : bone_movers_of(mesh)) {
            if (J3Frame* const found = find(bone++->name)) mover.frame = found;
        }
    }
    frame.bones_are_bound = true;
}

void J3_AnimateMeshes(J3Frame& frame, const ObjectList<J3Model>& models, bool lighting)
{
    if (frame.meshes.empty()) return;
    if (frame.is_skinned && !frame.bones_are_bound) J3_BindBoneFrame(models, frame);

    bool changes_shape = false;
    for (J3Mesh& mesh : frame.meshes) {
        if (can_deform(mesh)) {
            deform_mesh(mesh, lighting || (mesh.material && mesh.material->effect));
            changes_shape = true;
        }
        if (mesh.base->page) changes_shape = true;
    }

    if (!changes_shape && frame.bound && frame.bound->corner_count > 0) return;
    if (has_gpu_skin(frame)) return frame.bound.reset();
    if (!frame.bound) frame.bound.emplace();
    J3_ResetBoundModel(*frame.bound);
    for (J3Mesh& mesh : frame.meshes) J3_MakeBoundModel(*frame.bound, mesh);
}

bool has_gpu_skin(const J3Frame& frame)
{
    return std::ranges::any_of(frame.meshes,
                               [](const J3Mesh& mesh) { return bool(mesh.base->gpu_skin); });
}

void J3_AnimateFrame(J3Frame& tree, const ObjectList<J3Model>& models, bool lighting)
{
    for_each_frame(tree, [&](J3Frame& frame) {
        if (frame.is_visible) J3_AnimateMeshes(frame, models, lighting);
    });
}

bool J3_AnimateModel(J3Model& model, const ObjectList<J3Model>& models, bool lighting)
{
    if (!model.is_visible || !model.root) return false;
    J3_AnimateFrame(*model.root, models, lighting);
    return true;
}
