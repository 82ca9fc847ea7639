// Reads what has been drawn as a screen shows it.

#pragma once

#include <GLES3/gl3.h>

// The pixels of the framebuffer that is bound, the lowest row first, as bytes red, green, blue,
// alpha. Pixels with samples give their mean; that takes a context of version 3, since plain
// reading finds only one of the samples.
inline void read_pixels(GLint x, GLint y, GLsizei width, GLsizei height, GLubyte* target)
{
    GLint samples = 0, framebuffer = 0;
    glGetIntegerv(GL_SAMPLES, &samples);
    if (samples < 2) return glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, target);

    // Samples are only copied to their own place, and not outside the scissor rectangle.
    const GLint right = x + width, top = y + height;
    const GLboolean has_scissor = glIsEnabled(GL_SCISSOR_TEST);
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &framebuffer);
    GLuint copy = 0, colours = 0;
    glGenFramebuffers(1, &copy);
    glGenRenderbuffers(1, &colours);
    glBindRenderbuffer(GL_RENDERBUFFER, colours);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, right, top);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, copy);
    glFramebufferRenderbuffer(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, colours);
    glDisable(GL_SCISSOR_TEST);
    glBlitFramebuffer(x, y, right, top, x, y, right, top, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    if (has_scissor) glEnable(GL_SCISSOR_TEST);

    glBindFramebuffer(GL_FRAMEBUFFER, copy);
    glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, target);
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(framebuffer));
    glDeleteFramebuffers(1, &copy);
    glDeleteRenderbuffers(1, &colours);
}
