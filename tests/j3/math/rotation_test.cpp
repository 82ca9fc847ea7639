/*
 * Checks that the ways to state a rotation agree: turns about single axes, three angles at once, a
 * free axis, and quaternions. Angles are degrees in fixed point, and a product applies its right
 * factor first. Most tests build one rotation by two routes and compare the matrices, with a few
 * raw steps of 1/65536 allowed for rounding. Others turn a vector whose end is known or take a
 * rotation apart again.
 */
#include "j3/math/rotation.h"

#include <gtest/gtest.h>

#include "j3/math/quaternion.h"

namespace {

constexpr VFIXED kOne = kFixedOne;
constexpr VFIXED kQuarterTurn = 90 * kOne;

void expect_near(const MATRIX4& a, const MATRIX4& b, VFIXED difference)
{
    for (int i = 0; i < 16; ++i) EXPECT_NEAR(a[i], b[i], difference) << "element " << i;
}

// Compares element by element. q and -q stand for the same rotation but count as different here,
// so the expected value needs the right sign.
void expect_near(const QUAT& a, const QUAT& b, VFIXED difference)
{
    EXPECT_NEAR(a.x, b.x, difference);
    EXPECT_NEAR(a.y, b.y, difference);
    EXPECT_NEAR(a.z, b.z, difference);
    EXPECT_NEAR(a.w, b.w, difference);
}

TEST(Rotation, QuarterTurnsFollowTheRightHand)
{
    // Each axis carries the next one on to the one after it: X takes y to z, Y takes z to x, and Z
    // takes x to y. The results are exact because sine and cosine are at 90 degrees.
    const struct {
        void (*set)(MATRIX4&, VFIXED);
        VECTOR3 from, to;
    } cases[] = {
        {j3_OP_SetRotateX, {0, kOne, 0}, {0, 0, kOne}},
        {j3_OP_SetRotateY, {0, 0, kOne}, {kOne, 0, 0}},
        {j3_OP_SetRotateZ, {kOne, 0, 0}, {0, kOne, 0}},
    };
    for (const auto& c : cases) {
        MATRIX4 m;
        VECTOR3 turned;
        c.set(m, kQuarterTurn);
        J3_VECTOR3_Transform4x3(turned, m, c.from);
        EXPECT_EQ(turned, c.to);
    }
}

TEST(Rotation, OnlyPreMultiplyingAboutAnAxisOfSpaceTurnsTheTranslation)
{
    MATRIX4 moved;
    j3_OP_SetTranslate(moved, 10 * kOne, 0, 0);
    const auto translation = [](const MATRIX4& m) { return VECTOR3{m[12], m[13], m[14]}; };

    MATRIX4 m = moved;
    // From the left, the turn comes after the translation and carries (10, 0, 0) to (0, 10, 0).
    // From the right it comes before, and the translation stays.
    j3_OP_PreMulRotateZ(m, kQuarterTurn);
    EXPECT_EQ(translation(m), (VECTOR3{0, 10 * kOne, 0}));
    m = moved;
    j3_OP_MulRotateZ(m, kQuarterTurn);
    EXPECT_EQ(translation(m), translation(moved));
    EXPECT_EQ(m[1], kOne);
    m = moved;
    // The turn about a free axis leaves the translation alone despite its name. Element 1 proves
    // that the matrix did turn: its x axis now points along y.
    j3_OP_PreMulRotate(m, {0, 0, kOne}, kQuarterTurn);
    EXPECT_EQ(translation(m), translation(moved));
    EXPECT_EQ(m[1], kOne);
}

TEST(Rotation, AnglesAreTakenAboutXThenYThenZ)
{
    constexpr VFIXED x = 20 * kOne, y = -35 * kOne, z = 140 * kOne;
    MATRIX4 at_once, stepwise;
    j3_OP_SetRotateZYX(at_once, x, y, z);
    // stepwise starts as the identity. Each step goes to the left of those before it, so the
    // result is Z * Y * X, and the point meets X first.
    j3_OP_PreMulRotateX(stepwise, x);
    j3_OP_PreMulRotateY(stepwise, y);
    j3_OP_PreMulRotateZ(stepwise, z);
    expect_near(at_once, stepwise, 4);

    // The scale comes first, with any of the angles left out.
    for (const VECTOR3 angles :
         {VECTOR3{x, y, z}, {x, y, 0}, {x, 0, z}, {0, y, z}, {0, 0, z}, {0, y, 0}, {x, 0, 0}, {}}) {
        MATRIX4 m, expected;
        j3_OP_SetScaleRotateZYX(m, {2 * kOne, 0, kOne / 2}, angles);
        j3_OP_SetRotateZYX(expected, angles.x, angles.y, angles.z);
        // Scaling the columns is the same as a scale on the right of the rotation. The factor of 0
        // must survive exactly, hence the check of element 5.
        scale_columns(expected, {2 * kOne, 0, kOne / 2});
        expect_near(m, expected, 4);
        EXPECT_EQ(m[5], 0);
    }
}

TEST(Rotation, AboutAnyAxis)
{
    MATRIX4 m, expected;
    // The axis is five units long, which must not change the turn.
    j3_MATRIX4_Rotate(m, {0, 0, 5 * kOne}, 30 * kOne);
    j3_OP_SetRotateZ(expected, 30 * kOne);
    expect_near(m, expected, 1);
    for (const int element : {2, 6, 8, 9}) EXPECT_EQ(m[element], 0);

    // A third of a turn about the diagonal leads each axis to the next.
    VECTOR3 turned;
    j3_MATRIX4_Rotate(m, {kOne, kOne, kOne}, 120 * kOne);
    J3_VECTOR3_Transform3x3_2(turned, m, {kOne, 0, 0});
    EXPECT_NEAR(turned.x, 0, 100);
    EXPECT_NEAR(turned.y, kOne, 100);
    EXPECT_NEAR(turned.z, 0, 100);

    // An axis without length leaves only the cosine on the diagonal, 0.5 for 60 degrees, and
    // nothing beside it. The result shrinks evenly instead of turning.
    j3_MATRIX4_Rotate(m, {}, 60 * kOne);
    EXPECT_EQ(m[0], m[10]);
    EXPECT_NEAR(m[0], kOne / 2, 1);
    EXPECT_EQ(m[1], 0);
}

TEST(Rotation, NeutralPlacement)
{
    const VECTOR3 one = {kOne, kOne, kOne}, x = {kOne, 0, 0};
    // There is no turn if the angle is 0 or the axis has no length, whatever the other one is. A
    // single raw step of angle about a real axis already counts.
    EXPECT_TRUE(j3_OP_isNeutral(one, {x, 0}, {}));
    EXPECT_TRUE(j3_OP_isNeutral(one, {{}, kOne}, {}));
    EXPECT_FALSE(j3_OP_isNeutral(one, {x, 1}, {}));
    EXPECT_FALSE(j3_OP_isNeutral(x, {}, {}));
    EXPECT_FALSE(j3_OP_isNeutral(one, {}, x));
}

TEST(Quaternion, TurnsLikeTheMatrixOfItsAxis)
{
    // The axis is (0.6, 0, 0.8), already of length 1, so it can be compared with the axis that
    // comes back.
    const VECTOR3 axis = {39321, 0, 52428}, scale = {2 * kOne, kOne, 3 * kOne}, away = {7, 8, 9};
    QUAT q;
    j3_QUAT_FromAxisAngle(q, axis, 80 * kOne);
    MATRIX4 by_quaternion, by_axis;
    j3_MATRIX4_SQT(by_quaternion, scale, q, away);
    j3_MATRIX4_SRT(by_axis, scale, {axis, 80 * kOne}, away);
    expect_near(by_quaternion, by_axis, 30);

    VECTOR3 axis_again;
    VFIXED angle = 0;
    j3_QUAT_ToAxisAngle(axis_again, angle, q);
    EXPECT_NEAR(angle, 80 * kOne, 200);
    EXPECT_NEAR(axis_again.x, axis.x, 4);
    EXPECT_NEAR(axis_again.z, axis.z, 4);

    // A matrix gives the quaternion of the way back.
    j3_QUAT_ToMATRIX4(by_quaternion, q);
    QUAT back;
    // Going to a matrix and back flips the sign of x, y and z, so a full round trip needs an
    // Inverse as well.
    j3_QUAT_FromMATRIX4(back, by_quaternion);
    expect_near(back, {-q.x, -q.y, -q.z, q.w}, 8);
    j3_QUAT_Inverse(q);
    expect_near(back, q, 8);

    MATRIX4 half_turn;
    // At half a turn the trace is 1 - 1 - 1 = -1, so w, half the root of 1 + trace, is 0. The
    // identity comes back in this case.
    j3_OP_SetRotateX(half_turn, 180 * kOne);
    j3_QUAT_FromMATRIX4(back, half_turn);
    EXPECT_EQ(back, QUAT());
}

TEST(Quaternion, ProductTurnsByTheRightOneFirst)
{
    QUAT x, z, product;
    j3_QUAT_FromAxisAngle(x, {kOne, 0, 0}, kQuarterTurn);
    j3_QUAT_FromAxisAngle(z, {0, 0, kOne}, kQuarterTurn);
    // z stands on the left, so the turn about x happens first, in the same order as the angles of
    // SetRotateZYX.
    j3_QUAT_Multiply(product, z, x);
    MATRIX4 m, expected;
    j3_QUAT_ToMATRIX4(m, product);
    j3_OP_SetRotateZYX(expected, kQuarterTurn, 0, kQuarterTurn);
    expect_near(m, expected, 8);

    QUAT by_angles;
    j3_QUAT_FromYawPitchRoll(by_angles, kQuarterTurn, 0, kQuarterTurn);
    expect_near(by_angles, product, 4);
}

TEST(Quaternion, AnglesOfATurn)
{
    constexpr VFIXED x = 25 * kOne, y = 40 * kOne, z = -70 * kOne;
    QUAT about_x, about_y, about_z, q;
    j3_QUAT_FromAxisAngle(about_x, {kOne, 0, 0}, x);
    j3_QUAT_FromAxisAngle(about_y, {0, kOne, 0}, y);
    j3_QUAT_FromAxisAngle(about_z, {0, 0, kOne}, z);
    // The product is Y * X * Z: roll about z first, then pitch about x, then yaw about y. This
    // differs from the order of SetRotateZYX, and other angles would come out if the two were
    // mixed. 1000 steps are about 0.015 degrees.
    j3_QUAT_Multiply(q, about_y, about_x);
    j3_QUAT_Multiply(q, q, about_z);
    VFIXED pitch = 0, yaw = 0, roll = 0;
    j3_QUAT_ToPitchYawRoll(q, pitch, yaw, roll);
    EXPECT_NEAR(pitch, x, 1000);
    EXPECT_NEAR(yaw, y, 1000);
    EXPECT_NEAR(roll, z, 1000);
}

TEST(Quaternion, InterpolationMovesAtAnEvenSpeed)
{
    const QUAT a, quarter = {0, 0, kOne, 0};  // half a turn about z, 90 degrees away from a
    QUAT q;
    j3_QUAT_Slerp(q, a, quarter, 0);
    EXPECT_EQ(q, a);
    // A third of the 90 degrees is 30, so z is sin 30 = 0.5 and w is cos 30 = 0.866, or 56756.
    j3_QUAT_Slerp(q, a, quarter, kOne / 3);
    expect_near(q, {0, 0, kOne / 2, 56756}, 2);

    // Close together the way is a straight line, else an arc. Halfway, the line falls short of 1.
    const auto halfway = [&](VFIXED cosine) {
        // a is (0, 0, 0, 1), so the dot product of the two is just the w given here.
        j3_QUAT_Slerp(q, a, {0, 0, 0, cosine}, kOne / 2);
        return q.w;
    };
    // 62259 is 0.95 in fixed point and the last cosine still on the straight line, which gives
    // 63897. One step below it the arc gives about 800 more.
    EXPECT_EQ(halfway(62259), (kOne + 62259) / 2);
    EXPECT_GT(halfway(62258), (kOne + 62258) / 2 + 500);
}

}  // namespace
