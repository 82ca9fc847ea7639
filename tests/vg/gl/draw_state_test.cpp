#include "vg/gl/draw_state.h"

#include <gtest/gtest.h>

#include "support/vector_canvas.h"

namespace {

TEST(Blending, FollowsTheModeOfTheContext)
{
    const VectorCanvas canvas;
    const VGHandle square = canvas.path("M 0 0 L 100 0 L 100 100 L 0 100 Z");
    const VGHandle half_red = canvas.color(0xFF000080);
    const Pixel over = {255, 127, 127, 255};
    const struct {
        int32_t mode;
        Pixel on_white;
    } cases[] = {
        {VG_BLEND_SRC, {255, 0, 0, 128}},
        {VG_BLEND_SRC_OVER, over},
        {VG_BLEND_DST_OVER, kWhite},
        {VG_BLEND_SRC_IN, {255, 0, 0, 128}},
        {VG_BLEND_DST_IN, {128, 128, 128, 128}},
        {VG_BLEND_MULTIPLY, over},
        {VG_BLEND_LIGHTEN, over},
        {VG_BLEND_ADDITIVE, kWhite},
    };
    for (const auto& c : cases) {
        ovgSeti(VG_BLEND_MODE, c.mode);
        ovgClear(0, 0, 100, 100);
        canvas.fill(square, half_red);
        EXPECT_TRUE(is_near(canvas.at(50, 50), c.on_white))
            << std::hex << c.mode << std::dec << ' ' << canvas.at(50, 50);
    }
}

}  // namespace
