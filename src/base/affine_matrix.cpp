/*
 * Combines, inverts and applies fixed-point matrices, and divides fixed-point numbers. Two small
 * helpers carry the two ways of rounding, and the choice between them decides the last bit of a
 * result. Bounding boxes in 1/32 pixel come from mapping four corners and growing a box around
 * them. Results are put together in full, or in a local, before they are stored, which is what
 * lets a target be one of the operands. Functions on pixel points calculate in 32 bits and narrow
 * to 16 at the end.
 */
#include "base/affine_matrix.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "base/numbers.h"

namespace {

int32_t product(int32_t p, int32_t q) { return int32_t((int64_t{p} * q) >> 16); }

int32_t sum_of_products(int32_t p1, int32_t q1, int32_t p2, int32_t q2)
{
    // Adds before the shift, so two fractions can make a whole: 1 * 0.5 + 1 * 0.5 is 1 here, but 0
    // as a sum of two product() calls.
    return int32_t((int64_t{p1} * q1 + int64_t{p2} * q2) >> 16);
}

void include(vsrect& box, int32_t x, int32_t y)
{
    box = {std::min(box.x1, x), std::min(box.y1, y), std::max(box.x2, x), std::max(box.y2, y)};
}

vsrect box_of_mapped_corners(const vmatrix& m, const vsrect& r)
{
    vsrect box = kEmptyBounds;
    // All four corners are needed, since a turn or skew can bring any of them to the outside. Each
    // is a copy, because the mapping works in place.
    for (vspoint corner : {vspoint{r.x1, r.y1}, {r.x2, r.y1}, {r.x1, r.y2}, {r.x2, r.y2}}) {
        vmatrix_map_vpoint3(m, corner.x, corner.y);
        include(box, corner.x, corner.y);
    }
    return box;
}

}  // namespace

void vmatrix_multiply(vmatrix& out, const vmatrix& m1, const vmatrix& m2)
{
    const auto is_translation = [](const vmatrix& m) {
        return m.a == kFixedOne && m.b == 0 && m.c == 0 && m.d == kFixedOne;
    };
    // Only saves work: a product with 1.0 is exact, so the long way gives the same numbers.
    if (is_translation(m1) && is_translation(m2)) {
        out = {kFixedOne, 0, 0, kFixedOne, m1.tx + m2.tx, m1.ty + m2.ty};
        return;
    }
    out = {
        product(m1.b, m2.c) + product(m1.a, m2.a),
        product(m1.a, m2.b) + product(m1.b, m2.d),
        product(m1.c, m2.a) + product(m1.d, m2.c),
        product(m1.c, m2.b) + product(m1.d, m2.d),
        product(m1.tx, m2.a) + product(m1.ty, m2.c) + m2.tx,
        product(m1.tx, m2.b) + product(m1.ty, m2.d) + m2.ty,
    };
}

vspoint lost_by_rounding(const vmatrix& m1, const vmatrix& m2)
{
    // The low 16 bits are just what product() shifts away, also for negative numbers. Two
    // remainders can add up to more than a whole unit: twice 0x8000 is 65536.
    const auto remainder = [](int32_t p, int32_t q) { return int32_t(int64_t{p} * q & 0xFFFF); };
    return {remainder(m1.tx, m2.a) + remainder(m1.ty, m2.c),
            remainder(m1.tx, m2.b) + remainder(m1.ty, m2.d)};
}

void vmatrix_multiply2(vmatrix& m, const vmatrix& n)
{
    // Each field is equal to that of vmatrix_multiply() or one higher, as the fractions are added
    // before they are cut.
    m = {
        sum_of_products(m.b, n.c, m.a, n.a),          sum_of_products(m.a, n.b, m.b, n.d),
        sum_of_products(m.c, n.a, m.d, n.c),          sum_of_products(m.c, n.b, m.d, n.d),
        sum_of_products(m.tx, n.a, m.ty, n.c) + n.tx, sum_of_products(m.tx, n.b, m.ty, n.d) + n.ty,
    };
}

void vmatrix_multiply2r(const vmatrix& m, vmatrix& n)
{
    // With m scaling by 2.0 and moving by 10, and n only moving by 5, tx becomes 2 * 5 + 10 = 20;
    // vmatrix_multiply(m, n) would give 10 + 5 = 15.
    n = {
        product(n.a, m.a) + product(n.c, m.b),
        product(n.b, m.a) + product(n.d, m.b),
        product(n.a, m.c) + product(n.c, m.d),
        product(n.b, m.c) + product(n.d, m.d),
        product(m.a, n.tx) + product(m.c, n.ty) + m.tx,
        product(m.b, n.tx) + product(m.d, n.ty) + m.ty,
    };
}

void vmatrix_inverse(vmatrix& dst, const vmatrix& src)
{
    int64_t determinant = product(src.a, src.d) - product(src.b, src.c);
    // Keeps the division below defined. The determinant is itself rounded, so a scale of 1/512
    // both ways also ends up here. For a scale of 2.0 it is 4.0, and 2.0 / 4.0 gives 0.5.
    if (determinant == 0) determinant = 1;
    const auto quotient = [determinant](VFIXED value) {
        return int32_t(int64_t{value} * kFixedOne / determinant);
    };
    dst = {quotient(src.d), -quotient(src.b), -quotient(src.c), quotient(src.a), -src.tx, -src.ty};
}

void vmatrix_inverse2(vmatrix& dst, const vmatrix& src)
{
    // A local, since src.tx and src.ty are still needed after the linear part is done and dst may
    // be src. For scale 2.0 and tx = 64 the new tx is -32, which takes 64 back to 0.
    vmatrix inverse;
    vmatrix_inverse(inverse, src);
    inverse.tx = -(product(inverse.a, src.tx) + product(inverse.c, src.ty));
    inverse.ty = -(product(inverse.b, src.tx) + product(inverse.d, src.ty));
    dst = inverse;
}

void vmatrix_intermediate(vmatrix& out, const vmatrix& m1, const vmatrix& m2, VFIXED ratio)
{
    const auto between = [ratio](int32_t from, int32_t to) {
        // The ratio is not limited: outside 0 to 1.0 the fields run on past m1 or m2.
        return from + product(to - from, ratio);
    };
    out = {between(m1.a, m2.a), between(m1.b, m2.b),   between(m1.c, m2.c),
           between(m1.d, m2.d), between(m1.tx, m2.tx), between(m1.ty, m2.ty)};
}

void vmatrix_map_vpoint_txnshift(const vmatrix& m, vspoint& dst, const vspoint& src)
{
    dst = {product(m.a, src.x) + product(m.c, src.y) + m.tx,
           product(m.b, src.x) + product(m.d, src.y) + m.ty};
}

void vmatrix_map_vpoint3(const vmatrix& m, int32_t& x, int32_t& y)
{
    // Held back because the line for y still needs the old x.
    const int32_t mapped_x = m.tx + sum_of_products(m.a, x, m.c, y);
    y = m.ty + sum_of_products(m.b, x, m.d, y);
    x = mapped_x;
}

void vmatrix_get_vsrect_boundary(const vmatrix& m, const vsrect& src, vsrect& dst)
{
    // A mere move keeps the sides in the order of src, even where x1 is above x2; the corners
    // below would sort them.
    if (m.a == kFixedOne && m.b == 0 && m.c == 0 && m.d == kFixedOne) {
        dst = {src.x1 + m.tx, src.y1 + m.ty, src.x2 + m.tx, src.y2 + m.ty};
        return;
    }
    dst = box_of_mapped_corners(m, src);
}

namespace {

constexpr VFIXED kNearlyNothing = 655;  // one hundredth

constexpr std::array<uint16_t, 513> _divideTable = [] {
    std::array<uint16_t, 513> table{};
    // 65536 / 1 does not fit into 16 bits, so entry 1 is one less, and entry 0 shares it. The
    // others are rounded down: entry 3 is 21845.
    table[0] = table[1] = 65535;
    for (uint32_t k = 2; k < table.size(); ++k) table[k] = uint16_t(65536 / k);
    return table;
}();

bool is_near(VFIXED value, VFIXED expected)
{
    // In 64 bits, so that the difference of two distant numbers cannot overflow.
    return std::abs(int64_t{value} - expected) <= kNearlyNothing;
}

bool is_nearly_diagonal(const vmatrix& m, VFIXED a, VFIXED d)
{
    return is_near(m.a, a) && is_near(m.b, 0) && is_near(m.c, 0) && is_near(m.d, d);
}

}  // namespace

bool vmatrix_is_left_to_right(const vmatrix& m)
{
    return is_nearly_diagonal(m, -kFixedOne, kFixedOne);
}

bool vmatrix_is_upside_down(const vmatrix& m)
{
    return is_nearly_diagonal(m, kFixedOne, -kFixedOne);
}

bool vmatrix_is_left_to_right_upside_down(const vmatrix& m)
{
    return is_nearly_diagonal(m, -kFixedOne, -kFixedOne);
}

bool vmatrix_is_scale(const vmatrix& m)
{
    const auto magnitude = [](VFIXED value) { return value < 0 ? -value : value; };
    const VFIXED across = std::max(magnitude(m.b), magnitude(m.c));
    const VFIXED largest = std::max({magnitude(m.a), across, magnitude(m.d)});
    // The limit grows with the matrix: at scale 2.0, b and c may reach 1310, at 1.0 only 655.
    // Signs do not count, so mirrored matrices pass too.
    return across <= (kNearlyNothing * largest) >> 16;
}

void vmatrix_map_vpoint(const vmatrix& m, vpoint& dst, const vpoint& src)
{
    // Only the linear part gets the half for rounding; the translation is cut to whole pixels by
    // itself. 1.5 * 1 becomes 2, while a tx of 16, half a pixel, adds nothing.
    dst = {int16_t(((m.a * src.x + m.c * src.y + 0x8000) >> 16) + (m.tx >> 5)),
           int16_t(((m.b * src.x + m.d * src.y + 0x8000) >> 16) + (m.ty >> 5))};
}

void vmatrix_map_vpoint2(const vmatrix& m, vpoint& p)
{
    // A shift by 11 instead of 16 leaves the product in 1/32 pixel, so its fraction and that of tx
    // count together: 1.5 * 1 is 48, and with tx = 16 this makes 64, or pixel 2.
    p = {int16_t((m.tx + ((m.a * p.x + m.c * p.y) >> 11)) >> 5),
         int16_t((m.ty + ((m.b * p.x + m.d * p.y) >> 11)) >> 5)};
}

void vmatrix_map_vpoint2_txnshift(const vmatrix& m, vpoint& p)
{
    // Limits before narrowing: 2000 pixels are 64000 units, which would wrap to -1536 in 16 bits.
    // The range is thus 1000 pixels either way.
    const auto limited = [](int32_t value) { return int16_t(std::clamp(value, -32000, 32000)); };
    p = {limited(m.tx + ((m.a * p.x + m.c * p.y) >> 11)),
         limited(m.ty + ((m.b * p.x + m.d * p.y) >> 11))};
}

void vmatrix_map_vspoint_vpoint(const vmatrix& m, vpoint& dst, const vspoint& src)
{
    vspoint p = src;
    vmatrix_map_vpoint3(m, p.x, p.y);
    dst = {int16_t(p.x >> 5), int16_t(p.y >> 5)};
}

void vmatrix_map_vrect(const vmatrix& m, vrect& dst, const vrect& src)
{
    const auto map_x = [&m](int32_t x, int32_t y) {
        // Three separate cuts: 0.5 + 0.5 and a tx of half a pixel give 0, not 1.
        return int16_t(((m.a * x) >> 16) + ((m.c * y) >> 16) + (m.tx >> 5));
    };
    const auto map_y = [&m](int32_t x, int32_t y) {
        return int16_t(((m.b * x) >> 16) + ((m.d * y) >> 16) + (m.ty >> 5));
    };
    dst = {map_x(src.x1, src.y1), map_y(src.x1, src.y1), map_x(src.x2, src.y2),
           map_y(src.x2, src.y2)};
}

void vmatrix_get_vsrect_from_vrect(const vmatrix& m, const vrect& src, vsrect& dst)
{
    vsrect units;
    vrect_to_vsrect(src, units);
    dst = box_of_mapped_corners(m, units);
}

void vmatrix_get_vrect_from_vsrect(const vmatrix& m, const vsrect& src, vrect& dst)
{
    // Has to be caught first: mapping sorts the corners, so an empty box would come out as a huge
    // one. The reversed limits are an empty box in 16 bits.
    if (src == kEmptyBounds) {
        dst = {INT16_MAX, INT16_MAX, INT16_MIN, INT16_MIN};
        return;
    }
    vsrect_to_vrect(box_of_mapped_corners(m, src), dst);
}

void vmatrix_get_rect_boundary(const vmatrix& m, const vrect& src, vrect& dst)
{
    // Starts reversed, so the first corner sets all four sides.
    vrect box = {INT16_MAX, INT16_MAX, INT16_MIN, INT16_MIN};
    for (vpoint corner :
         {vpoint{src.x1, src.y1}, {src.x2, src.y1}, {src.x1, src.y2}, {src.x2, src.y2}}) {
        vmatrix_map_vpoint2(m, corner);
        box = {std::min(box.x1, corner.x), std::min(box.y1, corner.y), std::max(box.x2, corner.x),
               std::max(box.y2, corner.y)};
    }
    dst = box;
}

void vmatrix_get_frame_size_boundary(const vmatrix& m, int32_t width, int32_t height, vsrect& dst)
{
    // Ends on the last pixel, not behind it, so the width and height are in 1/32 pixel as well.
    vmatrix_get_vsrect_boundary(m, {0, 0, width - kUnitsPerPixel, height - kUnitsPerPixel}, dst);
}

VFIXED vmatrix_find_camera_matrix2(vmatrix& m, vsize area, vsize content, bool enlarge)
{
    const int64_t width = uint16_t(area.width), height = uint16_t(area.height);
    const int64_t own_width = uint16_t(content.width), own_height = uint16_t(content.height);
    // Compares the proportions without a division. An area of 800 by 400 and content of 200 by 200
    // give 80000, so the height decides the scale.
    const int64_t excess = width * own_height - height * own_width;  // above 0: the area is wider
    const auto half = [](int64_t pixels) { return int32_t(pixels >> 1) * kUnitsPerPixel; };
    m = {};
    if (!enlarge && width > own_width && height > own_height) {
        m.tx = half(width - own_width);
        m.ty = half(height - own_height);
    } else if (excess > 0) {
        m.a = m.d = VFIXED(divide(height << 16, own_height));
        // For those sizes the scale is 400 / 200 = 2.0 and 80000 / 200 = 400 pixels are left over,
        // of which half go to the left. The 1 rounds an odd rest up: 401 gives 201.
        m.tx = half(divide(excess, own_height) + 1);
    } else {
        m.a = m.d = VFIXED(divide(width << 16, own_width));
        m.ty = half(divide(-excess, own_width) + 1);
    }
    return m.a;
}

VFIXED VFIXED_DIV(VFIXED n, VFIXED d)
{
    // Equal numbers must give exactly 1.0; by the table 3 / 3 would be 3 * 21845 = 65535. This
    // also makes 0 / 0 come out as 1.0.
    if (n == d) return kFixedOne;
    if (n == -d) return -kFixedOne;
    // Negated as unsigned, so the lowest number has a magnitude too. The sign moves to the
    // dividend.
    const uint32_t magnitude = d < 0 ? 0u - uint32_t(d) : uint32_t(d);
    const int64_t dividend = d < 0 ? -int64_t{n} : n;
    // The entry is already the reciprocal in 16.16, so no shift follows: 10 / 4 is 10 * 16384, or
    // 2.5.
    if (magnitude < _divideTable.size()) return int32_t(dividend * _divideTable[magnitude]);
    return int32_t(dividend * kFixedOne / magnitude);
}

uint32_t VFIXED_DIV_UNSIGNED(uint32_t n, uint32_t d)
{
    if (n == d) return kFixedOne;
    // Stays in 32 bits, unlike the signed division, so n has to be below 65536 to keep its upper
    // bits.
    return d < _divideTable.size() ? n * _divideTable[d] : (n << 16) / d;
}
