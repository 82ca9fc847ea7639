// Lets GL apply the bones of a mesh. It takes twelve bones, and four of them for a vertex.
//
// This is a property of the base, so it holds for all copies of a model. Nobody knows what such a
// mesh covers on the screen, so its world is drawn anew as a whole.

#pragma once

#include <array>

#include "j3/engine/gl_name.h"
#include "j3/mesh/mesh.h"

inline constexpr size_t kMaxGpuBones = 12;

// As GL reads them. Bone numbers are 16.16 too.
struct GpuInfluences {
    std::array<VFIXED, 4> bones = {}, weights = {};
};
static_assert(sizeof(GpuInfluences::bones) == 16);

// The first four, in their order. Of more, the heaviest four, with weights that add up to 1.0.
GpuInfluences strongest_influences(std::span<const Influence> influences);

struct J3SkinBuffer {
    GLName bones, weights;
};

// False for a base without bones or with too many.
bool J3_CreateSkinBuffer(J3MeshBase& base);

// False when it had none.
bool J3_ReleaseSkinBuffer(J3MeshBase& base);

// Of the first mesh with bones.
bool J3_GetOneFrameGPUSkin(const J3Frame& frame);

// For the meshes of a frame; of a whole tree. True when that worked for one of them at least. The
// model is marked.
bool J3_SetOneFrameGPUSkin(J3Frame& frame, bool on);
bool J3_SetFramesGPUSkin(J3Frame& tree, bool on);
