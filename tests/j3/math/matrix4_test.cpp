/*
 * Compares the matrix operations with results worked out by hand and with each other: products,
 * inverses, projections, the camera and the scale, first in fixed point, then in float. Matrices
 * are stored by columns, with the translation in elements 12 to 14, and map column vectors. A
 * matrix made without values is the identity, which many tests use as a start or as the expected
 * result. Most inputs come from placement(), whose scale, turn and translation are known.
 */
#include "j3/math/matrix4.h"

#include <gtest/gtest.h>

#include "j3/math/float_matrix.h"
#include "j3/math/rotation.h"

namespace {

constexpr VFIXED kOne = kFixedOne;

// The difference counts raw steps of 1/65536, so 60 allows an error of about 0.0009.
void expect_near(const MATRIX4& a, const MATRIX4& b, VFIXED difference)
{
    for (int i = 0; i < 16; ++i) EXPECT_NEAR(a[i], b[i], difference) << "element " << i;
}

// Turned about all axes, scaled and moved.
MATRIX4 placement()
{
    MATRIX4 m;
    // The translation has to come last and from the left. It is then added as it is, and elements
    // 12 to 14 are exactly 10, -20 and 5.
    j3_OP_SetScaleRotateZYX(m, {2 * kOne, kOne / 2, 3 * kOne}, {30 * kOne, -50 * kOne, 110 * kOne});
    j3_OP_PreMulTranslate(m, 10 * kOne, -20 * kOne, 5 * kOne);
    return m;
}

TEST(Matrix4, ProductMapsByTheRightOneFirst)
{
    MATRIX4 translation, scale, product;
    j3_OP_SetTranslate(translation, 10 * kOne, 20 * kOne, 30 * kOne);
    j3_OP_SetScale(scale, 2 * kOne, 3 * kOne, 4 * kOne);

    // The scale acts first: (1, 1, 1) becomes (2, 3, 4) and then (12, 23, 34). In the other order
    // the translation would be scaled too, and x would end at 22.
    j3_MATRIX4_Multiply(product, translation, scale);
    const MATRIX4 expected = {{2 * kOne, 0, 0, 0, 0, 3 * kOne, 0, 0, 0, 0, 4 * kOne, 0, 10 * kOne,
                               20 * kOne, 30 * kOne, kOne}};
    EXPECT_EQ(product, expected);
    j3_MATRIX4_Multiply4x3(product, translation, scale);
    EXPECT_EQ(product, expected);

    VECTOR3 point;
    J3_VECTOR3_Transform4x3(point, product, {kOne, kOne, kOne});
    EXPECT_EQ(point, (VECTOR3{12 * kOne, 23 * kOne, 34 * kOne}));

    // The step in place is the product from its side.
    MATRIX4 in_place = translation;
    // MulScale puts its factor on the right and so leaves the translation alone. PreMulTranslate
    // below puts its own on the left, so the scale already there does not touch it.
    j3_OP_MulScale(in_place, 2 * kOne, 3 * kOne, 4 * kOne);
    EXPECT_EQ(in_place, expected);
    in_place = scale;
    j3_OP_PreMulTranslate(in_place, 10 * kOne, 20 * kOne, 30 * kOne);
    EXPECT_EQ(in_place, expected);
}

TEST(Matrix4, ProjectionProductIsTheWholeProduct)
{
    MATRIX4 projection, product, whole;
    // The view is off centre on purpose. With bounds of -1 and 3 the term (right + left) / (right
    // - left) is 0.5, where a symmetric view would have 0 and hide a mistake in it.
    j3_MATRIX4_Frustum(projection, -kOne, 3 * kOne, -kOne, 2 * kOne, kOne, 100 * kOne);
    j3_MATRIX4_MultiplyPxM(product, projection, placement());
    j3_MATRIX4_Multiply(whole, projection, placement());
    EXPECT_EQ(product, whole);
}

TEST(Matrix4, InverseUndoesTheMatrix)
{
    const MATRIX4 m = placement();
    MATRIX4 inverse, product;
    ASSERT_TRUE(j3_MATRIX4_Inverse4x3(inverse, m));
    j3_MATRIX4_Multiply4x3(product, m, inverse);
    expect_near(product, {}, 60);

    MATRIX4 general;
    ASSERT_TRUE(j3_MATRIX4_Inverse(general, m));
    expect_near(general, inverse, 20);
    // Turning and moving leave the volume as it is, so the determinant is the product of the
    // scales, 2 * 0.5 * 3 = 3.
    EXPECT_NEAR(j3_MATRIX4_Determinant(m), 3 * kOne, 40);

    MATRIX4 projection;
    // A projection's last row is not 0, 0, 0, 1, so it needs the general inverse and the full
    // product.
    j3_MATRIX4_Frustum(projection, -kOne, kOne, -kOne, kOne, kOne, 10 * kOne);
    ASSERT_TRUE(j3_MATRIX4_Inverse(general, projection));
    j3_MATRIX4_Multiply(product, projection, general);
    expect_near(product, {}, 10);

    ASSERT_TRUE(j3_MATRIX4_Inverse3x3(general, m));
    // The 3x3 inverse has no translation. With that cleared, the rest must equal the 4x3 inverse
    // to the last bit.
    inverse[12] = inverse[13] = inverse[14] = 0;
    EXPECT_EQ(general, inverse);
}

TEST(Matrix4, InverseOfExactPowersIsExact)
{
    // Maps (x, y, z) to (2x + 6, 1 - z, 4y + 8). Solved backwards this gives x / 2 - 3, z / 4 - 2
    // and 1 - y, the columns expected below. The determinant is 8, so no division leaves a
    // remainder.
    const MATRIX4 m = {
        {2 * kOne, 0, 0, 0, 0, 0, 4 * kOne, 0, 0, -kOne, 0, 0, 6 * kOne, kOne, 8 * kOne, kOne}};
    const MATRIX4 expected = {
        {kOne / 2, 0, 0, 0, 0, 0, -kOne, 0, 0, kOne / 4, 0, 0, -3 * kOne, -2 * kOne, kOne, kOne}};
    MATRIX4 inverse;
    ASSERT_TRUE(j3_MATRIX4_Inverse4x3(inverse, m));
    EXPECT_EQ(inverse, expected);
    ASSERT_TRUE(j3_MATRIX4_Inverse(inverse, m));
    EXPECT_EQ(inverse, expected);
}

TEST(Matrix4, SingularMatrixGivesTheIdentity)
{
    MATRIX4 flat = placement();
    // Without its second column the matrix squeezes space into a plane, and the determinant is 0.
    flat[4] = flat[5] = flat[6] = 0;
    for (const auto invert : {j3_MATRIX4_Inverse, j3_MATRIX4_Inverse4x3, j3_MATRIX4_Inverse3x3}) {
        // Each inverse overwrites its operand, so each needs a fresh copy. On failure it must
        // return false and still write the identity.
        MATRIX4 m = flat;
        EXPECT_FALSE(invert(m, m));
        EXPECT_TRUE(j3_MATRIX4_IsIdentity(m));
    }
    // A factor of 0 does not make one.
    MATRIX4 thin;
    // thin starts as the identity. Element 5 ends as 1, the smallest step above 0, so the column
    // does not vanish. SetScale, in contrast, keeps a factor of 0.
    j3_OP_MulScale(thin, kOne, 0, kOne);
    EXPECT_EQ(thin[5], 1);
}

TEST(Matrix4, ProjectionsMapTheirViewToTheUnitCube)
{
    const VFIXED near = 2 * kOne, far = 10 * kOne;
    MATRIX4 m;
    VECTOR3 corner;
    j3_MATRIX4_Frustum(m, -kOne, 3 * kOne, -2 * kOne, 2 * kOne, near, far);
    // The view looks along -z, so the near plane lies at z = -2 and maps to -1. The far one is
    // five times as far away, and its corner grows from (3, 2) to (15, 10). Under Ortho it stays
    // at (3, 2).
    J3_VECTOR3_TransformPrj(corner, m, {-kOne, -2 * kOne, -near});
    EXPECT_EQ(corner, (VECTOR3{-kOne, -kOne, -kOne}));
    J3_VECTOR3_TransformPrj(corner, m, {15 * kOne, 10 * kOne, -far});
    EXPECT_EQ(corner, (VECTOR3{kOne, kOne, kOne}));

    j3_MATRIX4_Ortho(m, -kOne, 3 * kOne, -2 * kOne, 2 * kOne, near, far);
    J3_VECTOR3_TransformPrj(corner, m, {-kOne, -2 * kOne, -near});
    EXPECT_EQ(corner, (VECTOR3{-kOne, -kOne, -kOne}));
    J3_VECTOR3_TransformPrj(corner, m, {3 * kOne, 2 * kOne, -far});
    EXPECT_EQ(corner, (VECTOR3{kOne, kOne, kOne}));
}

TEST(Matrix4, ViewWithoutExtentLeavesTheProjection)
{
    // In each row one pair of bounds is equal: left and right, bottom and top, or near and far.
    // Dividing by their difference is impossible, so the target must keep what it held.
    const VFIXED views[][6] = {{5, 5, 0, 9, 1, 9}, {0, 9, 5, 5, 1, 9}, {0, 9, 0, 9, 5, 5}};
    for (const auto& v : views) {
        for (const auto project : {j3_MATRIX4_Frustum, j3_MATRIX4_Ortho}) {
            MATRIX4 m = placement();
            project(m, v[0], v[1], v[2], v[3], v[4], v[5]);
            EXPECT_EQ(m, placement());
        }
    }
}

TEST(Matrix4, CameraSeesItsTargetAhead)
{
    MATRIX4 m;
    const VECTOR3 eye = {kOne, 2 * kOne, 3 * kOne};
    // The target lies straight along -z, so no turn is needed and only the eye is subtracted. The
    // up vector has length 5 to show that its length does not matter.
    j3_MATRIX4_LookAtRH(m, eye, {kOne, 2 * kOne, -7 * kOne}, {0, 5 * kOne, 0});
    EXPECT_EQ(m, (MATRIX4{{kOne, 0, 0, 0, 0, kOne, 0, 0, 0, 0, kOne, 0, -kOne, -2 * kOne, -3 * kOne,
                           kOne}}));

    VECTOR3 seen;
    // Eye and target are (3, 0, 4) apart, a distance of 5. A point one unit above the target
    // therefore appears at (0, 1, -5).
    j3_MATRIX4_LookAtRH(m, eye, {4 * kOne, 2 * kOne, 7 * kOne}, {0, kOne, 0});
    J3_VECTOR3_Transform4x3(seen, m, {4 * kOne, 3 * kOne, 7 * kOne});
    EXPECT_NEAR(seen.x, 0, 8);
    EXPECT_NEAR(seen.y, kOne, 8);
    EXPECT_NEAR(seen.z, -5 * kOne, 8);
}

TEST(Matrix4, ScaleComesBackFromTheColumns)
{
    VECTOR3 scale;
    j3_MATRIX4_DecomposeScale(placement(), scale);
    EXPECT_NEAR(scale.x, 2 * kOne, 10);
    EXPECT_NEAR(scale.y, kOne / 2, 10);
    EXPECT_NEAR(scale.z, 3 * kOne, 10);
    EXPECT_EQ(j3_MATRIX4_DecomposeMaxScale(placement()), scale.z);

    MATRIX4 mirror;
    // The sign of -2 comes back too, though the length of a column alone could not tell it. The
    // greatest scale is taken with its sign: 1, not -2.
    j3_OP_SetScale(mirror, -2 * kOne, kOne, 0);
    j3_MATRIX4_DecomposeScale(mirror, scale);
    EXPECT_EQ(scale, (VECTOR3{-2 * kOne, kOne, 0}));
    EXPECT_EQ(j3_MATRIX4_DecomposeMaxScale(mirror), kOne);

    MATRIX4 without_unit = placement();
    // With 0 in element 15, the scale comes out as zero on all axes.
    without_unit[15] = 0;
    j3_MATRIX4_DecomposeScale(without_unit, scale);
    EXPECT_EQ(scale, VECTOR3{});
}

TEST(FloatMatrix, ConversionsKeepValuesAndTruncate)
{
    MATRIX4 fixed = {{kOne, -kOne, 1, 77}};
    MATRIX4f m;
    // The 4x3 copy writes 0, 0, 0, 1 as the last row whatever the source holds, here 77 in element
    // 3 and 0 in element 15.
    j3_MATRIX4_CopyToFloat4x3(m, fixed);
    EXPECT_EQ(m[0], 1.0f);
    EXPECT_EQ(m[1], -1.0f);
    EXPECT_EQ(m[2], 0x1p-16f);
    EXPECT_EQ(m[3], 0.0f);
    EXPECT_EQ(m[15], 1.0f);

    // 0.99999 is 65535.3 steps. The negative one shows that the cut goes towards zero, as rounding
    // down would give -65536. What is too large stops at INT32_MAX.
    m[0] = 0.99999f, m[1] = -0.5f, m[2] = -0.99999f, m[3] = 1e30f;
    j3_MATRIX4f_CopyToFixed(fixed, m);
    EXPECT_EQ(fixed[0], 65535);
    EXPECT_EQ(fixed[1], -32768);
    EXPECT_EQ(fixed[2], -65535);
    EXPECT_EQ(fixed[3], INT32_MAX);

    MATRIX4 projection;
    j3_MATRIX4_Frustum(projection, -kOne, 3 * kOne, -kOne, 2 * kOne, kOne, 100 * kOne);
    MATRIX4f partly, whole;
    j3_MATRIX4_CopyToFloatP(partly, projection);
    j3_MATRIX4_CopyToFloat(whole, projection);
    EXPECT_EQ(partly, whole);
}

TEST(FloatMatrix, AffineProductAndInverse)
{
    MATRIX4f m, inverse, product, whole;
    j3_MATRIX4_CopyToFloat(m, placement());
    ASSERT_TRUE(j3_MATRIX4f_Inverse4x3(inverse, m));
    j3_MATRIX4f_Multiply4x3(product, m, inverse);
    j3_MATRIX4f_Multiply(whole, m, inverse);
    for (int i = 0; i < 16; ++i) {
        EXPECT_NEAR(product[i], MATRIX4f()[i], 1e-5) << i;
        EXPECT_NEAR(product[i], whole[i], 1e-5) << i;
    }

    // As in fixed point, a matrix without an inverse gives false and the identity, also in place.
    m[4] = m[5] = m[6] = 0;
    EXPECT_FALSE(j3_MATRIX4f_Inverse4x3(m, m));
    EXPECT_EQ(m, MATRIX4f());
}

}  // namespace
