// Matrix and ColorTransform objects as the stage takes them. The readers do not ask for the class
// of the object.

#pragma once

#include <array>

#include "base/affine_matrix.h"
#include "base/color_transform.h"
#include "script/objects/script_object.h"

inline const std::array kMatrixMembers = {ScriptName::constant("a"),  ScriptName::constant("b"),
                                          ScriptName::constant("c"),  ScriptName::constant("d"),
                                          ScriptName::constant("tx"), ScriptName::constant("ty")};

inline const std::array kColorTransformMembers = {
    ScriptName::constant("redMultiplier"),  ScriptName::constant("greenMultiplier"),
    ScriptName::constant("blueMultiplier"), ScriptName::constant("alphaMultiplier"),
    ScriptName::constant("redOffset"),      ScriptName::constant("greenOffset"),
    ScriptName::constant("blueOffset"),     ScriptName::constant("alphaOffset")};

vmatrix fixed_matrix_of(const ScriptObject& object);

// As far as 16 bits reach.
vcolor_transform color_transform_of(const ScriptObject& object);
// For a clip: offsets as far as they change anything, and the alpha multiplier from 0 to 1, where
// fades end.
vcolor_transform limited_color_transform_of(const ScriptObject& object);
