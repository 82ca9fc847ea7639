// The same content drawn directly, cached, as a bitmap and as a mask, one inside the other.

#include <GLES2/gl2.h>
#include <gtest/gtest.h>

#include <vector>

#include "support/vector_canvas.h"

namespace {

constexpr char kFrame[] = "M 10 10 L 70 10 L 70 70 L 10 70 Z M 25 25 L 50 25 L 50 50 L 25 50 Z";

// Solid and half-transparent shapes, with a hole, a gradient, a picture and lines.
void draw_content(const VectorCanvas& canvas)
{
    canvas.fill(canvas.path(kFrame), canvas.color(0x2060C0FF));
    canvas.fill(canvas.path("M 40 40 L 90 45 L 85 90 L 40 85 L 55 60 Z"),
                canvas.gradient(VG_PAINT_TYPE_RADIAL_GRADIENT, {60, 60, 70, 60, 30},
                                {0, 1, 0, 0, 0.5f, 1, 0, 1, 0, 1}));
    canvas.fill(canvas.path("M 5 75 L 30 75 L 30 95 L 5 95 Z"),
                canvas.pattern(canvas.image(1, 1, {0xFF800080})));
    canvas.stroke(canvas.path("M 10 90 L 50 50 L 90 30"), canvas.color(0x00800060), 7);
    canvas.stroke(canvas.path("M 5 5 L 95 5"), canvas.color(0x000000FF), 1);
}

// Draws into a new target while another may be active.
template <class Draw>
VGFboId make_target(Draw draw)
{
    const VGFboId id = ovgCreateFboZKI(100, 100);
    const TargetScope scope;
    ovgActivateFboZKI(id);
    draw();
    return id;
}

// Content under a mask, which is made only now.
void draw_masked(const VectorCanvas& canvas)
{
    canvas.fill(canvas.path("M 0 0 L 100 0 L 100 50 L 0 50 Z"), canvas.color(0xFFFF00FF));
    const VGFboId mask = make_target([&] {
        canvas.fill(canvas.path("M 50 5 Q 95 5 95 50 Q 95 95 50 95 Q 5 95 5 50 Q 5 5 50 5 Z"),
                    canvas.color(0x000000C0));
        const VGFboId part = make_target(
            [&] { canvas.stroke(canvas.path("M 0 0 L 99 99"), canvas.color(0x000000FF), 9); });
        ovgFbo2SurfaceZKI(part, 0, 0);
        ovgDestroyFboZKI(part);
    });
    ovgSetMaskHandleZKI(mask);
    draw_content(canvas);
    ovgSetMaskHandleZKI(0);
    ovgDestroyFboZKI(mask);
}

TEST(Nesting, MaskedContentLooksTheSameOnAnyTarget)
{
    const VectorCanvas canvas;
    const std::vector<uint8_t> blank = canvas.surface().pixels();
    draw_masked(canvas);
    const std::vector<uint8_t> direct = canvas.surface().pixels();

    ovgClear(0, 0, 100, 100);
    const VGFboId outer = make_target([&] {
        const VGFboId inner = make_target([&] { draw_masked(canvas); });
        ovgFbo2SurfaceZKI(inner, 0, 0);
    });
    EXPECT_EQ(canvas.surface().pixels(), blank) << "nothing of it belongs on the screen";
    ovgFbo2SurfaceZKI(outer, 0, 0);
    EXPECT_LE(largest_difference(canvas.surface().pixels(), direct), 4);

    // By way of memory, in both ways that pixels are kept.
    for (const int32_t format : {VG_sRGBA_8888, VG_sRGBA_8888_PRE}) {
        std::vector<uint8_t> pixels(100 * 100 * 4);
        {
            const TargetScope scope;
            ovgActivateFboZKI(outer);
            ovgReadPixels(pixels.data(), -1, format, 0, 0, 100, 100);
        }
        const VGHandle image = ovgCreateImage(format, 100, 100, 1);
        ovgImageSubData(image, pixels.data(), 400, format, 0, 0, 100, 100);
        ovgClear(0, 0, 100, 100);
        ovgDrawImage(image);
        EXPECT_LE(largest_difference(canvas.surface().pixels(), direct), 6) << format;
    }
    EXPECT_EQ(ovgGetError(), VG_NO_ERROR);
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
}

TEST(Nesting, ContentMasksWithItsOutline)
{
    const VectorCanvas canvas;
    const VGFboId mask =
        make_target([&] { canvas.fill(canvas.path(kFrame), canvas.color(0x000000FF)); });
    ovgSetMaskHandleZKI(mask);
    canvas.fill(canvas.path("M 0 0 L 100 0 L 100 100 L 0 100 Z"), canvas.color(0xFF0000FF));
    ovgSetMaskHandleZKI(0);
    const std::vector<uint8_t> masked = canvas.surface().pixels();

    ovgClear(0, 0, 100, 100);
    canvas.fill(canvas.path(kFrame), canvas.color(0xFF0000FF));
    EXPECT_EQ(canvas.surface().pixels(), masked);

    // GL cannot read what it draws into.
    const TargetScope scope;
    ovgActivateFboZKI(mask);
    const std::vector<uint8_t> before = canvas.surface().pixels();
    ovgSetMaskHandleZKI(mask);
    canvas.fill(canvas.path(kFrame), canvas.color(0xFF0000FF));
    EXPECT_EQ(canvas.surface().pixels(), before);
}

}  // namespace
