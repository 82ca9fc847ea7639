// What all 3D objects of a movie share. There is one context for each script engine, and it
// outlives every object that was made in it.

#pragma once

#include <cstdint>
#include <string_view>

#include "base/affine_matrix.h"
#include "base/memory.h"

enum class J3Orientation : int32_t {
    upright = 0,
    quarter_turn = 1,
    half_turn = 2,
    three_quarter_turn = 3,
    mirrored_in_x = 4,
    mirrored_in_y = 5,
};

struct J3Context {
    J3Orientation orientation = J3Orientation::upright;
    VFIXED stage_scale = kFixedOne;  // height by width; views are stretched to undo it
    String base_directory;           // of relative file names; ends with a backslash unless empty
};

Owned<J3Context> J3_CreateJ3();

// The folder of a file with a backslash at the end; empty for a name without a folder, and for one
// that begins with a dot.
String j3_GetFilePath(std::string_view path);
