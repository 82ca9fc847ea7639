/*
 * Draws vector graphics on an off-screen surface from short descriptions. The constructor makes
 * the context, clears to white and loads the matrix that turns content coordinates into those of
 * the surface. Paths and paints are made as handles first and then joined by fill or stroke, which
 * draw through the matrix that place loaded last. The context is shared state, so clear colour,
 * matrix and paints stay set until something replaces them.
 */
#include "support/vector_canvas.h"

#include <sstream>
#include <vector>

VectorCanvas::VectorCanvas(int32_t width, int32_t height, int32_t samples)
    : surface_(width, height, samples), height_(height)
{
    // The surface is a member and so exists before the context, and it is destroyed after the
    // destructor has ended the context.
    vgCreateContextZKI(width, height);
    const float white[] = {1, 1, 1, 1};
    ovgSetfv(VG_CLEAR_COLOR, 4, white);
    ovgClear(0, 0, width, height);
    place(0, 0);
}

VectorCanvas::~VectorCanvas() { vgDestroyContextZKI(); }

void VectorCanvas::place(float x, float y, float scale_x, float scale_y) const
{
    // The matrix is stored by columns. The surface counts y from the bottom, so y is negated and
    // moved up by the height: on a height of 100, place(10, 20) takes the point (5, 5) to (15,
    // 75), which is 25 below the top.
    const float matrix[] = {scale_x, 0, 0, 0, -scale_y, 0, x, float(height_) - y, 1};
    ovgSeti(VG_MATRIX_MODE, VG_MATRIX_PATH_USER_TO_SURFACE);
    // Replaces the matrix, so calls do not add up and place(0, 0) returns to plain content
    // coordinates.
    ovgLoadMatrix(matrix);
}

VGHandle VectorCanvas::path(const char* text) const
{
    std::istringstream in(text);
    std::vector<uint8_t> segments;
    std::vector<float> coordinates = {0};  // never empty, so that its data is not null
    // Drops the zero but keeps the storage, so a path of "Z" alone still has a pointer to pass.
    coordinates.clear();
    char letter = 0;
    // Blanks are skipped, and the numbers need blanks between them: a comma makes the reading
    // fail, which ends the loop.
    while (in >> letter) {
        int points = 0;
        switch (letter) {
            case 'M':
                segments.push_back(VG_MOVE_TO), points = 1;
                break;
            case 'L':
                segments.push_back(VG_LINE_TO), points = 1;
                break;
            case 'Q':
                segments.push_back(VG_QUAD_TO), points = 2;
                break;
            case 'C':
                segments.push_back(VG_CUBIC_TO), points = 3;
                break;
            default:
                // Any other letter closes the path, not just Z, and takes no numbers.
                segments.push_back(VG_CLOSE_PATH);
        }
        // Two numbers for each point, so C reads six. A missing one stays 0, which keeps the
        // coordinates as many as the segments need.
        for (int i = 0; i < 2 * points; ++i) in >> coordinates.emplace_back();
    }
    const VGHandle path = ovgCreatePath(VG_PATH_FORMAT_STANDARD, VG_PATH_DATATYPE_F, 1, 0, 0, 0,
                                        VG_PATH_CAPABILITY_ALL);
    ovgAppendPathData(path, int32_t(segments.size()), segments.data(), coordinates.data());
    return path;
}

VGHandle VectorCanvas::color(uint32_t color) const
{
    const VGHandle paint = ovgCreatePaint();
    ovgSetColor(paint, color);
    return paint;
}

VGHandle VectorCanvas::gradient(int32_t type, std::initializer_list<float> place,
                                std::initializer_list<float> stops) const
{
    const VGHandle paint = ovgCreatePaint();
    ovgSetParameteri(paint, VG_PAINT_TYPE, type);
    // Every type but the linear one is set up as radial. A linear place has four numbers and a
    // radial one five, and each stop has five: an offset and then red, green, blue and alpha.
    ovgSetParameterfv(
        paint,
        type == VG_PAINT_TYPE_LINEAR_GRADIENT ? VG_PAINT_LINEAR_GRADIENT : VG_PAINT_RADIAL_GRADIENT,
        int32_t(place.size()), place.begin());
    ovgSetParameterfv(paint, VG_PAINT_COLOR_RAMP_STOPS, int32_t(stops.size()), stops.begin());
    return paint;
}

VGHandle VectorCanvas::image(int32_t width, int32_t height,
                             std::initializer_list<uint32_t> colors) const
{
    std::vector<uint8_t> bytes;
    for (const uint32_t color : colors) {
        // Takes the highest byte first, so 0xFF800040 becomes FF 80 00 40.
        for (int shift = 24; shift >= 0; shift -= 8) bytes.push_back(uint8_t(color >> shift));
    }
    const VGHandle image = ovgCreateImage(VG_sRGBA_8888, width, height, 1);
    // Reads width * height * 4 bytes, so there have to be that many colours for the size given.
    ovgImageSubData(image, bytes.data(), width * 4, VG_sRGBA_8888, 0, 0, width, height);
    return image;
}

VGHandle VectorCanvas::pattern(VGHandle image) const
{
    const VGHandle paint = ovgCreatePaint();
    ovgSetParameteri(paint, VG_PAINT_TYPE, VG_PAINT_TYPE_PATTERN);
    ovgPaintPattern(paint, image);
    return paint;
}

void VectorCanvas::fill(VGHandle path, VGHandle paint) const
{
    ovgSetPaint(paint, VG_FILL_PATH);
    ovgDrawPath(path, VG_FILL_PATH);
}

void VectorCanvas::stroke(VGHandle path, VGHandle paint, float width) const
{
    ovgSetf(VG_STROKE_LINE_WIDTH, width);
    ovgSetPaint(paint, VG_STROKE_PATH);
    ovgDrawPath(path, VG_STROKE_PATH);
}
