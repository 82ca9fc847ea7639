#include <gtest/gtest.h>

#include "support/vector_canvas.h"

namespace {

// A target of 60 x 60 that is red at the bottom left quarter of the given size, else transparent.
VGFboId make_corner(const VectorCanvas& canvas, int32_t size, uint32_t color = 0xFF0000FF)
{
    const VGFboId id = ovgCreateFboZKI(60, 60);
    const TargetScope scope;
    ovgActivateFboZKI(id);
    canvas.place(0, 100, float(size), float(size));
    canvas.fill(canvas.path("M 0 0 L 1 0 L 1 -1 L 0 -1 Z"), canvas.color(color));
    canvas.place(0, 0);
    return id;
}

constexpr Pixel kHalfRed = {255, 127, 127, 255};

}  // namespace

TEST(Effects, TargetsFadeAsAWhole)
{
    const VectorCanvas canvas;
    const VGFboId red = make_corner(canvas, 30);
    vgDrawFrameBufferZKI(red, 0.5f);
    EXPECT_TRUE(is_near(canvas.surface().pixel(10, 10), kHalfRed));
    EXPECT_TRUE(is_near(canvas.surface().pixel(40, 10), kWhite));
}

TEST(Effects, TransitionsScaleTurnAndFadeTheirLayers)
{
    const VectorCanvas canvas;
    const VGFboId red = make_corner(canvas, 30), nothing = ovgCreateFboZKI(60, 60);
    const struct {
        const char* what;
        TransitionLayer layer;
        bool landscape;
        int32_t x, y;  // inside the red quarter, and outside it when mirrored about the middle
        Pixel expected;
    } cases[] = {
        {"as it is", {.id = red}, false, 5, 5, kRed},
        {"faded", {.id = red, .alpha = 0.5f}, false, 5, 5, kHalfRed},
        {"blurred", {.id = red, .alpha = 0.5f, .blur = true}, false, 5, 5, kHalfRed},
        {"half as large", {.id = red, .scale = 0.5f}, false, 17, 17, kRed},
        {"turned left", {.id = red}, true, 55, 5, kRed},
        {"turned right", {.id = red, .rotate = true}, false, 5, 55, kRed},
        {"turned both ways", {.id = red, .rotate = true}, true, 5, 5, kRed},
    };
    for (const auto& c : cases) {
        for (const bool is_first : {true, false}) {
            const TransitionLayer other = {.id = nothing};
            vgTransitionDrawZKI(is_first ? c.layer : other, is_first ? other : c.layer,
                                c.landscape);
            EXPECT_TRUE(is_near(canvas.surface().pixel(c.x, c.y), c.expected)) << c.what;
            EXPECT_TRUE(is_near(canvas.surface().pixel(59 - c.x, 59 - c.y), kWhite)) << c.what;
        }
    }
}

TEST(Effects, MapsMoveAndBlurTheirSource)
{
    const VectorCanvas canvas;
    const VGFboId red = make_corner(canvas, 30);
    const VGFboId black = make_corner(canvas, 60, 0x000000FF);
    const VGFboId white = make_corner(canvas, 60, 0xFFFFFFFF);
    // Black moves by half of -10 pixels, so the source appears 5 pixels further.
    vgDisplacementMapDrawZKI(red, black);
    EXPECT_TRUE(is_near(canvas.surface().pixel(33, 10), kRed));
    EXPECT_TRUE(is_near(canvas.surface().pixel(37, 10), kWhite));
    vgDisplacementMapDrawZKI(red, white);
    EXPECT_TRUE(is_near(canvas.surface().pixel(23, 10), kRed));
    EXPECT_TRUE(is_near(canvas.surface().pixel(27, 10), kWhite));

    ovgOutFocusDrawZKI(red, black);
    EXPECT_TRUE(is_near(canvas.surface().pixel(29, 10), kRed));
    ovgOutFocusDrawZKI(red, white);
    EXPECT_TRUE(is_near(canvas.surface().pixel(29, 10), kHalfRed));
    EXPECT_TRUE(is_near(canvas.surface().pixel(10, 10), kRed));
}

TEST(Effects, BoundBoxesGoAround)
{
    const VectorCanvas canvas;
    vgDrawBoundBoxZKI(20, 20, 30, 10, 0xFF0000);
    EXPECT_TRUE(is_near(canvas.surface().pixel(18, 25), kRed));
    EXPECT_TRUE(is_near(canvas.surface().pixel(35, 18), kRed));
    EXPECT_TRUE(is_near(canvas.surface().pixel(35, 25), kWhite));
}
