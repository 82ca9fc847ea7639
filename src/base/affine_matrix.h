// Affine matrices in fixed point: where things are placed, and how.
//
// a to d are 16.16 numbers, tx and ty are in 1/32 pixel. A point goes to
// (a x + c y + tx, b x + d y + ty). Dirty rectangles are compared for equality, so the rounding of
// each operation counts: some shift each product before the sum, some shift the sum. Sums wrap in
// 32 bits. The target of an operation may be one of its operands.

#pragma once

#include <cstdint>

#include "base/rectangles.h"

// A 16.16 number.
using VFIXED = int32_t;

inline constexpr VFIXED kFixedOne = 0x10000;

struct vmatrix {
    VFIXED a = kFixedOne, b = 0, c = 0, d = kFixedOne;
    int32_t tx = 0, ty = 0;
    bool operator==(const vmatrix&) const = default;
};

// A point in 1/32 pixel.
struct vspoint {
    int32_t x = 0, y = 0;
    bool operator==(const vspoint&) const = default;
};

inline bool differ_only_in_place(const vmatrix& m1, const vmatrix& m2)
{
    return m1.a == m2.a && m1.b == m2.b && m1.c == m2.c && m1.d == m2.d;
}

// out = m1 followed by m2; shifts each product.
void vmatrix_multiply(vmatrix& out, const vmatrix& m1, const vmatrix& m2);

// What that takes from the place of the result, in 1/65536 of its unit.
vspoint lost_by_rounding(const vmatrix& m1, const vmatrix& m2);

// m becomes m followed by n; shifts the sums.
void vmatrix_multiply2(vmatrix& m, const vmatrix& n);

// n gets the linear part of m followed by n, and its own translation mapped through m.
void vmatrix_multiply2r(const vmatrix& m, vmatrix& n);

// The inverse of the linear part; the translation is only negated.
void vmatrix_inverse(vmatrix& dst, const vmatrix& src);

// The whole inverse. A matrix without one is divided by 1.
void vmatrix_inverse2(vmatrix& dst, const vmatrix& src);

// Each field on its way from m1 (ratio 0) to m2 (ratio 1.0).
void vmatrix_intermediate(vmatrix& out, const vmatrix& m1, const vmatrix& m2, VFIXED ratio);

// Points in 1/32 pixel: shifting each product; shifting the sums.
void vmatrix_map_vpoint_txnshift(const vmatrix& m, vspoint& dst, const vspoint& src);
void vmatrix_map_vpoint3(const vmatrix& m, int32_t& x, int32_t& y);

// The bounding box of the four mapped corners.
void vmatrix_get_vsrect_boundary(const vmatrix& m, const vsrect& src, vsrect& dst);

// ---- The player calls none of this

inline void vmatrix_identity(vmatrix& m) { m = {}; }
inline bool vmatrix_equal(const vmatrix& m1, const vmatrix& m2) { return m1 == m2; }

// Mirrored from left to right, upside down, or both, and nothing else (to one hundredth).
bool vmatrix_is_left_to_right(const vmatrix& m);
bool vmatrix_is_upside_down(const vmatrix& m);
bool vmatrix_is_left_to_right_upside_down(const vmatrix& m);

// Neither turned nor skewed (to one hundredth).
bool vmatrix_is_scale(const vmatrix& m);

// Pixel points: rounded to the nearest pixel; rounded down.
void vmatrix_map_vpoint(const vmatrix& m, vpoint& dst, const vpoint& src);
void vmatrix_map_vpoint2(const vmatrix& m, vpoint& p);

// A pixel point to 1/32 pixel, limited to +-32000.
void vmatrix_map_vpoint2_txnshift(const vmatrix& m, vpoint& p);

// A point in 1/32 pixel, down to pixels.
void vmatrix_map_vspoint_vpoint(const vmatrix& m, vpoint& dst, const vspoint& src);

// Maps two corners only: a bounding box as long as nothing is turned or mirrored.
void vmatrix_map_vrect(const vmatrix& m, vrect& dst, const vrect& src);

// Bounding boxes of the four mapped corners.
void vmatrix_get_vsrect_from_vrect(const vmatrix& m, const vrect& src, vsrect& dst);
void vmatrix_get_vrect_from_vsrect(const vmatrix& m, const vsrect& src, vrect& dst);
void vmatrix_get_rect_boundary(const vmatrix& m, const vrect& src, vrect& dst);
void vmatrix_get_frame_size_boundary(const vmatrix& m, int32_t width, int32_t height, vsrect& dst);

// Lays content into the middle of an area, and gives its scale. It is as large as fits; without
// `enlarge`, content that is smaller both ways keeps its size.
VFIXED vmatrix_find_camera_matrix2(vmatrix& m, vsize area, vsize content, bool enlarge);

// n / d. Divisors up to 512 go through a table of reciprocals, so 2 / 1 is a little below 2.0; 0
// counts as one of 1/65535.
VFIXED VFIXED_DIV(VFIXED n, VFIXED d);
uint32_t VFIXED_DIV_UNSIGNED(uint32_t n, uint32_t d);
