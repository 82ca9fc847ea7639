/*
 * Solves the matrix from the unit square to a quadrilateral directly from the corners. The way
 * back is its inverse, and one quadrilateral reaches another through the square, by the product of
 * the two. A determinant of 0 ends any of these with nullopt, which is passed on to the caller.
 */
#include "display/raster/projective_matrix.h"

#include <cstddef>

std::optional<ProjectiveMatrix> q5_mat3SquareToQuad(const Quadrilateral& quad)
{
    const auto& [p0, p1, p2, p3] = quad;
    // Both edges start at p3, the corner opposite p0. The determinant is 0 when p1, p2 and p3 lie
    // on one line.
    const float dx1 = p1.x - p3.x, dy1 = p1.y - p3.y, dx2 = p2.x - p3.x, dy2 = p2.y - p3.y;
    const float determinant = dx1 * dy2 - dx2 * dy1;
    if (determinant == 0) return std::nullopt;

    // Both are 0 for a parallelogram, which needs no perspective.
    const float bend_x = p0.x - p1.x - p2.x + p3.x, bend_y = p0.y - p1.y - p2.y + p3.y;
    const float g = (bend_x * dy2 - dx2 * bend_y) / determinant;
    const float h = (dx1 * bend_y - bend_x * dy1) / determinant;
    // The corner (1, 0) adds the first and last rows, giving (p1.x * (1 + g), p1.y * (1 + g), 1 +
    // g), and the division leaves p1.
    return ProjectiveMatrix{
        p1.x - p0.x + g * p1.x,
        p1.y - p0.y + g * p1.y,
        g,  //
        p2.x - p0.x + h * p2.x,
        p2.y - p0.y + h * p2.y,
        h,  //
        p0.x,
        p0.y,
        1,
    };
}

std::optional<ProjectiveMatrix> q5_mat3Inverse(const ProjectiveMatrix& matrix)
{
    // Indices wrap around at 3, which gives the cofactors their signs without a separate factor of
    // -1.
    const auto at = [&](size_t row, size_t column) { return matrix[row % 3 * 3 + column % 3]; };
    const auto cofactor = [&](size_t row, size_t column) {
        return at(row + 1, column + 1) * at(row + 2, column + 2) -
               at(row + 1, column + 2) * at(row + 2, column + 1);
    };
    const float determinant =
        at(0, 0) * cofactor(0, 0) + at(0, 1) * cofactor(0, 1) + at(0, 2) * cofactor(0, 2);
    if (determinant == 0) return std::nullopt;

    ProjectiveMatrix inverse;
    // Row and column are swapped here on purpose: the inverse is made of the transposed cofactors.
    for (size_t i = 0; i < inverse.size(); ++i) inverse[i] = cofactor(i % 3, i / 3) / determinant;
    return inverse;
}

std::optional<ProjectiveMatrix> q5_mat3QuadToSquare(const Quadrilateral& quad)
{
    const auto forwards = q5_mat3SquareToQuad(quad);
    return forwards ? q5_mat3Inverse(*forwards) : std::nullopt;
}

std::optional<ProjectiveMatrix> q5_mat3QuadToQuad(const Quadrilateral& from,
                                                  const Quadrilateral& to)
{
    const auto first = q5_mat3QuadToSquare(from), second = q5_mat3SquareToQuad(to);
    if (!first || !second) return std::nullopt;
    ProjectiveMatrix product = {};
    for (size_t i = 0; i < product.size(); ++i) {
        // Points are rows, so the matrix on the left, into the square, takes effect first.
        for (size_t k = 0; k < 3; ++k)
            product[i] += (*first)[i / 3 * 3 + k] * (*second)[k * 3 + i % 3];
    }
    return product;
}
