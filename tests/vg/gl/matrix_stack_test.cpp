#include "vg/gl/matrix_stack.h"

#include <gtest/gtest.h>

#include <array>

#include "support/vector_canvas.h"

namespace {

using Matrix = std::array<float, 9>;

Matrix current_matrix()
{
    Matrix matrix;
    ovgGetMatrix(matrix.data());
    return matrix;
}

TEST(Matrices, OnlyThoseOfImagesAreProjective)
{
    const VectorCanvas canvas;
    const Matrix given = {2, 0, 5, 0, 3, 7, 10, 20, 9};
    ovgSeti(VG_MATRIX_MODE, VG_MATRIX_IMAGE_USER_TO_SURFACE);
    ovgLoadMatrix(given.data());
    EXPECT_EQ(current_matrix(), given);
    ovgSeti(VG_MATRIX_MODE, VG_MATRIX_PATH_USER_TO_SURFACE);
    ovgLoadMatrix(given.data());
    EXPECT_EQ(current_matrix(), (Matrix{2, 0, 0, 0, 3, 0, 10, 20, 1}));

    ovgLoadMatrix(nullptr);
    EXPECT_EQ(ovgGetError(), VG_ILLEGAL_ARGUMENT_ERROR);
    EXPECT_EQ(current_matrix(), (Matrix{2, 0, 0, 0, 3, 0, 10, 20, 1}));
}

TEST(Matrices, WhatIsMultipliedComesFirst)
{
    const VectorCanvas canvas;
    ovgLoadIdentity();
    ovgScale(2, 3);
    ovgTranslate(10, 1);
    EXPECT_EQ(current_matrix(), (Matrix{2, 0, 0, 0, 3, 0, 20, 3, 1}));
    ovgShear(1, 0);
    EXPECT_EQ(current_matrix(), (Matrix{2, 0, 0, 2, 3, 0, 20, 3, 1}));

    ovgLoadIdentity();
    ovgRotate(90);
    const Matrix quarter_turn = {0, 1, 0, -1, 0, 0, 0, 0, 1}, turned = current_matrix();
    for (size_t i = 0; i < 9; ++i) EXPECT_NEAR(turned[i], quarter_turn[i], 1e-6) << i;
}

TEST(MatrixStacks, PushBeginsAnewAndStopsAtTheEnd)
{
    MatrixStacks stacks;
    zglScalef(stacks, 2, 2, 1);
    zglPushMatrix(stacks);
    EXPECT_EQ(zglGetCTM(stacks), MATRIX4f());
    zglPopMatrix(stacks);
    zglPopMatrix(stacks);
    EXPECT_EQ(zglGetCTM(stacks)[0], 2);

    for (int i = 0; i < 33; ++i) zglPushMatrix(stacks);
    EXPECT_EQ(stacks.modelview_depth, 31);
    zglMatrixMode(stacks, GLMatrixMode::texture);
    zglPushMatrix(stacks);
    zglPushMatrix(stacks);
    EXPECT_EQ(stacks.texture_depth, 1);
}

}  // namespace
