/*
 * Keeps the draw list of a world in order. Building lists the frames with meshes and sorts them by
 * depth layer alone; sorting then gives each entry a key from the corners of its bounding volume,
 * either a projected depth or a squared distance. Both end in the same sort, so a later pass moves
 * entries but never adds or drops one.
 */
#include "j3/render/draw_list.h"

#include <algorithm>
#include <tuple>

namespace {

constexpr int32_t kSortsByDepth = 3;  // the modes up to this one; as many again go by distance

// Starts inside out, so that the first value sets both ends. At least one value must be added
// before pick: the callers turn empty volumes away first. With 4 and 10 the keys give 4, 7 and 10.
struct Extremes {
    int64_t least = INT64_MAX, most = INT64_MIN;

    void add(int64_t value)
    {
        least = std::min(least, value);
        most = std::max(most, value);
    }

    int64_t pick(J3CornerKey key) const
    {
        if (key == J3CornerKey::nearest) return least;
        return key == J3CornerKey::farthest ? most : (least + most) >> 1;
    }
};

// Stable, and unlike std::stable_sort without taking memory.
void J3_SortRenderFrame(Vector<J3RenderFrame>& list)
{
    uint32_t place = 0;
    // Numbered anew before each sort, so that ties keep the order the list has now.
    for (J3RenderFrame& entry : list) entry.place = place++;

    const auto comes_first = [](const J3RenderFrame& a, const J3RenderFrame& b) {
        // a and b change sides for layer and key, which puts the larger first, but not for the
        // place, where the smaller comes first.
        return std::tie(b.depth_layer, b.sort_key, a.place) <
               std::tie(a.depth_layer, a.sort_key, b.place);
    };
    if (!std::ranges::is_sorted(list, comes_first)) std::ranges::sort(list, comes_first);
}

// The rows for z and w of projection x m; the other two stay those of m.
void j3_MATRIX4_MultiplyPxM_r34(MATRIX4& dst, const MATRIX4& projection, const MATRIX4& m)
{
    dst = m;
    for (int column = 0; column < 16; column += 4) {
        // Read before the writes below, because dst may be the same matrix as m, as it is in
        // j3_ProjectiondDepth. Only z and the constant column of the projection are used, so it
        // must not mix x or y into depth or w.
        const VFIXED z = m[column + 2];
        dst[column + 2] = j3_multiply(projection[10], z);
        dst[column + 3] = j3_multiply(projection[11], z);
    }
    dst[14] += projection[14];
    dst[15] += projection[15];
}

int64_t key_of(const J3Frame& frame, const J3World& world, J3Camera& camera)
{
    if (!frame.bound || world.z_sort > 2 * kSortsByDepth) return 0;

    const J3BoundModel& bound = *frame.bound;
    // Modes 1 to 3 go by depth and 4 to 6 by distance: 5 less 3 is 2, the middle.
    if (world.z_sort > kSortsByDepth) {
        return j3_CameraLengthSquare(bound, camera.eye.position(), matrix_of_meshes(frame),
                                     J3CornerKey(world.z_sort - kSortsByDepth));
    }
    // The partial update has already projected the volumes, but for the active camera; another
    // sorting camera needs its own projection.
    if (world.was_partial_update && world.active_camera == &camera) {
        const Extremes projected = {bound.projected.minimum.z, bound.projected.maximum.z};
        return projected.pick(J3CornerKey(world.z_sort));
    }
    return j3_ProjectiondDepth(bound, camera.frustum.projection, J3_GetCameraMatrix(camera),
                               matrix_of_meshes(frame), J3CornerKey(world.z_sort));
}

}  // namespace

void J3_BuildRenderFrameContainer(J3World& world)
{
    world.draw_list.clear();
    for (const Shared<J3Model>& model : world.models) {
        if (!model->root) continue;
        for_each_frame(*model->root, [&](J3Frame& frame) {
            if (frame.meshes.empty()) return;
            frame.bones_are_bound = false;
            world.draw_list.push_back({.frame = &frame, .depth_layer = frame.depth_layer});
        });
    }
    J3_SortRenderFrame(world.draw_list);
}

void J3_SortRenderFrameContainer(J3World& world)
{
    J3Camera* const camera =
        (world.sorting_camera ? world.sorting_camera : world.active_camera).get();
    if (world.z_sort < 1 || !camera) return;

    for (J3RenderFrame& entry : world.draw_list) {
        const J3Frame* const frame = visible_frame(entry);
        // An entry that is gone or hidden stays in the list with key 0, so whoever walks the list
        // must ask visible_frame too.
        entry.sort_key = frame ? key_of(*frame, world, *camera) : 0;
    }
    J3_SortRenderFrame(world.draw_list);
}

int64_t j3_ProjectiondDepth(const J3BoundModel& bound, const MATRIX4& projection,
                            const MATRIX4& view, const MATRIX4* world, J3CornerKey key)
{
    if (bound.corners().empty()) return 0;

    MATRIX4 m = view;
    if (world) j3_MATRIX4_Multiply4x3(m, view, *world);
    j3_MATRIX4_MultiplyPxM_r34(m, projection, m);

    Extremes depths;
    for (const VECTOR3& corner : bound.corners()) {
        const VFIXED z = J3_VECTOR3_DotProduct({m[2], m[6], m[10]}, corner) + m[14];
        const VFIXED w = J3_VECTOR3_DotProduct({m[3], m[7], m[11]}, corner) + m[15];
        // The 32 bits of fraction are split into 24 and 8, which keeps z within 64 bits. For z =
        // 0.5 and w = 2.0 this is 2^39 / 2^9 = 2^30, a quarter of 2^32.
        depths.add(divide(int64_t{z} << 24, int64_t{w >> 8}));
    }
    return depths.pick(key);
}

int64_t j3_CameraLengthSquare(const J3BoundModel& bound, const VECTOR3& eye, const MATRIX4* world,
                              J3CornerKey key)
{
    if (bound.corners().empty()) return 0;

    Extremes squares;
    int64_t sum = 0;
    for (VECTOR3 corner : bound.corners()) {
        if (world) J3_VECTOR3_Transform4x3(corner, *world, corner);
        const int64_t square = J3_VECTOR3_DistanceSquare(eye, corner);
        squares.add(square);
        sum += square;
    }
    // Squares of 1, 1 and 10 have the mean 4, where pick would give 5.
    return key == J3CornerKey::middle ? divide(sum, int64_t{bound.corner_count})
                                      : squares.pick(key);
}
