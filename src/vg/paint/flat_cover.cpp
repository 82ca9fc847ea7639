// Covers of one colour, and of the pixels of an image.

#include <GLES2/gl2.h>

#include <cmath>

#include "vg/image/image.h"
#include "vg/paint/cover.h"

namespace {

constexpr size_t kLargestPicture = 6;  // vertices of a closed rectangle

bool is_upright(const ZVGMatrix3x3& matrix) { return matrix[1] == 0 && matrix[3] == 0; }

// A plain picture that is neither turned nor masked, in a single scissor rectangle, keeps its hard
// texels. All others are smoothed.
bool has_hard_texels(const VGContext& context, const PaintedArea& area, const ZVGPaint& paint)
{
    const Outline& outline = area.path.outline();
    return area.mode == VG_FILL_PATH && outline.is_convex &&
           outline.vertices.size() <= kLargestPicture && is_upright(context.path_user_to_surface) &&
           is_upright(context.fill_paint_to_user) && !area.mask.target && !paint.has_color_matrix &&
           context.scissoring && context.scissor_rects.size() == 1;
}

// Who continues an image beyond its edges, and how.
struct Wrap {
    GLint by_gl = GL_CLAMP_TO_EDGE;
    ProgramWrap by_program = ProgramWrap::none;
};

Wrap wrap_of(const ZVGImage& image, int32_t tiling_mode)
{
    if (tiling_mode != VG_TILE_REPEAT && tiling_mode != VG_TILE_REFLECT) return {};
    const bool reflects = tiling_mode == VG_TILE_REFLECT;
    if (image.can_repeat) return {.by_gl = reflects ? GL_MIRRORED_REPEAT : GL_REPEAT};
    return {.by_program = reflects ? ProgramWrap::reflect : ProgramWrap::repeat};
}

// Has the repetition in the middle of the area begin at 0, since far from there GL need not find
// the right texel. A reflected image repeats after twice its size.
void begin_nearby(ZVGMatrix3x3& to_texels, const FixedBox& area, const ZVGImage& image,
                  int32_t tiling_mode)
{
    const double x = (double(area.min_x) + area.max_x) / (2 * 65536.0);
    const double y = (double(area.min_y) + area.max_y) / (2 * 65536.0);
    const auto move_row = [&](int row, int32_t size) {
        const double period = tiling_mode == VG_TILE_REFLECT ? 2.0 * size : size;
        const double middle = to_texels[row] * x + to_texels[row + 1] * y + to_texels[row + 2];
        to_texels[row + 2] -= float(period * std::round(middle / period));
    };
    move_row(0, image.width);
    move_row(3, image.height);
}

// The offset of paths moves only their edges: a picture that lies pixel on pixel stays sharp.
void undo_path_offset(ZVGMatrix3x3& to_texels, const ZVGMatrix3x3& user_to_surface)
{
    ZVGMatrix3x3 back;
    if (!zvgInvertMatrix(user_to_surface, back)) return;
    const float x = back[0] * kPathOffsetX + back[1] * kPathOffsetY;
    const float y = back[3] * kPathOffsetX + back[4] * kPathOffsetY;
    for (const int row : {0, 3}) to_texels[row + 2] += to_texels[row] * x + to_texels[row + 1] * y;
}

void bind_filtered(const ZVGImage& image, bool is_nearest)
{
    bind_texture(0, image.texture);
    const GLint filter = is_nearest ? GL_NEAREST : GL_LINEAR;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
}

void zvgSetPatternTexGLState(const ZVGImage& image, GLint wrap, bool is_nearest)
{
    bind_filtered(image, is_nearest);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
}

Program pattern_program(const ZVGPaint& paint, bool is_masked)
{
    if (paint.has_color_matrix) return is_masked ? Program::colormatrixmask : Program::colormatrix;
    return is_masked ? Program::basicimagemask : Program::basicimage;
}

}  // namespace

bool prepare_color(VGContext& context, const PaintedArea& area, const ZVGPaint& paint, Cover& cover)
{
    const VGFbo* const mask = area.mask.target;
    const ZGLProgram& program = zglUseProgram(context, mask ? Program::basicmask : Program::basic);
    upload_modelview(context, program);
    const bool is_opaque = !mask && paint.color.alpha == 1;
    cover.is_one_colour = !mask;
    cover.is_opaque = is_opaque && context.blend_mode == VG_BLEND_SRC_OVER;
    updateBlendingStateGL(context, is_opaque ? SourceColor::opaque : SourceColor::straight);
    set_vertex_colour({paint.color.red, paint.color.green, paint.color.blue, paint.color.alpha});
    if (mask) {
        bind_texture(0, mask->texture);
        ovgSetTextureMatrix(context, program.myTexMatrix, mask->width, mask->height);
    }
    return true;
}

bool prepare_pattern(VGContext& context, const PaintedArea& area, const ZVGPaint& paint)
{
    const ZVGImage* const image = pattern_image(context, paint);
    ZVGMatrix3x3 user_to_paint;
    if (!image || !image->has_pixels ||
        !zvgInvertMatrix(paint_to_user(context, area.mode), user_to_paint))
        return false;

    const VGFbo* const mask = area.mask.target;
    const Wrap wrap = wrap_of(*image, paint.tiling_mode);
    const bool repeats =
        paint.tiling_mode == VG_TILE_REPEAT || paint.tiling_mode == VG_TILE_REFLECT;
    undo_path_offset(user_to_paint, context.path_user_to_surface);
    if (repeats) begin_nearby(user_to_paint, area.box, *image, paint.tiling_mode);
    const ZGLProgram& program =
        zglUseProgram(context, pattern_program(paint, mask != nullptr), wrap.by_program);
    upload_modelview(context, program);
    blend_source_over(image->is_premultiplied() ? SourceColor::premultiplied
                                                : SourceColor::straight);
    glUniform1f(program.premultiplied, image->is_premultiplied() ? 1.0f : 0.0f);
    glUniformMatrix4fv(program.myImgFMatrix, 1, GL_FALSE, paint.color_matrix.data());
    glUniform4fv(program.myImgFAdd, 1, paint.color_matrix.data() + 16);
    if (mask) {
        bind_texture(1, mask->texture);
        ovgSetTextureMatrix(context, program.myTexM, mask->width, mask->height);
    }
    zvgSetPatternTexGLState(*image, wrap.by_gl,
                            paint.is_nearest_texel || has_hard_texels(context, area, paint));
    upload_texture_matrix(context, program.myTexMatrix, image->width, image->height,
                          zvgMatrixToGL(user_to_paint));
    return true;
}

void zvgSetImageTexGLState(const ZVGImage& image, int32_t tiling_mode)
{
    if (tiling_mode == VG_TILE_FILL) return bind_filtered(image, false);
    zvgSetPatternTexGLState(image, wrap_of(image, tiling_mode).by_gl, false);
}
