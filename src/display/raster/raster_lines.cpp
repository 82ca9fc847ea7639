/*
 * Paints one run of image pixels. vis_render_raster_image_line picks the blending rule, paint_run
 * picks the loop for the walk and the key, and paint_pixels goes along the run: source_of finds
 * the source pixel, and the rule returns the new pixel with its opacity. Rules are template
 * arguments, so the choice among them is not repeated for each pixel.
 */
#include "display/raster/raster_lines.h"

#include "base/pixel_colour.h"
#include "display/raster/pixel_blending.h"

namespace {

// What becomes of a pixel, and how opaque that which was put on it is.
struct Painted {
    uint32_t pixel;
    uint8_t opacity;
};

// Null outside the image.
template <RasterWalk walk>
const uint32_t* source_of(const RasterRun& run, int32_t index)
{
    if constexpr (walk == RasterWalk::identity) return run.source + index;
    if constexpr (walk == RasterWalk::mirror) return run.source - index;
    // A position left of the image is negative and becomes a huge unsigned column, so one
    // comparison with the width covers both sides.
    const auto column = uint32_t((run.u + index * run.du) >> 16);
    const auto row = walk == RasterWalk::scale ? run.row : uint32_t((run.v + index * run.dv) >> 16);
    // For the scale walk the row is not tested; the caller must pass one below `height`.
    const bool is_inside = column < run.width && (walk == RasterWalk::scale || row < run.height);
    return is_inside ? run.source + size_t{row} * run.width + column : nullptr;
}

template <RasterWalk walk, bool is_keyed, class Rule>
void paint_pixels(const RasterRun& run, const RasterLooks& looks, Rule rule)
{
    const bool compares_colours = walk <= RasterWalk::mirror && !looks.is_premultiplied;
    // The key itself is not masked. When only colours are compared, its top byte must be 0 to
    // match; otherwise it must hold the source's alpha too.
    const uint32_t compared = compares_colours ? 0xFFFFFF : 0xFFFFFFFF;
    // `last` is included, so -1 draws nothing.
    for (int32_t i = 0; i <= run.last; ++i) {
        const uint32_t* const source = source_of<walk>(run, i);
        // A pixel that is left out keeps both its colour and its coverage. The key is read only in
        // the keyed loops, where it is known to exist.
        if (!source || (is_keyed && (*source & compared) == *looks.key)) continue;
        const auto [pixel, opacity] = rule(*source, run.destination[i]);
        run.destination[i] = pixel;
        // What was covered before counts through the part left open: opacity 128 over coverage 128
        // gives 128 + (127 * 128 >> 8) = 191.
        if (run.coverage)
            run.coverage[i] = uint8_t(opacity + ((255 - opacity) * run.coverage[i] >> 8));
    }
}

template <class Rule>
void paint_run(const RasterRun& run, const RasterLooks& looks, Rule rule)
{
    using enum RasterWalk;
    // Rows must stay in the order of RasterWalk, whose value is the index; the second column is
    // for runs with a key.
    constexpr void (*loops[][2])(const RasterRun&, const RasterLooks&, Rule) = {
        {paint_pixels<identity, false>, paint_pixels<identity, true>},
        {paint_pixels<mirror, false>, paint_pixels<mirror, true>},
        {paint_pixels<scale, false>, paint_pixels<scale, true>},
        {paint_pixels<general, false>, paint_pixels<general, true>},
    };
    loops[size_t(run.walk)][looks.key.has_value()](run, looks, rule);
}

void paint_opaque(const RasterRun& run, const RasterLooks& looks)
{
    const vcolor_transform* const transform = looks.transform;
    const uint8_t alpha = looks.alpha.value_or(255);
    if (transform && looks.alpha) {
        paint_run(run, looks, [&](uint32_t over, uint32_t under) {
            return Painted{vis_apply_ct_alpha(over, under, *transform, alpha), alpha};
        });
    } else if (transform) {
        paint_run(run, looks, [&](uint32_t over, uint32_t) {
            return Painted{vis_apply_ct(over, *transform), 255};
        });
    } else if (alpha != 255) {
        paint_run(run, looks, [&](uint32_t over, uint32_t under) {
            return Painted{blend_pixel(over, under, alpha), alpha};
        });
    } else {
        paint_run(run, looks, [](uint32_t over, uint32_t) { return Painted{over, 255}; });
    }
}

template <auto blend>
void paint_transformed(const RasterRun& run, const RasterLooks& looks)
{
    paint_run(run, looks, [&](uint32_t over, uint32_t under) {
        const auto alpha = uint8_t(over >> 24);
        return Painted{blend(over, under, *looks.transform, alpha),
                       transformed_alpha(alpha, *looks.transform)};
    });
}

bool only_fades(const vcolor_transform& transform)
{
    // True when every field but the alpha multiplier has its default value.
    return transform == vcolor_transform{.alpha_multiplier = transform.alpha_multiplier};
}

}  // namespace

void vis_render_raster_image_line(const RasterRun& run, const RasterLooks& looks)
{
    // An opaque source takes its alpha from the looks, a premultiplied one from each pixel.
    if (!looks.is_premultiplied) {
        paint_opaque(run, looks);
    } else if (!looks.transform) {
        paint_run(run, looks, [](uint32_t over, uint32_t under) {
            return Painted{blend_premultiplied(over, under), uint8_t(over >> 24)};
        });
    } else if (only_fades(*looks.transform) && run.walk != RasterWalk::general) {
        // With colours unchanged, there is no need to divide alpha out and multiply it in again.
        paint_transformed<vis_apply_ct_alpha_png1>(run, looks);
    } else {
        paint_transformed<vis_apply_ct_alpha_png2>(run, looks);
    }
}
