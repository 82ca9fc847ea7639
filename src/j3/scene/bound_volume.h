// What a frame covers on the screen.
//
// A volume is at most eight corners around the meshes of a frame, so that projecting it costs the
// same for any mesh. The result tells which part of the view has to be drawn anew, whether the
// frame needs drawing at all, how far away it is, and whether a touch can hit it.

#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "j3/mesh/mesh.h"

// The view reaches from -1.0 to 1.0 on both axes, and y runs upwards. It begins empty.
struct ViewRect {
    VFIXED min_x = kFixedOne, min_y = kFixedOne, max_x = -kFixedOne, max_y = -kFixedOne;

    bool is_empty() const { return min_x > max_x || min_y > max_y; }
    bool operator==(const ViewRect&) const = default;
};
inline constexpr ViewRect kWholeView = {-kFixedOne, -kFixedOne, kFixedOne, kFixedOne};

// In pixels, as GL counts them: y from the bottom.
struct WindowRect {
    int32_t x = 0, y = 0, width = 0, height = 0;
    bool operator==(const WindowRect&) const = default;
};

struct J3BoundModel {
    // In the coordinates of the frame.
    BoundingBox box;
    std::array<VECTOR3, 8> corner_room;
    uint32_t corner_count = 0;  // 0 while it is empty

    // As of the last projection.
    MATRIX4 matrix;               // from the frame to the view
    BoundingBox projected;        // what can be seen lies between -1.0 and 1.0, also in z
    bool touches_camera = false;  // a corner lies in the camera's plane, and has no projection
    bool is_visible = false;

    std::span<const VECTOR3> corners() const { return {corner_room.data(), corner_count}; }
};

inline void J3_ResetBoundModel(J3BoundModel& bound) { bound.corner_count = 0; }

// The volume becomes this box.
void J3_UpdateBoundModelMinMax(J3BoundModel& bound, const BoundingBox& box);

// The volume becomes a box around the origin; without a depth, a plane.
void J3_MakeBoundModelForStaticMesh(J3BoundModel& bound, VFIXED width, VFIXED height, VFIXED depth);

// The volume grows to hold the mesh as it is shown. Up to eight vertices in an empty volume are its
// corners themselves. False for a mesh without vertices.
bool J3_MakeBoundModel(J3BoundModel& bound, J3Mesh& mesh);

// Projects the corners, and tells in the volume whether any of it can be seen. `world` and
// `billboard` may be null.
void J3_ProjectionBoundModel(J3BoundModel& bound, const MATRIX4& projection, const MATRIX4& view,
                             const MATRIX4* world, const MATRIX4* billboard);

// Whether the volume reaches from behind the near plane to before it. Its projected corners then do
// not tell what it covers.
bool crosses_near_plane(const J3BoundModel& bound);

// What the volume covers of the view, as of the last projection.
ViewRect J3_GetBoundModelRect(const J3BoundModel& bound);

void J3_UnionRect(ViewRect& rect, const ViewRect& other);
inline void J3_UnionBoundModelRect(ViewRect& rect, const J3BoundModel& bound)
{
    J3_UnionRect(rect, J3_GetBoundModelRect(bound));
}

// In pixels, with a margin of one before and two after; all 0 for an empty one.
WindowRect J3_ProjectRect(const WindowRect& viewport, const ViewRect& rect);
