// Points, rectangles, matrices and colour transforms of scripts, for the classes that take or give
// them. The readers do not ask for the class of the object.
//
// A Rectangle in whole pixels or 1/32 pixel: script/values/value_conversion.h.

#pragma once

#include "script/lookup/transform_objects.h"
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
ScriptValue make_matrix(ScriptEngine& engine, const vmatrix& matrix);

ScriptValue make_color_transform(ScriptEngine& engine, const vcolor_transform& colour);
