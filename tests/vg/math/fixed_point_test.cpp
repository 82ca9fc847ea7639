/*
 * Compares the integer roots, angles and line crossings with exact or nearly exact values. Angles
 * in the trigonometric tests are multiples of kDegree and sines use 4096 for 1, while the vector
 * orientations are in radians. Many rows sit where rounding, overflow or a division by zero would
 * change the answer.
 */
#include "vg/math/fixed_point.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

TEST(FixedPoint, RootsAreTheWholePartOfTheTrueOnes)
{
    // The rows around squares show that roots are rounded down: 65535 * 65535 has the root 65535,
    // and one less has 65534. The largest of these need 64 bits, more than the 53 of a double, so
    // a root taken in floating point could come out one too high.
    const struct {
        uint64_t x;
        uint32_t root;
    } cases[] = {
        {0, 0},
        {1, 1},
        {3, 1},
        {4, 2},
        {65535, 255},
        {65536, 256},
        {0x7FFFFFFF, 46340},
        {uint64_t{65535} * 65535 - 1, 65534},
        {uint64_t{65535} * 65535, 65535},
        {0xFFFFFFFF, 65535},
        {uint64_t{1} << 32, 65536},
        {uint64_t{0xFFFFFFFF} * 0xFFFFFFFF - 1, 0xFFFFFFFE},
        {uint64_t{0xFFFFFFFF} * 0xFFFFFFFF, 0xFFFFFFFF},
        {UINT64_MAX, 0xFFFFFFFF},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(zvgI64Sqrt(c.x), c.root) << c.x;
        // The 32-bit function cannot take the larger values.
        if (c.x > UINT32_MAX) continue;
        EXPECT_EQ(zvgISqrt(uint32_t(c.x)), c.root) << c.x;
    }
}

TEST(FixedPoint, SinesGoByWholeDegrees)
{
    // Fractions are cut off twice. 45 degrees and 3686 more still count as 45, since 46 would give
    // 2946, and sin(91) * 4096 = 4095.4 becomes 4095.
    const struct {
        int64_t angle;
        int32_t sine;
    } cases[] = {
        {90 * kDegree, 4096},
        {91 * kDegree, 4095},
        {180 * kDegree, 0},
        {270 * kDegree, -4096},
        {360 * kDegree, 0},
        {-30 * kDegree, -2048},
        {45 * kDegree, 2896},
        {45 * kDegree + 3686, 2896},
        {(360 * 1000 + 30) * int64_t{kDegree}, 2048},
    };
    for (const auto& c : cases) EXPECT_EQ(zvgIsin(c.angle), c.sine) << c.angle;
    // INT64_MIN has no positive counterpart, so the angle cannot simply be negated. Just the range
    // of the result is checked.
    EXPECT_LE(std::abs(zvgIsin(INT64_MIN)), 4096);
}

TEST(FixedPoint, ArcCosineIsNear)
{
    EXPECT_EQ(zvgIacos(4096), 0);
    EXPECT_EQ(zvgIacos(0), kQuarterTurn);
    EXPECT_EQ(zvgIacos(-4096), kHalfTurn);
    EXPECT_EQ(zvgIacos(4097), -1);
    // The true angle is 60 degrees; the function is an approximation, and the loop below allows it
    // 2.6 degrees. The ends and the middle are exact, and outside the range -1 is returned, which
    // is no valid angle.
    EXPECT_NEAR(zvgIacos(2048), 59.55 * kDegree, 0.01 * kDegree);
    for (int32_t cosine = -4095; cosine < 4096; ++cosine) {
        const double angle = std::acos(cosine / 4096.0) * 180 / std::numbers::pi;
        ASSERT_NEAR(zvgIacos(cosine), angle * kDegree, 2.6 * kDegree) << cosine;
    }
}

TEST(FixedPoint, ArcTangentReadsAWholeQuotient)
{
    constexpr int64_t one = 0x1000000;
    const int32_t eighth = 31 * 4096 + 59462;  // a little above 45 degrees
    // y / x is divided as whole numbers, and a quotient of 4096 means 1. So y needs a factor of
    // 4096 beforehand: {one, 4096} is an eighth turn, but 1 / 5 becomes 0. INT64_MIN / -1 would
    // overflow and has to be handled separately.
    const struct {
        int64_t y, x;
        int32_t angle;
    } cases[] = {
        {0, 0, -kQuarterTurn},
        {5, 0, kQuarterTurn},
        {0, 7, 0},
        {0, -7, kHalfTurn},
        {1, 5, 0},
        {one, 4096, eighth},
        {-one, 4096, -eighth},
        {one, -4096, kHalfTurn - eighth},
        {-one, -4096, eighth - kHalfTurn},
        {one * one, 1, kQuarterTurn},
        {INT64_MIN, 1, -kQuarterTurn},
        {INT64_MIN, -1, -kQuarterTurn},
        {1, INT64_MIN, kHalfTurn},
    };
    for (const auto& c : cases) EXPECT_EQ(zvgIatan2(c.y, c.x), c.angle) << c.y << " / " << c.x;
}

TEST(FixedPoint, LinesCrossUnlessTheyAreParallel)
{
    ZVGIntVector2 crossing = {1, 2};
    // Each line is a point and a direction. Opposite directions count as parallel too, and the
    // output then keeps its old value.
    EXPECT_FALSE(zvgLineLineXsection({0, 0}, {kFixedOne, 0}, {5, 5}, {-kFixedOne, 0}, crossing));
    EXPECT_EQ(crossing, (ZVGIntVector2{1, 2}));

    EXPECT_TRUE(zvgLineLineXsection({0, 0}, {kFixedOne, 0}, {2 * kFixedOne, -kFixedOne},
                                    {0, kFixedOne}, crossing));
    EXPECT_EQ(crossing, (ZVGIntVector2{2 * kFixedOne, 0}));
}

TEST(FixedPoint, VectorsPointInRadians)
{
    // A quarter turn in units of 1 / 65536 radian: pi / 2 * 65536 = 102943.7.
    constexpr int32_t one = kFixedOne, quarter = 102944;
    // Angles grow from 0 to a full turn, so {one, -one} is at seven eighths instead of a negative
    // angle. A y of -1 is too small to count, and the vector without length gives a quarter turn.
    const struct {
        ZVGIntVector2 vector;
        int32_t angle, tolerance;  // the arc cosine is only near
    } cases[] = {
        {{one, 0}, 0, 0},
        {{one, -1}, 0, 0},
        {{0, one}, quarter, 0},
        {{-one, 0}, kFixedPi, 0},
        {{0, 0}, quarter, 0},
        {{one, -one}, 7 * quarter / 2, 1200},
        {{-300 * one, 300 * one}, 3 * quarter / 2, 1200},
    };
    for (const auto& c : cases) {
        EXPECT_NEAR(zvgFixedVectorOrientation(c.vector), c.angle, c.tolerance)
            << c.vector.x << ", " << c.vector.y;
        if (c.tolerance == 0) {
            EXPECT_EQ(zvgIntVectorOrientation(c.vector), c.angle);
        }
    }
    EXPECT_NEAR(zvgIntVectorOrientation({-300 * one, 300 * one}), 3 * quarter / 2, 1200);
    // This function drops the fraction first: one half becomes 0, which leaves no length and gives
    // a quarter turn, while 1.5 becomes 1 and points along x.
    EXPECT_EQ(zvgIntVectorOrientation({one / 2, 0}), quarter);
    EXPECT_EQ(zvgIntVectorOrientation({3 * one / 2, 0}), 0);
}
