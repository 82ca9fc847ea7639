// A frame is a node in the tree of a model: a place, the meshes that stand there, and its children.
//
// A frame belongs to its parent, a root to its model. Cameras and lights may own single frames.
// Change the tree, its names, meshes and layers only through the functions here: they tell the
// model and its world. After setting other fields, call mark_changed or mark_moved on the model.
// Walks of a tree recurse, so files may not nest frames without limit.

#pragma once

#include <cstdint>
#include <optional>

#include "j3/mesh/mesh.h"
#include "j3/scene/bound_volume.h"
#include "j3/scene/placement.h"

struct J3Model;
struct J3PlayInfo;

struct J3Frame : LinkTarget {
    J3Name name;
    Link<J3Model> model;
    Vector<Owned<J3Frame>> children;  // the newest first
    Vector<J3Mesh> meshes;            // the newest first

    MATRIX4 local;                 // from files and animations
    Owned<J3Transform> placement;  // from scripts; made on first use
    MATRIX4 combined;              // parent x local x placement, as of the last J3_TransformFrame

    // The channel or single animation that has set the local matrix last, and the one that has bent
    // the first mesh.
    Link<J3PlayInfo> placed_by, bent_by;

    // Around the meshes. There is none without meshes, or while GL applies their bones.
    std::optional<J3BoundModel> bound;

    bool is_visible = true;         // says nothing about its children
    bool wants_depth_test = false;  // also where the world has none
    bool is_billboard = false;      // it faces the camera
    bool is_skinned = false;        // bones place its meshes, and its own matrices do not
    bool bones_are_bound = false;   // their frames have been looked up
    int32_t depth_layer = 0;        // larger ones are drawn first
    uint32_t flags = 0;             // files carry them; nothing looks at them

    // The camera of the world that projects the textures. Scripts can tell an empty name from none.
    std::optional<String> camera_map;
};

// Visits a frame and then the trees of its children, in their order.
template <class Frame, class Visit>
void for_each_frame(Frame& frame, const Visit& visit)
{
    visit(frame);
    for (const Owned<J3Frame>& child : frame.children) for_each_frame<Frame>(*child, visit);
}

// ---- The tree

Owned<J3Frame> J3_CreateFrame(const J3Name& name = {});

// The copy is in no model. Its meshes stand in reverse order, but for those of a page; its
// children, if it is `deep`, in the same.
Owned<J3Frame> J3_CopyFrame(const J3Frame& original, bool deep);

// Tells a whole tree which model it is in.
void J3_SetRoot(J3Frame& frame, J3Model* model);

// The first frame of this name in the order of for_each_frame, or null; also for a null tree. From
// the root of a model it takes the same time for any size of tree.
J3Frame* J3_FindFrame(J3Frame* tree, const J3Name& name);

// ---- Meshes and their looks

// The mesh becomes the first one. The frame gets a volume, which grows only when asked to.
void J3_AddMesh(J3Frame& frame, J3Mesh mesh, bool grow_bound);

// Null when there is none at this place.
J3Mesh* J3_GetFrameMesh(J3Frame& frame, int32_t index);

// Of one mesh, if there is such; of all meshes in the tree. Null takes materials away.
void J3_SetFrameMaterial(J3Frame& frame, J3Material* material, int32_t index);
void J3_SetFrameAllMaterial(J3Frame& tree, J3Material* material);

// An empty name means no projector.
void J3_SetFrameCameraMap(J3Frame& frame, const J3Name& camera);
void J3_SetFrameAllCameraMap(J3Frame& tree, const J3Name& camera);

// A skinned frame cannot be one.
inline void J3_SetFrameBillboard(J3Frame& frame, bool on)
{
    frame.is_billboard = on && !frame.is_skinned;
}
inline bool J3_GetFrameBillboard(const J3Frame& frame) { return frame.is_billboard; }

// True when a layer has changed.
bool J3_SetFrameDepth(J3Frame& frame, int32_t layer, bool recursive);
inline int32_t J3_GetFrameDepth(const J3Frame& frame) { return frame.depth_layer; }

// ---- Places

// The placement, which is made now if there is none; its matrix, or null.
J3Transform& J3_SetFrameTransform(J3Frame& frame);

// Works out the combined matrix. `parent` may be null.
void J3_TransformFrame(J3Frame& frame, const MATRIX4* parent, bool recursive);

inline VECTOR3 J3_GetCombinedPos(const J3Frame& frame) { return translation_of(frame.combined); }

// What brings the shown vertices of its meshes into the world; null when they are there already.
inline const MATRIX4* matrix_of_meshes(const J3Frame& frame)
{
    return frame.is_skinned ? nullptr : &frame.combined;
}

// ---- On the screen

// Whether the frame has to be drawn in the current world.
inline bool J3_IsRanderableFrame(const J3Context& context, const J3Frame& frame)
{
    return frame.is_visible &&
           (!J3_GetFrustumCullEnabled(context) || (frame.bound && frame.bound->is_visible));
}

// ---- The player calls none of this

// The frame becomes the first child, and its tree part of the parent's model.
J3Frame& J3_AddChild(J3Frame& parent, Owned<J3Frame> child);

// Takes a child out of the tree and hands it over; none for any other frame.
Owned<J3Frame> J3_DeleteChild(J3Frame& parent, const J3Frame& child);

inline const J3Name& J3_GetFrameName(const J3Frame& frame) { return frame.name; }
void J3_SetFrameName(J3Frame& frame, const J3Name& name);

// The first material of this name in the tree, or null.
J3Material* J3_FindMaterial(const J3Frame& tree, const J3Name& name);

// The matrix of the placement, or null.
inline const MATRIX4* J3_GetFrameTransform(const J3Frame& frame)
{
    return frame.placement ? &frame.placement->composed : nullptr;
}

// Sets the local matrix, and the combined one until it is worked out.
inline void J3_SetFrameAnimated(J3Frame& frame, const MATRIX4& m)
{
    frame.local = frame.combined = m;
}

// Move the placement along its own axes: by a vector; by a distance in a direction. The combined
// matrix shows it at once.
void J3_SetTranslateXYZ(J3Frame& frame, VFIXED x, VFIXED y, VFIXED z);
void J3_SetTranslate(J3Frame& frame, VFIXED distance, VFIXED x, VFIXED y, VFIXED z);

// Has nothing to do: a placement keeps its own matrix up to date.
inline void j3_UpdateFrameMatrix() {}

// Adds what the visible frames of the tree cover.
void J3_GetInnerFrameRect(const J3Frame& tree, ViewRect& rect);
