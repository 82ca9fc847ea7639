/*
 * Builds, copies, searches and changes trees of frames, and works out where each frame stands.
 * Parents own their children, and each frame also links to the model it is in. Changes to
 * children, names, meshes and depth layers are passed on to that model, while materials, camera
 * maps and matrices are changed without telling it. Combined matrices flow from parent to child in
 * J3_TransformFrame.
 */
#include "j3/scene/frame.h"

#include <algorithm>

#include "j3/scene/model.h"

namespace {

void tell_model(const J3Frame& frame)
{
    if (frame.model) mark_frames_changed(*frame.model);
}

// Goes depth first, a frame before its children, and stops at the first match, so of two frames
// with one name the earlier in that order wins.
J3Frame* j3_FindInnerFrame(J3Frame& frame, const J3Name& name)
{
    if (frame.name == name) return &frame;
    for (const Owned<J3Frame>& child : frame.children) {
        if (J3Frame* const found = j3_FindInnerFrame(*child, name)) return found;
    }
    return nullptr;
}

}  // namespace

Owned<J3Frame> J3_CreateFrame(const J3Name& name)
{
    auto frame = make_owned<J3Frame>();
    frame->name = name;
    return frame;
}

// The model, the links to animations and the mark for bound bones are not copied, so the copy
// starts without them. The placement is duplicated, and moving one frame leaves the other alone.
Owned<J3Frame> J3_CopyFrame(const J3Frame& original, bool deep)
{
    Owned<J3Frame> copy = J3_CreateFrame(original.name);
    copy->local = original.local;
    if (original.placement) copy->placement = make_owned<J3Transform>(*original.placement);
    copy->combined = original.combined;
    copy->bound = original.bound;
    // While frustum culling is on, the copy is not drawn until its own volume has been found
    // visible.
    if (copy->bound) copy->bound->is_visible = false;
    copy->is_visible = original.is_visible;
    copy->wants_depth_test = original.wants_depth_test;
    copy->is_billboard = original.is_billboard;
    copy->is_skinned = original.is_skinned;
    copy->depth_layer = original.depth_layer;
    copy->flags = original.flags;
    copy->camera_map = original.camera_map;

    for (const J3Mesh& mesh : original.meshes) copy->meshes.push_back(J3_CopyMesh(mesh));
    const bool is_page = !copy->meshes.empty() && copy->meshes.front().base->page;
    if (!is_page) std::ranges::reverse(copy->meshes);
    if (deep) {
        for (const Owned<J3Frame>& child : original.children)
            copy->children.push_back(J3_CopyFrame(*child, true));
    }
    return copy;
}

// Does not tell the model itself; J3_AddChild and J3_DeleteChild do so afterwards, once for the
// whole change.
void J3_SetRoot(J3Frame& frame, J3Model* model)
{
    for_each_frame(frame, [&](J3Frame& each) { each.model = model; });
}

J3Frame* J3_FindFrame(J3Frame* tree, const J3Name& name)
{
    if (!tree) return nullptr;
    // Only the root of a model can use the model's own lookup, since for a smaller tree that could
    // return a frame outside it.
    if (tree->model && tree->model->root.get() == tree) return find_frame(*tree->model, name);
    return j3_FindInnerFrame(*tree, name);
}

void J3_AddMesh(J3Frame& frame, J3Mesh mesh, bool grow_bound)
{
    // The other meshes move up by one, so an index or pointer from J3_GetFrameMesh does not hold
    // across this call.
    frame.meshes.insert(frame.meshes.begin(), std::move(mesh));
    if (!frame.bound) frame.bound.emplace();
    if (grow_bound) J3_MakeBoundModel(*frame.bound, frame.meshes.front());
    tell_model(frame);
}

J3Mesh* J3_GetFrameMesh(J3Frame& frame, int32_t index)
{
    return index >= 0 && index < std::ssize(frame.meshes) ? &frame.meshes[size_t(index)] : nullptr;
}

void J3_SetFrameMaterial(J3Frame& frame, J3Material* material, int32_t index)
{
    if (J3Mesh* const mesh = J3_GetFrameMesh(frame, index)) J3_SetMeshMaterial(*mesh, material);
}

void J3_SetFrameAllMaterial(J3Frame& tree, J3Material* material)
{
    for_each_frame(tree, [&](J3Frame& frame) {
        for (J3Mesh& mesh : frame.meshes) J3_SetMeshMaterial(mesh, material);
    });
}

void J3_SetFrameCameraMap(J3Frame& frame, const J3Name& camera)
{
    // An empty name is stored as an empty string, not as an absent one, which keeps the two
    // distinguishable.
    frame.camera_map = String(camera.view());
}

void J3_SetFrameAllCameraMap(J3Frame& tree, const J3Name& camera)
{
    for_each_frame(tree, [&](J3Frame& frame) { J3_SetFrameCameraMap(frame, camera); });
}

bool J3_SetFrameDepth(J3Frame& frame, int32_t layer, bool recursive)
{
    bool changed = false;
    const auto set = [&](J3Frame& each) {
        // The exchange runs for every visited frame, even after a change was found. The model is
        // told once at the end, and not at all if every layer was already right.
        changed |= std::exchange(each.depth_layer, layer) != layer;
    };
    if (recursive) {
        for_each_frame(frame, set);
    } else {
        set(frame);
    }
    if (changed) tell_model(frame);
    return changed;
}

J3Transform& J3_SetFrameTransform(J3Frame& frame)
{
    if (!frame.placement) frame.placement = make_owned<J3Transform>();
    return *frame.placement;
}

// Without `recursive`, the children keep the combined matrices of an earlier pass, even though
// this frame may have moved.
void J3_TransformFrame(J3Frame& frame, const MATRIX4* parent, bool recursive)
{
    MATRIX4& combined = frame.combined;
    combined = frame.local;
    if (frame.placement) j3_MATRIX4_Multiply4x3(combined, frame.local, frame.placement->composed);
    // The result is written over its own right-hand operand, so the multiplication has to allow
    // that.
    if (parent) j3_MATRIX4_Multiply4x3(combined, *parent, combined);
    if (!recursive) return;
    for (const Owned<J3Frame>& child : frame.children) J3_TransformFrame(*child, &combined, true);
}

J3Frame& J3_AddChild(J3Frame& parent, Owned<J3Frame> child)
{
    // The frame lives behind its owning pointer, so the reference stays good when later insertions
    // shift the list.
    J3Frame& added = **parent.children.insert(parent.children.begin(), std::move(child));
    J3_SetRoot(added, parent.model.get());
    tell_model(parent);
    return added;
}

// Looks only among the direct children. The child is moved out before its place is erased, or
// erasing would destroy it.
Owned<J3Frame> J3_DeleteChild(J3Frame& parent, const J3Frame& child)
{
    const auto place = std::ranges::find(parent.children, &child, &Owned<J3Frame>::get);
    if (place == parent.children.end()) return nullptr;
    Owned<J3Frame> taken = std::move(*place);
    parent.children.erase(place);
    J3_SetRoot(*taken, nullptr);
    tell_model(parent);
    return taken;
}

void J3_SetFrameName(J3Frame& frame, const J3Name& name)
{
    frame.name = name;
    tell_model(frame);
}

J3Material* J3_FindMaterial(const J3Frame& tree, const J3Name& name)
{
    J3Material* found = nullptr;
    for_each_frame(tree, [&](const J3Frame& frame) {
        for (const J3Mesh& mesh : frame.meshes) {
            // The walk cannot stop early, so the test on `found` keeps a later match from
            // replacing the first.
            if (!found && mesh.material && mesh.material->name == name) found = mesh.material.get();
        }
    });
    return found;
}

void J3_SetTranslateXYZ(J3Frame& frame, VFIXED x, VFIXED y, VFIXED z)
{
    J3_MulTranslate(J3_SetFrameTransform(frame), x, y, z);
    // The placement is the last factor of the combined matrix, so the same step on its right gives
    // what a full pass would. The children follow only at the next J3_TransformFrame.
    j3_OP_MulTranslate(frame.combined, x, y, z);
}

void J3_SetTranslate(J3Frame& frame, VFIXED distance, VFIXED x, VFIXED y, VFIXED z)
{
    const VECTOR3 way = way_towards({x, y, z}, distance);
    J3_SetTranslateXYZ(frame, way.x, way.y, way.z);
}

// Adds to whatever `rect` already holds. A hidden frame is left out, but its visible children
// still count.
void J3_GetInnerFrameRect(const J3Frame& tree, ViewRect& rect)
{
    for_each_frame(tree, [&](const J3Frame& frame) {
        if (frame.is_visible && frame.bound) J3_UnionBoundModelRect(rect, *frame.bound);
    });
}
