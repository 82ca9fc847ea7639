// The classes of the package flash.geom, and Color.

#pragma once

#include "script/class_table.h"

extern const ClassRow color_row;
extern const ClassRow color_transform_row;
extern const ClassRow matrix_row;
extern const ClassRow point_row;
extern const ClassRow rectangle_row;
extern const ClassRow transform_row;
