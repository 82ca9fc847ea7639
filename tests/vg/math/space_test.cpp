#include "vg/math/space.h"

#include <gtest/gtest.h>

#include <numbers>

namespace {

void expect_near(const ZVGVector3& a, const ZVGVector3& b)
{
    EXPECT_NEAR(a.x, b.x, 1e-4f);
    EXPECT_NEAR(a.y, b.y, 1e-4f);
    EXPECT_NEAR(a.z, b.z, 1e-4f);
}

constexpr float kQuarter = std::numbers::pi_v<float> / 2;

}  // namespace

TEST(Space, TurnsAreRightHanded)
{
    const ZVGVector3 x = {1, 0, 0}, y = {0, 1, 0}, z = {0, 0, 1};
    expect_near(zvgTransformPointf(zvgMatrixRotateRadian(z, kQuarter), x), y);
    expect_near(zvgTransformPointf(zvgMatrixRotateRadian({3, 0, 0}, kQuarter), y), z);
    expect_near(zvgTransformPointf(zvgMatrixRotateRadian({}, kQuarter), y), y);
    // A third of a turn about the diagonal exchanges the axes.
    expect_near(zvgTransformVecf(zvgMatrixRotateRadian({1, 1, 1}, kQuarter * 4 / 3), x), y);
    expect_near(zvgCrossProductf(x, y), z);

    expect_near(zvgTransformVecf(zvgRotateYDegrees(90), z), x);
    MATRIX4f moved = zvgMatrixTranslate(5, 0, 0);
    zvgMatrixRotate(moved, 90, 0, 0, 2);
    expect_near(zvgTransformPointf(moved, x), {5, 1, 0});
    EXPECT_NEAR(zvgVectorOrientation({0, -2}), 3 * kQuarter, 1e-4f);
}

TEST(Space, AnInverseLeadsBack)
{
    MATRIX4f matrix = zvgMatrixFrustum(-1, 2, -1, 1, 1, 10);
    matrix = zvgMultMatrixTranslate(matrix, 3, 4, -5);
    matrix = zvgMultMatrixRotateRadian(matrix, {1, 2, 3}, 0.7f);
    MATRIX4f inverse;
    ASSERT_TRUE(zvgInvMat4x4f(matrix, inverse));
    const ZVGVector3 point = {0.5f, -0.25f, 2};
    expect_near(zvgTransformPointf(inverse, zvgTransformPointf(matrix, point)), point);

    const MATRIX4f before = inverse;
    EXPECT_FALSE(zvgInvMat4x4f(zvgMultMatrixScale(matrix, 1, 0, 1), inverse));
    EXPECT_EQ(inverse, before);
}

TEST(Space, LookingFromTheEye)
{
    const MATRIX4f view = zvgLookatMatf({10, 0, 0}, {0, 0, 0}, {0, 1, 0});
    expect_near(zvgTransformPointf(view, {10, 0, 0}), {0, 0, 0});
    expect_near(zvgTransformPointf(view, {0, 0, 0}), {0, 0, -10});
    expect_near(zvgTransformPointf(view, {10, 5, -2}), {2, 5, 0});
}
