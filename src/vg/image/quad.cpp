/*
 * Turns a rectangle into a matrix that leads from positions to texture coordinates, and draws four
 * corners as a fan of two triangles with the program in use.
 */
#include "vg/image/quad.h"

#include <GLES2/gl2.h>

MATRIX4f texture_place(float x, float y, float width, float height)
{
    MATRIX4f matrix;
    matrix[0] = 1 / width;
    matrix[5] = 1 / height;
    matrix[12] = -x / width;
    matrix[13] = -y / height;
    return matrix;
}

void upload_matrix(int32_t location, const MATRIX4f& matrix)
{
    glUniformMatrix4fv(location, 1, GL_FALSE, matrix.m);
}

void draw_quad(const Quad& positions, const Quad& texture_coordinates)
{
    const VertexArrays arrays(positions.corners, texture_coordinates.corners);
    glDrawArrays(GL_TRIANGLE_FAN, 0, 4);
}
