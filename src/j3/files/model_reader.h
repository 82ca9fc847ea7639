// Reads the chunk of a model: its frames, with their meshes, materials, skins and morph targets.
//
// This is the door at which all counts and indices of a mesh are checked. Siblings and meshes end
// up in the reverse order of the file.

#pragma once

#include "j3/files/chunks.h"
#include "j3/scene/model.h"

// The frames take the place of those that the model has; a name that it has stays. The model is
// visible afterwards if it got a mesh or more than one frame. Of a damaged file it keeps what came
// before the damage.
void j3f_DecodeModel(ChunkReader chunk, J3Model& model);
