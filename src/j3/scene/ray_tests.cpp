/*
 * Tests a ray against a triangle and a ball. Both triangle tests work from the two edges at corner
 * a: cross and dot products give u, v and t still multiplied by the determinant `facing`, so
 * misses are mostly turned away before any division. The sign of the determinant tells front from
 * back. A miss is an empty optional.
 */
#include "j3/scene/ray_tests.h"

#include <cmath>

std::optional<TriangleHit> j3_IntersectTrianglef(const FloatRay& ray, const VECTOR3& a,
                                                 const VECTOR3& b, const VECTOR3& c, int32_t sides)
{
    constexpr float edge_on = 1e-6f;

    VECTOR3f corner, to_b, to_c, p, s, q;
    J3_VECTOR3_CopyToFloat(corner, a);
    J3_VECTOR3_CopyToFloat(to_b, b);
    J3_VECTOR3_CopyToFloat(to_c, c);
    J3_VECTOR3f_Subtract(to_b, to_b, corner);
    J3_VECTOR3f_Subtract(to_c, to_c, corner);
    J3_VECTOR3f_CrossProduct(p, ray.direction, to_c);

    const float facing = J3_VECTOR3f_DotProduct(to_b, p), size = std::abs(facing);
    // Near zero the ray runs almost within the plane of the triangle, and dividing by size would
    // blow up. For the back s points the other way, so that u, v and t are positive for a hit
    // there too.
    if (facing > edge_on) {
        J3_VECTOR3f_Subtract(s, ray.origin, corner);
    } else if (sides == 2 && facing < -edge_on) {
        J3_VECTOR3f_Subtract(s, corner, ray.origin);
    } else {
        return {};
    }

    const float u = J3_VECTOR3f_DotProduct(s, p);
    if (u < 0 || u > size) return {};
    J3_VECTOR3f_CrossProduct(q, s, to_b);
    const float v = J3_VECTOR3f_DotProduct(ray.direction, q);
    if (v < 0 || u + v > size) return {};
    const float t = J3_VECTOR3f_DotProduct(to_c, q) / size;
    // Written as a negation so that a NaN is turned away here; the comparisons of u and v let one
    // through.
    if (!(t > 0)) return {};
    return TriangleHit{float_to_fixed(t), float_to_fixed(u / size), float_to_fixed(v / size)};
}

std::optional<TriangleHit> j3_IntersectTriangle(const Ray& ray, const VECTOR3& a, const VECTOR3& b,
                                                const VECTOR3& c, int32_t sides)
{
    constexpr int64_t edge_on = 16;

    VECTOR3 to_b, to_c, p, s, q;
    J3_VECTOR3_Subtract(to_b, b, a);
    J3_VECTOR3_Subtract(to_c, c, a);
    J3_VECTOR3_CrossProduct(p, ray.direction, to_c);
    const int64_t facing = J3_VECTOR3_DotProduct(to_b, p), size = std::abs(facing);
    if (size < edge_on || (facing < 0 && sides != 2)) return {};
    J3_VECTOR3_Subtract(s, ray.origin, a);
    if (facing < 0) J3_VECTOR3_Inverse(s);

    J3_VECTOR3_CrossProduct(q, s, to_b);
    const int64_t u = J3_VECTOR3_DotProduct(s, p), v = J3_VECTOR3_DotProduct(ray.direction, q);
    const int64_t t = J3_VECTOR3_DotProduct(to_c, q);
    if (u < 0 || v < 0 || u + v > size || t <= 0) return {};

    // One division serves all three parts. With size 2.0 (0x20000) the reciprocal is 0x8000, and a
    // value of 1.0 becomes 0x10000 * 0x8000 >> 16 = 0x8000, which is 0.5.
    const int64_t reciprocal = divide(int64_t{1} << 32, size);
    const auto part = [&](int64_t value) { return saturate<VFIXED>((value * reciprocal) >> 16); };
    return TriangleHit{part(t), part(u), part(v)};
}

bool j3_IntersectSphere(const Ray& ray, const VECTOR3& centre, VFIXED radius)
{
    VECTOR3 direction, from_centre;
    J3_VECTOR3_Normalize2(direction, ray.direction);
    J3_VECTOR3_Subtract(from_centre, ray.origin, centre);
    // With a direction of length 1 the hits solve t*t + b*t + c = 0. Only the farther root, (sqrt
    // - b) / 2, is tested, so a ray that starts inside the ball hits as well.
    const VFIXED b = 2 * J3_VECTOR3_DotProduct(from_centre, direction);
    const VFIXED c = J3_VECTOR3_DotProduct(from_centre, from_centre) - j3_multiply(radius, radius);
    const VFIXED discriminant = j3_multiply(b, b) - 4 * c;
    return discriminant >= 0 && j3_MathSqrt(discriminant) - b >= 0;
}
