#include "support/gl_surface.h"

#include <EGL/egl.h>
#include <zlib.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <stdexcept>

#include "native/read_pixels.h"
#include "native/surface_choice.h"

namespace {

// Opened once: loading the driver takes longer than most tests.
EGLDisplay display()
{
    static const EGLDisplay opened = [] {
        setenv("EGL_PLATFORM", "surfaceless", 0);
        keep_freed_memory();
        const EGLDisplay display = eglGetDisplay(EGL_DEFAULT_DISPLAY);
        if (!eglInitialize(display, nullptr, nullptr)) throw std::runtime_error("no EGL display");
        return display;
    }();
    return opened;
}

void append_number(std::vector<uint8_t>& bytes, uint32_t number)
{
    for (int shift = 24; shift >= 0; shift -= 8) bytes.push_back(uint8_t(number >> shift));
}

void append_chunk(std::vector<uint8_t>& file, const char* type, const std::vector<uint8_t>& data)
{
    append_number(file, uint32_t(data.size()));
    const size_t start = file.size();
    file.insert(file.end(), type, type + 4);
    file.insert(file.end(), data.begin(), data.end());
    append_number(file, uint32_t(crc32(0, file.data() + start, uInt(file.size() - start))));
}

}  // namespace

int32_t largest_difference(const std::vector<uint8_t>& a, const std::vector<uint8_t>& b)
{
    int32_t largest = 0;
    for (size_t i = 0; i < a.size(); ++i) largest = std::max(largest, std::abs(a[i] - b[i]));
    return largest;
}

int32_t bound_framebuffer()
{
    GLint framebuffer = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &framebuffer);
    return framebuffer;
}

GLSurface::GLSurface(int32_t width, int32_t height, int32_t samples)
    : width_(width), height_(height)
{
    const EGLConfig config = choose_surface_config(display(), samples);
    if (!config) throw std::runtime_error("no EGL configuration");
    const EGLint size[] = {EGL_WIDTH, width, EGL_HEIGHT, height, EGL_NONE};
    surface_ = eglCreatePbufferSurface(display(), config, size);
    context_ = make_context(display(), config, samples);
    if (!eglMakeCurrent(display(), surface_, surface_, context_)) {
        throw std::runtime_error("no surface to draw on");
    }
}

GLSurface::~GLSurface()
{
    eglMakeCurrent(display(), EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglDestroyContext(display(), context_);
    eglDestroySurface(display(), surface_);
}

Pixel GLSurface::pixel(int32_t x, int32_t y) const
{
    uint8_t bytes[4] = {};
    read_pixels(x, y, 1, 1, bytes);
    return {bytes[0], bytes[1], bytes[2], bytes[3]};
}

std::vector<uint8_t> GLSurface::pixels() const
{
    std::vector<uint8_t> bytes(size_t(width_) * size_t(height_) * 4);
    read_pixels(0, 0, width_, height_, bytes.data());
    return bytes;
}

void GLSurface::write_png(const char* path) const
{
    const std::vector<uint8_t> bytes = pixels();
    const size_t row_size = size_t(width_) * 4;
    std::vector<uint8_t> rows;
    for (size_t y = size_t(height_); y-- > 0;) {
        rows.push_back(0);  // no filter
        rows.insert(rows.end(), bytes.begin() + ptrdiff_t(y * row_size),
                    bytes.begin() + ptrdiff_t((y + 1) * row_size));
    }
    uLongf size = compressBound(rows.size());
    std::vector<uint8_t> packed(size);
    compress(packed.data(), &size, rows.data(), rows.size());
    packed.resize(size);

    std::vector<uint8_t> header;
    append_number(header, uint32_t(width_));
    append_number(header, uint32_t(height_));
    header.insert(header.end(), {8, 6, 0, 0, 0});  // 8 bits a channel, with alpha

    std::vector<uint8_t> file = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
    append_chunk(file, "IHDR", header);
    append_chunk(file, "IDAT", packed);
    append_chunk(file, "IEND", {});
    std::ofstream(path, std::ios::binary)
        .write(reinterpret_cast<const char*>(file.data()), std::streamsize(file.size()));
}
