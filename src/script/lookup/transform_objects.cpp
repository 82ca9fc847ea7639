#include "script/lookup/transform_objects.h"

#include <algorithm>

#include "base/numbers.h"
#include "script/lookup/number_members.h"

namespace {

struct Range {
    int32_t lowest = INT32_MIN, highest = INT32_MAX;
};

vcolor_transform in_fixed_point(const ScriptObject& object, Range multipliers, Range offsets)
{
    const auto numbers = get_numbers(object, kColorTransformMembers);
    const auto within = [](Range range, double number) {
        return int16_t(std::clamp(to_integer<int32_t>(number), range.lowest, range.highest));
    };
    const auto multiplier = [&](size_t i) { return within(multipliers, numbers[i] * 256); };
    const auto offset = [&](size_t i) { return within(offsets, numbers[i]); };
    return {multiplier(0), multiplier(1), multiplier(2), multiplier(3),
            offset(4),     offset(5),     offset(6),     offset(7)};
}

}  // namespace

vmatrix fixed_matrix_of(const ScriptObject& object)
{
    const auto fixed = [](double factor) { return to_integer<int32_t>(factor * kFixedOne); };
    const auto units = [](double pixels) { return to_integer<int32_t>(pixels * kUnitsPerPixel); };
    const auto [a, b, c, d, tx, ty] = get_numbers(object, kMatrixMembers);
    return {fixed(a), fixed(b), fixed(c), fixed(d), units(tx), units(ty)};
}

vcolor_transform color_transform_of(const ScriptObject& object)
{
    return in_fixed_point(object, {}, {});
}

vcolor_transform limited_color_transform_of(const ScriptObject& object)
{
    return in_fixed_point(object, {0, 256}, {-255, 255});
}
