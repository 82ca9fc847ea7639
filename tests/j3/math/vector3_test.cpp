/*
 * Checks the fixed point roots and angles that the vector functions rest on, then the vector
 * functions themselves. The expected values are raw, with 65536 for 1.0, and many pin down where
 * bits are lost: in the short and long lengths, and in products rounded once or term by term.
 */
#include "j3/math/vector3.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

constexpr VFIXED kOne = kFixedOne;

TEST(FixedPoint, RootsOfKnownNumbers)
{
    const struct {
        VFIXED x, root;
    } cases[] = {
        {0, 0},
        {1, 256},
        {2, 362},
        {kOne, kOne},
        {4 * kOne, 2 * kOne},
        {9 * kOne, 3 * kOne},
        {0x7FFFFFFF, 11863283},
        {-1, 0},
        {INT32_MIN, 0},
    };
    for (const auto& c : cases) EXPECT_EQ(j3_MathSqrt(c.x), c.root) << "of " << c.x;

    EXPECT_EQ(j3_MathIsqrt(kOne), kOne);
    EXPECT_EQ(j3_MathIsqrt(4 * kOne), kOne / 2);
    EXPECT_EQ(j3_MathIsqrt(1), 256 * kOne);
    // 0 has no inverse root, so 0 stands in for infinity.
    EXPECT_EQ(j3_MathIsqrt(0), 0);
    EXPECT_EQ(j3_MathIsqrt(-5), 0);
}

TEST(FixedPoint, RootsAreCloseOverTheWholeRange)
{
    // Takes every number up to 1000, then steps of about a thousandth. x has 64 bits, so the last
    // step can pass INT32_MAX without overflow.
    for (int64_t x = 1; x <= INT32_MAX; x += 1 + x / 1000) {
        const double root = std::sqrt(double(x) / kOne);
        ASSERT_NEAR(j3_MathSqrt(VFIXED(x)), root * kOne, 1) << x;
        // The first product of a step loses what lies behind its 16 bits.
        ASSERT_NEAR(j3_MathIsqrt(VFIXED(x)), kOne / root, 3 + kOne / x) << x;
    }
}

TEST(FixedPoint, WholeRootsAreExactAtSquares)
{
    // The square of 94906267 lies just above 2^53, where a double no longer holds every integer.
    // The number before a square must give the next lower root, so a root rounded up would show.
    for (const int64_t root : {1, 2, 181, 65535, 65536, 94906267, 2147483647}) {
        EXPECT_EQ(j3_IntSqrt64(root * root), root);
        EXPECT_EQ(j3_IntSqrt64(root * root - 1), root - 1);
    }
    EXPECT_EQ(j3_IntSqrt64(INT64_MAX), 3037000499);
    EXPECT_EQ(j3_IntSqrt64(-1), 0);
}

TEST(FixedPoint, AnglesKeepQuarterTurnsExact)
{
    const auto [sine, cosine] = sine_and_cosine(90 * kOne);
    EXPECT_EQ(sine, kOne);
    EXPECT_EQ(cosine, 0);
    EXPECT_NEAR(arc_cosine(0), 90 * kOne, 1);
    // Rounding carries cosines past 1.
    EXPECT_EQ(arc_cosine(kOne + 3), 0);
    EXPECT_EQ(arc_sine(-kOne - 3), arc_sine(-kOne));
}

TEST(Vector3, NormalizesByTwoKindsOfLength)
{
    const struct {
        VECTOR3 v, unit;
    } cases[] = {
        {{3 * kOne, 4 * kOne, 0}, {39321, 52428, 0}},
        {{kOne / 2, kOne / 2, 0}, {46341, 46341, 0}},
        {{kOne, 0, 0}, {kOne, 0, 0}},
        {{0, 0, 0}, {0, 0, 0}},
        // Exactly 1.0 is already long, and the long length loses what lies below 1/256.
        {{kOne, 100, 0}, {kOne, 100, 0}},
        {{0, 0, -2 * kOne}, {0, 0, -kOne}},
    };
    for (const auto& c : cases) {
        VECTOR3 v = c.v;
        J3_VECTOR3_Normalize(v);
        EXPECT_EQ(v, c.unit) << c.v.x << " " << c.v.y << " " << c.v.z;
    }
}

TEST(Vector3, LongLengthHasEightBitsBehindThePoint)
{
    EXPECT_EQ(J3_VECTOR3_Length({kOne, 0, 0}), kOne);
    EXPECT_EQ(J3_VECTOR3_Length({3 * kOne, 4 * kOne, 0}), 5 * kOne);
    // Eight bits are dropped before squaring, so 100 becomes 0. That leaves room for 20000.0
    // below.
    EXPECT_EQ(J3_VECTOR3_Length({100, 0, 0}), 0);
    EXPECT_EQ(J3_VECTOR3_Length({20000 * kOne, 0, 0}), 20000 * kOne);
    EXPECT_EQ(J3_VECTOR3_Distance({kOne, 0, 0}, {4 * kOne, -4 * kOne, 0}), 5 * kOne);
}

TEST(Vector3, ProductsRoundTheirSumOrEachTerm)
{
    // Three products of 0.75 units each.
    constexpr VFIXED a = 3 * 0x100, b = 0x40;
    EXPECT_EQ(J3_VECTOR3_DotProduct({a, a, a}, {b, b, b}), 2);
    EXPECT_EQ(J3_VECTOR4_DotProduct({a, a, a, kOne}, {b, b, b, kOne}), 0);

    VECTOR3 v;
    J3_VECTOR3_CrossProduct(v, {kOne, 0, 0}, {0, kOne, 0});
    EXPECT_EQ(v, (VECTOR3{0, 0, kOne}));
    // The edges are (7, 0, 0) and (0, 3, 0), so the cross product points along z and is brought to
    // length 1. The shared offset of 5 drops out.
    J3_VECTOR3_CalcNormalVector(v, {5, 5, 5}, {5 + 7 * kOne, 5, 5}, {5, 5 + 3 * kOne, 5});
    EXPECT_EQ(v, (VECTOR3{0, 0, kOne}));
    // The weight is a whole number, not fixed point, and may exceed 1: 1 + (2 - 1) * 10 = 11.
    J3_VECTOR3_Lerp(v, {1, 2, 3}, {2, 4, 6}, 10);
    EXPECT_EQ(v, (VECTOR3{11, 22, 33}));
}

TEST(Vector3, TouchingBallsDoNotOverlap)
{
    // The distance equals the sum of the radii, 2.0, and that is not enough. One raw step more is.
    EXPECT_FALSE(j3_Collision_SphereToSpere({}, kOne, {2 * kOne, 0, 0}, kOne));
    EXPECT_TRUE(j3_Collision_SphereToSpere({}, kOne, {2 * kOne, 0, 0}, kOne + 1));
}

}  // namespace
