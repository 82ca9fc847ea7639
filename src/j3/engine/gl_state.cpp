#include "j3/engine/gl_state.h"

#include <GLES2/gl2.h>

#include <algorithm>

namespace {

constexpr GLuint kAttributesOfEveryGL = 8;

void set_depth_test(bool on)
{
    switch_gl(GL_DEPTH_TEST, on);
    glDepthMask(on);
}

}  // namespace

void switch_gl(uint32_t capability, bool on)
{
    if (on) {
        glEnable(capability);
    } else {
        glDisable(capability);
    }
}

void J3_EnableDepthTest() { set_depth_test(true); }
void J3_DisableDepthTest() { set_depth_test(false); }

DepthTestScope::DepthTestScope(bool on) : was_on_(glIsEnabled(GL_DEPTH_TEST))
{
    set_depth_test(on);
}

DepthTestScope::~DepthTestScope() { set_depth_test(was_on_); }

void set_scissor(int64_t x, int64_t y, int64_t width, int64_t height)
{
    const auto inside = [](int64_t edge) { return GLint(std::clamp<int64_t>(edge, 0, INT16_MAX)); };
    glEnable(GL_SCISSOR_TEST);
    glScissor(inside(x), inside(y), std::max(inside(x + width) - inside(x), 0),
              std::max(inside(y + height) - inside(y), 0));
}

void clear_buffers(uint32_t buffers)
{
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthMask(GL_TRUE);
    glClear(buffers);
    glDepthMask(glIsEnabled(GL_DEPTH_TEST));
}

void blend_straight_alpha()
{
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

void blend_premultiplied_alpha() { glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA); }

void reset_gl_state()
{
    glBindBuffer(GL_ARRAY_BUFFER, 0);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
    for (GLuint array = 0; array < kAttributesOfEveryGL; ++array) glDisableVertexAttribArray(array);
    for (const GLenum test :
         {GL_STENCIL_TEST, GL_SCISSOR_TEST, GL_CULL_FACE, GL_POLYGON_OFFSET_FILL}) {
        glDisable(test);
    }
    J3_DisableDepthTest();
    glDepthFunc(GL_LESS);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glActiveTexture(GL_TEXTURE0);
    glFrontFace(GL_CCW);
    blend_straight_alpha();
}

void J3_glEnable(uint32_t capability) { glEnable(capability); }
void J3_glDisable(uint32_t capability) { glDisable(capability); }
void J3_glBindTexture(uint32_t target, uint32_t texture) { glBindTexture(target, texture); }

void J3_glTexParameter(uint32_t target, uint32_t name, int32_t value)
{
    glTexParameteri(target, name, value);
}

void J3_glDrawArrays(uint32_t mode, int32_t first, int32_t count)
{
    glDrawArrays(mode, first, count);
}

void J3_glDrawElements(uint32_t mode, int32_t count, uint32_t type, const void* indices)
{
    glDrawElements(mode, count, type, indices);
}
