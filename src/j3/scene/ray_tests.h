// Where a ray meets a triangle or a ball. The engine picks in floats; the tests in 16.16 numbers
// overflow for all but small things.

#pragma once

#include <cstdint>
#include <optional>

#include "j3/math/float_matrix.h"

struct Ray {
    VECTOR3 origin, direction;
};
struct FloatRay {
    VECTOR3f origin, direction;
};

struct TriangleHit {
    VFIXED t = 0;         // in lengths of the ray's direction; never behind its origin
    VFIXED u = 0, v = 0;  // along the edges from a to b and to c
};

// The front is where a, b and c run counter-clockwise. With two sides the back is hit too.
std::optional<TriangleHit> j3_IntersectTrianglef(const FloatRay& ray, const VECTOR3& a,
                                                 const VECTOR3& b, const VECTOR3& c, int32_t sides);

// ---- The player calls none of this

// j3_IntersectTrianglef in 16.16 numbers.
std::optional<TriangleHit> j3_IntersectTriangle(const Ray& ray, const VECTOR3& a, const VECTOR3& b,
                                                const VECTOR3& c, int32_t sides);

bool j3_IntersectSphere(const Ray& ray, const VECTOR3& centre, VFIXED radius);
