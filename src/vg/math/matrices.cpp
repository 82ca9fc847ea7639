/*
 * Converts 3 x 3 matrices for GL and for fixed point, inverts them, and multiplies turns, moves,
 * scales and projections onto 4 x 4 ones. The 3 x 3 kind lies row by row and the 4 x 4 kind column
 * by column, with an element at 4 * column + row. A simple transform from the right changes only
 * some columns, so the `zvgMult...` functions copy the matrix and rework those. Degrees pass
 * through the radian functions, and these through one shared turn of two columns.
 */
#include "vg/math/matrices.h"

#include <cmath>

namespace {

// m with two of its columns turned into each other.
MATRIX4f turn_columns(const MATRIX4f& m, int first, int second, float angle)
{
    const auto cosine = float(std::cos(double(angle))), sine = float(std::sin(double(angle)));
    MATRIX4f turned = m;
    for (int row = 0; row < 4; ++row) {
        // A quarter turn puts the second column in place of the first and the negated first in
        // place of the second.
        const float a = m[4 * first + row], b = m[4 * second + row];
        turned[4 * first + row] = a * cosine + b * sine;
        turned[4 * second + row] = b * cosine - a * sine;
    }
    return turned;
}

// What one axis of a projection without perspective does: scale and offset.
struct OrthoAxis {
    // A coordinate v becomes scale * v + offset, which takes `from` to -1 and `to` to 1: the axis
    // 0 to 800 gives 0.0025 and -1.
    float scale, offset;
};

OrthoAxis ortho_axis(float from, float to)
{
    // Equal ends would divide by 0; a scale of 0 puts the whole axis at 0 instead.
    if (from == to) return {0, -0.0f};
    return {2 / (to - from), -(to + from) / (to - from)};
}

}  // namespace

MATRIX4f zvgMatrixToGL(const ZVGMatrix3x3& matrix)
{
    // The offsets matrix[2] and matrix[5] land in elements 12 and 13. The third row goes to z, so
    // w stays 1.
    return {{matrix[0], matrix[3], matrix[6], 0,  //
             matrix[1], matrix[4], matrix[7], 0,  //
             0, 0, 1, 0,                          //
             matrix[2], matrix[5], matrix[8], 1}};
}

FixedMatrix zvgMatrixToFixed(const ZVGMatrix3x3& matrix)
{
    FixedMatrix fixed;
    for (int i = 0; i < 9; ++i) fixed[i] = float_to_fixed(matrix[i]);
    return fixed;
}

bool zvgInvertMatrix(const ZVGMatrix3x3& matrix, ZVGMatrix3x3& inverse)
{
    const auto& m = matrix.m;
    // The cofactors of the first row serve twice: for the determinant and as the first column of
    // the inverse.
    const float c0 = m[4] * m[8] - m[5] * m[7];
    const float c1 = m[5] * m[6] - m[3] * m[8];
    const float c2 = m[3] * m[7] - m[4] * m[6];
    const float determinant = m[0] * c0 + m[1] * c1 + m[2] * c2;
    if (determinant == 0) return false;

    const float r = 1 / determinant;
    // The right side is complete before it is assigned, so `inverse` may be `matrix` itself.
    inverse = {{c0 * r, (m[2] * m[7] - m[1] * m[8]) * r, (m[1] * m[5] - m[2] * m[4]) * r,  //
                c1 * r, (m[0] * m[8] - m[2] * m[6]) * r, (m[2] * m[3] - m[0] * m[5]) * r,  //
                c2 * r, (m[1] * m[6] - m[0] * m[7]) * r, (m[0] * m[4] - m[1] * m[3]) * r}};
    return true;
}

double smallest_scale(const ZVGMatrix3x3& matrix)
{
    const double a = matrix[0], b = matrix[1], c = matrix[3], d = matrix[4];
    // The first length is the sum of both scales and the second their difference: 3 and 2 give (5
    // - 1) / 2 = 2. A mirroring matrix swaps the two lengths, hence the outer abs.
    return std::abs(std::hypot(a + d, c - b) - std::hypot(a - d, c + b)) / 2;
}

ZVGIntVector2 transform_point(const FixedMatrix& matrix, ZVGIntVector2 point)
{
    const auto component = [point](int32_t a, int32_t b, int32_t c) {
        // The sum stays in 64 bits and is cut to the range only at the end, so large terms of
        // opposite sign can still cancel.
        return saturate<int32_t>(fixed_multiply_wide(a, point.x) + fixed_multiply_wide(b, point.y) +
                                 c);
    };
    return {component(matrix[0], matrix[1], matrix[2]), component(matrix[3], matrix[4], matrix[5])};
}

void zvgMatrixMultiply(MATRIX4f& a, const MATRIX4f& b)
{
    MATRIX4f product;
    j3_MATRIX4f_Multiply(product, a, b);
    // The product's last row gives way to that of `a`, which must therefore stay unwritten until
    // here.
    for (int column = 0; column < 4; ++column) product[4 * column + 3] = a[4 * column + 3];
    a = product;
}

MATRIX4f zvgMultMatrixTranslate(const MATRIX4f& m, float x, float y, float z)
{
    MATRIX4f moved = m;
    // Only the last column changes. A move by 3 under a scale of 2 adds 6, because the move
    // happens first.
    for (int row = 0; row < 4; ++row)
        moved[12 + row] = x * m[row] + y * m[4 + row] + z * m[8 + row] + m[12 + row];
    return moved;
}

MATRIX4f zvgMultMatrixScale(const MATRIX4f& m, float x, float y, float z)
{
    MATRIX4f scaled = m;
    for (int row = 0; row < 4; ++row) {
        scaled[row] *= x;
        scaled[4 + row] *= y;
        scaled[8 + row] *= z;
    }
    return scaled;
}

MATRIX4f zvgMultRotateXRadian(const MATRIX4f& m, float angle)
{
    return turn_columns(m, 1, 2, angle);
}
MATRIX4f zvgMultRotateYRadian(const MATRIX4f& m, float angle)
{
    // The order 2, 0 turns z towards x, as a right-handed turn about y needs; 0, 2 would turn
    // backwards.
    return turn_columns(m, 2, 0, angle);
}

MATRIX4f zvgMultRotateXDegrees(const MATRIX4f& m, float angle)
{
    return zvgMultRotateXRadian(m, angle * kRadiansPerDegree);
}
MATRIX4f zvgMultRotateYDegrees(const MATRIX4f& m, float angle)
{
    return zvgMultRotateYRadian(m, angle * kRadiansPerDegree);
}

void zvgMatrixOrtho(MATRIX4f& matrix, float left, float right, float bottom, float top, float near,
                    float far)
{
    const OrthoAxis x = ortho_axis(left, right), y = ortho_axis(bottom, top),
                    z = ortho_axis(near, far);
    // The view looks along negative z, hence the negated scale: with near 1 and far 11, z = -1
    // becomes -1 and z = -11 becomes 1.
    zvgMatrixMultiply(matrix, {{x.scale, 0, 0, 0,   //
                                0, y.scale, 0, 0,   //
                                0, 0, -z.scale, 0,  //
                                x.offset, y.offset, z.offset, 1}});
}

MATRIX4f zvgMatrixFrustum(float left, float right, float bottom, float top, float near, float far)
{
    const float width = right - left, height = top - bottom, depth = far - near;
    // The -1 makes w = -z, so the later division by w shrinks what is far away. No extent may be
    // 0, as each is a divisor.
    return {{2 * near / width, 0, 0, 0,                                                   //
             0, 2 * near / height, 0, 0,                                                  //
             (right + left) / width, (top + bottom) / height, -(far + near) / depth, -1,  //
             0, 0, -2 * far * near / depth, 0}};
}

bool zvgInvertFixedMatrix(const FixedMatrix& matrix, FixedMatrix& inverse)
{
    const auto product = [&matrix](int a, int b) { return fixed_multiply(matrix[a], matrix[b]); };
    const int32_t c0 = product(4, 8) - product(5, 7);
    const int32_t c1 = product(5, 6) - product(3, 8);
    const int32_t c2 = product(3, 7) - product(4, 6);
    const int32_t determinant = fixed_multiply(matrix[0], c0) + fixed_multiply(matrix[1], c1) +
                                fixed_multiply(matrix[2], c2);
    // Products are rounded, so small determinants count as 0 too: a scale of 1/512 both ways gives
    // 128 x 128, which rounds to 0.
    if (determinant == 0) return false;

    // 1 with 32 fraction bits over a divisor with 16 leaves 16: a determinant of 0x20000 gives
    // 0x8000, one half.
    const auto r = int32_t(divide((int64_t{1} << 32) + (determinant >> 1), int64_t{determinant}));
    const auto scaled = [r](int32_t cofactor) { return fixed_multiply(r, cofactor); };
    const FixedMatrix result = {{
        scaled(c0),
        scaled(product(2, 7) - product(1, 8)),
        scaled(product(1, 5) - product(2, 4)),
        scaled(c1),
        scaled(product(0, 8) - product(2, 6)),
        scaled(product(2, 3) - product(0, 5)),
        scaled(c2),
        scaled(product(1, 6) - product(0, 7)),
        scaled(product(0, 4) - product(1, 3)),
    }};
    // `product` reads `matrix` until the result is complete; assigning last lets both arguments be
    // one object.
    inverse = result;
    return true;
}

MATRIX4f zvgMultRotateZRadian(const MATRIX4f& m, float angle)
{
    return turn_columns(m, 0, 1, angle);
}

MATRIX4f zvgMultRotateZDegrees(const MATRIX4f& m, float angle)
{
    return zvgMultRotateZRadian(m, angle * kRadiansPerDegree);
}
