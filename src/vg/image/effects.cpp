// Effects on whole targets. Each but the outline draws at the origin of the active target.

#include <GLES2/gl2.h>

#include "vg/context.h"
#include "vg/image/quad.h"

namespace {

// Draws all of a target, with a program that is ready but for its matrices and unit 0.
void draw_whole(VGContext& context, const ZGLProgram& program, const VGFbo& target,
                const MATRIX4f& place = {})
{
    MATRIX4f matrix;
    j3_MATRIX4f_Multiply(matrix, context.target.projection, place);
    upload_matrix(program.myMVMatrix, matrix);
    upload_matrix(program.myTexMatrix, {});
    bind_texture(0, target.texture);
    updateBlendingStateGL(context, SourceColor::premultiplied);
    reset_tests();
    draw_quad(make_quad(0, 0, float(target.width), float(target.height)), kUnitQuad);
}

void clear_active_target(const VGContext& context)
{
    ovgClear(0, 0, context.target.width, context.target.height);
}

// Fades a target in the colour matrix program.
const ZGLProgram& use_fading_program(VGContext& context, float alpha)
{
    const ZGLProgram& program = zglUseProgram(context, Program::colormatrix);
    MATRIX4f fading;
    fading[15] = alpha;
    upload_matrix(program.myImgFMatrix, fading);
    glUniform4f(program.myImgFAdd, 0, 0, 0, 0);
    glUniform1f(program.premultiplied, 1);
    return program;
}

// The mean of the pixels around each; `spread` is the target whose pixels count.
const ZGLProgram& use_blur_program(VGContext& context, float alpha, const VGFbo& spread)
{
    const ZGLProgram& program = zglUseProgram(context, Program::blureffect);
    upload_matrix(program.myImgFMatrix, {{alpha, 0, 0, 0,  //
                                          0, alpha, 0, 0,  //
                                          0, 0, alpha, 0,  //
                                          0, 0, 0, alpha}});
    glUniform1f(program.Pixel_x, 1 / float(spread.width));
    glUniform1f(program.Pixel_y, 1 / float(spread.height));
    return program;
}

// A layer is scaled about its middle, and turned by a quarter when it was made for the other
// orientation of the screen.
MATRIX4f layer_place(const TransitionLayer& layer, const VGFbo& target, bool landscape)
{
    const auto width = float(target.width), height = float(target.height);
    const float x = width * (1 - layer.scale) / 2, y = height * (1 - layer.scale) / 2;
    const bool is_turned = landscape != layer.rotate;
    MATRIX4f place = zvgMultMatrixTranslate({}, is_turned ? y : x, is_turned ? x : y, 0);
    place = zvgMultMatrixScale(place, layer.scale, layer.scale, 1);
    if (!is_turned) return place;
    if (landscape) return zvgMultRotateZDegrees(zvgMultMatrixTranslate(place, height, 0, 0), 90);
    return zvgMultRotateZDegrees(zvgMultMatrixTranslate(place, 0, width, 0), 270);
}

}  // namespace

void vgDisplacementMapDrawZKI(VGFboId source_id, VGFboId map_id)
{
    in_context([&](VGContext& context) {
        const VGFbo* const source = find_source(context, source_id);
        const VGFbo* const map = find_source(context, map_id);
        if (!source || !map) return;
        clear_active_target(context);
        const ZGLProgram& program = zglUseProgram(context, Program::displacementmap);
        glUniform1i(program.TexWidth, source->width);
        glUniform1i(program.TexHeight, source->height);
        bind_texture(1, map->texture);
        draw_whole(context, program, *source);
    });
}

void ovgOutFocusDrawZKI(VGFboId source_id, VGFboId blur_map_id)
{
    in_context([&](VGContext& context) {
        const VGFbo* const source = find_source(context, source_id);
        const VGFbo* const map = find_source(context, blur_map_id);
        if (!source || !map) return;
        clear_active_target(context);
        const ZGLProgram& program = zglUseProgram(context, Program::outfocus);
        glUniform1f(program.Pixel_x, 1 / float(source->width));
        glUniform1f(program.Pixel_y, 1 / float(source->height));
        bind_texture(1, map->texture);
        draw_whole(context, program, *source);
    });
}

void vgTransitionDrawZKI(const TransitionLayer& a, const TransitionLayer& b, bool landscape)
{
    in_context([&](VGContext& context) {
        const VGFbo* const first = find_source(context, a.id);
        const VGFbo* const second = find_source(context, b.id);
        if (!first || !second) return;
        clear_active_target(context);
        const auto draw = [&](const TransitionLayer& layer, const VGFbo& target) {
            const ZGLProgram& program = layer.blur ? use_blur_program(context, layer.alpha, *first)
                                                   : use_fading_program(context, layer.alpha);
            draw_whole(context, program, target, layer_place(layer, target, landscape));
        };
        draw(a, *first);
        draw(b, *second);
    });
}

void vgDrawFrameBufferZKI(VGFboId id, float alpha)
{
    in_context([&](VGContext& context) {
        const VGFbo* const target = find_source(context, id);
        if (target) draw_whole(context, use_fading_program(context, alpha), *target);
    });
}

void vgDrawBoundBoxZKI(int32_t x, int32_t y, int32_t width, int32_t height, uint32_t color)
{
    in_context([&](VGContext& context) {
        const auto channel = [color](int shift) { return float(color >> shift & 0xFF) / 255; };
        const ZGLProgram& program = zglUseProgram(context, Program::basic);
        upload_matrix(program.myMVMatrix, context.target.projection);
        set_vertex_colour({channel(16), channel(8), channel(0), 1});
        updateBlendingStateGL(context, SourceColor::straight);
        reset_tests();
        glLineWidth(2);
        const Quad box = make_quad(float(x) - 1, float(y) - 1, float(width) + 2, float(height) + 2);
        const VertexArrays arrays(box.corners);
        glDrawArrays(GL_LINE_LOOP, 0, 4);
    });
}

void vgColorMask(bool red, bool green, bool blue, bool alpha)
{
    glColorMask(red, green, blue, alpha);
}
