// Colours as 0xRRGGBB.

#pragma once

#include <cstdint>

#include "base/affine_matrix.h"
#include "base/color_transform.h"

// The colour on its way from one (ratio 0) to the other (ratio 1.0).
uint32_t vis_color_intermediate(uint32_t from, uint32_t to, VFIXED ratio);

// The colour under the transform's red, green and blue; its alpha has no part in it.
uint32_t vis_apply_ct(uint32_t colour, const vcolor_transform& transform);
