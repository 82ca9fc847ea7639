#include "j3/engine/gl_name.h"

#include <GLES2/gl2.h>

namespace {

GLuint generate(void (*make_names)(GLsizei, GLuint*))
{
    GLuint name = 0;
    make_names(1, &name);
    return name;
}

}  // namespace

GLName::~GLName()
{
    if (name_ == 0) return;
    switch (kind_) {
        case Kind::buffer:
            glDeleteBuffers(1, &name_);
            break;
        case Kind::texture:
            glDeleteTextures(1, &name_);
            break;
        case Kind::framebuffer:
            glDeleteFramebuffers(1, &name_);
            break;
        case Kind::program:
            glDeleteProgram(name_);
            break;
    }
}

GLName GLName::new_buffer() { return {Kind::buffer, generate(glGenBuffers)}; }
GLName GLName::new_texture() { return {Kind::texture, generate(glGenTextures)}; }
GLName GLName::new_framebuffer() { return {Kind::framebuffer, generate(glGenFramebuffers)}; }
