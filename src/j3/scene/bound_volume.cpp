/*
 * Keeps up to eight corners around the meshes of a frame and works out what they cover on the
 * screen. Volumes are built or grown from meshes first; projecting them then stores the matrix,
 * the projected box and the visibility in the volume itself. The rectangle functions read those
 * results, so they are valid only after a projection with the present camera. Coordinates are
 * 16.16 fixed point, with wider products in between.
 */
#include "j3/scene/bound_volume.h"

#include <algorithm>
#include <cstdlib>

#include "j3/animation/key_tracks.h"
#include "j3/mesh/mesh_deform.h"

namespace {

constexpr VFIXED kOne = kFixedOne;

void grow(BoundingBox& box, const VECTOR3& point)
{
    J3_VECTOR3_Minimize(box.minimum, box.minimum, point);
    J3_VECTOR3_Maximize(box.maximum, box.maximum, point);
}

// Needs at least one point, because the box starts from the first.
BoundingBox box_around(std::span<const VECTOR3> points)
{
    BoundingBox box = {points[0], points[0]};
    for (const VECTOR3& point : points) grow(box, point);
    return box;
}

void set_corners(J3BoundModel& bound, std::span<const VECTOR3> corners)
{
    std::ranges::copy(corners, bound.corner_room.begin());
    bound.corner_count = uint32_t(corners.size());
    bound.box = box_around(corners);
}

bool lies_outside_view(const BoundingBox& projected)
{
    // Outside means wholly beyond one side: on some axis even the least value is above 1.0, or
    // even the greatest is below -1.0. A box that just touches the border counts as inside.
    const auto& [least, most] = projected;
    return std::max({least.x, least.y, least.z}) > kOne ||
           std::min({most.x, most.y, most.z}) < -kOne;
}

// Where a place of the view lies in a viewport of this size, rounded to a pixel.
int32_t pixels_from_edge(int32_t size, VFIXED distance)
{
    // The view is 2.0 wide, hence the halving; 0x8000 rounds to the nearest pixel. For size 800
    // and distance 1.0 the result is 400.
    return int32_t((((int64_t{size} * distance) >> 1) + 0x8000) >> 16);
}

}  // namespace

void J3_UpdateBoundModelMinMax(J3BoundModel& bound, const BoundingBox& box)
{
    const auto& [least, most] = box;
    for (size_t i = 0; i < 8; ++i) {
        // Bit 4 picks the side in x, 1 in y and 2 in z. Corner 0 is the minimum, 7 the maximum,
        // and 5 is (most.x, most.y, least.z).
        bound.corner_room[i] = {(i & 4 ? most : least).x, (i & 1 ? most : least).y,
                                (i & 2 ? most : least).z};
    }
    bound.corner_count = 8;
    bound.box = box;
}

void J3_MakeBoundModelForStaticMesh(J3BoundModel& bound, VFIXED width, VFIXED height, VFIXED depth)
{
    const VFIXED x = width >> 1, y = height >> 1, z = depth >> 1;
    if (depth != 0) return J3_UpdateBoundModelMinMax(bound, {{-x, -y, -z}, {x, y, z}});

    const VECTOR3 corners[] = {{-x, y, 0}, {-x, -y, 0}, {x, y, 0}, {x, -y, 0}};
    set_corners(bound, corners);
}

bool J3_MakeBoundModel(J3BoundModel& bound, J3Mesh& mesh)
{
    const ShownVertices shown = shown_vertices(mesh);
    if (shown.positions.empty()) return false;

    const bool is_first = bound.corner_count == 0;
    if (is_first && shown.positions.size() <= bound.corner_room.size()) {
        set_corners(bound, shown.positions);
        return true;
    }
    // A vertex set brings its own box, which saves a walk over all positions.
    BoundingBox box = shown.are_of_vertex_set
                          ? vertex_set_of_key(*mesh.vertex_set_keys, mesh.vertex_set).box
                          : box_around(shown.positions);
    // Two opposite corners are enough to take in the whole old box. The exact corners of a small
    // first mesh give way to a box here.
    if (!is_first) {
        grow(box, bound.box.minimum);
        grow(box, bound.box.maximum);
    }
    J3_UpdateBoundModelMinMax(bound, box);
    return true;
}

void J3_ProjectionBoundModel(J3BoundModel& bound, const MATRIX4& projection, const MATRIX4& view,
                             const MATRIX4* world, const MATRIX4* billboard)
{
    MATRIX4 to_camera = view;
    if (world) j3_MATRIX4_Multiply4x3(to_camera, view, *world);
    MATRIX4& m = bound.matrix;
    j3_MATRIX4_MultiplyPxM(m, projection, to_camera);
    // Multiplied in last, so it acts on the corners first, before world, view and projection.
    if (billboard) j3_MATRIX4_Multiply(m, m, *billboard);

    bound.touches_camera = false;
    // Starts inside out, so that the first corner sets both ends.
    bound.projected = {{INT32_MAX, INT32_MAX, INT32_MAX}, {INT32_MIN, INT32_MIN, INT32_MIN}};
    for (const VECTOR3& corner : bound.corners()) {
        const auto row = [&](int r) {
            return int64_t{m[r]} * corner.x + int64_t{m[r + 4]} * corner.y +
                   int64_t{m[r + 8]} * corner.z + int64_t{m[r + 12]} * kOne;
        };
        // Without its sign, w leaves what is behind the camera on its own side of the middle.
        const int64_t w = std::abs(row(3) >> 16);
        // A row has 32 fraction bits and w has 16, which leaves 16: a row of 0.5 over a w of 2.0
        // gives 0x4000, or 0.25. Saturation keeps corners close to the camera's plane from
        // wrapping round.
        const auto divided = [&](int r) { return saturate<VFIXED>(divide(row(r), w)); };
        grow(bound.projected, {divided(0), divided(1), divided(2)});
        bound.touches_camera |= w == 0;
    }
    if (bound.corner_count == 0) bound.projected = {};
    // A corner in the camera's plane makes the projected box meaningless, so such a volume counts
    // as visible.
    bound.is_visible =
        bound.corner_count > 0 && (bound.touches_camera || !lies_outside_view(bound.projected));
}

bool crosses_near_plane(const J3BoundModel& bound)
{
    const auto& [least, most] = bound.projected;
    return bound.touches_camera || (least.z < -kOne && most.z > -kOne);
}

ViewRect J3_GetBoundModelRect(const J3BoundModel& bound)
{
    if (!bound.is_visible) return {};
    if (crosses_near_plane(bound)) return kWholeView;
    const auto& [least, most] = bound.projected;
    return {std::max(least.x, -kOne), std::max(least.y, -kOne), std::min(most.x, kOne),
            std::min(most.y, kOne)};
}

void J3_UnionRect(ViewRect& rect, const ViewRect& other)
{
    // An empty rectangle still has numbers, and they could stretch the union.
    if (other.is_empty()) return;
    rect = {std::min(rect.min_x, other.min_x), std::min(rect.min_y, other.min_y),
            std::max(rect.max_x, other.max_x), std::max(rect.max_y, other.max_y)};
}

WindowRect J3_ProjectRect(const WindowRect& viewport, const ViewRect& rect)
{
    if (rect.is_empty()) return {};
    // For a viewport at 0 of width 800, a rectangle from -0.5 to 0.5 starts at 200 - 1 = 199 and
    // is 400 + 3 = 403 wide.
    return {viewport.x - 1 + pixels_from_edge(viewport.width, rect.min_x + kOne),
            viewport.y - 1 + pixels_from_edge(viewport.height, rect.min_y + kOne),
            pixels_from_edge(viewport.width, rect.max_x - rect.min_x) + 3,
            pixels_from_edge(viewport.height, rect.max_y - rect.min_y) + 3};
}
