/*
 * Does vector arithmetic in floats and builds, inverts and applies 4 x 4 matrices. The builders
 * for single transforms multiply onto an identity with the functions of matrices.h, while turns
 * about a free axis have their own formula, which the degree and in-place forms reach in the end.
 * The view matrix is put together from the vector functions. Points and directions go through one
 * homogeneous product and differ in the w they bring.
 */
#include "vg/math/space.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace {

float dot(const ZVGVector3& a, const ZVGVector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

}  // namespace

float zvgVectorOrientation(ZVGVector2 v)
{
    const float angle = std::atan2(v.y, v.x);
    // atan2 answers from minus pi to pi, so the lower half gets a full turn added: (0, -1) gives
    // 3/2 pi, not -1/2 pi.
    return angle < 0 ? angle + 2 * std::numbers::pi_v<float> : angle;
}

ZVGVector3 zvgAddVecf(const ZVGVector3& a, const ZVGVector3& b)
{
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}

ZVGVector3 zvgSubVecf(const ZVGVector3& a, const ZVGVector3& b)
{
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}

ZVGVector3 zvgCrossProductf(const ZVGVector3& a, const ZVGVector3& b)
{
    // Swapping a and b flips the sign; parallel vectors give 0.
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

ZVGVector3 zvgNormalizeVecf(const ZVGVector3& v)
{
    // (3, 0, 4) has length 5 and becomes (0.6, 0, 0.8). Callers keep out length 0, which would be
    // a divisor here.
    const auto length = float(std::sqrt(double(dot(v, v))));
    return {v.x / length, v.y / length, v.z / length};
}

MATRIX4f zvgMatrixTranslate(float x, float y, float z)
{
    // An empty MATRIX4f is the identity, so what remains is the translation alone. The functions
    // below rely on the same.
    return zvgMultMatrixTranslate({}, x, y, z);
}
MATRIX4f zvgMatrixScale(float x, float y, float z) { return zvgMultMatrixScale({}, x, y, z); }

MATRIX4f zvgRotateXRadian(float angle) { return zvgMultRotateXRadian({}, angle); }
MATRIX4f zvgRotateYRadian(float angle) { return zvgMultRotateYRadian({}, angle); }
MATRIX4f zvgRotateZRadian(float angle) { return zvgMultRotateZRadian({}, angle); }
MATRIX4f zvgRotateXDegrees(float angle) { return zvgMultRotateXDegrees({}, angle); }
MATRIX4f zvgRotateYDegrees(float angle) { return zvgMultRotateYDegrees({}, angle); }
MATRIX4f zvgRotateZDegrees(float angle) { return zvgMultRotateZDegrees({}, angle); }

MATRIX4f zvgMatrixRotateRadian(const ZVGVector3& axis, float angle)
{
    constexpr float shortest_axis = 1.1920929e-7f;
    // Returns the identity before the axis is normalized, which would divide by a length of 0.
    if (std::sqrt(dot(axis, axis)) <= shortest_axis) return {};

    const auto [x, y, z] = zvgNormalizeVecf(axis);
    const auto c = float(std::cos(double(angle))), s = float(std::sin(double(angle)));
    const float rest = 1 - c;
    // Written column by column. For the axis (0, 0, 1) and a quarter turn, c is 0 and s is 1, so
    // the first column is (0, 1, 0): x turns to y.
    return {{x * x * rest + c, x * y * rest + z * s, x * z * rest - y * s, 0,  //
             x * y * rest - z * s, y * y * rest + c, y * z * rest + x * s, 0,  //
             x * z * rest + y * s, y * z * rest - x * s, z * z * rest + c, 0,  //
             0, 0, 0, 1}};
}

MATRIX4f zvgMultMatrixRotateRadian(const MATRIX4f& m, const ZVGVector3& axis, float angle)
{
    MATRIX4f product;
    // A full product, last row included, unlike zvgMatrixMultiply; a point is turned first and
    // then goes through m.
    j3_MATRIX4f_Multiply(product, m, zvgMatrixRotateRadian(axis, angle));
    return product;
}

MATRIX4f zvgMatrixRotateDegrees(const ZVGVector3& axis, float angle)
{
    return zvgMatrixRotateRadian(axis, angle * kRadiansPerDegree);
}

MATRIX4f zvgMultMatrixRotateDegrees(const MATRIX4f& m, const ZVGVector3& axis, float angle)
{
    return zvgMultMatrixRotateRadian(m, axis, angle * kRadiansPerDegree);
}

void zvgMatrixRotate(MATRIX4f& m, float degrees, float x, float y, float z)
{
    m = zvgMultMatrixRotateDegrees(m, {x, y, z}, degrees);
}

MATRIX4f zvgLookatMatf(const ZVGVector3& eye, const ZVGVector3& centre, const ZVGVector3& up)
{
    // The view looks along negative z, so z points from `centre` back to `eye`. The two must
    // differ, and `up` must not be parallel to z, or a length of 0 is normalized.
    const ZVGVector3 z = zvgNormalizeVecf(zvgSubVecf(eye, centre));
    const ZVGVector3 x = zvgNormalizeVecf(zvgCrossProductf(up, z));
    const ZVGVector3 y = zvgCrossProductf(z, x);
    // The axes form the rows, which undoes their turn, and the last column brings `eye` to 0. From
    // (0, 0, 5) the origin lands at z = -5.
    return {{x.x, y.x, z.x, 0,  //
             x.y, y.y, z.y, 0,  //
             x.z, y.z, z.z, 0,  //
             -dot(x, eye), -dot(y, eye), -dot(z, eye), 1}};
}

// Gauss and Jordan: what makes the matrix the identity makes the identity its inverse.
bool zvgInvMat4x4f(const MATRIX4f& matrix, MATRIX4f& inverse)
{
    // `right` starts as the identity and goes through every row operation that `left` does.
    MATRIX4f left = matrix, right;
    for (int step = 0; step < 4; ++step) {
        // Dividing by the largest element left in the column keeps rounding errors small. Rows
        // above `step` are finished and no longer candidates.
        int largest = step;
        for (int row = step + 1; row < 4; ++row) {
            if (std::abs(left[4 * step + row]) > std::abs(left[4 * step + largest])) largest = row;
        }
        if (left[4 * step + largest] == 0) return false;

        const float scale = 1 / left[4 * step + largest];
        for (int column = 0; column < 16; column += 4) {
            std::swap(left[column + step], left[column + largest]);
            std::swap(right[column + step], right[column + largest]);
            left[column + step] *= scale;
            right[column + step] *= scale;
        }
        for (int row = 0; row < 4; ++row) {
            // Read before the inner loop, which turns this very element into 0.
            const float part = left[4 * step + row];
            if (row == step) continue;
            for (int column = 0; column < 16; column += 4) {
                left[column + row] -= part * left[column + step];
                right[column + row] -= part * right[column + step];
            }
        }
    }
    // Written only on success, and after the last read of `matrix`.
    inverse = right;
    return true;
}

ZVGVector4 zvgTransformHomPointf(const MATRIX4f& matrix, const ZVGVector4& p)
{
    const auto row = [&](int r) {
        return matrix[r] * p.x + matrix[r + 4] * p.y + matrix[r + 8] * p.z + matrix[r + 12] * p.w;
    };
    return {row(0), row(1), row(2), row(3)};
}

ZVGVector3 zvgTransformPointf(const MATRIX4f& matrix, const ZVGVector3& point)
{
    // With w = 1 the translation counts. The division applies a perspective, so the resulting w
    // must not be 0.
    const ZVGVector4 p = zvgTransformHomPointf(matrix, {point.x, point.y, point.z, 1});
    return {p.x / p.w, p.y / p.w, p.z / p.w};
}

ZVGVector3 zvgTransformVecf(const MATRIX4f& matrix, const ZVGVector3& vector)
{
    // With w = 0 the last column drops out, and the w that results is ignored.
    const ZVGVector4 v = zvgTransformHomPointf(matrix, {vector.x, vector.y, vector.z, 0});
    return {v.x, v.y, v.z};
}
