// A small scene that has every chunk of the 3D files at least once. Its camera sees all of it.

#pragma once

#include "authoring/writers/scenes/scene_file_writer.h"

// The models are "figure", with bones, "shapes", whose meshes bend, and "stage", which carries the
// camera and the light. Every mesh has an even number of triangles. Textures name files that do not
// exist.
FileScene sample_scene();
