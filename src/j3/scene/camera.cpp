/*
 * Keeps a camera's axes, view matrix and projection in step with its eye, target and up. Steering
 * moves the two anchors or changes up, and takes the axes it needs from j3_SetCameraBasis, which
 * works the view out again only when its recorded source no longer matches. The projection is not
 * lazy: the functions that set the frustum end in J3_UpdateFrustum, which rebuilds it at once.
 */
#include "j3/scene/camera.h"

#include <cmath>

#include "j3/math/rotation.h"

namespace {

constexpr VFIXED kOne = kFixedOne;

VECTOR3 way_between(const VECTOR3& from, const VECTOR3& to)
{
    VECTOR3 way;
    J3_VECTOR3_Subtract(way, to, from);
    return way;
}

VECTOR3 scaled(VECTOR3 vector, VFIXED factor)
{
    J3_VECTOR3_ScalarProduct(vector, vector, factor);
    return vector;
}

VECTOR3 reversed(VECTOR3 vector)
{
    J3_VECTOR3_Inverse(vector);
    return vector;
}

VECTOR3 turned(VECTOR3 vector, const VECTOR3& axis, VFIXED angle)
{
    MATRIX4 rotation;
    j3_MATRIX4_Rotate(rotation, axis, angle);
    J3_VECTOR3_Transform3x3(rotation, vector);
    return vector;
}

// Puts an anchor at the end of a way from another one.
void place_from(FrameAnchor& moving, const FrameAnchor& fixed, VECTOR3 way)
{
    J3_VECTOR3_Add2(way, fixed.position());
    moving.move_to(way);
}

// The fixed anchor stays, and the way from it to the moving one is scaled: with a factor of 2, an
// eye 10 away ends up 20 away. A factor of 0 puts both in one place.
void stretch(FrameAnchor& moving, const FrameAnchor& fixed, VFIXED factor)
{
    place_from(moving, fixed, scaled(way_between(fixed.position(), moving.position()), factor));
}

void swing(FrameAnchor& moving, const FrameAnchor& fixed, const VECTOR3& axis, VFIXED angle)
{
    const VECTOR3 arm = way_between(fixed.position(), moving.position());
    place_from(moving, fixed, turned(arm, axis, angle));
}

// Forward and up must both have length 1 for the test on parallel axes to work, as it compares
// them exactly. The push changes the camera's own up, so callers must read up after this, not
// before.
void work_out_axes(J3Camera& camera)
{
    constexpr VFIXED nudge = kOne >> 8;

    CameraView& view = camera.view;
    VECTOR3& up = camera.up;
    J3_VECTOR3_Normalize2(view.forward,
                          way_between(camera.target.position(), camera.eye.position()));
    // With up at (0, -1, 0), y is the smaller, but adding to it would stay on the same line, so z
    // gains 1/256. With (0, 0, 1), y gains.
    if (up == view.forward || up == reversed(view.forward)) {
        // The smaller of y and z gains, unless that is the very line on which up lies.
        const bool in_z = up.z < up.y ? up.x != 0 || up.y != 0 : up.x == 0 && up.z == 0;
        (in_z ? up.z : up.y) += nudge;
    }
    J3_VECTOR3_CrossProduct(view.right, up, view.forward);
    J3_VECTOR3_Normalize(view.right);
    J3_VECTOR3_CrossProduct(view.true_up, view.forward, view.right);
    J3_VECTOR3_Normalize(view.true_up);
}

// The aspect is left at 0 unless the screen is turned sideways, so that a new aspect does not make
// the view stale where the matrix does not use it.
CameraView::Source source_of_view(const J3Camera& camera)
{
    const J3Orientation orientation = camera.context.orientation;
    const bool is_sideways = orientation == J3Orientation::quarter_turn ||
                             orientation == J3Orientation::three_quarter_turn;
    return {camera.eye.position(), camera.target.position(), camera.up, orientation,
            is_sideways ? camera.frustum.aspect : 0};
}

void turn_with_screen(MATRIX4& matrix, J3Orientation orientation, VFIXED aspect)
{
    switch (orientation) {
        case J3Orientation::quarter_turn:
        case J3Orientation::three_quarter_turn:
            // The number of the enumerator counts the quarter turns, so renumbering J3Orientation
            // would change this angle.
            j3_OP_PreMulRotateZ(matrix, int32_t(orientation) * 90 * kOne);
            return j3_OP_PreMulScale(matrix, aspect, aspect, kOne);
        case J3Orientation::half_turn:
            return j3_OP_PreMulRotateZ(matrix, 180 * kOne);
        case J3Orientation::mirrored_in_x:
            return j3_OP_PreMulScale(matrix, -kOne, kOne, kOne);
        case J3Orientation::mirrored_in_y:
            return j3_OP_PreMulScale(matrix, kOne, -kOne, kOne);
        default:
            return;
    }
}

void j3_SetCameraMatrix(J3Camera& camera)
{
    // This has to come before the source is recorded, because it may push up. A source holding the
    // old up would never match, and the view would be worked out on every request.
    work_out_axes(camera);
    CameraView& view = camera.view;
    view.source = source_of_view(camera);
    j3_MATRIX4_LookAtRHExt(view.matrix, view.source.eye, view.forward, view.right, view.true_up);
    turn_with_screen(view.matrix, view.source.orientation, view.source.aspect);
    view.billboard.reset();
}

VFIXED tangent_of_half(VFIXED degrees)
{
    return float_to_fixed(std::tan(degrees_to_radians(degrees >> 1)));
}

// Measures from the eye with its offset to the bare frame of the target, so moving the target's
// offset alone leaves the result as it is.
VFIXED distance_to_target_frame(const J3Camera& camera)
{
    return J3_VECTOR3_Distance(camera.eye.position(), camera.target.origin());
}

}  // namespace

Shared<J3Camera> J3_CreateCamera(J3Context& context, bool y_is_up)
{
    auto camera = make_shared_value<J3Camera>(context);
    camera->up = y_is_up ? VECTOR3{0, kOne, 0} : VECTOR3{0, 0, kOne};
    CameraView& view = camera->view;
    // Eye and target coincide at first, so no line of sight can be derived and the axes are given
    // by hand. With the same up in the source, an upright screen finds the view current and keeps
    // them until something changes.
    view.source.up = view.true_up = camera->up;
    view.forward = y_is_up ? VECTOR3{0, 0, -kOne} : VECTOR3{0, kOne, 0};
    view.right = {kOne, 0, 0};
    return camera;
}

Shared<J3Camera> J3_CopyCamera(const J3Camera& original, const std::optional<J3Name>& name)
{
    auto copy = make_shared_value<J3Camera>(original);
    if (name) copy->name = *name;
    return copy;
}

void J3_SetUp(J3Camera& camera, VFIXED x, VFIXED y, VFIXED z)
{
    // Length 1 is what work_out_axes relies on when it compares up with the forward axis.
    J3_VECTOR3_Normalize2(camera.up, {x, y, z});
}

// Both offsets gain the same vector, so the length and direction of the line of sight stay. The
// frames themselves are not touched.
void J3_SetCameraTranslate(J3Camera& camera, const VECTOR3& way)
{
    J3_VECTOR3_Add2(camera.eye.offset, way);
    J3_VECTOR3_Add2(camera.target.offset, way);
}

void J3_SetMoveUD(J3Camera& camera, VFIXED distance)
{
    J3_SetCameraTranslate(camera, scaled(J3_GetUp(camera), distance));
}

void J3_SetMoveLR(J3Camera& camera, VFIXED distance)
{
    J3_SetCameraTranslate(camera, reversed(scaled(j3_SetCameraBasis(camera).right, distance)));
}

// Forward points from the target back to the eye, so it is reversed to make a positive distance go
// ahead.
void J3_SetMoveFB(J3Camera& camera, VFIXED distance)
{
    J3_SetCameraTranslate(camera, reversed(scaled(j3_SetCameraBasis(camera).forward, distance)));
}

void J3_SetZoom(J3Camera& camera, VFIXED factor) { stretch(camera.eye, camera.target, factor); }

// Turning about up keeps the angle between up and the line of sight, so up needs no correction
// here, unlike in J3_SetPitch.
void J3_SetYaw(J3Camera& camera, VFIXED angle)
{
    swing(camera.target, camera.eye, J3_GetUp(camera), angle);
}

void J3_SetPitch(J3Camera& camera, VFIXED angle)
{
    swing(camera.target, camera.eye, j3_SetCameraBasis(camera).right, angle);
    // The line of sight has tilted towards or away from up. Taking up anew keeps repeated pitches
    // from bringing the two onto one line.
    J3_UpdateCameraUp(camera);
}

void J3_SetRoll(J3Camera& camera, VFIXED angle)
{
    const VECTOR3 forward = j3_SetCameraBasis(camera).forward;
    camera.up = turned(camera.up, forward, angle);
}

// The order matters: the first swing tilts the line of sight, up is then set square to it, and the
// second swing goes about that new up. An angle of 0 skips its step, including the correction of
// up.
void J3_SetOrbit(J3Camera& camera, VFIXED about_right, VFIXED about_up)
{
    const VECTOR3 right = j3_SetCameraBasis(camera).right;
    if (about_right != 0) {
        swing(camera.eye, camera.target, right, about_right);
        J3_UpdateCameraUp(camera);
    }
    if (about_up != 0) swing(camera.eye, camera.target, camera.up, about_up);
}

void J3_UpdateCameraUp(J3Camera& camera) { camera.up = j3_SetCameraBasis(camera).true_up; }

// Both positions are read afresh for the comparison, so a moved frame is noticed without any call
// to the camera. The reference points into the camera, and a later refresh changes what it shows.
const CameraView& j3_SetCameraBasis(J3Camera& camera)
{
    if (source_of_view(camera) != camera.view.source) j3_SetCameraMatrix(camera);
    return camera.view;
}

const MATRIX4& J3_GetBillBoardMatrix(J3Camera& camera)
{
    // The view must be current before the billboard is looked at, because a refresh throws the
    // kept matrix away.
    const CameraView& view = j3_SetCameraBasis(camera);
    std::optional<MATRIX4>& billboard = camera.view.billboard;
    if (!billboard) {
        MATRIX4 before_turn;  // with the turn of the screen, it would undo that too
        j3_MATRIX4_LookAtRHExt(before_turn, view.source.eye, view.forward, view.right,
                               view.true_up);
        j3_MATRIX4_Inverse3x3(billboard.emplace(), before_turn);
    }
    return *billboard;
}

// A field of view wins over given edges, and an orthographic frustum ignores it. With 60 degrees,
// near at 10 and an aspect of 0.75, right is about 5.77, left its negative and top about 4.33.
void J3_UpdateFrustum(J3Camera& camera)
{
    J3Frustum& f = camera.frustum;
    const bool by_fov = !f.is_orthographic && f.fov != 0;
    if (by_fov) {
        // The tangent is kept at one fixed-point step or more, so a very small angle does not
        // round it to zero.
        f.right = j3_multiply(std::max(tangent_of_half(f.fov), 1), f.near);
        f.left = -f.right;
    }
    if (by_fov || f.is_orthographic || !f.bottom_and_top_are_given) {
        // Half the width counts, not the right edge: from 0 to 20 it is 10. The difference is
        // taken in 64 bits because it may not fit a VFIXED.
        f.top = j3_multiply(VFIXED((int64_t{f.right} - f.left) >> 1), f.aspect);
        f.bottom = -f.top;
        f.bottom_and_top_are_given = false;
    }
    const auto project = f.is_orthographic ? j3_MATRIX4_Ortho : j3_MATRIX4_Frustum;
    project(f.projection, f.left, f.right, f.bottom, f.top, f.near, f.far);
}

void J3_SetPerspective(J3Camera& camera, VFIXED fov, VFIXED aspect, VFIXED near, VFIXED far)
{
    J3Frustum& frustum = camera.frustum;
    frustum.is_orthographic = false;
    frustum.fov = fov;
    frustum.aspect = aspect;
    frustum.near = near;
    frustum.far = far;
    J3_UpdateFrustum(camera);
}

void J3_SetAspect(J3Camera& camera, VFIXED aspect_of_view)
{
    camera.frustum.aspect = j3_multiply(camera.frustum.ratio, aspect_of_view);
    J3_UpdateFrustum(camera);
}

void J3_SetRatio(J3Camera& camera, VFIXED ratio)
{
    J3Frustum& frustum = camera.frustum;
    if (ratio == frustum.ratio) return J3_UpdateFrustum(camera);
    // Dividing by the old ratio recovers the aspect of the view, and the new ratio is already
    // stored when J3_SetAspect multiplies by it. With an aspect of 1.5, going from ratio 2 to 4
    // gives 0.75, then 3.
    J3_SetAspect(camera, j3_divide(frustum.aspect, std::exchange(frustum.ratio, ratio)));
}

VFIXED J3_GetXMagFromFov(const J3Camera& camera)
{
    return j3_multiply(tangent_of_half(camera.frustum.fov), distance_to_target_frame(camera));
}

void J3_SetTruck(J3Camera& camera, VFIXED dx, VFIXED dy)
{
    // Asking for the basis first also settles camera.up, which the next line reads directly. Up is
    // subtracted there, so a positive dy goes down.
    const VECTOR3 across = scaled(j3_SetCameraBasis(camera).right, dx);
    J3_SetCameraTranslate(camera, way_between(scaled(camera.up, dy), across));
}

void J3_SetTargetZoom(J3Camera& camera, VFIXED factor)
{
    stretch(camera.target, camera.eye, factor);
}

void J3_UpdateCamera(J3Camera& camera)
{
    j3_SetCameraMatrix(camera);
    mark_changed(camera);
}

VFIXED J3_GetFrontAngleCamera(J3Camera& camera)
{
    constexpr VFIXED seen_from_the_side = -5856520;  // a little less than a quarter turn

    const MATRIX4& matrix = J3_GetCameraMatrix(camera);
    if (matrix[10] == 0) return seen_from_the_side;
    // Only the quotient counts, so entries of 1 and 1 give -45 degrees, and so do -1 and -1: front
    // and back look alike.
    return -radians_to_degrees(std::atan(float(matrix[8]) / float(matrix[10])));
}

void J3_SetOrtho(J3Camera& camera, VFIXED half_width, VFIXED aspect, VFIXED near, VFIXED far)
{
    J3Frustum& frustum = camera.frustum;
    frustum.is_orthographic = true;
    frustum.left = -half_width;
    frustum.right = half_width;
    frustum.aspect = aspect;
    frustum.near = near;
    frustum.far = far;
    J3_UpdateFrustum(camera);
}

void J3_SetFrustum(J3Camera& camera, VFIXED left, VFIXED right, VFIXED bottom, VFIXED top)
{
    J3Frustum& frustum = camera.frustum;
    // A field of view of 0 makes J3_UpdateFrustum leave left and right as given.
    frustum.fov = 0;
    frustum.left = left;
    frustum.right = right;
    frustum.bottom = bottom;
    frustum.top = top;
    frustum.bottom_and_top_are_given = true;
    J3_UpdateFrustum(camera);
}

VFIXED J3_GetFovFromXMag(const J3Camera& camera)
{
    return fov_of_width_at(camera.frustum, distance_to_target_frame(camera));
}

// The absolute width is used, so swapped edges give the same angle. A half width of 10 at distance
// 10 gives twice 45, or 90 degrees.
VFIXED fov_of_width_at(const J3Frustum& frustum, VFIXED distance)
{
    const auto half_width = VFIXED(std::abs(int64_t{frustum.right} - frustum.left) >> 1);
    return 2 * arc_tangent(half_width, distance);
}
