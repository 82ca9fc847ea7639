#include "base/color_transform.h"

#include <algorithm>

#include "base/numbers.h"

namespace {

int16_t joined_multiplier(int32_t first, int32_t second)
{
    return saturate<int16_t>((first * second) >> 8);
}

int16_t joined_addition(int32_t first_addition, int32_t second_multiplier, int32_t second_addition)
{
    const int32_t sum = second_addition + ((second_multiplier * first_addition) >> 8);
    return sum < -254 ? -255 : int16_t(std::min(sum, 255));
}

}  // namespace

void color_transform_multiply(vcolor_transform& out, const vcolor_transform& first,
                              const vcolor_transform& second)
{
    out = {
        joined_multiplier(first.red_multiplier, second.red_multiplier),
        joined_multiplier(first.green_multiplier, second.green_multiplier),
        joined_multiplier(first.blue_multiplier, second.blue_multiplier),
        joined_multiplier(first.alpha_multiplier, second.alpha_multiplier),
        joined_addition(first.red_addition, second.red_multiplier, second.red_addition),
        joined_addition(first.green_addition, second.green_multiplier, second.green_addition),
        joined_addition(first.blue_addition, second.blue_multiplier, second.blue_addition),
        joined_addition(first.alpha_addition, second.alpha_multiplier, second.alpha_addition),
    };
}
