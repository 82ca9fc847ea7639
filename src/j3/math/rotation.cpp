/*
 * Builds rotation matrices and multiplies rotations into existing ones. Turns about an axis of
 * space change two rows or two columns in place, by one shared helper; turns about any axis first
 * build a matrix of their own and multiply the 3 x 3 elements. Factors multiplied from the right
 * reach a point in reverse order, so the combined functions apply the scale last in code to have
 * it act first.
 */
#include "j3/math/rotation.h"

namespace {

// A rotation about an axis of space turns the first of the other two towards the second.
struct Plane {
    // Indices of rows or columns. About y it is z that turns towards x, hence 2 before 0.
    int first, second;
};
constexpr Plane kAboutX = {1, 2}, kAboutY = {2, 0}, kAboutZ = {0, 1};

// Turns two elements that lie in the plane.
void turn(VFIXED& first, VFIXED& second, VFIXED sine, VFIXED cosine)
{
    // Kept aside because the next line still needs the old first element. At 90 degrees (1, 0)
    // becomes (0, 1).
    const VFIXED turned_first = j3_multiply(cosine, first) + j3_multiply(-sine, second);
    second = j3_multiply(sine, first) + j3_multiply(cosine, second);
    first = turned_first;
}

void turn_rows(MATRIX4& m, Plane plane, VFIXED angle)
{
    const auto [sine, cosine] = sine_and_cosine(angle);
    // The fourth column is included, which is what turns the translation.
    for (int column = 0; column < 16; column += 4)
        turn(m[column + plane.first], m[column + plane.second], sine, cosine);
}

// A product from the right turns the columns the other way round.
void turn_columns(MATRIX4& m, Plane plane, VFIXED angle)
{
    const auto [sine, cosine] = sine_and_cosine(angle);
    // Passing the second column first reverses the sign of the sine. The fourth column is not
    // touched, so the translation stays.
    for (int row = 0; row < 4; ++row)
        turn(m[4 * plane.second + row], m[4 * plane.first + row], sine, cosine);
}

}  // namespace

void j3_OP_PreMulRotateZ(MATRIX4& m, VFIXED angle) { turn_rows(m, kAboutZ, angle); }

void j3_OP_MulRotateX(MATRIX4& m, VFIXED angle) { turn_columns(m, kAboutX, angle); }
void j3_OP_MulRotateY(MATRIX4& m, VFIXED angle) { turn_columns(m, kAboutY, angle); }
void j3_OP_MulRotateZ(MATRIX4& m, VFIXED angle) { turn_columns(m, kAboutZ, angle); }

void j3_OP_SetRotateZ(MATRIX4& m, VFIXED angle)
{
    // The turn multiplies whatever m holds, so m has to be the identity first.
    m = {};
    j3_OP_MulRotateZ(m, angle);
}

void j3_OP_SetRotateZYX(MATRIX4& m, VFIXED x_angle, VFIXED y_angle, VFIXED z_angle)
{
    const auto [sin_x, cos_x] = sine_and_cosine(x_angle);
    const auto [sin_y, cos_y] = sine_and_cosine(y_angle);
    const auto [sin_z, cos_z] = sine_and_cosine(z_angle);
    // The matrix is Z x Y x X written out; these two products occur in both the second and the
    // third column.
    const VFIXED sin_y_cos_z = j3_multiply(sin_y, cos_z), sin_y_sin_z = j3_multiply(sin_y, sin_z);
    m = matrix_of_columns(
        {j3_multiply(cos_y, cos_z), j3_multiply(cos_y, sin_z), -sin_y},
        {j3_multiply(sin_y_cos_z, sin_x) + j3_multiply(-sin_z, cos_x),
         j3_multiply(sin_y_sin_z, sin_x) + j3_multiply(cos_x, cos_z), j3_multiply(sin_x, cos_y)},
        {j3_multiply(sin_y_cos_z, cos_x) + j3_multiply(sin_x, sin_z),
         j3_multiply(sin_y_sin_z, cos_x) + j3_multiply(-sin_x, cos_z), j3_multiply(cos_x, cos_y)});
}

void j3_MATRIX4_Rotate(MATRIX4& m, const VECTOR3& axis, VFIXED angle)
{
    const auto [sine, cosine] = sine_and_cosine(angle);
    VECTOR3 unit;
    J3_VECTOR3_Normalize2(unit, axis);
    const auto [x, y, z] = unit;
    const VFIXED xs = j3_multiply(x, sine), ys = j3_multiply(y, sine), zs = j3_multiply(z, sine);

    // A diagonal element: c c + (1 - c c) cos. About z by 90 degrees it is 1 for z and 0 for x and
    // y, and the sine terms alone take x to y.
    const auto along = [cosine = cosine](VFIXED c) {
        const VFIXED square = j3_multiply(c, c);
        return square + j3_multiply(kFixedOne - square, cosine);
    };
    const auto across = [cosine = cosine](VFIXED c1, VFIXED c2) {
        return j3_multiply(j3_multiply(c1, c2), kFixedOne - cosine);
    };
    m = matrix_of_columns({along(x), across(x, y) + zs, across(x, z) - ys},
                          {across(x, y) - zs, along(y), across(y, z) + xs},
                          {across(x, z) + ys, across(y, z) - xs, along(z)});
}

void j3_OP_MulRotate(MATRIX4& m, const VECTOR3& axis, VFIXED angle)
{
    MATRIX4 rotation;
    j3_MATRIX4_Rotate(rotation, axis, angle);
    // Only the 3 x 3 elements are written, so translation and bottom row survive.
    j3_MATRIX4_Multiply3x3(m, m, rotation);
}

void j3_OP_SetScaleRotateZYX(MATRIX4& m, const VECTOR3& scale, const VECTOR3& angles)
{
    const auto [x, y, z] = angles;
    // With three angles the written-out product is used. Otherwise only the angles other than 0
    // cost a turn, in the order z, y, x, so that x acts on a point first as in the written-out
    // form.
    if (x != 0 && y != 0 && z != 0) {
        j3_OP_SetRotateZYX(m, x, y, z);
    } else {
        m = {};
        if (z != 0) j3_OP_MulRotateZ(m, z);
        if (y != 0) j3_OP_MulRotateY(m, y);
        if (x != 0) j3_OP_MulRotateX(m, x);
    }
    scale_columns(m, scale);
}

void j3_OP_PreMulRotateX(MATRIX4& m, VFIXED angle) { turn_rows(m, kAboutX, angle); }
void j3_OP_PreMulRotateY(MATRIX4& m, VFIXED angle) { turn_rows(m, kAboutY, angle); }

void j3_OP_SetRotateX(MATRIX4& m, VFIXED angle)
{
    m = {};
    j3_OP_MulRotateX(m, angle);
}

void j3_OP_SetRotateY(MATRIX4& m, VFIXED angle)
{
    m = {};
    j3_OP_MulRotateY(m, angle);
}

void j3_OP_PreMulRotate(MATRIX4& m, const VECTOR3& axis, VFIXED angle)
{
    MATRIX4 rotation;
    j3_MATRIX4_Rotate(rotation, axis, angle);
    // A full product from the left would turn the translation as well; this one leaves it alone.
    j3_MATRIX4_Multiply3x3(m, rotation, m);
}

void j3_MATRIX4_SRT(MATRIX4& m, const VECTOR3& scale, const AxisAngle& rotation,
                    const VECTOR3& translation)
{
    j3_OP_SetTranslatev(m, translation);
    // An axis of length 0 must be skipped, as its matrix would shrink by the cosine. With a scale
    // of 2, 90 degrees about z and a translation of (5, 0, 0), the point (1, 0, 0) goes to (2, 0,
    // 0), (0, 2, 0) and then (5, 2, 0).
    if (rotation.turns()) j3_OP_MulRotate(m, rotation.axis, rotation.angle);
    scale_columns(m, scale);
}

bool j3_OP_isNeutral(const VECTOR3& scale, const AxisAngle& rotation, const VECTOR3& translation)
{
    // The comparison is exact, and an angle of 360 degrees counts as a turn.
    return scale == VECTOR3{kFixedOne, kFixedOne, kFixedOne} && !rotation.turns() &&
           translation == VECTOR3{};
}
