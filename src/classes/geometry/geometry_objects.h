// Points, rectangles, matrices and colour transforms of scripts, for the classes that take or give
// them. The readers do not ask for the class of the object.
//
// A Rectangle in whole pixels or 1/32 pixel: script/values/value_conversion.h.

#pragma once

#include "base/affine_matrix.h"
#include "base/color_transform.h"
#include "script/objects/script_object.h"

struct ScriptEngine;

struct ScriptPoint {
    double x = 0, y = 0;
    bool operator==(const ScriptPoint&) const = default;
};
ScriptPoint point_of(const ScriptObject& object);
ScriptValue make_point(ScriptEngine& engine, ScriptPoint point);

struct ScriptRectangle {
    double x = 0, y = 0, width = 0, height = 0;
    bool operator==(const ScriptRectangle&) const = default;

    double right() const { return x + width; }
    double bottom() const { return y + height; }
    bool is_empty() const { return !(width > 0 && height > 0); }
};
ScriptRectangle rectangle_of(const ScriptObject& object);
ScriptValue make_rectangle(ScriptEngine& engine, const ScriptRectangle& rectangle);

// Scripts get the translation to the nearest twentieth of a pixel.
vmatrix fixed_matrix_of(const ScriptObject& object);
ScriptValue make_matrix(ScriptEngine& engine, const vmatrix& matrix);

// The low 16 bits of each number.
vcolor_transform color_transform_of(const ScriptObject& object);
// As the stage takes it: multipliers from 0 to 1, offsets from -255 to 255.
vcolor_transform limited_color_transform_of(const ScriptObject& object);
ScriptValue make_color_transform(ScriptEngine& engine, const vcolor_transform& colour);
