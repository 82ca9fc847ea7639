#include "j3/math/fixed_point.h"

#include <algorithm>
#include <bit>

namespace {

// Roots start from the leading bits of a number: from 16 to 63, or the number itself below 16. Each
// pair of bits below them is worth one bit of the root.
int pairs_below_leading(VFIXED x)
{
    const int highest_bit = int(std::bit_width(uint32_t(x))) - 1;
    return std::max((highest_bit >> 1) - 2, 0);
}

// 2^20 x root of the index.
constexpr int32_t kRoots[64] = {
    0,       1048576, 1482910, 1816186, 2097152, 2344687, 2568476, 2774271, 2965820, 3145728,
    3315888, 3477733, 3632373, 3780694, 3923412, 4061117, 4194304, 4323389, 4448731, 4570636,
    4689374, 4805178, 4918257, 5028793, 5136952, 5242880, 5346709, 5448560, 5548542, 5646754,
    5743287, 5838224, 5931641, 6023610, 6114196, 6203459, 6291456, 6378238, 6463856, 6548355,
    6631776, 6714162, 6795549, 6875972, 6955466, 7034061, 7111788, 7188674, 7264747, 7340032,
    7414552, 7488330, 7561389, 7633748, 7705428, 7776447, 7846824, 7916575, 7985716, 8054265,
    8122234, 8189640, 8256495, 8322813,
};

}  // namespace

// Two of Newton's steps; the root can come out one too large in its last bit.
VFIXED j3_MathSqrt(VFIXED x)
{
    if (x <= 0) return 0;

    const int pairs = pairs_below_leading(x);
    const int64_t square = int64_t{x} * kFixedOne;
    int64_t root = (int64_t{kRoots[x >> 2 * pairs]} << pairs) >> 12;
    for (int step = 0; step < 2; ++step) root = (root + divide(square, root)) >> 1;
    return VFIXED(root);
}

SineAndCosine sine_and_cosine(VFIXED degrees)
{
    const float angle = degrees_to_radians(degrees);
    return {float_to_fixed(std::sin(angle)), float_to_fixed(std::cos(angle))};
}

VFIXED arc_cosine(VFIXED cosine)
{
    return radians_to_degrees(std::acos(std::clamp(fixed_to_float(cosine), -1.0f, 1.0f)));
}

namespace {

// 2^24 / root of the index; 18 is a little off.
constexpr int32_t kInverseRoots[64] = {
    2147483647, 16777216, 11863283, 9686330, 8388608, 7502999, 6849269, 6341191, 5931641, 5592405,
    5305421,    5058520,  4843165,  4653162, 4483899, 4331858, 4194304, 4069072, 3954424, 3848957,
    3751499,    3661088,  3576914,  3498291, 3424634, 3355443, 3290282, 3228776, 3170595, 3115450,
    3063086,    3013276,  2965820,  2920538, 2877268, 2835867, 2796202, 2758157, 2721623, 2686504,
    2652710,    2620160,  2588780,  2558501, 2529260, 2500999, 2473665, 2447208, 2421582, 2396745,
    2372656,    2349280,  2326581,  2304527, 2283089, 2262239, 2241949, 2222196, 2202956, 2184207,
    2165929,    2148102,  2130708,  2113730,
};

}  // namespace

VFIXED j3_MathIsqrt(VFIXED x)
{
    if (x <= 0) return 0;

    const int pairs = pairs_below_leading(x);
    int64_t inverse = kInverseRoots[x >> 2 * pairs] >> pairs;
    for (int step = 0; step < 2; ++step) {
        const int64_t square = (((x * inverse) >> 16) * inverse) >> 16;
        inverse = ((3 * kFixedOne - square) * inverse) >> 17;
    }
    return VFIXED(inverse);
}

VFIXED arc_sine(VFIXED sine)
{
    return radians_to_degrees(std::asin(std::clamp(fixed_to_float(sine), -1.0f, 1.0f)));
}

VFIXED arc_tangent(VFIXED y, VFIXED x)
{
    return radians_to_degrees(std::atan2(fixed_to_float(y), fixed_to_float(x)));
}
