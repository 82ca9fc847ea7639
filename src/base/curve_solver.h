// Where a quadratic curve reaches a given height, and the integer roots that this takes.
//
// A curve runs from its start (t = 0) past a control point to its end (t = 256). All values are in
// one unit of the caller's choice.
//
// The player calls none of this.

#pragma once

#include <cstdint>

#include "base/affine_matrix.h"

// The whole part of the root of x.
uint32_t VIS_SQRT(uint32_t x);

// The same with `fraction_bits` bits behind the point, for up to 14 of them.
uint32_t VIS_SQRT_EXP(uint32_t x, uint32_t fraction_bits);

struct QuadraticCurve {
    vspoint control, start, end;
};

// Finds x where the curve reaches y, and returns t there. A curve that stays level gives 0 and
// leaves x as it is.
int32_t vis_bezier_get_x_from_y_with_t(int32_t y, const QuadraticCurve& curve, int32_t& x);

// The same for coordinates with up to 6 bits behind the point.
int32_t vis_bezier_get_x_from_y_with_t_shift(int32_t y, const QuadraticCurve& curve, int32_t& x,
                                             uint32_t fraction_bits);

// The same for a whole y and a curve whose x and y have up to 6 bits behind the point; x becomes a
// 16.16 number.
void vis_bezier_get_x_from_y_shift(int32_t y, const QuadraticCurve& curve, VFIXED& x,
                                   uint32_t x_fraction_bits, uint32_t y_fraction_bits);
