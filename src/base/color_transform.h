// How a colour changes on its way to the screen: multipliers in 8.8 (256 is 1.0), then additions.

#pragma once

#include <cstdint>

struct vcolor_transform {
    int16_t red_multiplier = 256, green_multiplier = 256, blue_multiplier = 256,
            alpha_multiplier = 256;
    int16_t red_addition = 0, green_addition = 0, blue_addition = 0, alpha_addition = 0;
    bool operator==(const vcolor_transform&) const = default;
};

inline bool vcolor_transform_is_identity(const vcolor_transform& t)
{
    return t == vcolor_transform{};
}

// out = first, then second; out may be one of them. Additions end where all colours are black or
// white.
void color_transform_multiply(vcolor_transform& out, const vcolor_transform& first,
                              const vcolor_transform& second);

// ---- The player calls none of this

inline void vcolor_transform_init(vcolor_transform& t) { t = {}; }
inline bool vcolor_transform_equal(const vcolor_transform& t1, const vcolor_transform& t2)
{
    return t1 == t2;
}
