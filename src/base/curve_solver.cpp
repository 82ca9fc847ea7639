#include "base/curve_solver.h"

#include <algorithm>
#include <cstdlib>
#include <initializer_list>

#include "base/fixed_point.h"
#include "base/numbers.h"

namespace {

// By how much coordinates are halved so that the products below fit into 32 bits.
int halvings_needed(std::initializer_list<int32_t> values)
{
    int64_t largest = 0;
    for (const int32_t value : values) largest = std::max(largest, std::abs(int64_t{value}));
    return largest <= 32768 ? 0 : largest <= 65536 ? 1 : 2;
}

constexpr uint32_t kMostFractionBits = 6;

QuadraticCurve shifted(const QuadraticCurve& curve, uint32_t x_bits, uint32_t y_bits)
{
    const auto shift = [=](const vspoint& p) { return vspoint{p.x << x_bits, p.y << y_bits}; };
    return {shift(curve.control), shift(curve.start), shift(curve.end)};
}

// The first of two roots that lies on the curve, else the second.
int32_t on_curve(int32_t first, int32_t second) { return uint32_t(first) <= 256 ? first : second; }

// Solves a t^2 + 2 y1 t = y, t from 0 to 256, for an `a` other than 0.
int32_t solve(int32_t a, int32_t y1, int32_t y)
{
    const uint32_t square = uint32_t(y1) * uint32_t(y1);
    const uint32_t discriminant = square + uint32_t(a) * uint32_t(y);
    if (square > uint64_t(std::abs(int64_t{a})) << 16) {
        const auto root = int32_t(VIS_SQRT_EXP(discriminant, 4));
        return on_curve(divide((root - 16 * y1) * 16, a), divide((-16 * y1 - root) * 16, a));
    }
    const auto root = int32_t(VIS_SQRT(discriminant));
    return on_curve(divide((root - y1) * 256, a), divide((-y1 - root) * 256, a));
}

}  // namespace

uint32_t VIS_SQRT(uint32_t x) { return whole_root(x); }

uint32_t VIS_SQRT_EXP(uint32_t x, uint32_t fraction_bits)
{
    return whole_root(uint64_t{x} << 2 * fraction_bits);
}

int32_t vis_bezier_get_x_from_y_with_t(int32_t y, const QuadraticCurve& curve, int32_t& x)
{
    const auto& [control, start, end] = curve;
    int32_t x1 = control.x - start.x, y1 = control.y - start.y;
    int32_t x2 = end.x - start.x, y2 = end.y - start.y;
    y -= start.y;

    const int halvings = halvings_needed({x1, y1, x2});
    for (int32_t* value : {&x1, &y1, &x2, &y2, &y}) *value >>= halvings;

    const int32_t a = y2 - 2 * y1;
    if (a == 0 && y1 == 0) return 0;
    const int32_t t = a == 0 ? divide(y * 128, y1) : solve(a, y1, y);
    x = start.x + ((t * (x2 * t + (256 - t) * 2 * x1)) >> 16) * (1 << halvings);
    return t;
}

int32_t vis_bezier_get_x_from_y_with_t_shift(int32_t y, const QuadraticCurve& curve, int32_t& x,
                                             uint32_t fraction_bits)
{
    if (fraction_bits > kMostFractionBits) return 0;
    const uint32_t shift = kMostFractionBits - fraction_bits;
    int32_t fine_x = x << shift;
    const int32_t t =
        vis_bezier_get_x_from_y_with_t(y << shift, shifted(curve, shift, shift), fine_x);
    x = fine_x >> shift;
    return t;
}

void vis_bezier_get_x_from_y_shift(int32_t y, const QuadraticCurve& curve, VFIXED& x,
                                   uint32_t x_fraction_bits, uint32_t y_fraction_bits)
{
    if (std::max(x_fraction_bits, y_fraction_bits) > kMostFractionBits) return;
    const QuadraticCurve fine =
        shifted(curve, kMostFractionBits - x_fraction_bits, kMostFractionBits - y_fraction_bits);
    int32_t fine_x = x >> (16 - kMostFractionBits);
    vis_bezier_get_x_from_y_with_t(y << kMostFractionBits, fine, fine_x);
    x = fine_x << (16 - kMostFractionBits);
}
