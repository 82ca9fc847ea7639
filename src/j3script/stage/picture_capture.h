// Draws a scene or a material into a bitmap of scripts. With `keep`, a bitmap that was modified
// keeps its pixels under the drawing; otherwise it begins with its fill colour. Nothing happens
// when there is no target of its size.

#pragma once

#include "j3/scene/world.h"

struct BitmapDataRecord;

// The view is stretched over the whole bitmap. The scene moves one step on.
void capture_scene(BitmapDataRecord& bitmap, J3Scene& scene, bool keep);

// The picture keeps its proportions, and lies in the top left corner.
void capture_material(BitmapDataRecord& bitmap, J3Material& material, J3Side side, bool keep);
