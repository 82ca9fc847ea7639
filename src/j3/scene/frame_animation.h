// Brings the meshes of frames into the shape that their bones and animations give them, and keeps
// the volumes around them.
//
// The combined matrices must be up to date. Bones are looked up by name in `models`, those of the
// world. Without lighting, normals are only computed for materials that mirror or have bumps.

#pragma once

#include "j3/scene/model.h"

// In the frame's own model first. Bones whose frame is not there keep the one they have.
void J3_BindBoneFrame(const ObjectList<J3Model>& models, J3Frame& frame);

// The meshes of one frame.
void J3_AnimateMeshes(J3Frame& frame, const ObjectList<J3Model>& models, bool lighting);

// Whether GL applies the bones of a mesh of the frame. Nobody knows then what the frame covers.
bool has_gpu_skin(const J3Frame& frame);

// ---- The player calls none of this

// The meshes of all visible frames: of a tree; of a model, with false when it shows nothing.
void J3_AnimateFrame(J3Frame& tree, const ObjectList<J3Model>& models, bool lighting);
bool J3_AnimateModel(J3Model& model, const ObjectList<J3Model>& models, bool lighting);
