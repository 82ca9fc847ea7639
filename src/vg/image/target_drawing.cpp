// Puts what offscreen targets hold onto the target that is active: as it is, through a mask, turned
// in space, or bent onto four corners.

#include <GLES2/gl2.h>

#include <algorithm>

#include "base/scoped_value.h"
#include "vg/context.h"
#include "vg/image/quad.h"

namespace {

// A target where it lies on the active one.
struct PlacedTarget {
    const VGFbo* target;
    int32_t x, y;

    MATRIX4f to_texture() const
    {
        // A target 200 wide at x = 50 gets the factor 1/200 and the offset -0.25, so position 50
        // leads to 0 and 250 to 1.
        return texture_place(float(x), float(y), float(target->width), float(target->height));
    }
};

// Makes ready to draw a target, through another one if there is a mask.
void use_target_program(VGContext& context, const PlacedTarget& source, const PlacedTarget& mask,
                        const MATRIX4f& projection)
{
    const ZGLProgram& program =
        zglUseProgram(context, mask.target ? Program::basicimagefbomask : Program::basicimage);
    upload_place(context, program, projection);
    // The corners go out as plain positions, for the picture and the mask alike; each matrix turns
    // them into coordinates of its own texture.
    upload_matrix(program.myTexMatrix, source.to_texture());
    if (mask.target) {
        upload_matrix(program.myTexM, mask.to_texture());
        bind_texture(1, mask.target->texture);
    }
    bind_texture(0, source.target->texture);
    updateBlendingStateGL(context, SourceColor::premultiplied);
}

// Draws nothing if the id names no target or the active one. The mask lies with its corner at the
// origin, wherever the picture is placed.
void draw_plain(VGContext& context, VGFboId id, int32_t x, int32_t y, const MATRIX4f& projection)
{
    const PlacedTarget source = {find_source(context, id), x, y};
    const Mask mask = current_mask(context);
    if (!source.target || mask.is_missing) return;
    use_target_program(context, source, {mask.target, 0, 0}, projection);
    const Quad quad =
        make_quad(float(x), float(y), float(source.target->width), float(source.target->height));
    in_each_scissor_rect(context, [&] { draw_quad(quad, quad); });
}

// Seen from an eye in front of the surface, a point on the surface stays where it is.
MATRIX4f eye_projection(const DrawTarget& target, int32_t eye_x, int32_t eye_y,
                        int32_t eye_distance)
{
    const float left = -float(eye_x) / 2, bottom = -float(eye_y) / 2,
                distance = float(eye_distance);
    // The near plane lies at half the distance, so the sides are halved too. For a width of 800,
    // an eye at 400 and a distance of 1000 they are -200 and 200, which widen to -400 and 400 at
    // the surface: x = 0 and x = 800 meet the target's edges. Parts that turn more than half the
    // distance towards the eye or away from it are cut off.
    const MATRIX4f frustum =
        zvgMatrixFrustum(left, left + float(target.width) / 2, bottom,
                         bottom + float(target.height) / 2, distance * 0.5f, distance * 1.5f);
    return zvgMultMatrixTranslate(frustum, -float(eye_x), -float(eye_y), -distance);
}

MATRIX4f turned_projection(const DrawTarget& target, const TargetTurn& turn)
{
    const auto pivot_x = float(turn.pivot_x), pivot_y = float(turn.pivot_y);
    MATRIX4f matrix = eye_projection(target, turn.eye_x, turn.eye_y, turn.eye_distance);
    // The factor multiplied last acts on a point first: the pivot moves to the origin, the turns
    // follow, and this step brings it back. For the same reason the turn about x is multiplied
    // first when y comes first.
    matrix = zvgMultMatrixTranslate(matrix, pivot_x, pivot_y, 0);
    if (turn.is_y_first) matrix = zvgMultRotateXDegrees(matrix, float(turn.angle_x));
    matrix = zvgMultRotateYDegrees(matrix, float(turn.angle_y));
    if (!turn.is_y_first) matrix = zvgMultRotateXDegrees(matrix, float(turn.angle_x));
    return zvgMultMatrixTranslate(matrix, -pivot_x, -pivot_y, 0);
}

// ---- A target on four corners

// Straight triangles bend a picture at their edges; small ones do not show it.
constexpr int32_t kCellSize = 32;

// Vertices are counted in 16 bits.
constexpr int32_t kMostCells = 255;

struct Grid {
    Vector<FloatPoint> positions, texture_coordinates;
    Vector<uint16_t> triangles;
};

FloatPoint between(FloatPoint a, FloatPoint b, float part)
{
    return {a.x * (1 - part) + b.x * part, a.y * (1 - part) + b.y * part};
}

// Row after row, from the side between the first two corners, where the picture's top lies.
Grid make_grid(const Quad& quad, int32_t columns, int32_t rows)
{
    Grid grid;
    // With 255 cells each way there are 256 x 256 = 65536 vertices, and the last index, 65535,
    // just fits.
    const auto vertex_count = size_t(columns + 1) * size_t(rows + 1);
    grid.positions.reserve(vertex_count);
    grid.texture_coordinates.reserve(vertex_count);
    grid.triangles.reserve(size_t(columns) * size_t(rows) * 6);

    for (int32_t row = 0; row <= rows; ++row) {
        // Needs at least one row and one column, which the caller's clamping ensures.
        const float down = float(row) / float(rows);
        const FloatPoint left = between(quad.corners[0], quad.corners[3], down);
        const FloatPoint right = between(quad.corners[1], quad.corners[2], down);
        for (int32_t column = 0; column <= columns; ++column) {
            const float across = float(column) / float(columns);
            grid.positions.push_back(between(left, right, across));
            // Texture coordinates count upwards from the bottom, so the first row takes 1, the
            // picture's top.
            grid.texture_coordinates.push_back({across, 1 - down});
        }
    }
    for (int32_t row = 0; row < rows; ++row) {
        for (int32_t column = 0; column < columns; ++column) {
            // The corners of a cell: with 2 columns, row 0 and column 1 give a = 1, b = 2, c = 4
            // and d = 5. Both triangles share the side from b to c and run the same way round.
            const auto a = uint16_t(row * (columns + 1) + column), b = uint16_t(a + 1);
            const auto c = uint16_t(a + columns + 1), d = uint16_t(c + 1);
            grid.triangles.insert(grid.triangles.end(), {a, b, c, b, d, c});
        }
    }
    return grid;
}

}  // namespace

void draw_turned_target(VGFboId id, int32_t x, int32_t y, const TargetTurn& turn)
{
    in_context([&](VGContext& context) {
        // A frustum needs a near plane in front of the eye.
        if (turn.eye_distance <= 0) return;
        // draw_plain asks for the current mask, so it is switched off before the call.
        const ScopedValue no_mask(context.mask, 0);
        draw_plain(context, id, x, y, turned_projection(context.target, turn));
    });
}

// Draws onto whichever target is active, the surface or another; ovgFbo2FboZKI depends on that.
void ovgFbo2SurfaceZKI(VGFboId id, int32_t x, int32_t y)
{
    in_context(
        [&](VGContext& context) { draw_plain(context, id, x, y, context.target.projection); });
}

// Ignores the mask. The width and height only decide how fine the grid is; the place comes from
// the corners, between which points are spread evenly, without foreshortening.
void ovgDrawFrameBufferPerspectiveDrawZKI(VGFboId id, int32_t x0, int32_t y0, int32_t x1,
                                          int32_t y1, int32_t x2, int32_t y2, int32_t x3,
                                          int32_t y3, int32_t width, int32_t height)
{
    in_context([&](VGContext& context) {
        const VGFbo* const target = find_source(context, id);
        // False only if all four corners coincide; corners on one line still pass.
        const bool has_extent =
            x0 != x1 || x0 != x2 || x0 != x3 || y0 != y1 || y0 != y2 || y0 != y3;
        if (!target || !has_extent) return;

        const Quad quad = {{{float(x0), float(y0)},
                            {float(x1), float(y1)},
                            {float(x2), float(y2)},
                            {float(x3), float(y3)}}};
        // A width of 800 gives 25 columns, 20 gives 1 instead of 0, and 10000 gives 255 instead of
        // 312.
        const Grid grid = make_grid(quad, std::clamp(width / kCellSize, 1, kMostCells),
                                    std::clamp(height / kCellSize, 1, kMostCells));

        const ZGLProgram& program = zglUseProgram(context, Program::basicimage);
        upload_place(context, program, context.target.projection);
        upload_matrix(program.myTexMatrix, {});
        bind_texture(0, target->texture);
        updateBlendingStateGL(context, SourceColor::premultiplied);
        const VertexArrays arrays(grid.positions.data(), grid.texture_coordinates.data());
        in_each_scissor_rect(context, [&] {
            // The indices are read from the grid's own memory, which has to last until the draws
            // are done.
            glDrawElements(GL_TRIANGLES, GLsizei(grid.triangles.size()), GL_UNSIGNED_SHORT,
                           grid.triangles.data());
        });
    });
}

// ---- The player calls none of this

namespace {

// What both cover; without extent when they lie apart.
Quad overlap(const PlacedTarget& a, const PlacedTarget& b)
{
    const float left = float(std::max(a.x, b.x)), bottom = float(std::max(a.y, b.y));
    // Added as floats, since x plus width could overflow 32 bits. Targets 100 wide at 0 and 60
    // share 60 to 100; with the second at 150 the width would be -50 and becomes 0.
    const float right =
        std::min(float(a.x) + float(a.target->width), float(b.x) + float(b.target->width));
    const float top =
        std::min(float(a.y) + float(a.target->height), float(b.y) + float(b.target->height));
    return make_quad(left, bottom, std::max(right - left, 0.0f), std::max(top - bottom, 0.0f));
}

void draw_masked(VGContext& context, const PlacedTarget& source, const PlacedTarget& mask)
{
    // Without this check a null mask would select the program that draws unmasked.
    if (!source.target || !mask.target) return;
    use_target_program(context, source, mask, context.target.projection);
    const Quad quad = overlap(source, mask);
    in_each_scissor_rect(context, [&] { draw_quad(quad, quad); });
}

// Does some drawing into another target.
template <class Draw>
void draw_into(VGContext& context, VGFboId destination, Draw draw)
{
    // Activating an unknown id leaves the present framebuffer bound, and the drawing would land
    // there.
    if (!find_target(context.targets, destination)) return;
    // Set up before the activation, so that it remembers the target that was active and returns to
    // it at the end.
    const TargetScope scope;
    ovgActivateFboZKI(destination);
    draw();
}

}  // namespace

void ovgDrawFrameBufferImageZKI(VGFboId id, int32_t x, int32_t y, int32_t angle_x, int32_t pivot_dy,
                                int32_t angle_y, int32_t pivot_dx, int32_t order, int32_t eye_x,
                                int32_t eye_y, int32_t eye_distance)
{
    in_context([&](VGContext& context) {
        const ScopedValue everywhere(context.scissoring, false);
        if (angle_x == 0 && angle_y == 0) {
            draw_plain(context, id, x, y, context.target.projection);
            return;
        }
        if (eye_distance <= 0) return;
        // The pivot is given from the picture's corner. The sum is made in 64 bits and held at the
        // limits of 32: 2147483647 plus 10 stays 2147483647.
        const TargetTurn turn = {.angle_x = angle_x,
                                 .angle_y = angle_y,
                                 .is_y_first = order != 0,
                                 .pivot_x = saturate<int32_t>(int64_t{x} + pivot_dx),
                                 .pivot_y = saturate<int32_t>(int64_t{y} + pivot_dy),
                                 .eye_x = eye_x,
                                 .eye_y = eye_y,
                                 .eye_distance = eye_distance};
        draw_plain(context, id, x, y, turned_projection(context.target, turn));
    });
}

void ovgFbo2FboZKI(VGFboId destination, VGFboId source, int32_t x, int32_t y)
{
    in_context([&](VGContext& context) {
        // The source is looked up once the destination is active, so a target copied onto itself
        // draws nothing.
        draw_into(context, destination, [&] { ovgFbo2SurfaceZKI(source, x, y); });
    });
}

void ovgFbo2SurfaceAlphaMaskZKI(VGFboId source, int32_t x, int32_t y, VGFboId mask, int32_t mask_x,
                                int32_t mask_y)
{
    in_context([&](VGContext& context) {
        draw_masked(context, {find_source(context, source), x, y},
                    {find_source(context, mask), mask_x, mask_y});
    });
}

void ovgFboDrawAlphMaskZKI(VGFboId destination, VGFboId source, int32_t x, int32_t y, VGFboId mask,
                           int32_t mask_x, int32_t mask_y)
{
    in_context([&](VGContext& context) {
        draw_into(context, destination,
                  [&] { ovgFbo2SurfaceAlphaMaskZKI(source, x, y, mask, mask_x, mask_y); });
    });
}
