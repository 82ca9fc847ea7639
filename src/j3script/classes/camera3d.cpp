// The class Camera3D.

#include "j3script/classes/camera3d.h"

#include <tuple>

#include "j3script/classes/anchor_methods.h"
#include "j3script/classes/class_rows.h"

namespace {

constexpr VFIXED kFov = 60 * kFixedOne, kNear = 10 * kFixedOne, kFar = 5000 * kFixedOne;

// One unit ahead of the origin.
VECTOR3 first_target(bool y_is_up)
{
    return y_is_up ? VECTOR3{0, 0, -kFixedOne} : VECTOR3{0, kFixedOne, 0};
}

Shared<J3Camera> J3i_Camera3D_Create(CallArguments& arguments)
{
    arguments.let_each_stand_alone();
    const J3Name name = arguments.new_name("camera");
    const VFIXED fov = arguments.fixed(kFov);
    const VFIXED aspect = arguments.fixed(kFixedOne);
    const VFIXED near = arguments.fixed(kNear);
    const VFIXED far = arguments.fixed(kFar);
    const bool y_is_up = arguments.boolean(true);

    Shared<J3Camera> camera = J3_CreateCamera(arguments.context(), y_is_up);
    J3_SetCameraName(*camera, name);
    J3_SetCameraFrame(*camera, J3_CreateFrame());
    J3_SetCameraTargetFrame(*camera, J3_CreateFrame());
    camera->target.offset = first_target(y_is_up);
    J3_SetPerspective(*camera, fov, aspect, near, far);
    return camera;
}

ScriptValue J3i_Camera3D_Clone(J3Camera& camera, CallArguments& arguments)
{
    return wrapper_of(arguments.engine, J3_CopyCamera(camera, arguments.new_name("camera")).get());
}

// Marks the camera if it sees something else afterwards.
template <void (*steer)(J3Camera&, CallArguments&)>
void steering(J3Camera& camera, CallArguments& arguments)
{
    const auto state = [&] {
        return std::tuple(camera.eye.offset, camera.target.offset, camera.up,
                          camera.frustum.projection);
    };
    const auto before = state();
    steer(camera, arguments);
    if (state() != before) mark_changed(camera);
}

// ---- Where it stands and looks

void J3i_Camera3D_SetLookAt(J3Camera& camera, CallArguments& arguments)
{
    J3_SetLookat(camera, arguments.vector());
}

void J3i_Camera3D_LookAt(J3Camera& camera, CallArguments& arguments)
{
    J3Model* const model = arguments.object<J3Model>();
    if (!model || !model->root) return J3_SetLookat(camera, {});
    J3_TransformModel(*model);
    J3_SetLookat(camera, J3_GetCombinedPos(*model->root));
}

void J3i_Camera3D_Orbit(J3Camera& camera, CallArguments& arguments)
{
    const VFIXED about_right = arguments.fixed();
    if (!arguments.has_ended()) J3_SetOrbit(camera, about_right, arguments.fixed());
}

// Turns and moves along its own axes.
template <void (*move)(J3Camera&, VFIXED), int sign = 1>
void by_amount(J3Camera& camera, CallArguments& arguments)
{
    const VFIXED amount = arguments.fixed();
    if (!arguments.has_ended()) move(camera, sign * amount);
}

template <std::optional<VECTOR3> (*take_way)(CallArguments&)>
void J3i_Camera3D_Translate(J3Camera& camera, CallArguments& arguments)
{
    if (const auto way = take_way(arguments)) J3_SetCameraTranslate(camera, *way);
}

void J3i_Camera3D_SetUp(J3Camera& camera, CallArguments& arguments)
{
    const VECTOR3 up = arguments.vector({0, kFixedOne, 0});
    J3_SetUp(camera, up.x, up.y, up.z);
}

template <Axis axis>
double J3i_Camera3D_GetUp(J3Camera& camera, CallArguments&)
{
    return convert_fixed_to_double(J3_GetUp(camera).*axis);
}

void J3i_Camera3D_SetIdentity(J3Camera& camera, CallArguments&)
{
    const bool follows_frame = !camera.target.frame_name.empty();
    camera.eye.offset = {};
    camera.target.offset = follows_frame ? VECTOR3{} : first_target(camera.up.y == kFixedOne);
}

// ---- How much it sees

void set_half_width(J3Camera& camera, VFIXED half_width)
{
    camera.frustum.right = half_width;
    camera.frustum.left = -half_width;
}

// An orthographic camera sees as much as its field of view spans at the target.
void follow_field_of_view(J3Camera& camera)
{
    if (camera.frustum.is_orthographic) set_half_width(camera, J3_GetXMagFromFov(camera));
    J3_UpdateFrustum(camera);
}

template <void (*stretch)(J3Camera&, VFIXED)>
void zoom_by(J3Camera& camera, VFIXED zoom)
{
    if (zoom == 0) return;
    stretch(camera, j3_divide(kFixedOne, zoom));
    follow_field_of_view(camera);
}

void J3i_Camera3D_SetOrtho(J3Camera& camera, CallArguments& arguments)
{
    const bool is_on = arguments.boolean(true);
    const VFIXED half_width = arguments.fixed();
    if (std::exchange(camera.frustum.is_orthographic, is_on) == is_on) return;
    if (is_on) set_half_width(camera, half_width != 0 ? half_width : J3_GetXMagFromFov(camera));
    J3_UpdateFrustum(camera);
}

bool J3i_Camera3D_GetOrtho(J3Camera& camera, CallArguments&)
{
    return camera.frustum.is_orthographic;
}

void J3i_Camera3D_SetFov(J3Camera& camera, CallArguments& arguments)
{
    camera.frustum.fov = arguments.fixed(kFov);
    follow_field_of_view(camera);
}

void J3i_Camera3D_SetRatio(J3Camera& camera, CallArguments& arguments)
{
    if (const VFIXED ratio = arguments.fixed(kFixedOne)) J3_SetRatio(camera, ratio);
}

template <VFIXED J3Frustum::*plane, VFIXED otherwise>
void set_plane(J3Camera& camera, CallArguments& arguments)
{
    camera.frustum.*plane = arguments.fixed(otherwise);
    J3_UpdateFrustum(camera);
}

template <VFIXED J3Frustum::*field, auto convert = convert_fixed_to_double>
double frustum_value(J3Camera& camera, CallArguments&)
{
    return convert(camera.frustum.*field);
}

using Eye = AnchorMethods<J3Camera, &J3Camera::eye>;
using Target = AnchorMethods<J3Camera, &J3Camera::target>;

constexpr ClassMethod kOwnMethods[] = {
    method_3d<J3i_Camera3D_Clone>("clone"),
    method_3d<name_of<J3Camera>>("getName"),
    method_3d<name_of<J3Camera>>("toString"),

    method_3d<steering<J3i_Camera3D_SetLookAt>>("setLookAt"),
    method_3d<steering<J3i_Camera3D_LookAt>>("lookAt"),
    method_3d<Target::get_position<&VECTOR3::x>>("getLookAtX"),
    method_3d<Target::get_position<&VECTOR3::y>>("getLookAtY"),
    method_3d<Target::get_position<&VECTOR3::z>>("getLookAtZ"),
    method_3d<steering<J3i_Camera3D_SetUp>>("setUp"),
    method_3d<J3i_Camera3D_GetUp<&VECTOR3::x>>("getUpX"),
    method_3d<J3i_Camera3D_GetUp<&VECTOR3::y>>("getUpY"),
    method_3d<J3i_Camera3D_GetUp<&VECTOR3::z>>("getUpZ"),

    method_3d<steering<J3i_Camera3D_SetIdentity>>("identity"),
    method_3d<steering<J3i_Camera3D_Orbit>>("orbit"),
    method_3d<steering<by_amount<zoom_by<J3_SetZoom>>>>("zoom"),
    method_3d<steering<by_amount<J3_SetRoll>>>("roll"),
    method_3d<steering<by_amount<J3_SetPitch>>>("pitch"),
    method_3d<steering<by_amount<J3_SetYaw>>>("yaw"),
    method_3d<steering<by_amount<J3_SetMoveFB>>>("moveForward"),
    method_3d<steering<by_amount<J3_SetMoveFB, -1>>>("moveBackward"),
    method_3d<steering<by_amount<J3_SetMoveLR>>>("moveLeft"),
    method_3d<steering<by_amount<J3_SetMoveLR, -1>>>("moveRight"),
    method_3d<steering<by_amount<J3_SetMoveUD>>>("moveUp"),
    method_3d<steering<by_amount<J3_SetMoveUD, -1>>>("moveDown"),
    method_3d<steering<J3i_Camera3D_Translate<way_by_distance>>>("translate"),
    method_3d<steering<J3i_Camera3D_Translate<way_by_components>>>("translateXYZ"),

    method_3d<steering<J3i_Camera3D_SetOrtho>>("setOrtho"),
    method_3d<J3i_Camera3D_GetOrtho>("getOrtho"),
    method_3d<frustum_value<&J3Frustum::right, fixed_to_float>>("getMag"),
    method_3d<steering<J3i_Camera3D_SetFov>>("setFov"),
    method_3d<frustum_value<&J3Frustum::fov, fixed_to_float>>("getFov"),
    method_3d<steering<J3i_Camera3D_SetRatio>>("setRatio"),
    method_3d<frustum_value<&J3Frustum::ratio>>("getRatio"),
    method_3d<steering<set_plane<&J3Frustum::far, kFar>>>("setFar"),
    method_3d<frustum_value<&J3Frustum::far>>("getFar"),
    method_3d<steering<set_plane<&J3Frustum::near, kNear>>>("setNear"),
    method_3d<frustum_value<&J3Frustum::near>>("getNear"),
};

constexpr auto kMethods = joined(Eye::kMethods, kOwnMethods);

}  // namespace

void J3i_Camera3D_TargetZoom(J3Camera& camera, VFIXED zoom)
{
    zoom_by<J3_SetTargetZoom>(camera, zoom);
    mark_changed(camera);
}

void J3i_Camera3D_Truck(J3Camera& camera, VFIXED dx, VFIXED dy)
{
    const J3Frustum& frustum = camera.frustum;
    const VFIXED distance = J3_VECTOR3_Distance(camera.eye.position(), camera.target.position());
    const auto at_target = [&](VFIXED share, VFIXED extent) {
        const VFIXED way = j3_multiply(share, extent);
        return frustum.is_orthographic ? way : j3_divide(j3_multiply(way, distance), frustum.near);
    };
    J3_SetTruck(camera, at_target(dx, frustum.right - frustum.left),
                at_target(dy, frustum.top - frustum.bottom));
    mark_changed(camera);
}

constinit const ClassRow camera_3d_row =
    row_3d<J3i_Camera3D_Create>(ObjectType::camera_3d, kMethods);
