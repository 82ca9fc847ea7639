#include "j3/scene/picking.h"

#include "j3/mesh/mesh_deform.h"

namespace {

// Visits the triangles as GL draws them.
void for_each_triangle(J3Mesh& mesh, const auto& visit)
{
    const auto at = shown_vertices(mesh).positions;
    const Vector<uint16_t>& indices = mesh.base->indices;
    if (!indices.empty()) {
        for (size_t i = 0; i < indices.size(); i += 3)
            visit(at[indices[i]], at[indices[i + 1]], at[indices[i + 2]]);
    } else if (mesh.base->page) {
        for (size_t i = 0; i + 2 < at.size(); ++i) {
            const auto [a, b, c] = triangle_of_strip(i);
            visit(at[a], at[b], at[c]);
        }
    } else {
        for (size_t i = 0; i + 2 < at.size(); i += 3) visit(at[i], at[i + 1], at[i + 2]);
    }
}

// The ray is in the coordinates of the meshes.
void intersect_meshes(J3Frame& frame, const auto& ray, const auto& intersect, FrameHit& best)
{
    for (J3Mesh& mesh : frame.meshes) {
        const int32_t sides = J3_GetMeshNSide(mesh);
        for_each_triangle(mesh, [&](const VECTOR3& a, const VECTOR3& b, const VECTOR3& c) {
            const std::optional<TriangleHit> hit = intersect(ray, a, b, c, sides);
            if (hit && hit->t < best.distance) best = {&frame, hit->t};
        });
    }
}

bool j3_IntersectBoundModel(const std::optional<J3BoundModel>& bound, const Pick& pick)
{
    if (!bound || !pick.volumes_are_projected) return true;
    if (!bound->is_visible) return false;
    const auto& [least, most] = bound->projected;
    return crosses_near_plane(*bound) ||
           (least.x < pick.x && pick.x < most.x && least.y < pick.y && pick.y < most.y);
}

bool may_be_hit(const J3Frame& frame, const Pick& pick)
{
    return frame.is_visible && !frame.meshes.empty() && j3_IntersectBoundModel(frame.bound, pick);
}

void j3_IntersectInnerFramef(J3Frame& frame, const Pick& pick, FrameHit& best)
{
    MATRIX4f to_camera, to_meshes;
    const auto append = [&](const MATRIX4& matrix) {
        MATRIX4f factor;
        j3_MATRIX4_CopyToFloat4x3(factor, matrix);
        j3_MATRIX4f_Multiply4x3(to_camera, to_camera, factor);
    };
    append(pick.view);
    if (!frame.is_skinned) append(frame.combined);
    if (frame.is_billboard) append(pick.billboard);
    if (!j3_MATRIX4f_Inverse4x3(to_meshes, to_camera)) return;

    FloatRay ray;
    J3_VECTOR3_CopyToFloat(ray.origin, pick.ray.origin);
    J3_VECTOR3_CopyToFloat(ray.direction, pick.ray.direction);
    J3_VECTOR3f_Transform3x3_2(ray.origin, to_meshes, ray.origin);
    J3_VECTOR3f_Add(ray.origin, ray.origin, {to_meshes[12], to_meshes[13], to_meshes[14]});
    J3_VECTOR3f_Transform3x3_2(ray.direction, to_meshes, ray.direction);
    intersect_meshes(frame, ray, j3_IntersectTrianglef, best);
}

}  // namespace

FrameHit J3_HitTestPoint2D(J3World& world, int32_t x, int32_t y)
{
    const int32_t width = world.viewport.width, height = world.viewport.height;
    if (!world.active_camera || width < 1 || height < 1) return {};
    if (x < 0 || x > width || y < 0 || y > height) return {};

    const auto down = VFIXED(divide(2 * int64_t{y} * kFixedOne, int64_t{height}));
    Pick pick =
        pick_at(*world.active_camera, 2 * j3_divide(x, width) - kFixedOne, kFixedOne - down);
    pick.volumes_are_projected = world.was_partial_update && is_partial_update(world);

    FrameHit best;
    for (const Shared<J3Model>& model : world.models) {
        const FrameHit hit = J3_IntersectModelf(*model, pick);
        if (hit.distance < best.distance) best = hit;
    }
    return best;
}

Pick pick_at(J3Camera& camera, VFIXED x, VFIXED y)
{
    const MATRIX4& p = camera.frustum.projection;
    Ray ray = {.origin = {}, .direction = {0, 0, -kFixedOne}};
    if (camera.frustum.is_orthographic) {
        ray.origin = {j3_divide(x - p[12], p[0]), j3_divide(y - p[13], p[5]), 0};
    } else {
        ray.direction = {j3_divide(x + p[8], p[0]), j3_divide(y + p[9], p[5]), -kFixedOne};
    }
    return {x, y, ray, J3_GetCameraMatrix(camera), J3_GetBillBoardMatrix(camera)};
}

FrameHit J3_IntersectModelf(J3Model& model, const Pick& pick)
{
    FrameHit best;
    if (model.root && model.is_visible) J3_IntersectFramef(*model.root, pick, best);
    return best;
}

void J3_IntersectFramef(J3Frame& tree, const Pick& pick, FrameHit& best)
{
    for_each_frame(tree, [&](J3Frame& frame) {
        if (may_be_hit(frame, pick)) j3_IntersectInnerFramef(frame, pick, best);
    });
}

namespace {

void j3_IntersectInnerFrame(J3Frame& frame, const Pick& pick, FrameHit& best)
{
    MATRIX4 to_camera = pick.view, to_meshes;
    if (!frame.is_skinned) j3_MATRIX4_Multiply4x3(to_camera, to_camera, frame.combined);
    if (frame.is_billboard) j3_MATRIX4_Multiply4x3(to_camera, to_camera, pick.billboard);
    if (!j3_MATRIX4_Inverse4x3(to_meshes, to_camera)) return;

    Ray ray;
    J3_VECTOR3_Transform4x3(ray.origin, to_meshes, pick.ray.origin);
    J3_VECTOR3_Transform3x3_2(ray.direction, to_meshes, pick.ray.direction);
    intersect_meshes(frame, ray, j3_IntersectTriangle, best);
}

}  // namespace

FrameHit J3_IntersectModel(J3Model& model, const Pick& pick)
{
    FrameHit best;
    if (model.root && model.is_visible) J3_IntersectFrame(*model.root, pick, best);
    return best;
}

void J3_IntersectFrame(J3Frame& tree, const Pick& pick, FrameHit& best)
{
    for_each_frame(tree, [&](J3Frame& frame) {
        if (may_be_hit(frame, pick)) j3_IntersectInnerFrame(frame, pick, best);
    });
}
