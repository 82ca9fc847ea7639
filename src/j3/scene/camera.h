// A camera looks from its eye to its target, and has a frustum that says how much it sees.
//
// It is asked many times for each picture, so its axes and matrices are worked out when somebody
// asks and what they came from has changed. Whoever steers a camera calls mark_changed. Angles are
// degrees.

#pragma once

#include <optional>

#include "j3/scene/frame_anchor.h"

// After setting a field, call J3_UpdateFrustum.
struct J3Frustum {
    bool is_orthographic = false;
    VFIXED fov = 60 * kFixedOne;  // from left to right; with 0, `left` and `right` say it
    VFIXED aspect = kFixedOne;    // height by width: `ratio` times that of the world's view
    VFIXED ratio = kFixedOne;
    VFIXED near = 10 * kFixedOne, far = 5000 * kFixedOne;

    // On the near plane. Bottom and top follow from the aspect unless they were given.
    VFIXED left = -kFixedOne, right = kFixedOne, bottom = -kFixedOne, top = kFixedOne;
    bool bottom_and_top_are_given = false;

    MATRIX4 projection;  // stays as it is while the frustum has no width, height or depth
};

// The axes of a camera, of length 1, and its matrices.
struct CameraView {
    struct Source {
        VECTOR3 eye, target, up;
        J3Orientation orientation = J3Orientation::upright;
        VFIXED aspect = 0;  // only counts on a screen that is turned by a quarter
        bool operator==(const Source&) const = default;
    };

    Source source;    // what the rest was worked out from
    VECTOR3 forward;  // from the target to the eye
    VECTOR3 right, true_up;
    MATRIX4 matrix;
    std::optional<MATRIX4> billboard;
};

struct J3Camera : J3ObjectHeader {
    using J3ObjectHeader::J3ObjectHeader;

    FrameAnchor eye, target;
    VECTOR3 up;
    J3Frustum frustum;
    CameraView view;  // may be stale: ask j3_SetCameraBasis
};

// Eye and target lie at the origin, without frames. Files have z as their up.
Shared<J3Camera> J3_CreateCamera(J3Context& context, bool y_is_up);
Shared<J3Camera> J3_CopyCamera(const J3Camera& original, const std::optional<J3Name>& name = {});

inline void J3_SetCameraName(J3Camera& camera, const J3Name& name) { camera.name = name; }

// Give eye and target frames of their own.
inline void J3_SetCameraFrame(J3Camera& camera, Owned<J3Frame> frame)
{
    camera.eye.own(std::move(frame));
}
inline void J3_SetCameraTargetFrame(J3Camera& camera, Owned<J3Frame> frame)
{
    camera.target.own(std::move(frame));
}

// ---- Steering

// The place of the target in the world.
inline void J3_SetLookat(J3Camera& camera, const VECTOR3& point) { camera.target.move_to(point); }

void J3_SetUp(J3Camera& camera, VFIXED x, VFIXED y, VFIXED z);

// Eye and target move together: by a vector; up, to the left and ahead.
void J3_SetCameraTranslate(J3Camera& camera, const VECTOR3& way);
void J3_SetMoveUD(J3Camera& camera, VFIXED distance);
void J3_SetMoveLR(J3Camera& camera, VFIXED distance);
void J3_SetMoveFB(J3Camera& camera, VFIXED distance);

// The distance is multiplied, by moving the eye.
void J3_SetZoom(J3Camera& camera, VFIXED factor);

// The camera turns where it stands: about up, about right, about its line of sight.
void J3_SetYaw(J3Camera& camera, VFIXED angle);
void J3_SetPitch(J3Camera& camera, VFIXED angle);
void J3_SetRoll(J3Camera& camera, VFIXED angle);

// The eye goes round the target: about right, then about up.
void J3_SetOrbit(J3Camera& camera, VFIXED about_right, VFIXED about_up);

// Sets up at a right angle to the line of sight.
void J3_UpdateCameraUp(J3Camera& camera);

// ---- The view

// Brings the view up to date. An up that lies on the line of sight is pushed off it, for good.
const CameraView& j3_SetCameraBasis(J3Camera& camera);

// From the world to the camera, with the turn of the screen.
inline const MATRIX4& J3_GetCameraMatrix(J3Camera& camera)
{
    return j3_SetCameraBasis(camera).matrix;
}
inline VECTOR3 J3_GetEye(J3Camera& camera) { return j3_SetCameraBasis(camera).source.eye; }
inline VECTOR3 J3_GetUp(J3Camera& camera) { return j3_SetCameraBasis(camera).source.up; }

// What makes a frame face the camera.
const MATRIX4& J3_GetBillBoardMatrix(J3Camera& camera);

// ---- The frustum

void J3_UpdateFrustum(J3Camera& camera);
void J3_SetPerspective(J3Camera& camera, VFIXED fov, VFIXED aspect, VFIXED near, VFIXED far);

void J3_SetAspect(J3Camera& camera, VFIXED aspect_of_view);
void J3_SetRatio(J3Camera& camera, VFIXED ratio);

// Half the width that the field of view spans as far away as the target's frame.
VFIXED J3_GetXMagFromFov(const J3Camera& camera);

// ---- The player calls none of this

inline const J3Name& J3_GetCameraName(const J3Camera& camera) { return camera.name; }

// The offset of the eye from its frame.
inline void J3_SetEyePos(J3Camera& camera, VFIXED x, VFIXED y, VFIXED z)
{
    camera.eye.offset = {x, y, z};
}

// Eye and target move together, to the right and down.
void J3_SetTruck(J3Camera& camera, VFIXED dx, VFIXED dy);

// The distance is multiplied, by moving the target.
void J3_SetTargetZoom(J3Camera& camera, VFIXED factor);

// The place of the target in the world.
inline VECTOR3 J3_GetLookat(J3Camera& camera) { return j3_SetCameraBasis(camera).source.target; }

// Has the view worked out anew, and marks the camera.
void J3_UpdateCamera(J3Camera& camera);

// How far the camera is turned about y.
VFIXED J3_GetFrontAngleCamera(J3Camera& camera);

void J3_SetOrtho(J3Camera& camera, VFIXED half_width, VFIXED aspect, VFIXED near, VFIXED far);

// By its edges on the near plane, in place of a field of view.
void J3_SetFrustum(J3Camera& camera, VFIXED left, VFIXED right, VFIXED bottom, VFIXED top);

inline VFIXED J3_GetRatio(const J3Camera& camera) { return camera.frustum.ratio; }

// The way back from J3_GetXMagFromFov.
VFIXED J3_GetFovFromXMag(const J3Camera& camera);

// The field of view that spans the width of the frustum at this distance.
VFIXED fov_of_width_at(const J3Frustum& frustum, VFIXED distance);

inline bool J3_IsVisibleFrustum() { return true; }
