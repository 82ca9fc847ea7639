#include "base/rectangles.h"

#include <algorithm>

void vsrect_to_vsrect2(vsrect2& dst, const vsrect& src)
{
    dst = {src.x1, src.y1, src.x2 + kUnitsPerPixel - src.x1, src.y2 + kUnitsPerPixel - src.y1};
}

void vsrect2_to_vsrect(vsrect& dst, const vsrect2& src)
{
    dst = {src.x, src.y, src.x + src.w - kUnitsPerPixel, src.y + src.h - kUnitsPerPixel};
}

namespace {

template <class Rectangle>
Rectangle common_part(const Rectangle& r1, const Rectangle& r2)
{
    if (r1.x2 < r2.x1 || r2.x2 < r1.x1 || r1.y2 < r2.y1 || r2.y2 < r1.y1) return {};
    return {std::max(r1.x1, r2.x1), std::max(r1.y1, r2.y1), std::min(r1.x2, r2.x2),
            std::min(r1.y2, r2.y2)};
}

template <class Rectangle>
Rectangle hull(const Rectangle& r1, const Rectangle& r2)
{
    return {std::min(r1.x1, r2.x1), std::min(r1.y1, r2.y1), std::max(r1.x2, r2.x2),
            std::max(r1.y2, r2.y2)};
}

}  // namespace

vsize vrect_size(const vrect& r) { return {int16_t(vrect_width(r)), int16_t(vrect_height(r))}; }

vpoint vrect_center_point(const vrect& r)
{
    return {int16_t((r.x1 + r.x2) >> 1), int16_t((r.y1 + r.y2) >> 1)};
}

bool vrect_rect_in_rect(const vrect& outer, const vrect& inner)
{
    return vrect_pt_in_rect(outer, {inner.x1, inner.y1}) &&
           vrect_pt_in_rect(outer, {inner.x2, inner.y2});
}

void vrect_offset(vrect& r, int32_t dx, int32_t dy)
{
    r = {int16_t(r.x1 + dx), int16_t(r.y1 + dy), int16_t(r.x2 + dx), int16_t(r.y2 + dy)};
}

void vrect_inflate(vrect& r, int32_t n)
{
    r = {int16_t(r.x1 - n), int16_t(r.y1 - n), int16_t(r.x2 + n), int16_t(r.y2 + n)};
}

void vrect_set_rect3(vrect& r, const vpoint& corner, const vsize& size)
{
    vrect2_to_vrect(r, {corner.x, corner.y, size.width, size.height});
}

void vrect_normalize(vrect& r)
{
    if (r.x1 > r.x2) std::swap(r.x1, r.x2);
    if (r.y1 > r.y2) std::swap(r.y1, r.y2);
}

void vrect_intersect(vrect& dst, const vrect& r1, const vrect& r2) { dst = common_part(r1, r2); }

void vrect_union2(vrect& r, const vrect& s) { r = vrect_is_null(r) ? s : hull(r, s); }

void vrect_to_vrect2(vrect2& dst, const vrect& src)
{
    dst = {src.x1, src.y1, int16_t(vrect_width(src)), int16_t(vrect_height(src))};
}

void vrect2_to_vrect(vrect& dst, const vrect2& src)
{
    dst = {src.x, src.y, int16_t(src.x + src.w - 1), int16_t(src.y + src.h - 1)};
}

void vrect_to_vsrect(const vrect& src, vsrect& dst)
{
    dst = {src.x1 * kUnitsPerPixel, src.y1 * kUnitsPerPixel, src.x2 * kUnitsPerPixel,
           src.y2 * kUnitsPerPixel};
}

void vsrect_intersect(vsrect& dst, const vsrect& r1, const vsrect& r2)
{
    dst = common_part(r1, r2);
}

void vsrect_union(vsrect& dst, const vsrect& r1, const vsrect& r2)
{
    dst = vsrect_is_null(r1) ? r2 : vsrect_is_null(r2) ? r1 : hull(r1, r2);
}

void vsrect_to_vrect(const vsrect& src, vrect& dst)
{
    dst = {int16_t(src.x1 >> 5), int16_t(src.y1 >> 5), int16_t((src.x2 + 16) >> 5),
           int16_t((src.y2 + 16) >> 5)};
}

void vsrect_vrect_union2(vrect& r, const vsrect& s)
{
    vrect pixels;
    vsrect_to_vrect(s, pixels);
    vrect_union2(r, pixels);
}
