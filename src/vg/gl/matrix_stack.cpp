/*
 * Keeps the 4x4 matrices of the draw at hand on stacks, and changes the context's 3x3 matrices
 * that callers load and multiply. A ModelviewScope converts a 3x3 matrix and pushes it; the
 * uploads then combine the top with the target's projection or a texture's size and send the
 * result to a program. The stack functions work on the stack that the mode selects, so the uploads
 * count on modelview being selected when they begin.
 */
#include "vg/gl/matrix_stack.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <cmath>

#include "vg/context.h"

namespace {

bool is_texture(const MatrixStacks& stacks) { return stacks.mode == GLMatrixMode::texture; }

int32_t& depth(MatrixStacks& stacks)
{
    return is_texture(stacks) ? stacks.texture_depth : stacks.modelview_depth;
}

size_t size(const MatrixStacks& stacks)
{
    return is_texture(stacks) ? stacks.texture.size() : stacks.modelview.size();
}

MATRIX4f& top(MatrixStacks& stacks)
{
    return is_texture(stacks) ? stacks.texture[size_t(stacks.texture_depth)]
                              : stacks.modelview[size_t(stacks.modelview_depth)];
}

// Between the order of callers, column by column, and our own.
ZVGMatrix3x3 transposed(const float* m)
{
    // Callers have the shift in elements 6 and 7, we have it in 2 and 5. Swapping rows and columns
    // twice leads back to the start, so this serves both directions.
    return {{m[0], m[3], m[6], m[1], m[4], m[7], m[2], m[5], m[8]}};
}

ZVGMatrix3x3 matrix_from_caller(const VGContext& context, const float* values)
{
    ZVGMatrix3x3 matrix = transposed(values);
    // Only the image matrix may hold a perspective. In the others the last row is forced to 0, 0,
    // 1, whatever the caller passed there.
    if (context.matrix_mode != VG_MATRIX_IMAGE_USER_TO_SURFACE) {
        matrix[6] = matrix[7] = 0;
        matrix[8] = 1;
    }
    return matrix;
}

// The context for a call with a matrix, or null when it cannot be done.
VGContext* context_for_matrix(const float* matrix)
{
    // Without a context there is nowhere to record the error, so callers just get null.
    if (g_q5_context && !matrix) {
        zvgSetError(*g_q5_context, VG_ILLEGAL_ARGUMENT_ERROR);
        return nullptr;
    }
    return g_q5_context;
}

}  // namespace

void zglInitMatrices(MatrixStacks& stacks) { stacks = {}; }

void zglMatrixMode(MatrixStacks& stacks, GLMatrixMode mode) { stacks.mode = mode; }

void zglPushMatrix(MatrixStacks& stacks)
{
    if (size_t(depth(stacks)) + 1 < size(stacks)) ++depth(stacks);
}

void zglPopMatrix(MatrixStacks& stacks)
{
    if (depth(stacks) == 0) return;
    // Slots above the top have to be the identity, because a push only moves the depth and clears
    // nothing.
    top(stacks) = {};
    --depth(stacks);
}

void zglMultMatrixf(MatrixStacks& stacks, const MATRIX4f& matrix)
{
    zvgMatrixMultiply(top(stacks), matrix);
}

void zglScalef(MatrixStacks& stacks, float x, float y, float z)
{
    MATRIX4f scale;
    scale[0] = x;
    scale[5] = y;
    scale[10] = z;
    zglMultMatrixf(stacks, scale);
}

const MATRIX4f& zglGetCTM(const MatrixStacks& stacks)
{
    return top(const_cast<MatrixStacks&>(stacks));
}

// The push starts from the identity, so a scope inside another replaces the outer matrix until it
// ends instead of adding to it.
ModelviewScope::ModelviewScope(VGContext& context, const ZVGMatrix3x3& user_to_surface)
    : context_(context)
{
    zglPushMatrix(context.matrix_stacks);
    zglMultMatrixf(context.matrix_stacks, zvgMatrixToGL(user_to_surface));
}

ModelviewScope::~ModelviewScope() { zglPopMatrix(context_.matrix_stacks); }

void upload_modelview(VGContext& context, const ZGLProgram& program)
{
    MATRIX4f place;
    j3_MATRIX4f_Multiply(place, context.target.projection, zglGetCTM(context.matrix_stacks));
    upload_place(context, program, place);
}

void upload_place(VGContext& context, const ZGLProgram& program, const MATRIX4f& place)
{
    context.place = place;
    // GL sets uniforms of the program in use, so `program` has to be the current one.
    glUniformMatrix4fv(program.myMVMatrix, 1, GL_FALSE, place.m);
}

void upload_texture_matrix(VGContext& context, int32_t location, int32_t width, int32_t height,
                           const MATRIX4f& to_texels)
{
    MatrixStacks& stacks = context.matrix_stacks;
    zglMatrixMode(stacks, GLMatrixMode::texture);
    zglPushMatrix(stacks);
    // Turns pixels into the range 0 to 1 that GL samples by: in a texture 256 wide, pixel 64 is
    // found at 0.25.
    zglScalef(stacks, 1.0f / float(width), 1.0f / float(height), 1);
    zglMultMatrixf(stacks, to_texels);
    glUniformMatrix4fv(location, 1, GL_FALSE, zglGetCTM(stacks).m);
    zglPopMatrix(stacks);
    zglMatrixMode(stacks, GLMatrixMode::modelview);
}

void ovgSetTextureMatrix(VGContext& context, int32_t location, int32_t width, int32_t height)
{
    // The top is looked up before the call switches to the texture stack. The reference stays good
    // meanwhile, as the push and pop there leave the modelview slots alone.
    upload_texture_matrix(context, location, width, height, zglGetCTM(context.matrix_stacks));
}

ZVGMatrix3x3& zvgCurrentMatrix(VGContext& context)
{
    switch (context.matrix_mode) {
        case VG_MATRIX_PATH_USER_TO_SURFACE:
            return context.path_user_to_surface;
        case VG_MATRIX_IMAGE_USER_TO_SURFACE:
            return context.image_user_to_surface;
        case VG_MATRIX_FILL_PAINT_TO_USER:
            return context.fill_paint_to_user;
        // Any mode that is not listed above ends up at the stroke paint's matrix.
        default:
            return context.stroke_paint_to_user;
    }
}

void ovgLoadIdentity()
{
    if (g_q5_context) zvgCurrentMatrix(*g_q5_context) = {};
}

void ovgLoadMatrix(const float* matrix)
{
    VGContext* const context = context_for_matrix(matrix);
    if (context) zvgCurrentMatrix(*context) = matrix_from_caller(*context, matrix);
}

namespace {

ZVGMatrix3x3 product(const ZVGMatrix3x3& a, const ZVGMatrix3x3& b)
{
    ZVGMatrix3x3 result;
    // `row` is the index of a row's first element: 0, 3, 6.
    for (int row = 0; row < 9; row += 3) {
        for (int column = 0; column < 3; ++column) {
            result[row + column] =
                a[row] * b[column] + a[row + 1] * b[column + 3] + a[row + 2] * b[column + 6];
        }
    }
    return result;
}

void multiply_current(const ZVGMatrix3x3& matrix)
{
    if (!g_q5_context) return;
    ZVGMatrix3x3& current = zvgCurrentMatrix(*g_q5_context);
    // The new matrix goes on the right, so it acts on points before the earlier ones do. After
    // ovgTranslate(10, 0) and ovgScale(2, 2), x = 3 becomes 6 and then 16.
    current = product(current, matrix);
}

}  // namespace

void ovgGetMatrix(float* matrix)
{
    VGContext* const context = context_for_matrix(matrix);
    if (context) std::ranges::copy(transposed(zvgCurrentMatrix(*context).m).m, matrix);
}

void ovgMultMatrix(const float* matrix)
{
    VGContext* const context = context_for_matrix(matrix);
    if (context) multiply_current(matrix_from_caller(*context, matrix));
}

void ovgTranslate(float x, float y) { multiply_current({{1, 0, x, 0, 1, y, 0, 0, 1}}); }

void ovgScale(float x, float y) { multiply_current({{x, 0, 0, 0, y, 0, 0, 0, 1}}); }

void ovgShear(float x, float y) { multiply_current({{1, x, 0, y, 1, 0, 0, 0, 1}}); }

void ovgRotate(float degrees)
{
    // The last factor is 1/180. For 90 degrees the cosine is about 0 and the sine 1, which takes
    // the point (1, 0) to (0, 1).
    const float angle = degrees * 3.1415927f * 0.0055555557f;
    const float cosine = float(std::cos(double(angle))), sine = float(std::sin(double(angle)));
    multiply_current({{cosine, -sine, 0, sine, cosine, 0, 0, 0, 1}});
}
