#include "support/gl_objects.h"

#include <GLES2/gl2.h>

namespace {

// GL has no list of its objects, but it counts their names upwards or takes the lowest free one.
int64_t count_named(void (*make)(GLsizei, GLuint*), void (*end)(GLsizei, const GLuint*),
                    GLboolean (*exists)(GLuint))
{
    constexpr GLuint margin = 1000;
    GLuint next = 0;
    make(1, &next);
    end(1, &next);
    int64_t count = 0;
    for (GLuint name = 1; name < next + margin; ++name) count += exists(name);
    return count;
}

}  // namespace

int64_t count_gl_objects()
{
    const auto make_program = [](GLsizei, GLuint* name) { *name = glCreateProgram(); };
    const auto end_program = [](GLsizei, const GLuint* name) { glDeleteProgram(*name); };
    const auto is_code = [](GLuint name) {
        return GLboolean(glIsProgram(name) | glIsShader(name));
    };
    return count_named(glGenTextures, glDeleteTextures, glIsTexture) +
           count_named(glGenBuffers, glDeleteBuffers, glIsBuffer) +
           count_named(glGenFramebuffers, glDeleteFramebuffers, glIsFramebuffer) +
           count_named(glGenRenderbuffers, glDeleteRenderbuffers, glIsRenderbuffer) +
           count_named(make_program, end_program, is_code);
}
