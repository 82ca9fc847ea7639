// Styles to paints of the vector library.

#pragma once

#include <array>

#include "base/color_transform.h"

struct SubShape;

// Gives every style its paint under a colour transform. A style that cannot be seen has none.
void q5_actorPoolBuildStyles(SubShape& sub_shape, const vcolor_transform& transform);

// The transform as the vector library takes it for images: 4 x 4 factors, then four additions.
std::array<float, 20> colour_matrix_of(const vcolor_transform& transform);
