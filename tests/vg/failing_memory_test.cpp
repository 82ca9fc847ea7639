#include <GLES2/gl2.h>
#include <gtest/gtest.h>

#include "base/memory.h"
#include "support/vector_canvas.h"

#ifdef KETU_FAILING_ALLOCATIONS

namespace {

// Everything that one picture needs, from making the objects to drawing them.
void draw_picture(const VectorCanvas& canvas)
{
    const VGHandle path =
        canvas.path("M 10 10 Q 60 0 90 10 L 90 90 L 10 90 Z M 30 30 L 70 30 L 70 70");
    const VGHandle gradient = canvas.gradient(VG_PAINT_TYPE_RADIAL_GRADIENT, {50, 50, 50, 50, 40},
                                              {0, 1, 0, 0, 1, 1, 0, 0, 1, 1});
    const VGHandle image = canvas.image(2, 1, {0xFF0000FF, 0x00FF00FF});
    const VGHandle pattern = canvas.pattern(image);
    const VGFboId target = ovgCreateFboZKI(40, 40);
    const int32_t rectangles[] = {0, 0, 50, 100, 50, 0, 50, 100};
    ovgSetiv(VG_SCISSOR_RECTS, 8, rectangles);
    ovgSeti(VG_SCISSORING, 1);
    canvas.fill(path, gradient);
    canvas.fill(path, pattern);
    canvas.stroke(path, gradient, 7);
    ovgFbo2SurfaceZKI(target, 5, 5);
    ovgSeti(VG_SCISSORING, 0);
    for (const VGHandle paint : {gradient, pattern}) ovgDestroyPaint(paint);
    ovgDestroyImage(image);
    ovgDestroyPath(path);
    ovgDestroyFboZKI(target);
}

// Each allocation fails in turn. That is told, and whatever comes later works as if nothing had
// happened.
TEST(FailingMemory, IsAnErrorAndNothingElse)
{
    const VectorCanvas canvas;
    draw_picture(canvas);
    ASSERT_EQ(ovgGetError(), VG_NO_ERROR);
    const std::vector<uint8_t> picture = canvas.surface().pixels();
    const size_t blocks = live_block_count();

    VGErrorCode error = VG_OUT_OF_MEMORY_ERROR;
    for (int64_t succeeding = 0; error != VG_NO_ERROR; ++succeeding) {
        fail_allocations_after(succeeding);
        draw_picture(canvas);
        fail_allocations_after(-1);
        error = ovgGetError();
        EXPECT_TRUE(error == VG_OUT_OF_MEMORY_ERROR || error == VG_NO_ERROR) << error;
        EXPECT_EQ(live_block_count(), blocks) << "after " << succeeding << " allocations";

        ovgClear(0, 0, 100, 100);
        draw_picture(canvas);
        ASSERT_EQ(ovgGetError(), VG_NO_ERROR);
        ASSERT_EQ(canvas.surface().pixels(), picture) << "after " << succeeding << " allocations";
    }
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
}

TEST(FailingMemory, LeavesNoHalfContext)
{
    const GLSurface surface(10, 10);
    const size_t blocks = live_block_count();
    int64_t succeeding = 0;
    for (int32_t created = 0; !created; ++succeeding) {
        fail_allocations_after(succeeding);
        created = vgCreateContextZKI(10, 10);
        fail_allocations_after(-1);
        vgDestroyContextZKI();
        EXPECT_EQ(live_block_count(), blocks);
    }
    EXPECT_GT(succeeding, 1);
}

}  // namespace

#endif
