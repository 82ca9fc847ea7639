/*
 * Builds, multiplies, inverts and takes apart matrices of 16.16 numbers. They are stored column by
 * column: row r of column c is element 4c + r, and a translation stands in 12 to 14. A default
 * matrix is the identity, so the affine operations start from one and leave its bottom row alone.
 * The inverses divide cofactors by the determinant in 64 bits, and leave the identity in the
 * target when that determinant is 0. The products finish their results in locals before writing,
 * so a target may also be an operand.
 */
#include "j3/math/matrix4.h"

#include <array>
#include <initializer_list>

namespace {

// `column` is the index of the first element, so 0, 4, 8 or 12, and not 0 to 3.
VECTOR3 column_of(const MATRIX4& m, int column)
{
    return {m[column], m[column + 1], m[column + 2]};
}

void set_column(MATRIX4& m, int column, const VECTOR3& v)
{
    m[column] = v.x, m[column + 1] = v.y, m[column + 2] = v.z;
}

// The product of the inverses, which count in 64 bits so that small scales keep a determinant.
int64_t multiply_wide(int64_t a, int64_t b) { return (a * b) >> 16; }

constexpr int64_t kWideOne = int64_t{1} << 32;

// A difference of two products. They stay apart, because each is rounded on its own in what is made
// of them.
struct Cofactor {
    // The cofactor is plus - minus.
    int64_t plus, minus;
};

// The cofactors of the 3 x 3 elements, each at the place of its element in the inverse.
std::array<Cofactor, 9> affine_cofactors(const MATRIX4& m)
{
    const int64_t a = m[0], b = m[1], c = m[2], d = m[4], e = m[5], f = m[6], g = m[8], h = m[9],
                  i = m[10];
    constexpr auto product = multiply_wide;
    return {{
        {product(e, i), product(f, h)},
        {product(h, c), product(i, b)},
        {product(f, b), product(e, c)},
        {product(f, g), product(i, d)},
        {product(a, i), product(g, c)},
        {product(d, c), product(a, f)},
        {product(h, d), product(e, g)},
        {product(b, g), product(a, h)},
        {product(a, e), product(b, d)},
    }};
}

// One row of the cofactors times a vector.
int64_t row_product(const std::array<Cofactor, 9>& cofactors, int row, const VECTOR3& v)
{
    int64_t sum = 0;
    for (const VFIXED factor : {v.x, v.y, v.z}) {
        sum += multiply_wide(factor, cofactors[row].plus);
        sum -= multiply_wide(factor, cofactors[row].minus);
        // The cofactors lie column by column, so three further on is the same row in the next
        // column.
        row += 3;
    }
    return sum;
}

// The inverse of the 3 x 3 elements and of a translation after them.
bool invert_affine(MATRIX4& dst, const MATRIX4& src, const VECTOR3& translation)
{
    // Everything needed from src is read here and in the next line, before dst is cleared, because
    // they may be the same matrix.
    const auto cofactors = affine_cofactors(src);
    // The first row of the cofactors times the first column of the source is the determinant.
    const int64_t determinant = row_product(cofactors, 0, column_of(src, 0));
    dst = {};
    if (determinant == 0) return false;

    const int64_t inverse = divide(kWideOne, determinant);
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const auto& [plus, minus] = cofactors[3 * column + row];
            dst[4 * column + row] = VFIXED(multiply_wide(inverse, plus - minus));
        }
        // The inverse moves back by the translation as the inverted 3 x 3 part sees it. With a
        // scale of 2 in x and a translation of 6, the row product is 6, and -6 x 0.5 gives -3.
        dst[12 + row] = VFIXED(multiply_wide(inverse, -row_product(cofactors, row, translation)));
    }
    return true;
}

}  // namespace

void j3_MATRIX4_Multiply(MATRIX4& dst, const MATRIX4& a, const MATRIX4& b)
{
    MATRIX4 product;
    for (int column = 0; column < 16; column += 4) {
        for (int row = 0; row < 4; ++row) {
            product[column + row] =
                j3_multiply(a[row], b[column]) + j3_multiply(a[row + 4], b[column + 1]) +
                j3_multiply(a[row + 8], b[column + 2]) + j3_multiply(a[row + 12], b[column + 3]);
        }
    }
    dst = product;
}

void j3_MATRIX4_Multiply4x3(MATRIX4& dst, const MATRIX4& a, const MATRIX4& b)
{
    MATRIX4 product;
    VECTOR3 translation;
    // The translation of b goes through the whole of a, turned and scaled first and then moved;
    // the 3 x 3 parts are multiplied on their own.
    J3_VECTOR3_Transform4x3(translation, a, column_of(b, 12));
    j3_MATRIX4_Multiply3x3(product, a, b);
    set_column(product, 12, translation);
    dst = product;
}

void j3_MATRIX4_Multiply3x3(MATRIX4& dst, const MATRIX4& a, const MATRIX4& b)
{
    // All columns are worked out before the first is stored, as dst may be a or b. The last column
    // and the bottom row of dst keep what they held.
    VECTOR3 columns[3];
    for (int i = 0; i < 3; ++i) J3_VECTOR3_Transform3x3_2(columns[i], a, column_of(b, 4 * i));
    for (int i = 0; i < 3; ++i) set_column(dst, 4 * i, columns[i]);
}

void j3_MATRIX4_MultiplyPxM(MATRIX4& dst, const MATRIX4& projection, const MATRIX4& m)
{
    const MATRIX4& p = projection;
    MATRIX4 product;
    for (int column = 0; column < 16; column += 4) {
        // The bottom row of m is not read but taken as 0, 0, 0, 1. Of the projection, the first
        // three columns count only in elements 0, 5 and 8 to 11; others there must be 0.
        const auto [x, y, z] = column_of(m, column);
        product[column] = j3_multiply(p[0], x) + j3_multiply(p[8], z);
        product[column + 1] = j3_multiply(p[5], y) + j3_multiply(p[9], z);
        product[column + 2] = j3_multiply(p[10], z);
        product[column + 3] = j3_multiply(p[11], z);
    }
    // The unread 1 at the end of m's last column adds the projection's last column whole.
    for (int i = 12; i < 16; ++i) product[i] += p[i];
    dst = product;
}

// With no translation to undo, the last column of dst becomes 0, 0, 0, 1, whatever src has there.
bool j3_MATRIX4_Inverse3x3(MATRIX4& dst, const MATRIX4& src) { return invert_affine(dst, src, {}); }

void j3_MATRIX4_Frustum(MATRIX4& m, VFIXED left, VFIXED right, VFIXED bottom, VFIXED top,
                        VFIXED near, VFIXED far)
{
    const VFIXED width = right - left, height = top - bottom, depth = near - far;
    // A volume without extent in some direction leaves m untouched.
    if (width == 0 || height == 0 || depth == 0) return;

    m = {};
    m[0] = j3_divide(2 * near, width);
    m[5] = j3_divide(2 * near, height);
    m[8] = j3_divide(right + left, width);
    m[9] = j3_divide(top + bottom, height);
    m[10] = j3_divide(far + near, depth);
    // Makes w equal to -z, so that the later division by w shrinks what is farther away.
    m[11] = -kFixedOne;
    // This is 2 x near x far / depth. A shift by 16 would bring the product back to 16.16; one by
    // 15 doubles it as well. For near 1 and far 3 it gives 6, and 6 / -2 = -3.
    m[14] = VFIXED(divide(((int64_t{near} * far) >> 15) * kFixedOne, int64_t{depth}));
    // Clears the 1 of the identity, which would otherwise be added to w.
    m[15] = 0;
}

void j3_MATRIX4_Ortho(MATRIX4& m, VFIXED left, VFIXED right, VFIXED bottom, VFIXED top, VFIXED near,
                      VFIXED far)
{
    const VFIXED width = right - left, height = top - bottom, depth = far - near;
    if (width == 0 || height == 0 || depth == 0) return;

    m = {};
    m[0] = j3_divide(2 * kFixedOne, width);
    m[5] = j3_divide(2 * kFixedOne, height);
    // Negative because the view looks along -z: with near 0 and far 100, z = 0 comes out at -1 and
    // z = -100 at 1.
    m[10] = j3_divide(2 * kFixedOne, -depth);
    m[12] = -j3_divide(right + left, width);
    m[13] = -j3_divide(top + bottom, height);
    m[14] = -j3_divide(far + near, depth);
}

void j3_MATRIX4_LookAtRHExt(MATRIX4& m, const VECTOR3& eye, const VECTOR3& z_axis,
                            const VECTOR3& x_axis, const VECTOR3& y_axis)
{
    // Minus the eye's coordinate along an axis, which brings the eye to the origin.
    const auto distance = [&](const VECTOR3& axis) { return -J3_VECTOR3_DotProduct(axis, eye); };
    // The axes become the rows, so that a point is measured along each of them. They should be
    // unit vectors at right angles; nothing here checks that.
    m = matrix_of_columns({x_axis.x, y_axis.x, z_axis.x}, {x_axis.y, y_axis.y, z_axis.y},
                          {x_axis.z, y_axis.z, z_axis.z},
                          {distance(x_axis), distance(y_axis), distance(z_axis)});
}

void j3_OP_MulScale(MATRIX4& m, VFIXED x, VFIXED y, VFIXED z)
{
    int element = 0;
    for (const VFIXED scale : {x, y, z}) {
        // A scale of 0 counts as 1/65536, the smallest step, so an element of 1.0 becomes that
        // step and not 0.
        const VFIXED factor = scale == 0 ? 1 : scale;
        for (int row = 0; row < 4; ++row, ++element) m[element] = j3_multiply(m[element], factor);
    }
}

void j3_OP_PreMulScale(MATRIX4& m, VFIXED x, VFIXED y, VFIXED z)
{
    int row = 0;
    for (const VFIXED scale : {x, y, z}) {
        const VFIXED factor = scale == 0 ? 1 : scale;
        // Steps of 4 stay within one row and reach the last column, so the translation is scaled
        // as well, unlike in j3_OP_MulScale.
        for (int i = row; i < 16; i += 4) m[i] = j3_multiply(m[i], factor);
        ++row;
    }
}

// Unlike j3_OP_MulScale, this leaves the bottom row alone and takes a factor of 0 as it is.
void scale_columns(MATRIX4& m, const VECTOR3& scale)
{
    int column = 0;
    for (const VFIXED factor : {scale.x, scale.y, scale.z}) {
        for (int i = column; i < column + 3; ++i) m[i] = j3_multiply(m[i], factor);
        column += 4;
    }
}

const MATRIX4& j3_MATRIX4_GetIdentity()
{
    static constexpr MATRIX4 identity;
    return identity;
}

namespace {

// The cofactor of one element of the whole matrix.
int64_t cofactor(const MATRIX4& m, int row, int column)
{
    // The other rows and columns follow each other in a ring.
    const auto at = [&](int r, int c) { return m[((row + r) & 3) + 4 * ((column + c) & 3)]; };
    const auto small_determinant = [&](int r1, int r2) {
        return multiply_wide(at(r1, 2), at(r2, 3)) - multiply_wide(at(r2, 2), at(r1, 3));
    };
    // Expands the three other rows along the first of the three other columns.
    const int64_t determinant = multiply_wide(at(1, 1), small_determinant(2, 3)) +
                                multiply_wide(at(2, 1), small_determinant(3, 1)) +
                                multiply_wide(at(3, 1), small_determinant(1, 2));
    // Going round the ring only rotates the order of three rows or columns, which keeps the sign
    // of a determinant. What remains is the usual chessboard of signs.
    return (row + column) & 1 ? -determinant : determinant;
}

int64_t wide_determinant(const MATRIX4& m)
{
    int64_t sum = 0;
    for (int row = 0; row < 4; ++row) sum += multiply_wide(m[row], cofactor(m, row, 0));
    return sum;
}

// Nothing but the diagonal, and perhaps a translation.
bool only_scales(const MATRIX4& m) { return (m[1] | m[2] | m[4] | m[6] | m[8] | m[9]) == 0; }

}  // namespace

void j3_MATRIX4_Transpose(MATRIX4& dst, const MATRIX4& src)
{
    MATRIX4 transposed;
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 4; ++column)
            transposed[4 * row + column] = src[4 * column + row];
    }
    dst = transposed;
}

bool j3_MATRIX4_Inverse(MATRIX4& dst, const MATRIX4& src)
{
    // A copy is needed because each cofactor reads the source while dst is already being filled.
    const MATRIX4 m = src;
    const int64_t determinant = wide_determinant(m);
    dst = {};
    if (determinant == 0) return false;

    const int64_t inverse = divide(kWideOne, determinant);
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 4; ++column)
            dst[4 * column + row] = VFIXED(multiply_wide(cofactor(m, column, row), inverse));
    }
    return true;
}

bool j3_MATRIX4_Inverse4x3(MATRIX4& dst, const MATRIX4& src)
{
    return invert_affine(dst, src, column_of(src, 12));
}

void j3_MATRIX4_LookAtRH(MATRIX4& m, const VECTOR3& eye, const VECTOR3& target, const VECTOR3& up)
{
    VECTOR3 x_axis, y_axis, z_axis;
    // From the target to the eye, so that the view looks along -z.
    J3_VECTOR3_Subtract(z_axis, eye, target);
    J3_VECTOR3_Normalize(z_axis);
    // `up` must not be parallel to the line of sight, or this product is zero and gives no axis.
    J3_VECTOR3_CrossProduct(x_axis, up, z_axis);
    J3_VECTOR3_Normalize(x_axis);
    // Made anew from the other two axes, since `up` need not be at right angles to the line of
    // sight.
    J3_VECTOR3_CrossProduct(y_axis, z_axis, x_axis);
    J3_VECTOR3_Normalize(y_axis);
    j3_MATRIX4_LookAtRHExt(m, eye, z_axis, x_axis, y_axis);
}

void j3_MATRIX4_DecomposeScale(const MATRIX4& m, VECTOR3& scale)
{
    // Here the diagonal is the answer, without roots; it keeps its signs and is not divided by
    // m[15].
    if (only_scales(m)) {
        scale = {m[0], m[5], m[10]};
        return;
    }
    const auto length = [&](int column) {
        const int64_t square = J3_VECTOR3_LengthSquare(column_of(m, column));
        // A column of 3, 4 and 0 has the square 25 and the length 5; an m[15] of 2 makes that 2.5,
        // and one of 0 gives 0.
        return j3_divide(j3_MathSqrt(VFIXED(square)), m[15]);
    };
    scale = {length(0), length(4), length(8)};
}

VFIXED j3_MATRIX4_DecomposeMaxScale(const MATRIX4& m)
{
    if (only_scales(m)) return std::max({m[0], m[5], m[10]});

    const auto square = [&](int column) { return J3_VECTOR3_LengthSquare(column_of(m, column)); };
    // The largest square belongs to the longest column, so a single root is enough.
    return j3_divide(j3_MathSqrt(VFIXED(std::max({square(0), square(4), square(8)}))), m[15]);
}

void j3_OP_Multiply4x4(VECTOR3& dst, const MATRIX4& m, const VECTOR4& v)
{
    // Only x, y and z of the result are worked out. The translation counts w times, so a w of 0
    // leaves it out.
    J3_VECTOR3_Transform3x3_2(dst, m, {v.x, v.y, v.z});
    J3_VECTOR3_Add2(dst,
                    {j3_multiply(m[12], v.w), j3_multiply(m[13], v.w), j3_multiply(m[14], v.w)});
}

void j3_MATRIX4_Set(MATRIX4& m, const VFIXED (&elements)[16]) { std::copy_n(elements, 16, m.m); }

void j3_MATRIX4_Add(MATRIX4& dst, const MATRIX4& a, const MATRIX4& b)
{
    for (int i = 0; i < 16; ++i) dst[i] = a[i] + b[i];
}

VFIXED j3_MATRIX4_Determinant(const MATRIX4& m) { return VFIXED(wide_determinant(m)); }
