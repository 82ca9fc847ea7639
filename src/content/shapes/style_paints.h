// Styles to paints of the vector library.

#pragma once

#include "base/color_transform.h"

struct SubShape;

// Gives every style its paint under a colour transform. A style that cannot be seen has none.
void q5_actorPoolBuildStyles(SubShape& sub_shape, const vcolor_transform& transform);
