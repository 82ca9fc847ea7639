/*
 * Follows offscreen targets through their life: numbering, first content, activation, restoring by
 * TargetScope and destruction. The tests look at the library's own record in g_q5_context as well
 * as at the framebuffer and viewport that GL reports, since both have to change together.
 * Framebuffers made outside the library are covered too, and so is copying a part of the surface
 * into a target.
 */
#include "vg/image/targets.h"

#include <GLES2/gl2.h>
#include <gtest/gtest.h>

#include <optional>
#include <vector>

#include "support/gl_surface.h"
#include "support/vector_canvas.h"
#include "vg/context.h"

namespace {

// A framebuffer of somebody else, with colour only.
struct ForeignFramebuffer {
    ForeignFramebuffer(int32_t width, int32_t height)
    {
        glGenTextures(1, &texture);
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     nullptr);
        // The default filter expects mipmaps, and with a single level the texture would be
        // incomplete for sampling.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glGenFramebuffers(1, &name);
        // It stays bound after construction, which the test relies on: attach_depth_stencil and
        // the activation of -1 both work on the bound framebuffer.
        glBindFramebuffer(GL_FRAMEBUFFER, name);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    }
    ~ForeignFramebuffer()
    {
        glDeleteFramebuffers(1, &name);
        glDeleteTextures(1, &texture);
    }

    GLuint name = 0, texture = 0;
};

constexpr char kSquareWithHole[] =
    "M 0 0 L 30 0 L 30 30 L 0 30 Z M 10 10 L 20 10 L 20 20 L 10 20 Z";

}  // namespace

TEST(Targets, NumbersDoNotComeBack)
{
    const VectorCanvas canvas;
    EXPECT_EQ(ovgCreateFboZKI(10, 10), 1u);
    EXPECT_EQ(ovgCreateFboZKI(10, 10), 2u);
    ovgDestroyFboZKI(1);
    // Destroying a number a second time has no effect, and the next target gets 3 although 1 is
    // free.
    ovgDestroyFboZKI(1);
    EXPECT_EQ(ovgCreateFboZKI(10, 10), 3u);
    // Sizes that cannot be had give 0, the number that stands for the screen, and leave no GL
    // error behind.
    for (const int32_t size : {0, -5, INT32_MAX}) EXPECT_EQ(ovgCreateFboZKI(10, size), 0u) << size;
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
}

// Also when the last one of its size was drawn into.
TEST(Targets, NewOnesAreTransparent)
{
    const VectorCanvas canvas;
    for (int round = 0; round < 3; ++round) {
        const VGFboId id = ovgCreateFboZKI(40, 40);
        const TargetScope scope;
        ovgActivateFboZKI(id);
        // Starts with values other than zero, so a read that wrote nothing would fail as well.
        uint8_t pixel[4] = {9, 9, 9, 9};
        ovgReadPixels(pixel, 4, VG_sRGBA_8888_PRE, 20, 20, 1, 1);
        EXPECT_EQ(pixel[0] + pixel[1] + pixel[2] + pixel[3], 0) << "round " << round;
        // Leaves opaque pixels behind, which the next round would see if it got the same storage
        // uncleared.
        ovgClear(0, 0, 40, 40);
        ovgDestroyFboZKI(id);
    }
}

TEST(Targets, CreatingOneLeavesTheActiveOneActive)
{
    const VectorCanvas canvas;
    const VGFboId outer = ovgCreateFboZKI(60, 50);
    ovgActivateFboZKI(outer);
    // Both creating a target and drawing into another one need a binding of their own, and this
    // one must be back afterwards.
    const GLint framebuffer = bound_framebuffer();
    const VGFboId inner = ovgCreateFboZKI(10, 10);
    ovgFbo2FboZKI(inner, outer, 0, 0);
    EXPECT_EQ(bound_framebuffer(), framebuffer);
    canvas.fill(canvas.path("M 0 60 L 40 60 L 40 100 L 0 100 Z"), canvas.color(0xFF0000FF));
    ovgDeactivateFboZKI(outer);
    // The red must have gone into `outer`. The position counts from the top like the path, so it
    // is the middle of the square.
    EXPECT_TRUE(is_near(canvas.at(20, 80), kWhite));
    ovgFbo2SurfaceZKI(outer, 0, 0);
    EXPECT_TRUE(is_near(canvas.at(20, 80), kRed));
}

TEST(Targets, ScopesPutBackWhatWasThere)
{
    const VectorCanvas canvas(80, 60);
    const VGFboId a = ovgCreateFboZKI(30, 20), b = ovgCreateFboZKI(50, 40);
    const auto target = [] { return g_q5_context->target.id; };
    const auto viewport_width = [] {
        GLint viewport[4] = {};
        glGetIntegerv(GL_VIEWPORT, viewport);
        return viewport[2];
    };

    std::optional<TargetScope> kept;
    {
        TargetScope outer;
        ovgActivateFboZKI(a);
        {
            const TargetScope inner;
            ovgActivateFboZKI(b);
            EXPECT_EQ(viewport_width(), 50);
        }
        EXPECT_EQ(target(), a);
        EXPECT_EQ(viewport_width(), 30);
        EXPECT_TRUE(g_q5_context->target.is_offscreen);
        // The duty to restore moves into `kept`, which outlives the block. `outer` still ends here
        // and must then do nothing, so `a` stays active until `kept` is reset.
        kept = std::move(outer);
    }
    EXPECT_EQ(target(), a) << "a scope that was moved from put something back";
    kept.reset();
    EXPECT_EQ(target(), 0u);
    EXPECT_EQ(viewport_width(), 80);
    EXPECT_FALSE(g_q5_context->target.is_offscreen);

    // What is gone by then is replaced by the screen.
    ovgActivateFboZKI(a);
    {
        const TargetScope scope;
        ovgActivateFboZKI(b);
        // The scope remembers `a`, which no longer exists when the scope ends. Binding it again
        // would leave no valid target.
        ovgDestroyFboZKI(a);
    }
    EXPECT_EQ(bound_framebuffer(), 0);
    EXPECT_EQ(viewport_width(), 80);

    ovgActivateFboZKI(b);
    ovgSetMaskHandleZKI(b);
    // The target is both active and the mask here, and destroying it must end both roles.
    ovgDestroyFboZKI(b);
    EXPECT_EQ(bound_framebuffer(), 0);
    EXPECT_EQ(ovgMaskCheckZKI(), 0);
}

TEST(Targets, ShapesInForeignFramebuffersKeepTheirHoles)
{
    const VectorCanvas canvas(80, 60);
    const VGHandle path = canvas.path(kSquareWithHole), red = canvas.color(0xFF0000FF);
    {
        // Declared before the framebuffer and so destroyed after it: the foreign one is deleted
        // first, then the screen is put back.
        const TargetScope scope;
        const ForeignFramebuffer framebuffer(50, 40);
        ASSERT_TRUE(attach_depth_stencil(50, 40));
        EXPECT_TRUE(attach_depth_stencil(50, 40)) << "a second time";
        EXPECT_EQ(GLuint(bound_framebuffer()), framebuffer.name);
        set_target_size(50, 40);
        // No created target has this number. It makes the library draw into whatever is bound,
        // with the size given just before.
        ovgActivateFboZKI(VGFboId(-1));
        ovgClear(0, 0, 50, 40);
        ovgSeti(VG_MATRIX_MODE, VG_MATRIX_PATH_USER_TO_SURFACE);
        // Path units are now pixels counted from the bottom. The scope does not put the matrix
        // back, so the fill on the screen below also lands at (5, 5).
        ovgLoadIdentity();
        canvas.fill(path, red);
        EXPECT_TRUE(is_near(canvas.surface().pixel(5, 5), kRed));
        EXPECT_TRUE(is_near(canvas.surface().pixel(15, 15), kWhite));
        EXPECT_TRUE(is_near(canvas.surface().pixel(35, 5), kWhite));
        EXPECT_TRUE(g_q5_context->target.is_offscreen);
    }
    EXPECT_EQ(bound_framebuffer(), 0);
    // Framebuffer 0 takes no attachments in GL, so this must report failure.
    EXPECT_FALSE(attach_depth_stencil(80, 60)) << "for the screen";
    canvas.fill(path, red);
    EXPECT_TRUE(is_near(canvas.surface().pixel(5, 5), kRed));
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
}

TEST(Targets, TakeAPieceOfTheSurface)
{
    const VectorCanvas canvas;
    canvas.fill(canvas.path("M 50 50 L 60 50 L 60 60 L 50 60 Z"), canvas.color(0xFF0000FF));
    const VGFboId id = ovgCreateFboZKI(20, 20);
    // The square covers x from 50 to 60 and y from 40 to 50 on the surface. Taken from (45, 35),
    // it lies from 5 to 15 in the target both ways, so (10, 10) is red and (3, 10) is not.
    vgSurface2FboZKI(id, 45, 35);
    ovgFbo2SurfaceZKI(id, 0, 0);
    EXPECT_TRUE(is_near(canvas.surface().pixel(10, 10), kRed));
    EXPECT_TRUE(is_near(canvas.surface().pixel(3, 10), kWhite));
}
