// A model is a tree of frames that stands in a world as one thing.
//
// It gets its frames from a file, from another model, or from one of the four builders, and may do
// so while it is in a world. It is in one world at most.

#pragma once

#include <array>
#include <optional>
#include <string_view>

#include "j3/engine/object_list.h"
#include "j3/scene/frame.h"

struct J3World;

struct J3Model : J3ObjectHeader {
    using J3ObjectHeader::J3ObjectHeader;

    Owned<J3Frame> root;           // none until it gets a shape; set by set_root_frame
    Owned<J3Transform> placement;  // made on first use
    Link<J3World> world;

    bool is_visible = true;
    bool wants_depth_test = false;    // also where the world has none
    bool is_disabled = false;         // scripts and animations do not move it
    bool has_static_buffers = false;  // its meshes from files are drawn from copies in GL

    // What the next preparation of its world has to see to.
    bool changed = false;
    bool moved = false;

    // The first frame of each name. It is empty until somebody asks, and after the tree changed.
    HashMap<std::string_view, J3Frame*> frames_by_name;
};

Shared<J3Model> J3_CreateModel(J3Context& context, bool static_buffers = true);

// The copy is in no world. It shares the geometry unless it is a page, and has materials of its
// own. None for a model without frames.
Shared<J3Model> J3_CopyModel(const J3Model& original, const std::optional<J3Name>& name = {});

inline void J3_SetModelName(J3Model& model, const J3Name& name) { model.name = name; }

// Call it when the model or one of its frames looks different.
inline void mark_changed(J3Model& model)
{
    model.changed = true;
    mark_changed(static_cast<J3ObjectHeader&>(model));
}

// Call it when the model or one of its frames has been placed anew.
inline void mark_moved(J3Model& model)
{
    model.moved = true;
    mark_changed(static_cast<J3ObjectHeader&>(model));
}

// ---- Frames

// The tree takes the place of the one that the model has.
J3Frame& set_root_frame(J3Model& model, Owned<J3Frame> root);

// For who changes the tree, or the names, meshes or layers in it. The functions of frame.h do it.
void mark_frames_changed(J3Model& model);

// The first frame of this name: in the model; in the first model that has one. Null for none.
J3Frame* find_frame(J3Model& model, const J3Name& name);
J3Frame* J3_FindFrameInObjects(const ObjectList<J3Model>& models, const J3Name& name);

// ---- Places

// The placement, which is made now if there is none; its matrix, or null.
J3Transform& J3_SetModelTransform(J3Model& model);
inline const MATRIX4* J3_GetModelTransform(const J3Model& model)
{
    return model.placement ? &model.placement->composed : nullptr;
}

// Works out the combined matrices if the model has moved, and tells whether it did. The mark stays.
bool J3_TransformModel(J3Model& model);

// ---- Builders
//
// Each gives the model a root named "root", around the origin. Materials may be null.

void J3_MakePlane(J3Model& model, J3Material* material, VFIXED width, VFIXED height);
void J3_MakeBox(J3Model& model, J3Material* material, VFIXED width, VFIXED height, VFIXED depth);

// A box whose faces are the frames "face0" to "face5", in the order of BoxFace.
void J3_MakeCube(J3Model& model, const std::array<J3Material*, 6>& materials, VFIXED width,
                 VFIXED height, VFIXED depth);

// The meshes of the root are the page, its drop shadow and its own shadow, in this order.
void J3_MakePage(J3Model& model, J3Material* page_material, J3Material* shadow_material,
                 VFIXED width, VFIXED height);

// Turns a model that J3_MakePage has built, with its shadows, and marks it. Others keep their
// shape.
void turn_page(J3Model& model, PageTurn mode, int32_t ax, int32_t ay, int32_t bx, int32_t by);

// ---- The player calls none of this

inline const J3Name& J3_GetModelName(const J3Model& model) { return model.name; }

// A new frame: the first child of `parent`, without one that of the root, without that the root.
J3Frame& J3_AddFrame(J3Model& model, J3Frame* parent, const J3Name& name = {});

// The combined matrix of a frame.
std::optional<MATRIX4> J3_GetModelBoneTransform(J3Model& model, const J3Name& frame);
