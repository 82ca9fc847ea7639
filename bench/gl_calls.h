// Counts the calls of GL that drawing can make for each shape, and new framebuffers. A program that
// includes this defines those functions itself, and passes each call on.

#pragma once

#include <GLES2/gl2.h>
#include <dlfcn.h>

#include <cstdint>

inline int64_t g_gl_calls = 0;
inline int64_t g_new_framebuffers = 0;

template <auto function, class... Arguments>
void pass_on(const char* name, Arguments... arguments)
{
    static const auto of_gl = reinterpret_cast<decltype(function)>(dlsym(RTLD_NEXT, name));
    ++g_gl_calls;
    of_gl(arguments...);
}

void glEnable(GLenum test) { pass_on<glEnable>(__func__, test); }
void glDisable(GLenum test) { pass_on<glDisable>(__func__, test); }
void glUseProgram(GLuint program) { pass_on<glUseProgram>(__func__, program); }
void glEnableVertexAttribArray(GLuint array)
{
    pass_on<glEnableVertexAttribArray>(__func__, array);
}
void glDisableVertexAttribArray(GLuint array)
{
    pass_on<glDisableVertexAttribArray>(__func__, array);
}
void glBlendFuncSeparate(GLenum a, GLenum b, GLenum c, GLenum d)
{
    pass_on<glBlendFuncSeparate>(__func__, a, b, c, d);
}
void glScissor(GLint x, GLint y, GLsizei width, GLsizei height)
{
    pass_on<glScissor>(__func__, x, y, width, height);
}
void glStencilFunc(GLenum test, GLint value, GLuint bits)
{
    pass_on<glStencilFunc>(__func__, test, value, bits);
}
void glStencilOp(GLenum a, GLenum b, GLenum c) { pass_on<glStencilOp>(__func__, a, b, c); }
void glVertexAttrib4f(GLuint array, GLfloat x, GLfloat y, GLfloat z, GLfloat w)
{
    pass_on<glVertexAttrib4f>(__func__, array, x, y, z, w);
}
void glVertexAttribPointer(GLuint array, GLint size, GLenum type, GLboolean normalized,
                           GLsizei stride, const void* first)
{
    pass_on<glVertexAttribPointer>(__func__, array, size, type, normalized, stride, first);
}
void glUniformMatrix4fv(GLint location, GLsizei count, GLboolean transposed, const GLfloat* values)
{
    pass_on<glUniformMatrix4fv>(__func__, location, count, transposed, values);
}
void glDrawArrays(GLenum mode, GLint first, GLsizei count)
{
    pass_on<glDrawArrays>(__func__, mode, first, count);
}
void glDrawElements(GLenum mode, GLsizei count, GLenum type, const void* indices)
{
    pass_on<glDrawElements>(__func__, mode, count, type, indices);
}
void glGenFramebuffers(GLsizei count, GLuint* names)
{
    g_new_framebuffers += count;
    pass_on<glGenFramebuffers>(__func__, count, names);
}
