#include <GLES2/gl2.h>
#include <gtest/gtest.h>

#include <string>

#include "base/memory.h"
#include "support/gl_objects.h"
#include "support/vector_canvas.h"

namespace {

TEST(Context, FirstErrorStaysUntilItIsRead)
{
    EXPECT_EQ(ovgGetError(), VG_NO_CONTEXT_ERROR);
    const VectorCanvas canvas;
    ovgDestroyPath(77);
    ovgSeti(VG_MATRIX_MODE, 0);
    EXPECT_EQ(ovgGetError(), VG_BAD_HANDLE_ERROR);
    EXPECT_EQ(ovgGetError(), VG_NO_ERROR);
}

TEST(Context, SecondCreationKeepsTheFirst)
{
    const VectorCanvas canvas(40, 30);
    const VGHandle paint = ovgCreatePaint();
    EXPECT_EQ(vgCreateContextZKI(500, 500), 1);
    ovgSetPaint(paint, VG_FILL_PATH);
    EXPECT_EQ(ovgGetError(), VG_NO_ERROR);
    GLint viewport[4] = {};
    glGetIntegerv(GL_VIEWPORT, viewport);
    EXPECT_EQ(viewport[2], 40);
    EXPECT_EQ(std::string(ovgGetString(VG_RENDERER)), "Glaventor 1.1.0");
    EXPECT_EQ(ovgGetString(0x2304), nullptr);
}

// Handles are numbers, so those of an earlier context may still be around.
TEST(Context, ObjectsMayBeDestroyedAfterIt)
{
    VGHandle path = 0, image = 0;
    {
        const VectorCanvas canvas;
        path = canvas.path("M 1 1 L 2 2");
        image = canvas.image(1, 1, {0xFF0000FF});
    }
    ovgDestroyPath(path);
    ovgDestroyImage(image);
    EXPECT_EQ(ovgCreatePaint(), 0u);
    EXPECT_EQ(ovgGeti(VG_MAX_IMAGE_WIDTH), 0);
}

TEST(Context, FreedHandleIsTheNextToBeUsed)
{
    const VectorCanvas canvas;
    const VGHandle a = ovgCreatePaint(), b = ovgCreatePaint(), c = ovgCreatePaint();
    ovgDestroyPaint(a);
    ovgDestroyPaint(c);
    EXPECT_EQ(canvas.path("M 1 1 L 2 2"), c);
    EXPECT_EQ(ovgCreatePaint(), a);
    ovgDestroyPaint(c);  // a path now
    EXPECT_EQ(ovgGetError(), VG_BAD_HANDLE_ERROR);
    ovgDestroyPaint(b);
    EXPECT_EQ(ovgGetError(), VG_NO_ERROR);
}

TEST(Clear, FillsWhatLiesInsideTheTarget)
{
    const VectorCanvas canvas(60, 40);
    const float red[] = {1, 0, 0, 1};
    ovgSetfv(VG_CLEAR_COLOR, 4, red);
    ovgClear(-5, 10, 15, 1000);
    ovgClear(50, 0, 0, 10);
    ovgClear(50, 0, -10, 10);
    ovgClear(INT32_MAX, INT32_MAX, INT32_MAX, INT32_MAX);
    const struct {
        int32_t x, y;
        Pixel color;
    } cases[] = {{0, 10, kRed}, {9, 39, kRed}, {10, 20, kWhite}, {5, 9, kWhite}, {50, 5, kWhite}};
    for (const auto& c : cases) {
        EXPECT_TRUE(is_near(canvas.surface().pixel(c.x, c.y), c.color)) << c.x << ' ' << c.y;
    }
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
}

TEST(Clear, ReachesAllOfATargetLargerThanTheScreen)
{
    const VectorCanvas canvas(20, 20);
    const VGFboId target = ovgCreateFboZKI(100, 80);
    ovgActivateFboZKI(target);
    const float half_red[] = {1, 0, 0, 0.5f};
    ovgSetfv(VG_CLEAR_COLOR, 4, half_red);
    ovgClear(0, 0, 100, 80);
    EXPECT_TRUE(is_near(canvas.surface().pixel(99, 79), {128, 0, 0, 128}));
}

TEST(Context, LeavesNothingBehind)
{
    const GLSurface surface(50, 50);
    const auto draw_all = [] {
        vgCreateContextZKI(50, 50);
        const VGHandle paint = ovgCreatePaint();
        ovgSetParameteri(paint, VG_PAINT_TYPE, VG_PAINT_TYPE_RADIAL_GRADIENT);
        const float circle[] = {5, 5, 5, 5, 10};
        ovgSetParameterfv(paint, VG_PAINT_RADIAL_GRADIENT, 5, circle);
        const VGHandle path = ovgCreatePath(0, VG_PATH_DATATYPE_F, 1, 0, 0, 0, 0xFFF);
        const uint8_t segments[] = {VG_LINE_TO, VG_LINE_TO, VG_CLOSE_PATH};
        const float coordinates[] = {20, 0, 20, 20};
        ovgAppendPathData(path, 3, segments, coordinates);
        ovgSetPaint(paint, VG_FILL_PATH);
        ovgSetMaskHandleZKI(ovgCreateFboZKI(30, 30));
        ovgDrawPath(path, VG_FILL_PATH | VG_STROKE_PATH);
        vgDestroyContextZKI();
    };
    draw_all();
    const size_t blocks = live_block_count();
    for (int i = 0; i < 20; ++i) draw_all();
    EXPECT_EQ(live_block_count(), blocks);
    EXPECT_EQ(count_gl_objects(), 0);
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
}

}  // namespace
