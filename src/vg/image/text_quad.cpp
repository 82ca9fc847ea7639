// The image of a text, drawn onto its field.

#include <GLES2/gl2.h>

#include <cmath>

#include "vg/context.h"
#include "vg/image/image.h"
#include "vg/image/quad.h"

namespace {

// From the order of callers, column by column.
ZVGMatrix3x3 affine_matrix(std::span<const float, 9> m)
{
    return {{m[0], m[3], m[6], m[1], m[4], m[7], 0, 0, 1}};
}

// Where the picture of a text lies in its field.
MATRIX4f image_place(const VGContext& context, const ZVGImage& image, FloatPoint first_corner,
                     const ZVGMatrix3x3& to_surface, const ZVGMatrix3x3& to_image)
{
    const auto width = float(image.width), height = float(image.height);
    MATRIX4f place = texture_place(0, 0, width, height);
    if (!context.target.is_offscreen) {
        zvgMatrixMultiply(place, zvgMatrixToGL(to_image));
        return place;
    }
    // The image was made in pixels of the screen. In a target the text goes with its field, even
    // where that is mirrored.
    const float scale_x = std::hypot(to_surface[0], to_surface[3]);
    const float scale_y = std::hypot(to_surface[1], to_surface[4]);
    place = zvgMultMatrixScale(place, scale_x, scale_y, 1);
    return zvgMultMatrixTranslate(place, -first_corner.x, -first_corner.y, 0);
}

void upload_colors(const ZGLProgram& program, const ZVGImage& image,
                   std::span<const float, 20> transform)
{
    glUniformMatrix4fv(program.myImgFMatrix, 1, GL_FALSE, transform.data());
    glUniform4fv(program.myImgFAdd, 1, transform.data() + 16);
    glUniform1f(program.premultiplied, image.is_premultiplied());
}

}  // namespace

void ovgDrawEditTextZKI(VGHandle handle, std::span<const int32_t, 4> clip,
                        std::span<const float, 9> surface_matrix,
                        std::span<const float, 9> image_matrix,
                        std::span<const float, 20> color_transform, vsrect& rectangle,
                        bool transformed, int32_t bytes_per_pixel)
{
    in_context([&](VGContext& context) {
        const ZVGImage* const image = find_object<ZVGImage>(context, handle);
        if (!image) return;
        rectangle.x2 = saturate<int32_t>(int64_t{rectangle.x2} + kUnitsPerPixel);
        rectangle.y2 = saturate<int32_t>(int64_t{rectangle.y2} + kUnitsPerPixel);
        const Mask mask = current_mask(context);
        if (mask.is_missing || !image->has_pixels) return;

        // Coverage has no colours to transform: it takes that of the additions.
        const bool is_coverage = bytes_per_pixel != 4 || image->format == VG_A_8;
        const bool is_tinted = is_coverage && !transformed && !mask.target;
        const bool has_matrix = transformed || (is_coverage && mask.target);
        Program choice = mask.target ? Program::basicimagemask : Program::basicimage;
        if (is_tinted) choice = Program::basicmask;
        if (has_matrix) choice = mask.target ? Program::colormatrixmask : Program::colormatrix;
        const ZGLProgram& program = zglUseProgram(context, choice);

        const FloatPoint from = {float(rectangle.x1) / kUnitsPerPixel,
                                 float(rectangle.y1) / kUnitsPerPixel};
        const FloatPoint to = {float(rectangle.x2) / kUnitsPerPixel,
                               float(rectangle.y2) / kUnitsPerPixel};
        const ZVGMatrix3x3 to_surface = affine_matrix(surface_matrix);
        const ModelviewScope modelview(context, to_surface);
        upload_modelview(context, program);
        upload_matrix(program.myTexMatrix,
                      image_place(context, *image, from, to_surface, affine_matrix(image_matrix)));
        upload_colors(program, *image, color_transform);
        if (is_tinted)
            set_vertex_colour({color_transform[16], color_transform[17], color_transform[18], 1});
        if (mask.target) {
            bind_texture(1, mask.target->texture);
            ovgSetTextureMatrix(context, program.myTexM, mask.target->width, mask.target->height);
        }
        bind_texture(0, image->texture);

        const bool is_premultiplied = image->is_premultiplied() && !is_tinted;
        updateBlendingStateGL(
            context, is_premultiplied ? SourceColor::premultiplied : SourceColor::straight);
        reset_tests();
        if (!begin_scissor({float(clip[0]), float(clip[1]), float(clip[2]), float(clip[3])}))
            return;
        const Quad quad = make_quad(from.x, from.y, to.x - from.x, to.y - from.y);
        draw_quad(quad, quad);
        end_scissor();
    });
}
