/*
 * Draws an image into memory or through the vector library. For memory, the matrix decides the
 * way: images that are nearly unchanged or mirrored go pixel on pixel, others are sampled through
 * the inverse matrix, and each row becomes a run for vis_render_raster_image_line. For the
 * library, matrix and scissors are set and checked for errors before the image is drawn.
 */
#include "display/raster/raster_images.h"

#include <algorithm>
#include <cstdlib>

#include "display/raster/raster_lines.h"
#include "display/render/renderer.h"

namespace {

// Halves go away from zero.
int32_t whole_pixels(int32_t units) { return units > 0 ? (units + 16) >> 5 : -((16 - units) >> 5); }

bool is_nearly_identity(const vmatrix& m)
{
    // 655 is about a hundredth of 65536, so over 100 pixels the scaling that is ignored stays
    // below one pixel. The difference is taken in 64 bits so that extreme values cannot overflow.
    const auto is_near = [](int64_t value, int64_t wanted) {
        return std::abs(value - wanted) <= 655;
    };
    return is_near(m.a, kFixedOne) && is_near(m.b, 0) && is_near(m.c, 0) && is_near(m.d, kFixedOne);
}

RasterLooks looks_of(const RasterImage& image)
{
    const vcolor_transform* const transform = image.transform;
    const bool changes_alpha =
        transform && (transform->alpha_multiplier != 256 || transform->alpha_addition != 0);
    // The source always counts as premultiplied here, so each pixel's own alpha applies and
    // `alpha` stays empty.
    return {.is_premultiplied = true,
            .key = image.key,
            .transform = image.asks_for_transform || changes_alpha ? transform : nullptr};
}

RasterRun run_at(const RasterDestination& destination, int32_t first, int32_t last, int32_t y,
                 RasterWalk walk)
{
    // Pixels and coverage share one stride, so one index serves both. `last` is included: columns
    // 3 to 7 give a last index of 4, for five pixels.
    const size_t place = size_t(y) * destination.stride + size_t(first);
    return {.destination = destination.pixels + place,
            .coverage = destination.coverage ? destination.coverage + place : nullptr,
            .last = last - first,
            .walk = walk};
}

// Pixel on pixel, with the top left corner at `left` and `top`.
void draw_unscaled(const RasterDestination& destination, const RasterImage& image, int32_t left,
                   int32_t top, RasterWalk walk)
{
    const vrect& clip = destination.clip;
    const int32_t right = left + image.width - 1, bottom = top + image.height - 1;
    const int32_t first = std::max<int32_t>(clip.x1, left),
                  last = std::min<int32_t>(clip.x2, right);
    // Also catches an image of no width, whose right edge lies before its left.
    if (first > last) return;
    // A mirrored run reads to the left, so it starts at the source pixel that belongs at `first`.
    // For 10 pixels placed at column 5 and clipped to begin at 7, that is column 14 - 7 = 7
    // instead of 2.
    const int32_t column = walk == RasterWalk::mirror ? right - first : first - left;
    for (int32_t y = std::max<int32_t>(clip.y1, top); y <= std::min<int32_t>(clip.y2, bottom);
         ++y) {
        RasterRun run = run_at(destination, first, last, y, walk);
        run.source = image.pixels + size_t(y - top) * image.width + column;
        vis_render_raster_image_line(run, looks_of(image));
    }
}

// One coordinate of the source at the middle of the clip's first pixel. It grows by `across` from
// pixel to pixel and by `down` from row to row; `reach` is how far the clip takes it.
VFIXED start_in_source(const vmatrix& inverse, const vrect& clip, VFIXED across, VFIXED down,
                       int32_t origin, VFIXED reach)
{
    // Uses the translation in whole pixels and adds half a step each way to reach the middle of
    // the pixel.
    const VFIXED rough = (whole_pixels(inverse.tx) + clip.x1) * across +
                         (whole_pixels(inverse.ty) + clip.y1) * down + ((across + down) >> 1) -
                         origin * kFixedOne;
    constexpr VFIXED largest_exact = 0x3FFFFFF;
    // Beyond about 1024 source pixels, at the start or where `reach` leads, the rough value is
    // used; below that, the exact one keeps the fractions of the translation.
    if (rough > largest_exact || rough + reach > largest_exact) return rough;

    const auto middle = [](int32_t translation, int32_t pixel) {
        return int64_t{translation} + kUnitsPerPixel / 2 + pixel * kUnitsPerPixel;
    };
    // Positions are in 1/32 pixel here, hence the shift by 5. With no translation and a step of
    // 65536, pixel 3 gives 112 * 65536 >> 5, which is 3.5 in 16.16.
    return VFIXED((middle(inverse.tx, clip.x1) * across >> 5) +
                  (middle(inverse.ty, clip.y1) * down >> 5)) -
           origin * kFixedOne;
}

void draw_mapped(const RasterDestination& destination, const RasterImage& image,
                 const vmatrix& matrix)
{
    const vrect& clip = destination.clip;
    const RasterWalk walk = vmatrix_is_scale(matrix) ? RasterWalk::scale : RasterWalk::general;
    vmatrix inverse;
    vmatrix_inverse(inverse, matrix);
    // A scaled run reads a single source row, so v must not change along it, nor u from row to
    // row.
    if (walk == RasterWalk::scale) inverse.b = inverse.c = 0;

    VFIXED u = start_in_source(inverse, clip, inverse.a, inverse.c, image.origin.x,
                               inverse.a * (clip.x2 - clip.x1));
    VFIXED v = start_in_source(inverse, clip, inverse.b, inverse.d, image.origin.y,
                               inverse.d * (clip.y2 - clip.y1));
    // The start is worked out once; each further row only adds the inverse's steps.
    for (int32_t y = clip.y1; y <= clip.y2; ++y, u += inverse.c, v += inverse.d) {
        RasterRun run = run_at(destination, clip.x1, clip.x2, y, walk);
        run.source = image.pixels;
        run.width = image.width;
        run.height = image.height;
        run.u = u;
        run.du = inverse.a;
        run.v = v;
        run.dv = inverse.b;
        run.row = uint32_t(v >> 16);
        // A scaled run has its row checked here, once, because the line code does not check it. A
        // negative v turns into a huge unsigned row and fails the same comparison. A general run
        // is checked pixel by pixel instead.
        if (walk == RasterWalk::general || run.row < run.height) {
            vis_render_raster_image_line(run, looks_of(image));
        }
    }
}

RasterResult result_of_library()
{
    // Reading the library's error also clears it, so the second call reports on the drawing alone.
    const VGErrorCode error = ovgGetError();
    if (error == VG_NO_ERROR) return RasterResult::drawn;
    return error == VG_OUT_OF_MEMORY_ERROR ? RasterResult::out_of_memory : RasterResult::refused;
}

}  // namespace

void q5_rendererRenderRasterAlphaImage(const RasterDestination& destination,
                                       const RasterImage& image, const vmatrix& matrix)
{
    const vpoint origin = image.origin;
    if (is_nearly_identity(matrix)) {
        draw_unscaled(destination, image, whole_pixels(matrix.tx) + origin.x,
                      whole_pixels(matrix.ty) + origin.y, RasterWalk::identity);
    } else if (vmatrix_is_left_to_right(matrix)) {
        // The image reaches left from its translated origin. With tx at 3200, origin 0 and width
        // 10, it fills columns 90 to 99, and its first pixel lands on 99.
        draw_unscaled(destination, image, ((matrix.tx + 16) >> 5) - origin.x - image.width,
                      ((matrix.ty + 16) >> 5) + origin.y, RasterWalk::mirror);
    } else {
        draw_mapped(destination, image, matrix);
    }
}

RasterResult q5_rendererRenderRasterImage(const Renderer& renderer, VGHandle image,
                                          const vmatrix& matrix, vpoint origin,
                                          std::span<const int32_t> scissors)
{
    vmatrix placed = matrix;
    placed.tx += (matrix.a * origin.x + matrix.c * origin.y) >> 12;
    placed.ty += (matrix.b * origin.x + matrix.d * origin.y) >> 12;
    load_surface_matrix(renderer, VG_MATRIX_IMAGE_USER_TO_SURFACE, placed);
    ovgSeti(VG_SCISSORING, 1);
    // The count is of numbers, four for each rectangle, and not of rectangles.
    ovgSetiv(VG_SCISSOR_RECTS, int32_t(scissors.size()), scissors.data());
    // Without this stop, the image could be drawn with a matrix or scissors that were not
    // accepted.
    if (const RasterResult result = result_of_library(); result != RasterResult::drawn)
        return result;

    ovgSeti(VG_IMAGE_MODE, VG_DRAW_IMAGE_NORMAL);
    ovgDrawImage(image);
    return result_of_library();
}
