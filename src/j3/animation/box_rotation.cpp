// The preset J3_MakeBoxRotation of controller.h.

#include "j3/animation/controller.h"
#include "j3/mesh/primitive_meshes.h"

namespace {

constexpr VFIXED kOne = kFixedOne, kHalf = kOne >> 1;
// The root frame and the animation's target share this name. The channel finds its frames by name,
// so if the two differed the box would stand still.
constexpr const char* kRootName = "BoxRotation-node";

void set_up_camera(J3Camera& camera)
{
    constexpr VFIXED eighth = kOne >> 3;

    camera.name = "BoxRotation-Camera";
    camera.frustum.near = kHalf;
    camera.frustum.far = 16 * kOne;
    J3_SetFrustum(camera, -eighth, eighth, -eighth, eighth);

    MATRIX4 in_front;
    // This is 2.5 units towards minus y.
    j3_OP_SetTranslate(in_front, 0, -5 * kHalf, 0);
    Owned<J3Frame> eye = J3_CreateFrame();
    J3_SetFrameAnimated(*eye, in_front);
    J3_SetCameraFrame(camera, std::move(eye));
}

// The mesh stands on z = 0, and a pivot frame lowers it by half its height.
void add_face(J3Frame& root, const String& name, BoxFace face)
{
    Quad quad = face_of_box({kHalf, kHalf, kHalf}, face);
    // A corner at z = -0.5 goes to 0 and one at 0.5 goes to 1; the pivot's shift by -0.5 takes
    // both back.
    for (VECTOR3& corner : quad.corners) corner.z += kHalf;
    J3Mesh mesh = quad_mesh(name + "-mesh", quad);
    // Two triangles share the diagonal from corner 0 to corner 2.
    mesh.base->indices = {0, 1, 2, 2, 3, 0};

    J3Frame& node = J3_AddChild(root, J3_CreateFrame(name + "-node"));
    J3Frame& pivot = J3_AddChild(node, J3_CreateFrame(name + "-node_PIVOT"));
    MATRIX4 lowered;
    j3_OP_SetTranslate(lowered, 0, 0, -kHalf);
    J3_SetFrameAnimated(pivot, lowered);
    J3_AddMesh(pivot, std::move(mesh), true);
}

void build_box(J3Model& model)
{
    J3Frame& root = J3_AddFrame(model, nullptr, kRootName);
    // controller.h numbers the bottom as mesh 5 and the top as mesh 4, the reverse of the order of
    // these calls, so moving a call changes which face a number means.
    add_face(root, "Object06", BoxFace::minus_z);
    add_face(root, "Object05", BoxFace::plus_z);
    add_face(root, "Object04", BoxFace::minus_x);
    add_face(root, "Object03", BoxFace::plus_y);
    add_face(root, "Object02", BoxFace::plus_x);
    add_face(root, "Object01", BoxFace::minus_y);
}

void set_up_channel(J3Channel& channel)
{
    // Along plus y, away from the camera.
    constexpr VECTOR3 step_back = {0, 19660, 0};  // 0.3
    // 46341 / 65536 is about 0.7071, the sine and cosine of 45 degrees, which is half the turn, as
    // quaternions want it.
    constexpr QUAT quarter_turn = {0, 0, -46342, 46341};

    channel.name = kRootName;
    // At this rate 2000 ms end at frame number 60, so the channel has 61 frames.
    set_channel_timing(channel, {.frames_per_second = 30, .end_time = 2000});

    J3Animation animation;
    animation.target_name = kRootName;
    // The keys are null in a new animation, so this has to come before the loop that dereferences
    // them.
    J3_SetNumKeys(animation.keys, Track::position, 5, sizeof(VECTOR3));
    // Keys lie at 0, 500, 1000, 1500 and 2000 ms. The odd ones step back, so the first and last
    // agree and a loop closes without a jolt.
    for (uint32_t key = 0; key < 5; ++key)
        J3_SetKeyPos(*animation.keys, 500 * key, key & 1 ? step_back : VECTOR3{});
    J3_SetNumKeys(animation.keys, Track::rotation, 3, sizeof(QUAT));
    // Of the keys at 0, 1000 and 2000 ms only the middle one is turned.
    for (uint32_t key = 0; key < 3; ++key)
        J3_SetKeyRot(*animation.keys, 1000 * key, key & 1 ? quarter_turn : QUAT{});
    J3_AddAnimation(channel, std::move(animation));
}

}  // namespace

void J3_MakeBoxRotation(J3Controller& controller)
{
    // The lines below dereference the camera, model and channel, which exist only after this call.
    j3_CreateControllerMembers(controller);
    set_up_camera(*controller.camera);
    build_box(*controller.model);
    set_up_channel(*controller.channel);
}
