/*
 * Builds matrices and sends points through them, so the checks depend on where a point lands more
 * than on single elements. ZVGMatrix3x3 is written row by row, MATRIX4f column by column, and
 * FixedMatrix holds fixed-point numbers; the tests also cross between them. Default matrices serve
 * as the identity.
 */
#include "vg/math/matrices.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

// Where a 4 x 4 matrix puts a point of the plane.
struct Place {
    float x, y;
};

Place place(const MATRIX4f& m, float x, float y, float z = 0)
{
    // Projections put the distance into w, and dividing by it makes far points move towards the
    // middle.
    const float w = m[3] * x + m[7] * y + m[11] * z + m[15];
    return {(m[0] * x + m[4] * y + m[8] * z + m[12]) / w,
            (m[1] * x + m[5] * y + m[9] * z + m[13]) / w};
}

void expect_place(const Place& place, float x, float y)
{
    EXPECT_NEAR(place.x, x, 1e-4f);
    EXPECT_NEAR(place.y, y, 1e-4f);
}

}  // namespace

TEST(Matrices, ATurnedScaledAndMovedPointComesBackThroughTheInverse)
{
    // The point (1, 2) goes to x = -2 * 2 + 10 = 6 and y = 3 * 1 + 20 = 23.
    const ZVGMatrix3x3 matrix = {{0, -2, 10, 3, 0, 20, 0, 0, 1}};
    expect_place(place(zvgMatrixToGL(matrix), 1, 2), 6, 23);

    ZVGMatrix3x3 inverse;
    ASSERT_TRUE(zvgInvertMatrix(matrix, inverse));
    expect_place(place(zvgMatrixToGL(inverse), 6, 23), 1, 2);

    FixedMatrix fixed_inverse;
    ASSERT_TRUE(zvgInvertFixedMatrix(zvgMatrixToFixed(matrix), fixed_inverse));
    const auto back = transform_point(fixed_inverse, {6 * kFixedOne, 23 * kFixedOne});
    // Fixed-point rounding in the inverse and in the product leaves a few of the smallest units.
    EXPECT_NEAR(back.x, 1 * kFixedOne, 8);
    EXPECT_NEAR(back.y, 2 * kFixedOne, 8);
}

TEST(Matrices, AMatrixWithoutInverseLeavesTheOutput)
{
    // The second row is twice the first, so the determinant 1 * 4 - 2 * 2 is 0. The 7 below shows
    // whether the output was touched.
    const ZVGMatrix3x3 flat = {{1, 2, 0, 2, 4, 0, 0, 0, 1}};
    ZVGMatrix3x3 inverse = {{7}};
    EXPECT_FALSE(zvgInvertMatrix(flat, inverse));
    EXPECT_EQ(inverse[0], 7);

    FixedMatrix fixed = {{7}};
    EXPECT_FALSE(zvgInvertFixedMatrix(zvgMatrixToFixed(flat), fixed));
    EXPECT_EQ(fixed[0], 7);
    // The default matrix is its own inverse, so success has to replace the 7.
    ASSERT_TRUE(zvgInvertFixedMatrix({}, fixed));
    EXPECT_EQ(fixed, FixedMatrix());
}

TEST(Matrices, FixedNumbersStopAtTheEndsOfTheirRange)
{
    // Converting a float that is too large, or NAN, to an integer is undefined in C++, so these
    // need limits before the conversion. The product with INT32_MAX below must stop at the limit
    // as well instead of wrapping.
    const FixedMatrix fixed = zvgMatrixToFixed({{1e9f, -1e9f, NAN, 0, 1, 0, 0, 0, 1}});
    EXPECT_EQ(fixed[0], INT32_MAX);
    EXPECT_EQ(fixed[1], INT32_MIN);
    EXPECT_EQ(fixed[2], 0);
    EXPECT_EQ(transform_point(fixed, {INT32_MAX, 0}).x, INT32_MAX);
}

TEST(Matrices, ProjectionsFillTheViewport)
{
    MATRIX4f ortho;
    zvgMatrixOrtho(ortho, 0, 480, 0, 800, -1, 1);
    expect_place(place(ortho, 0, 0), -1, -1);
    expect_place(place(ortho, 480, 800), 1, 1);

    MATRIX4f flat;
    // Left equals right, so the width to divide by is 0. x becomes 0 for the point, and y still
    // works.
    zvgMatrixOrtho(flat, 3, 3, 0, 10, -1, 1);
    expect_place(place(flat, 1000, 10), 0, 1);

    // Twice as far away is half as large.
    const MATRIX4f frustum = zvgMatrixFrustum(-1, 1, -1, 1, 1, 10);
    // The viewer looks along negative z. At z = -1, the near plane, w is 1; at z = -2 it is 2 and
    // halves both coordinates.
    expect_place(place(frustum, 1, 1, -1), 1, 1);
    expect_place(place(frustum, 1, 1, -2), 0.5f, 0.5f);
}

TEST(Matrices, StepsMultipliedOntoTheRightHappenFirst)
{
    const MATRIX4f moved = zvgMultMatrixTranslate({}, 10, 0, 0);
    // (1, 0) is turned to (0, 1) first and then moved to (10, 1). In the other order the move
    // would be turned too, giving (0, 11).
    expect_place(place(zvgMultRotateZDegrees(moved, 90), 1, 0), 10, 1);
    expect_place(place(zvgMultMatrixScale(moved, 2, 3, 1), 1, 1), 12, 3);
    expect_place(place(zvgMultRotateXDegrees({}, 60), 1, 1), 1, 0.5f);
    expect_place(place(zvgMultRotateYDegrees({}, 60), 1, 1), 0.5f, 1);
}

// For matrices that end in (0, 0, 0, 1), which is what draws have.
TEST(Matrices, MultiplyingKeepsTheLastRow)
{
    MATRIX4f a = zvgMultMatrixScale({}, 2, 2, 2);
    const MATRIX4f perspective = zvgMatrixFrustum(-1, 1, -1, 1, 1, 10);
    // The product is written into `a`. A full multiplication would bring the frustum's last row
    // along and make a[11] -2 or -1 and a[15] 0, but the row of `a` stays (0, 0, 0, 1) while a[10]
    // is multiplied as usual.
    zvgMatrixMultiply(a, perspective);
    EXPECT_EQ(a[11], 0);
    EXPECT_EQ(a[15], 1);
    EXPECT_EQ(a[10], 2 * perspective[10]);
}
