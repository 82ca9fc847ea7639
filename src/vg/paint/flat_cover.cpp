// Covers of one colour, and of the pixels of an image.

#include <GLES2/gl2.h>

#include <cmath>

#include "vg/image/image.h"
#include "vg/paint/cover.h"

namespace {

// The way in an image that one pixel of the surface makes, to the right and upwards.
struct PixelSteps {
    float x_right = 0, x_up = 0, y_right = 0, y_up = 0;  // in texels

    // Whether the image lies there texel by pixel, in whatever direction. What is this close to 1
    // adds up to less than half a texel over any image.
    bool are_single_texels() const
    {
        constexpr float tolerance = 0.5f / kMaxImageSide;
        const auto is_step = [](float along, float across) {
            return std::abs(std::abs(along) - 1) < tolerance && std::abs(across) < tolerance;
        };
        return (is_step(x_right, x_up) && is_step(y_up, y_right)) ||
               (is_step(x_up, x_right) && is_step(y_right, y_up));
    }
};

PixelSteps pixel_steps(const ZVGMatrix3x3& to_texels, const ZVGMatrix3x3& user_to_surface)
{
    ZVGMatrix3x3 to_user;
    if (!zvgInvertMatrix(user_to_surface, to_user)) return {};
    const auto step = [&](int row, int column) {
        return to_texels[row] * to_user[column] + to_texels[row + 1] * to_user[column + 3];
    };
    return {step(0, 0), step(0, 1), step(3, 0), step(3, 1)};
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

// Smooth texels keep their exact place: the offset of paths is for edges.
void undo_path_offset(ZVGMatrix3x3& to_texels, const PixelSteps& steps)
{
    to_texels[2] += steps.x_right * kPathOffsetX + steps.x_up * kPathOffsetY;
    to_texels[5] += steps.y_right * kPathOffsetX + steps.y_up * kPathOffsetY;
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
    // Hard texels go with the edges of the path, so that none is lost between two pixels.
    const PixelSteps steps = pixel_steps(user_to_paint, context.path_user_to_surface);
    const bool has_hard_texels = paint.is_nearest_texel || steps.are_single_texels();
    if (!has_hard_texels) undo_path_offset(user_to_paint, steps);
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
    zvgSetPatternTexGLState(*image, wrap.by_gl, has_hard_texels);
    upload_texture_matrix(context, program.myTexMatrix, image->width, image->height,
                          zvgMatrixToGL(user_to_paint));
    return true;
}

void zvgSetImageTexGLState(const ZVGImage& image, int32_t tiling_mode)
{
    if (tiling_mode == VG_TILE_FILL) return bind_filtered(image, false);
    zvgSetPatternTexGLState(image, wrap_of(image, tiling_mode).by_gl, false);
}
