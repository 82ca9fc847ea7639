// Matrices that bend one quadrilateral onto another.
//
// A point is the row (x, y, 1). It is multiplied from the left, and then divided by its third
// number.
//
// The player calls none of this.

#pragma once

#include <array>
#include <optional>

using ProjectiveMatrix = std::array<float, 9>;  // row by row

struct ProjectivePoint {
    float x = 0, y = 0;
};

// In the order of the unit square's corners (0, 0), (1, 0), (0, 1), (1, 1).
using Quadrilateral = std::array<ProjectivePoint, 4>;

// All give nothing where a quadrilateral has collapsed.
std::optional<ProjectiveMatrix> q5_mat3SquareToQuad(const Quadrilateral& quad);
std::optional<ProjectiveMatrix> q5_mat3Inverse(const ProjectiveMatrix& matrix);
std::optional<ProjectiveMatrix> q5_mat3QuadToSquare(const Quadrilateral& quad);
std::optional<ProjectiveMatrix> q5_mat3QuadToQuad(const Quadrilateral& from,
                                                  const Quadrilateral& to);
