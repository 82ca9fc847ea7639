#include "base/color_transform.h"

#include <algorithm>

#include "base/numbers.h"

namespace {

constexpr struct {
    int16_t vcolor_transform::*multiplier, vcolor_transform::*addition;
} kChannels[] = {
    {&vcolor_transform::red_multiplier, &vcolor_transform::red_addition},
    {&vcolor_transform::green_multiplier, &vcolor_transform::green_addition},
    {&vcolor_transform::blue_multiplier, &vcolor_transform::blue_addition},
    {&vcolor_transform::alpha_multiplier, &vcolor_transform::alpha_addition},
};

}  // namespace

void color_transform_multiply(vcolor_transform& out, const vcolor_transform& first,
                              const vcolor_transform& second)
{
    vcolor_transform joined;
    for (const auto [multiplier, addition] : kChannels) {
        const int32_t factor = first.*multiplier * second.*multiplier >> 8;
        const int32_t sum = second.*addition + (second.*multiplier * first.*addition >> 8);
        // Above 255 only what a negative multiplier takes away again makes a difference.
        const int32_t most = 255 - std::min(factor, 0);
        joined.*multiplier = saturate<int16_t>(factor);
        joined.*addition = saturate<int16_t>(std::clamp(sum, -255, most));
    }
    out = joined;
}
