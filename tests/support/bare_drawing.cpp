#include "support/bare_drawing.h"

#include <GLES2/gl2.h>

#include "vg/context.h"
#include "vg/gl/draw_state.h"
#include "vg/path/path.h"
#include "vg/path/stroker.h"

namespace {

Outline& outline_of(VGHandle path) { return g_q5_context->handles.find<ZVGPath>(path)->outline(); }

// The location of its matrix.
int32_t use_plain_program()
{
    const ZGLProgram& program = zglUseProgram(*g_q5_context, Program::basic);
    glDisable(GL_BLEND);
    glVertexAttrib4f(kColAttr, 0, 0, 0, 1);
    return program.myMVMatrix;
}

void move_to(int32_t location, BarePlace place)
{
    MATRIX4f matrix = g_q5_context->target.projection;
    matrix[5] = -matrix[5];
    matrix[12] = place.x * matrix[0] - 1;
    matrix[13] = place.y * matrix[5] + 1;
    glUniformMatrix4fv(location, 1, GL_FALSE, matrix.m);
}

}  // namespace

void clear_and_fill_bare(VGHandle path, std::span<const BarePlace> places)
{
    Outline& outline = outline_of(path);
    triangulate(outline);
    glDepthMask(GL_TRUE);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glDepthMask(GL_FALSE);
    const int32_t location = use_plain_program();
    const VertexArrays arrays(outline.vertices.data());
    for (const BarePlace place : places) {
        move_to(location, place);
        if (outline.triangles.empty()) {
            glDrawArrays(GL_TRIANGLE_FAN, 0, GLsizei(outline.vertices.size()));
        } else {
            glDrawElements(GL_TRIANGLES, GLsizei(outline.triangles.size()), GL_UNSIGNED_SHORT,
                           outline.triangles.data());
        }
    }
}

void stroke_bare(VGHandle path, float width)
{
    const LineTriangles& line = zvgStrokePath(outline_of(path), {.width = width});
    move_to(use_plain_program(), {});
    const VertexArrays arrays(line.points.data());
    glDrawArrays(GL_TRIANGLES, 0, GLsizei(line.points.size()));
}
