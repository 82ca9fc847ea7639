// Any numbers go through all operations, because scripts may pass what they like. Each operation is
// called with a target of its own and with its operands as the target; the results must agree.

#include <gtest/gtest.h>

#include <algorithm>
#include <bit>
#include <random>

#include "j3/math/float_matrix.h"
#include "j3/math/quaternion.h"

namespace {

// Half of them lie where things overflow, vanish or divide by zero.
class Numbers {
public:
    // The lowest bit picks the kind of number. Odd bits take an extreme by the next three: 11
    // gives index 5, INT32_MIN. Even bits are shifted right by 0 to 31 places with their sign
    // kept, so that small magnitudes come up as often as large ones.
    VFIXED next()
    {
        constexpr VFIXED extremes[] = {0, 1, -1, kFixedOne, -kFixedOne, INT32_MIN, INT32_MAX, 2};
        const uint32_t bits = random_();
        return bits & 1 ? extremes[bits >> 1 & 7] : VFIXED(bits) >> (random_() & 31);
    }
    // Braces call next() from left to right, so the elements get their numbers in a fixed order.
    VECTOR3 vector() { return {next(), next(), next()}; }
    QUAT quaternion() { return {next(), next(), next(), next()}; }
    MATRIX4 matrix()
    {
        MATRIX4 m;
        for (VFIXED& element : m.m) element = next();
        return m;
    }

private:
    // The fixed seed makes a failing round come back in the next run. Each test has its own
    // generator and so does not depend on the others.
    std::mt19937 random_{1};
};

// Runs the operation with the first operand as the target, then with the second. An operation that
// writes an element before it has read all it needs from that operand gives a different result in
// place.
template <class T>
void expect_target_may_be_operand(void (*operation)(T&, const T&, const T&), const T& a, const T& b)
{
    // Some operations leave a part of the target as it was, so that both begin with the same.
    T apart = a, in_place = a;
    operation(apart, a, b);
    operation(in_place, in_place, b);
    EXPECT_EQ(in_place, apart);
    apart = in_place = b;
    operation(apart, a, b);
    operation(in_place, a, in_place);
    EXPECT_EQ(in_place, apart);
}

// For operations with one operand. Result is left open because some return whether they succeeded
// and others nothing; the value is dropped here.
template <class Result, class T>
void expect_target_may_be_operand(Result (*operation)(T&, const T&), const T& a)
{
    // Unlike above, apart does not start as a copy of the operand, so the result must not depend
    // on what the target held.
    T apart, in_place = a;
    operation(apart, a);
    operation(in_place, in_place);
    EXPECT_EQ(in_place, apart);
}

TEST(ExtremeValues, Vectors)
{
    Numbers numbers;
    for (int round = 0; round < 20000; ++round) {
        const VECTOR3 a = numbers.vector(), b = numbers.vector(), c = numbers.vector();
        for (const auto operation :
             {J3_VECTOR3_Add, J3_VECTOR3_Subtract, J3_VECTOR3_CrossProduct, J3_VECTOR3_Minimize,
              J3_VECTOR3_Maximize, J3_VECTOR3_ElementMul})
            expect_target_may_be_operand(operation, a, b);
        expect_target_may_be_operand(J3_VECTOR3_Normalize2, a);

        const MATRIX4 m = numbers.matrix();
        for (const auto transform :
             {J3_VECTOR3_Transform3x3_2, J3_VECTOR3_Transform4x3, J3_VECTOR3_TransformPrj}) {
            // The matrix stands between target and vector, which the helper's signature does not
            // allow, so the same comparison is written out.
            VECTOR3 apart, in_place = a;
            transform(apart, m, a);
            transform(in_place, m, in_place);
            EXPECT_EQ(in_place, apart);
        }
        // From here on nothing is compared. The calls only have to return for any input, also
        // where normal is both target and operand.
        VECTOR3 normal;
        J3_VECTOR3_CalcNormalVector(normal, a, b, c);
        J3_VECTOR3_Lerp(normal, a, b, numbers.next());
        J3_VECTOR3_ScalarProduct_i(normal, normal, numbers.next());
        j3_Collision_SphereToSpere(a, numbers.next(), b, numbers.next());
        j3_MathIsqrt(a.x);
    }
}

TEST(ExtremeValues, Matrices)
{
    Numbers numbers;
    for (int round = 0; round < 20000; ++round) {
        const MATRIX4 a = numbers.matrix(), b = numbers.matrix();
        for (const auto multiply : {j3_MATRIX4_Multiply, j3_MATRIX4_Multiply4x3,
                                    j3_MATRIX4_Multiply3x3, j3_MATRIX4_MultiplyPxM, j3_MATRIX4_Add})
            expect_target_may_be_operand(multiply, a, b);
        for (const auto invert : {j3_MATRIX4_Inverse, j3_MATRIX4_Inverse4x3, j3_MATRIX4_Inverse3x3})
            expect_target_may_be_operand(invert, a);
        expect_target_may_be_operand(j3_MATRIX4_Transpose, a);

        // m passes from call to call, so each step in place starts from whatever the one before it
        // left.
        MATRIX4 m = a;
        VECTOR3 scale;
        j3_MATRIX4_DecomposeScale(a, scale);
        j3_MATRIX4_DecomposeMaxScale(a);
        j3_MATRIX4_Determinant(a);
        j3_MATRIX4_LookAtRH(m, numbers.vector(), numbers.vector(), numbers.vector());
        // Six elements of a serve as the bounds of the view, which may be equal, reversed or far
        // apart.
        for (const auto project : {j3_MATRIX4_Frustum, j3_MATRIX4_Ortho})
            project(m, a[0], a[1], a[2], a[3], a[4], a[5]);
        j3_OP_SetScaleRotateZYX(m, numbers.vector(), numbers.vector());
        j3_OP_PreMulRotate(m, numbers.vector(), numbers.next());
        j3_OP_MulScale(m, a[6], a[7], a[8]);
        j3_OP_PreMulScale(m, a[6], a[7], a[8]);

        // Elements of any bits: no value of a float is out of the question either.
        MATRIX4f f, product;
        // Among the extremes, INT32_MIN becomes -0.0, while -1 and INT32_MAX become NaN. Small
        // positive integers turn into denormal numbers.
        std::ranges::transform(a.m, f.m, [](VFIXED bits) { return std::bit_cast<float>(bits); });
        j3_MATRIX4f_Multiply4x3(product, f, f);
        j3_MATRIX4f_Inverse4x3(f, f);
        // Converting a NaN or a value out of range to an integer by a plain cast would be
        // undefined, so the conversion has to deal with them itself. Results are not compared, as
        // a NaN differs even from itself.
        j3_MATRIX4f_CopyToFixed(m, f);
    }
}

TEST(ExtremeValues, Quaternions)
{
    Numbers numbers;
    for (int round = 0; round < 20000; ++round) {
        const QUAT a = numbers.quaternion(), b = numbers.quaternion();
        expect_target_may_be_operand(j3_QUAT_Multiply, a, b);

        const VFIXED t = numbers.next();
        // Slerp has a weight besides its operands, so both cases of a shared target are spelled
        // out here.
        QUAT apart, first = a, second = b;
        j3_QUAT_Slerp(apart, a, b, t);
        j3_QUAT_Slerp(first, first, b, t);
        j3_QUAT_Slerp(second, a, second, t);
        EXPECT_EQ(first, apart);
        EXPECT_EQ(second, apart);

        MATRIX4 m;
        j3_QUAT_ToMATRIX4(m, a);
        // Such a matrix is hardly ever a rotation, and the inverse then works on whatever
        // quaternion came out.
        j3_QUAT_FromMATRIX4(first, numbers.matrix());
        j3_QUAT_Inverse(first);
        VECTOR3 axis;
        VFIXED pitch = 0, yaw = 0, roll = 0;
        j3_QUAT_ToAxisAngle(axis, roll, a);
        j3_QUAT_ToPitchYawRoll(a, pitch, yaw, roll);
        j3_QUAT_FromYawPitchRoll(first, a.x, a.y, a.z);
    }
}

}  // namespace
