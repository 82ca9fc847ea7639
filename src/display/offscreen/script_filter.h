// The one filter that scripts can give a clip: it bends the clip's cached picture onto four
// corners.

#pragma once

#include "base/affine_matrix.h"

// Corners are in 1/32 pixel of the movie, wherever the clip is.
struct ScriptFilter {
    vspoint top_left, bottom_left, top_right, bottom_right;
};
