#include "base/pixel_colour.h"

#include <algorithm>

namespace {

// The colour whose channels (red, green, blue) the function tells, given their place in the word.
template <class Channel>
uint32_t colour_of(Channel channel)
{
    return channel(16) << 16 | channel(8) << 8 | channel(0);
}

int32_t channel_at(uint32_t colour, int32_t place) { return int32_t(colour >> place & 255); }

}  // namespace

uint32_t vis_color_intermediate(uint32_t from, uint32_t to, VFIXED ratio)
{
    if (from == to) return from;
    return colour_of([&](int32_t place) {
        const int32_t start = channel_at(from, place);
        const int32_t way = channel_at(to, place) - start;
        return uint32_t(start + int32_t(int64_t{ratio} * way >> 16)) & 255;
    });
}

uint32_t vis_apply_ct(uint32_t colour, const vcolor_transform& transform)
{
    const int16_t multipliers[] = {transform.blue_multiplier, transform.green_multiplier,
                                   transform.red_multiplier};
    const int16_t additions[] = {transform.blue_addition, transform.green_addition,
                                 transform.red_addition};
    return colour_of([&](int32_t place) {
        const int32_t scaled = (multipliers[place / 8] * channel_at(colour, place)) >> 8;
        return uint32_t(std::clamp(additions[place / 8] + scaled, 0, 255));
    });
}
