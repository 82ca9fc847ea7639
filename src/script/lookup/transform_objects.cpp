/*
 * Reads the members of script objects as numbers and scales them to the integers of the display
 * records.
 */
#include "script/lookup/transform_objects.h"

#include <algorithm>

#include "base/numbers.h"
#include "script/lookup/number_members.h"

vmatrix fixed_matrix_of(const ScriptObject& object)
{
    // The four factors and the two distances have different scales, so tx and ty must not go
    // through `fixed`.
    const auto fixed = [](double factor) { return to_integer<int32_t>(factor * kFixedOne); };
    const auto units = [](double pixels) { return to_integer<int32_t>(pixels * kUnitsPerPixel); };
    const auto [a, b, c, d, tx, ty] = get_numbers(object, kMatrixMembers);
    return {fixed(a), fixed(b), fixed(c), fixed(d), units(tx), units(ty)};
}

vcolor_transform color_transform_of(const ScriptObject& object)
{
    const auto numbers = get_numbers(object, kColorTransformMembers);
    // A multiplier of 1 is 256, so 0.5 becomes 128. Offsets are not scaled.
    const auto multiplier = [&](size_t i) { return to_integer<int16_t>(numbers[i] * 256); };
    const auto offset = [&](size_t i) { return to_integer<int16_t>(numbers[i]); };
    return {multiplier(0), multiplier(1), multiplier(2), multiplier(3),
            offset(4),     offset(5),     offset(6),     offset(7)};
}

vcolor_transform limited_color_transform_of(const ScriptObject& object)
{
    vcolor_transform colour = color_transform_of(object);
    // 256 stands for 1 here: a multiplier of 2 arrives as 512 and becomes 256, one of -0.5 arrives
    // as -128 and becomes 0.
    colour.alpha_multiplier = std::clamp<int16_t>(colour.alpha_multiplier, 0, 256);
    color_transform_multiply(colour, colour, {});  // which limits the offsets
    return colour;
}
