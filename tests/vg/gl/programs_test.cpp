#include "vg/gl/programs.h"

#include <GLES2/gl2.h>
#include <gtest/gtest.h>

#include "support/vector_canvas.h"
#include "vg/context.h"
#include "vg/gl/program_sources.h"

namespace {

TEST(Programs, AllAreBuilt)
{
    const VectorCanvas canvas;
    for (int32_t i = 0; i < kProgramCount; ++i) {
        for (int32_t search = 0; search < kTexelSearchCount; ++search) {
            SCOPED_TRACE(testing::Message() << shader_list[size_t(i)].name << ' ' << search);
            const ZGLProgram& program =
                zglUseProgram(*g_q5_context, Program(i), TexelSearch(search));
            ASSERT_NE(program.id, 0u);
            glValidateProgram(program.id);
            GLint is_valid = GL_FALSE;
            glGetProgramiv(program.id, GL_VALIDATE_STATUS, &is_valid);
            EXPECT_TRUE(is_valid);
            EXPECT_GE(program.myMVMatrix, 0);
        }
    }
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
}

TEST(Programs, OneThatDoesNotCompileIsNamedInTheLog)
{
    const VectorCanvas canvas;
    testing::internal::CaptureStderr();
    EXPECT_EQ(build_gl_program("nonsense", shader_list[0].vertex_stage, "void main(", {}), 0u);
    const std::string log = testing::internal::GetCapturedStderr();
    EXPECT_NE(log.find("\"nonsense\" does not compile"), std::string::npos) << log;
}

// What the 3D engine may leave behind: its program, buffers, arrays, tests and blending.
TEST(Programs, ForeignStateIsTakenBack)
{
    const VectorCanvas canvas;
    const VGHandle square = canvas.path("M 10 10 L 50 10 L 50 50 L 10 50 Z");
    const VGHandle half_blue = canvas.color(0x0000FF80);
    const RunOfDraws run;
    canvas.fill(square, half_blue);

    hand_over_gl();
    GLuint buffers[2] = {};
    glGenBuffers(2, buffers);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    for (GLuint array = 0; array < 8; ++array) glEnableVertexAttribArray(array);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_NEVER);
    glEnable(GL_CULL_FACE);
    glCullFace(GL_FRONT_AND_BACK);
    glActiveTexture(GL_TEXTURE3);
    glUseProgram(0);
    glBlendFunc(GL_ZERO, GL_ZERO);
    glVertexAttrib4f(kColAttr, 1, 0, 0, 1);

    vgUseLastProgramZKI();
    canvas.fill(square, half_blue);
    EXPECT_TRUE(is_near(canvas.at(30, 30), {63, 63, 255, 255})) << canvas.at(30, 30);
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
}

}  // namespace
