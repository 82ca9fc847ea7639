/*
 * Converts between quaternions, matrices, axis with angle, and yaw, pitch and roll, and blends two
 * quaternions for animation. Matrix and angle extraction both start from the pairwise products of
 * the components. The scale, rotation and translation matrix is built on the quaternion matrix,
 * and the inverse ends in the normalization. Results are put together completely before they are
 * assigned, so a target may also be an operand.
 */
#include "j3/math/quaternion.h"

namespace {

// Each component with each, as the matrix and the angles of a quaternion need them.
struct Products {
    explicit Products(const QUAT& q)
        : xx(j3_multiply(q.x, q.x)),
          yy(j3_multiply(q.y, q.y)),
          zz(j3_multiply(q.z, q.z)),
          ww(j3_multiply(q.w, q.w)),
          xy(j3_multiply(q.x, q.y)),
          xz(j3_multiply(q.x, q.z)),
          yz(j3_multiply(q.y, q.z)),
          wx(j3_multiply(q.w, q.x)),
          wy(j3_multiply(q.w, q.y)),
          wz(j3_multiply(q.w, q.z))
    {
    }
    VFIXED xx, yy, zz, ww, xy, xz, yz, wx, wy, wz;
};

}  // namespace

void j3_QUAT_Normalize(QUAT& q)
{
    const VFIXED length = j3_QUAT_Length(q);
    // This also catches components so small that their squares round to 0, such as 100 / 65536;
    // there would be no length to divide by.
    if (length == 0) return;
    const VFIXED inverse = j3_divide(kFixedOne, length);
    q = {j3_multiply(inverse, q.x), j3_multiply(inverse, q.y), j3_multiply(inverse, q.z),
         j3_multiply(inverse, q.w)};
}

void j3_QUAT_Slerp(QUAT& dst, const QUAT& a, const QUAT& b, VFIXED t)
{
    // Nearly the same or nearly opposite: a straight line does, and the sine below would be small.
    constexpr VFIXED most = 62258;  // 0.95

    // For operands with a length of 1 this is the cosine of the angle between them, which the arc
    // cosine below relies on.
    const VFIXED dot = j3_QUAT_Dot(a, b);
    VFIXED part_of_a = kFixedOne - t, part_of_b = t;
    if (-most <= dot && dot <= most) {
        const VFIXED angle = arc_cosine(dot), sine = sine_and_cosine(angle).sine;
        const auto part = [&](VFIXED of_angle) {
            // The weight is sin(angle * part) / sin(angle). With a dot product of 0 and t = 0.5
            // that is sin 45 / sin 90, about 0.707 for both, where the straight line would give
            // 0.5.
            return j3_divide(sine_and_cosine(j3_multiply(angle, of_angle)).sine, sine);
        };
        part_of_a = part(part_of_a);
        part_of_b = part(part_of_b);
    }
    const auto between = [&](VFIXED from, VFIXED to) {
        return j3_multiply(part_of_a, from) + j3_multiply(part_of_b, to);
    };
    dst = {between(a.x, b.x), between(a.y, b.y), between(a.z, b.z), between(a.w, b.w)};
}

void j3_QUAT_ToMATRIX4(MATRIX4& m, const QUAT& q)
{
    // With the squares of all four on the diagonal, a length other than 1 does no more than scale.
    const Products p(q);
    // The scale is the square of the length: (0, 0, 0, 2) gives 4 on the diagonal.
    m = matrix_of_columns({p.xx - p.yy - p.zz + p.ww, 2 * (p.xy + p.wz), 2 * (p.xz - p.wy)},
                          {2 * (p.xy - p.wz), p.yy - p.xx - p.zz + p.ww, 2 * (p.yz + p.wx)},
                          {2 * (p.xz + p.wy), 2 * (p.yz - p.wx), p.ww + p.zz - p.xx - p.yy});
}

void j3_MATRIX4_SQT(MATRIX4& m, const VECTOR3& scale, const QUAT& rotation,
                    const VECTOR3& translation)
{
    // This overwrites all of m, so it comes first. The scale is multiplied from the right and
    // reaches a point before the rotation; the translation is added last and is not scaled.
    j3_QUAT_ToMATRIX4(m, rotation);
    scale_columns(m, scale);
    j3_OP_PreMulTranslatev(m, translation);
}

void j3_QUAT_Multiply(QUAT& dst, const QUAT& a, const QUAT& b)
{
    constexpr auto product = j3_multiply;
    dst = {
        product(a.x, b.w) + product(a.y, b.z) + product(b.x, a.w) - product(a.z, b.y),
        product(-a.x, b.z) + product(a.y, b.w) + product(a.z, b.x) + product(a.w, b.y),
        product(a.x, b.y) - product(a.y, b.x) + product(a.z, b.w) + product(a.w, b.z),
        product(-a.x, b.x) - product(a.y, b.y) - product(a.z, b.z) + product(a.w, b.w),
    };
}

void j3_QUAT_Inverse(QUAT& q)
{
    // Turning the vector part round reverses the axis and keeps the angle. The result has a length
    // of 1 even if q was longer.
    q = {-q.x, -q.y, -q.z, q.w};
    j3_QUAT_Normalize(q);
}

void j3_QUAT_FromMATRIX4(QUAT& q, const MATRIX4& m)
{
    // For a rotation the four diagonal elements add up to 4 w w, so half the root is w. Half a
    // turn sums to 0 and leaves nothing to divide by.
    const VFIXED w = j3_MathSqrt(m[0] + m[5] + m[10] + m[15]) >> 1;
    if (w == 0) {
        q = {};
        return;
    }
    // This is 1 / (4 w). A quarter turn about z has w = 0.707 and a factor of 0.354, so z becomes
    // (-1 - 1) * 0.354 = -0.707, the turn back.
    const VFIXED factor = j3_divide(kFixedOne >> 2, w);
    q = {j3_multiply(m[9] - m[6], factor), j3_multiply(m[2] - m[8], factor),
         j3_multiply(m[4] - m[1], factor), w};
}

void j3_QUAT_FromAxisAngle(QUAT& q, const VECTOR3& axis, VFIXED angle)
{
    // Half the angle, because q p q* applies the quaternion twice.
    const auto [sine, cosine] = sine_and_cosine(angle >> 1);
    q = {j3_multiply(axis.x, sine), j3_multiply(axis.y, sine), j3_multiply(axis.z, sine), cosine};
}

void j3_QUAT_ToAxisAngle(VECTOR3& axis, VFIXED& angle, const QUAT& q)
{
    const VECTOR3 v = {q.x, q.y, q.z};
    const VFIXED length = J3_VECTOR3_GetNorm(v);
    axis = {j3_divide(v.x, length), j3_divide(v.y, length), j3_divide(v.z, length)};
    // Only w is read here, so q needs a length of 1; the axis is divided by its own length.
    angle = 2 * arc_cosine(q.w);
}

void j3_QUAT_FromYawPitchRoll(QUAT& q, VFIXED yaw, VFIXED pitch, VFIXED roll)
{
    const auto [sin_yaw, cos_yaw] = sine_and_cosine(yaw >> 1);
    const auto [sin_pitch, cos_pitch] = sine_and_cosine(pitch >> 1);
    const auto [sin_roll, cos_roll] = sine_and_cosine(roll >> 1);
    // The product of the pitch and roll quaternions, except that z has the opposite sign. The yaw
    // is then multiplied from the left, which is why z is subtracted below.
    const VFIXED x = j3_multiply(cos_pitch, sin_roll), y = j3_multiply(sin_pitch, cos_roll),
                 z = j3_multiply(sin_pitch, sin_roll), w = j3_multiply(cos_pitch, cos_roll);
    q = {j3_multiply(x, cos_yaw) - j3_multiply(y, sin_yaw),
         j3_multiply(x, sin_yaw) + j3_multiply(y, cos_yaw),
         j3_multiply(w, sin_yaw) - j3_multiply(z, cos_yaw),
         j3_multiply(z, sin_yaw) + j3_multiply(w, cos_yaw)};
}

void j3_QUAT_ToPitchYawRoll(const QUAT& q, VFIXED& pitch, VFIXED& yaw, VFIXED& roll)
{
    const Products p(q);
    // The arc sine needs a q with a length of 1. In the arc tangents a common factor of both
    // arguments cancels out.
    pitch = arc_sine(2 * (p.wx - p.yz));
    yaw = arc_tangent(2 * (p.wy + p.xz), p.ww - p.xx - p.yy + p.zz);
    roll = arc_tangent(2 * (p.wz + p.xy), p.ww - p.xx + p.yy - p.zz);
}

VFIXED j3_QUAT_UnitAxisToUnitAxis2(QUAT& q, const VECTOR3& a, const VECTOR3& b)
{
    VECTOR3 cross;
    J3_VECTOR3_CrossProduct(cross, a, b);
    // For unit axes the vector part has the sine of the angle between them as its length, and w is
    // the cosine. From x to y this gives (0, 0, 1, 0).
    q = {cross.x, cross.y, cross.z, J3_VECTOR3_DotProduct(a, b)};
    return q.w;
}
