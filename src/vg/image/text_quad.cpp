// The image of a text, drawn onto its field.

#include <GLES2/gl2.h>

#include "vg/context.h"
#include "vg/image/image.h"
#include "vg/image/quad.h"

namespace {

// From the order of callers, column by column.
ZVGMatrix3x3 affine_matrix(std::span<const float, 9> m)
{
    // The callers' m[6] and m[7] hold the shift and end up in the third column. m[2], m[5] and
    // m[8] are dropped, as the last row is fixed.
    return {{m[0], m[3], m[6], m[1], m[4], m[7], 0, 0, 1}};
}

void upload_colors(const ZGLProgram& program, const ZVGImage& image,
                   std::span<const float, 20> transform)
{
    glUniformMatrix4fv(program.myImgFMatrix, 1, GL_FALSE, transform.data());
    // The first 16 numbers are the matrix and the last 4, from index 16, the additions.
    glUniform4fv(program.myImgFAdd, 1, transform.data() + 16);
    glUniform1f(program.premultiplied, image.is_premultiplied());
}

}  // namespace

void ovgDrawEditTextZKI(VGHandle handle, const TextPicturePart& part,
                        std::span<const int32_t, 4> clip, std::span<const float, 9> surface_matrix,
                        std::span<const float, 20> color_transform, bool transformed,
                        int32_t bytes_per_pixel)
{
    in_context([&](VGContext& context) {
        const ZVGImage* const image = find_object<ZVGImage>(context, handle);
        if (!image) return;
        const Mask mask = current_mask(context);
        if (mask.is_missing || !image->has_pixels) return;

        // Coverage has no colours to transform: it takes that of the additions.
        const bool is_coverage = bytes_per_pixel != 4 || image->format == VG_A_8;
        const bool is_tinted = is_coverage && !transformed && !mask.target;
        const bool has_matrix = transformed || (is_coverage && mask.target);
        // Later lines override earlier ones. Images with colours and no transform keep the basic
        // programs. Coverage without transform or mask takes basicmask, with its colour at the
        // vertices; with a mask it takes colormatrixmask, where the colour comes from the uploaded
        // additions.
        Program choice = mask.target ? Program::basicimagemask : Program::basicimage;
        if (is_tinted) choice = Program::basicmask;
        if (has_matrix) choice = mask.target ? Program::colormatrixmask : Program::colormatrix;
        const ZGLProgram& program = zglUseProgram(context, choice);

        const ModelviewScope modelview(context, affine_matrix(surface_matrix));
        upload_modelview(context, program);
        // The second quad is given in pixels of the image: in one 256 wide, 64 leads to 0.25.
        upload_matrix(program.myTexMatrix,
                      texture_place(0, 0, float(image->width), float(image->height)));
        upload_colors(program, *image, color_transform);
        if (is_tinted)
            set_vertex_colour({color_transform[16], color_transform[17], color_transform[18], 1});
        if (mask.target) {
            bind_texture(1, mask.target->texture);
            ovgSetTextureMatrix(context, program.myTexM, mask.target->width, mask.target->height);
        }
        bind_texture(0, image->texture);

        // A tinted text blends as straight colour, whatever the image holds.
        const bool is_premultiplied = image->is_premultiplied() && !is_tinted;
        updateBlendingStateGL(
            context, is_premultiplied ? SourceColor::premultiplied : SourceColor::straight);
        reset_tests();
        const ZVGRect seen = {float(clip[0]), float(clip[1]), float(clip[2]), float(clip[3])};
        // When this fails, nothing is drawn and end_scissor is not called.
        if (!begin_scissor(context, seen)) return;
        const auto width = float(part.width), height = float(part.height);
        // Both quads have the same size, so a pixel of the image covers one unit of the field.
        draw_quad(make_quad(float(part.x), float(part.y), width, height),
                  make_quad(float(part.image_x), float(part.image_y), width, height));
        end_scissor(context);
    });
}
