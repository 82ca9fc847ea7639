/*
 * Draws offscreen targets onto the surface and into each other, then reads single pixels or whole
 * surfaces back. The tests cover plain copies, alpha masks, turning in space, bending onto four
 * corners and numbers that belong to no target. A TargetScope surrounds drawing into a target, so
 * that the surface is active again before anything is read from it. Pixel positions count from the
 * bottom, while the y of the canvas's paths runs down from 100.
 */
#include <GLES2/gl2.h>
#include <gtest/gtest.h>

#include "support/vector_canvas.h"

namespace {

// Half-transparent shapes with holes, soft colours and a wide line.
void draw_scene(const VectorCanvas& canvas)
{
    // Both squares run in the same direction, so the inner one is a hole under the even-odd rule
    // but would be filled under the non-zero rule.
    canvas.fill(canvas.path("M 5 5 L 60 5 L 60 60 L 5 60 Z M 20 20 L 40 20 L 40 40 L 20 40 Z"),
                canvas.color(0x2060C080));
    // The ramp has five numbers per stop, an offset and a colour: half-transparent red at x = 0,
    // opaque blue at x = 90.
    canvas.fill(canvas.path("M 30 30 Q 90 10 80 80 Z"),
                canvas.gradient(VG_PAINT_TYPE_LINEAR_GRADIENT, {0, 0, 90, 0},
                                {0, 1, 0, 0, 0.5f, 1, 0, 0, 1, 1}));
    canvas.stroke(canvas.path("M 10 90 L 50 50 L 90 90"), canvas.color(0x00800060), 7);
}

// The target whose content is a rectangle of one colour.
VGFboId make_target(const VectorCanvas& canvas, int32_t width, int32_t height, uint32_t color)
{
    const VGFboId id = ovgCreateFboZKI(width, height);
    const TargetScope scope;
    ovgActivateFboZKI(id);
    // Larger than the targets made here. With y running down from 100 it covers heights from -100
    // to 100, so a target of up to 100 x 100 pixels is filled completely.
    canvas.fill(canvas.path("M 0 0 L 200 0 L 200 200 L 0 200 Z"), canvas.color(color));
    return id;
}

}  // namespace

// Directly, by way of a target, by two of them, and cut into scissor rectangles.
TEST(TargetDrawing, CachedContentLooksAsIfDrawnDirectly)
{
    const VectorCanvas canvas;
    draw_scene(canvas);
    const auto direct = canvas.surface().pixels();

    const VGFboId first = ovgCreateFboZKI(100, 100), second = ovgCreateFboZKI(100, 100);
    {
        const TargetScope scope;
        ovgActivateFboZKI(first);
        draw_scene(canvas);
    }
    ovgClear(0, 0, 100, 100);
    ovgFbo2SurfaceZKI(first, 0, 0);
    // Blending into a target and then onto the surface rounds to eight bits once more than drawing
    // directly, so small differences are allowed.
    EXPECT_LE(largest_difference(canvas.surface().pixels(), direct), 3);

    ovgFbo2FboZKI(second, first, 0, 0);
    ovgClear(0, 0, 100, 100);
    // Two rectangles of x, y, width and height that meet at x = 37. The scene is partly
    // transparent, so a column drawn twice would be as visible as one left out.
    const int32_t halves[] = {0, 0, 37, 100, 37, 0, 63, 100};
    ovgSeti(VG_SCISSORING, 1);
    ovgSetiv(VG_SCISSOR_RECTS, 8, halves);
    ovgFbo2SurfaceZKI(second, 0, 0);
    EXPECT_LE(largest_difference(canvas.surface().pixels(), direct), 3);
}

TEST(TargetDrawing, MasksLieWhereTheyArePlaced)
{
    const VectorCanvas canvas;
    const VGFboId red = make_target(canvas, 40, 40, 0xFF0000FF);
    const VGFboId mask = ovgCreateFboZKI(20, 30);
    {
        // Its upper half is solid.
        const TargetScope scope;
        ovgActivateFboZKI(mask);
        // What is cleared becomes opaque, and the rows from 0 to 14 keep the transparency of a new
        // target.
        ovgClear(0, 15, 20, 15);
    }
    const VGFboId picture = ovgCreateFboZKI(100, 100);
    const auto check = [&](const char* what) {
        // The picture covers 20 to 60 in both directions. The mask lies at x from 30 to 50 and y
        // from 32 to 62, solid from 47 up. Red may therefore appear at x from 30 to 50 and y from
        // 47 to 60, and each point tests one side of that area.
        const struct {
            int32_t x, y;
            Pixel expected;
        } cases[] = {
            {35, 50, kRed},    // both
            {35, 35, kWhite},  // the open half of the mask
            {25, 50, kWhite},  // beside the mask
            {45, 59, kRed},    // upper right corner of both
            {45, 61, kWhite},  // above the picture
            {55, 50, kWhite},
        };
        for (const auto& c : cases)
            EXPECT_TRUE(is_near(canvas.surface().pixel(c.x, c.y), c.expected))
                << what << " at " << c.x << ", " << c.y;
    };
    ovgFbo2SurfaceAlphaMaskZKI(red, 20, 20, mask, 30, 32);
    check("on the surface");
    ovgClear(0, 0, 100, 100);
    ovgFboDrawAlphMaskZKI(picture, red, 20, 20, mask, 30, 32);
    // Drawing into `picture` must not touch the surface, although no scope surrounds the call.
    EXPECT_TRUE(is_near(canvas.surface().pixel(35, 50), kWhite));
    ovgFbo2SurfaceZKI(picture, 0, 0);
    check("by way of a target");

    // A target may be its own mask.
    const VGFboId half = make_target(canvas, 40, 40, 0xFF000080);
    ovgClear(0, 0, 100, 100);
    ovgFbo2SurfaceAlphaMaskZKI(half, 0, 0, half, 0, 0);
    // Alpha 128 counts twice: 128 * 128 / 255 is about 64, and 255 - 64 = 191 of the white remains
    // in green and blue.
    EXPECT_TRUE(is_near(canvas.surface().pixel(20, 20), {255, 191, 191, 255}));

    // A mask for all that is drawn lies on the surface's corner.
    ovgClear(0, 0, 100, 100);
    ovgSetMaskHandleZKI(mask);
    ovgFbo2SurfaceZKI(red, 10, 10);
    // Had the mask moved along with the picture to (10, 10), its solid part would begin at y = 25
    // and this point would be white.
    EXPECT_TRUE(is_near(canvas.surface().pixel(15, 20), kRed));
    EXPECT_TRUE(is_near(canvas.surface().pixel(15, 12), kWhite));
}

TEST(TargetDrawing, TurnsAroundThePivot)
{
    const VectorCanvas canvas;
    const VGFboId red = make_target(canvas, 40, 40, 0xFF0000FF);
    // The picture is 40 pixels wide and high and turns around its middle, so 60 degrees leave 40 *
    // cos(60) = 20 pixels across the axis. From so far away perspective does not change that.
    const struct {
        const char* what;
        int32_t angle_x, angle_y;
        int32_t width, height;  // seen from far away, around the middle of the surface
    } cases[] = {
        {"not at all", 0, 0, 40, 40}, {"about x", 60, 0, 40, 20}, {"about y", 0, 60, 20, 40},
        {"edge on", 0, 90, 0, 40},    {"over", 180, 0, 40, 40},
    };
    for (const auto& c : cases) {
        ovgClear(0, 0, 100, 100);
        ovgDrawFrameBufferImageZKI(red, 30, 30, c.angle_x, 20, c.angle_y, 20, 1, 50, 50, 100000);
        int32_t width = 0, height = 0;
        for (int32_t i = 0; i < 100; ++i) {
            width += is_near(canvas.surface().pixel(i, 50), kRed);
            height += is_near(canvas.surface().pixel(50, i), kRed);
        }
        EXPECT_NEAR(width, c.width, 1) << c.what;
        // Seen edge on, the picture may miss column 50 altogether, so its height is not compared.
        if (c.width == 0) continue;
        EXPECT_NEAR(height, c.height, 1) << c.what;
    }
    // Without a distance there is nothing to see.
    ovgClear(0, 0, 100, 100);
    ovgDrawFrameBufferImageZKI(red, 30, 30, 60, 20, 0, 20, 1, 50, 50, 0);
    EXPECT_TRUE(is_near(canvas.surface().pixel(50, 50), kWhite));
}

TEST(TargetDrawing, BendsOntoFourCorners)
{
    const VectorCanvas canvas;
    // Red below, blue above.
    const VGFboId id = make_target(canvas, 80, 80, 0xFF0000FF);
    {
        const TargetScope scope;
        ovgActivateFboZKI(id);
        // Heights of 0 to 60 in the path are 40 to 100 from the bottom, which is the upper half of
        // the target.
        canvas.fill(canvas.path("M 0 0 L 80 0 L 80 60 L 0 60 Z"), canvas.color(0x0000FFFF));
    }
    // The picture must be the same for each of these sizes, including zero, negative and the
    // largest ones.
    const struct {
        int32_t width, height;
    } sizes[] = {{0, -5}, {31, 100}, {320, 200}, {INT32_MAX, INT32_MAX}};
    for (const auto& size : sizes) {
        ovgClear(0, 0, 100, 100);
        ovgDrawFrameBufferPerspectiveDrawZKI(id, 40, 90, 60, 90, 90, 10, 10, 10, size.width,
                                             size.height);
        EXPECT_TRUE(is_near(canvas.surface().pixel(50, 80), kBlue)) << size.width;
        EXPECT_TRUE(is_near(canvas.surface().pixel(50, 20), kRed)) << size.width;
        // The left edge runs from (10, 10) to (40, 90) and is at x = 36 here, so this point lies
        // outside. At y = 13 it is at x = 11, so (15, 13) is inside.
        EXPECT_TRUE(is_near(canvas.surface().pixel(20, 80), kWhite)) << size.width;
        EXPECT_TRUE(is_near(canvas.surface().pixel(15, 13), kRed)) << size.width;
    }
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
}

TEST(TargetDrawing, MissingTargetsDrawNothing)
{
    const VectorCanvas canvas;
    const VGFboId red = make_target(canvas, 100, 100, 0xFF0000FF);
    // The sole target has number 1, so 9 belongs to none. `red` is as large as the surface, and a
    // call that drew it by mistake would colour the pixel read at the end.
    ovgFbo2SurfaceZKI(9, 0, 0);
    ovgFbo2FboZKI(9, red, 0, 0);
    ovgFbo2SurfaceAlphaMaskZKI(red, 0, 0, 9, 0, 0);
    ovgFbo2SurfaceAlphaMaskZKI(9, 0, 0, red, 0, 0);
    ovgFboDrawAlphMaskZKI(9, red, 0, 0, red, 0, 0);
    ovgDrawFrameBufferPerspectiveDrawZKI(red, 5, 5, 5, 5, 5, 5, 5, 5, 100, 100);
    // This comes after the other calls because a missing mask hides what is drawn later, and would
    // hide their mistakes too.
    ovgSetMaskHandleZKI(9);
    ovgFbo2SurfaceZKI(red, 0, 0);
    EXPECT_TRUE(is_near(canvas.surface().pixel(50, 50), kWhite));
    EXPECT_EQ(ovgGetError(), VG_NO_ERROR);
}
