#include "vg/gl/draw_state.h"

#include <GLES2/gl2.h>

#include <algorithm>

#include "base/numbers.h"

namespace {

// Modes that are the same for all sources.
struct SimpleBlendMode {
    int32_t mode;
    GLenum source, destination;
};
constexpr SimpleBlendMode kSimpleBlendModes[] = {
    {VG_BLEND_SRC, GL_ONE, GL_ZERO},
    {VG_BLEND_DST_OVER, GL_ONE_MINUS_DST_ALPHA, GL_DST_ALPHA},
    {VG_BLEND_SRC_IN, GL_DST_ALPHA, GL_ZERO},
    {VG_BLEND_DST_IN, GL_ZERO, GL_SRC_ALPHA},
    {VG_BLEND_ADDITIVE, GL_ONE, GL_ONE},
};

// Makes a part of the surface the viewport, in which the draw keeps its place.
void narrow_viewport(const VGContext& context, int64_t x, int64_t y, int64_t width, int64_t height)
{
    const DrawTarget& target = context.target;
    const auto left = std::max<int64_t>(x, 0), bottom = std::max<int64_t>(y, 0);
    width = std::min<int64_t>(x + width, target.width) - left;
    height = std::min<int64_t>(y + height, target.height) - bottom;
    if (width < 1 || height < 1) return;

    MATRIX4f enlarging, place;
    enlarging[0] = float(target.width) / float(width);
    enlarging[5] = float(target.height) / float(height);
    enlarging[12] = float(target.width - 2 * left) / float(width) - 1;
    enlarging[13] = float(target.height - 2 * bottom) / float(height) - 1;
    j3_MATRIX4f_Multiply(place, enlarging, context.place);
    glUniformMatrix4fv(context.programs.current->myMVMatrix, 1, GL_FALSE, place.m);
    glViewport(GLint(left), GLint(bottom), GLsizei(width), GLsizei(height));
}

}  // namespace

void blend_source_over(SourceColor source)
{
    const GLenum of_source = source == SourceColor::premultiplied ? GL_ONE : GL_SRC_ALPHA;
    set_blend_factors({of_source, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA});
    switch_gl(GLSwitch::blend, source != SourceColor::opaque);
}

void updateBlendingStateGL(const VGContext& context, SourceColor source)
{
    for (const SimpleBlendMode& simple : kSimpleBlendModes) {
        if (simple.mode != context.blend_mode) continue;
        set_blend_factors({simple.source, simple.destination, simple.source, simple.destination});
        switch_gl(GLSwitch::blend, simple.mode != VG_BLEND_SRC);
        return;
    }
    blend_source_over(source);
}

void reset_tests()
{
    switch_gl(GLSwitch::scissor_test, false);
    switch_gl(GLSwitch::stencil_test, false);
    switch_gl(GLSwitch::depth_test, false);
    switch_gl(GLSwitch::cull_face, false);
}

bool begin_scissor(const VGContext& context, const ZVGRect& rectangle)
{
    const auto x = to_integer<GLint>(rectangle.x), y = to_integer<GLint>(rectangle.y);
    const auto width = to_integer<GLsizei>(rectangle.width);
    const auto height = to_integer<GLsizei>(rectangle.height);
    if (width < 1 || height < 1) return false;
    switch_gl(GLSwitch::scissor_test, true);
    glScissor(x, y, width, height);
    // Samples of software GL reach half a pixel beyond two sides of a scissor rectangle, but never
    // beyond the viewport.
    if (draws_samples(context)) narrow_viewport(context, x, y, width, height);
    return true;
}

void end_scissor(const VGContext& context)
{
    switch_gl(GLSwitch::scissor_test, false);
    if (draws_samples(context)) glViewport(0, 0, context.target.width, context.target.height);
}

void begin_marks(Marks marks)
{
    const GLenum change = marks == Marks::even_odd ? GL_INVERT : GL_REPLACE;
    switch_gl(GLSwitch::stencil_test, true);
    glStencilFunc(GL_NEVER, 1, 1);
    glStencilOp(change, change, change);
}

void begin_cover()
{
    glStencilFunc(GL_EQUAL, 1, 1);
    glStencilOp(GL_ZERO, GL_ZERO, GL_ZERO);
}

void end_cover() { switch_gl(GLSwitch::stencil_test, false); }

void clear_marks()
{
    glClearStencil(0);
    glClear(GL_STENCIL_BUFFER_BIT);
}

PointArray::PointArray(const ZVGIntVector2* points) : ArrayPlace{points, GL_FIXED, sizeof *points}
{
}

PointArray::PointArray(const ZVGIntVertex* vertices)
    : ArrayPlace{vertices, GL_FIXED, sizeof *vertices}
{
}

PointArray::PointArray(const FloatPoint* points) : ArrayPlace{points, GL_FLOAT, sizeof *points} {}

VertexArrays::VertexArrays(const PointArray& positions) : has_texture_coordinates_(false)
{
    use_array(kMyVertex, positions);
    do_without_array(kTexAttr0);
}

VertexArrays::VertexArrays(const PointArray& positions, const PointArray& texture_coordinates)
    : has_texture_coordinates_(true)
{
    use_array(kMyVertex, positions);
    use_array(kTexAttr0, texture_coordinates);
}

VertexArrays::~VertexArrays()
{
    release_array(kMyVertex);
    if (has_texture_coordinates_) release_array(kTexAttr0);
}

void bind_texture(int32_t unit, uint32_t texture)
{
    glActiveTexture(GLenum(GL_TEXTURE0 + unit));
    glBindTexture(GL_TEXTURE_2D, texture);
    if (unit != 0) glActiveTexture(GL_TEXTURE0);
}

Mask current_mask(const VGContext& context)
{
    if (context.mask == 0) return {};
    const VGFbo* const target = find_source(context, context.mask);
    return {.target = target, .is_missing = !target};
}

void zvgPremultiplyFramebuffer()
{
    set_blend_factors({GL_ZERO, GL_DST_ALPHA, GL_ZERO, GL_DST_ALPHA});
}
