#include "display/raster/perspective_rows.h"

#include <algorithm>

#include "base/numbers.h"
#include "display/raster/pixel_blending.h"

namespace {

constexpr int32_t kWhole = 256;

struct LimitedRow {
    const PerspectiveRow& row;
    int32_t first, last;

    void set(int32_t x, int32_t weight) const
    {
        if (x >= first && x <= last) q5a_filter_perspective_setpixel(row, x, weight);
    }

    // The pixels between two, of which the first has `weight`.
    void ramp(int32_t after, int32_t before, int32_t weight, int32_t step) const
    {
        for (int32_t x = std::max(after + 1, first); x < before && x <= last; ++x) {
            set(x, weight + (x - after) * step);
        }
    }
};

// An edge that crosses several pixels cuts a triangle off the first and off the last one.
struct SlantedEdge {
    explicit SlantedEdge(EdgeCrossing edge)
        : first(edge.from >> 8), last((edge.to - 1) >> 8), slope(divide(65536, edge.to - edge.from))
    {
        first_corner = triangle(kWhole - (edge.from & 255));
        last_corner = triangle(edge.to - last * kWhole);
    }

    int32_t triangle(int32_t side) const { return (slope * side >> 8) * side >> 9; }

    int32_t first, last;  // pixels
    int32_t slope;
    int32_t first_corner = 0, last_corner = 0;  // weights
};

bool is_in_one_pixel(EdgeCrossing edge) { return edge.from >> 8 == edge.to >> 8; }

void draw_left_edge(const LimitedRow& row, EdgeCrossing crossing)
{
    if (is_in_one_pixel(crossing)) {
        return row.set(crossing.from >> 8,
                       (2 * kWhole - (crossing.from & 255) - (crossing.to & 255)) >> 1);
    }
    const SlantedEdge edge(crossing);
    const int32_t last_weight = kWhole - edge.last_corner;
    row.set(edge.first, edge.first_corner);
    if (edge.last == edge.first) return;
    row.set(edge.last, last_weight);
    row.ramp(edge.first, edge.last, edge.first_corner,
             (last_weight - edge.first_corner) / (edge.last - edge.first));
}

void draw_right_edge(const LimitedRow& row, EdgeCrossing crossing)
{
    if (is_in_one_pixel(crossing)) {
        const int32_t weight = ((crossing.from & 255) + (crossing.to & 255)) >> 1;
        if (crossing.to & 255) row.set(crossing.from >> 8, weight);
        return;
    }
    const SlantedEdge edge(crossing);
    const int32_t first_weight = kWhole - edge.first_corner;
    row.set(edge.first, first_weight);
    if (edge.last == edge.first) return;
    row.set(edge.last, edge.last_corner);
    const int32_t step = (first_weight - edge.last_corner) / ((crossing.to >> 8) - edge.first);
    row.ramp(edge.first, edge.last, first_weight + step, -step);
}

EdgeCrossing in_order(EdgeCrossing edge)
{
    return {std::min(edge.from, edge.to), std::max(edge.from, edge.to)};
}

}  // namespace

void q5a_filter_perspective_setpixel(const PerspectiveRow& row, int32_t index, int32_t weight)
{
    const int32_t w = row.w.at(index);
    const int32_t column = std::clamp(divide(row.u.at(index), w) - row.x, 0, row.width - 1);
    const int32_t line = std::clamp(divide(row.v.at(index), w) - row.y, 0, row.height - 1);
    const size_t place = size_t(line) * size_t(row.width) + size_t(column);

    if (row.coverage) weight = weight * row.source_alpha[place] >> 8;
    const auto mix = [&](int32_t over, int32_t under) {
        return (over * weight + under * (kWhole - weight)) >> 8;
    };
    row.destination[index] = mix_channels(row.source[place], row.destination[index], mix);
    if (row.coverage)
        row.coverage[index] = uint8_t(mix(row.source_alpha[place], row.coverage[index]));
}

void q5a_image_perspective_antialiasing(const PerspectiveRow& row, EdgeCrossing left,
                                        EdgeCrossing right, int32_t first, int32_t last)
{
    draw_left_edge({row, first, last}, in_order(left));
    draw_right_edge({row, first, last}, in_order(right));
}
