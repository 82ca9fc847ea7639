/*
 * Checks cameras, and lights that follow a frame as cameras do, against values worked out by hand.
 * The fixture makes a camera 10 units from the origin; the tests change it through the J3_ calls
 * and read back its eye, target and up, its view matrix or its frustum. The view also depends on
 * the context, whose orientation one test rewrites while its camera lives.
 */
#include "j3/scene/camera.h"

#include "j3/scene/light.h"
#include "support/scene_values.h"

namespace {

class Camera : public testing::Test {
protected:
    // At (0, 0, 10), looking at the origin.
    Shared<J3Camera> make()
    {
        Shared<J3Camera> camera = J3_CreateCamera(context, true);
        J3_SetEyePos(*camera, 0, 0, fixed(10));
        return camera;
    }

    J3Context context;
};

VECTOR3 seen_by(J3Camera& camera, VECTOR3 point)
{
    J3_VECTOR3_Transform4x3(point, J3_GetCameraMatrix(camera), point);
    return point;
}

TEST_F(Camera, MovesTakeEyeTargetAndUpWhereTheySay)
{
    // A pitch of 30 degrees lifts the target by 10 * sin 30 = 5 and leaves it at z = 10 - 10 * cos
    // 30 = 1.34. In the orbit the 90 degrees about y take the eye onto the x axis, where the 30
    // about x tilt only up; the other order would give another eye.
    const struct {
        void (*move)(J3Camera&, VFIXED);
        double amount;
        FilePoint eye, target, up;
    } cases[] = {
        {J3_SetMoveFB, 2, {0, 0, 8}, {0, 0, -2}, {0, 1, 0}},
        {J3_SetMoveLR, 2, {-2, 0, 10}, {-2, 0, 0}, {0, 1, 0}},
        {J3_SetMoveUD, 2, {0, 2, 10}, {0, 2, 0}, {0, 1, 0}},
        {[](J3Camera& c, VFIXED d) { J3_SetTruck(c, d, 2 * d); },
         1,
         {1, -2, 10},
         {1, -2, 0},
         {0, 1, 0}},
        {J3_SetZoom, 0.5, {0, 0, 5}, {0, 0, 0}, {0, 1, 0}},
        {J3_SetTargetZoom, 0.5, {0, 0, 10}, {0, 0, 5}, {0, 1, 0}},
        {J3_SetYaw, 90, {0, 0, 10}, {-10, 0, 10}, {0, 1, 0}},
        {J3_SetPitch, 30, {0, 0, 10}, {0, 5, 1.34}, {0, 0.866, 0.5}},
        {J3_SetRoll, 90, {0, 0, 10}, {0, 0, 0}, {-1, 0, 0}},
        {[](J3Camera& c, VFIXED a) { J3_SetOrbit(c, a, 3 * a); },
         30,
         {10, 0, 0},
         {0, 0, 0},
         {0, 0.866, 0.5}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        const Shared<J3Camera> camera = make();
        c.move(*camera, fixed(c.amount));
        EXPECT_TRUE(is_near(J3_GetEye(*camera), c.eye, 0.05));
        EXPECT_TRUE(is_near(J3_GetLookat(*camera), c.target, 0.05));
        EXPECT_TRUE(is_near(J3_GetUp(*camera), c.up));
    }
}

TEST_F(Camera, ViewFollowsTheScreenAndItsAspect)
{
    const struct {
        J3Orientation orientation;
        double aspect;
        FilePoint seen;
    } cases[] = {
        {J3Orientation::upright, 2, {1, 2, -10}},
        {J3Orientation::quarter_turn, 2, {-4, 2, -10}},
        {J3Orientation::quarter_turn, 3, {-6, 3, -10}},
        {J3Orientation::half_turn, 2, {-1, -2, -10}},
        {J3Orientation::three_quarter_turn, 2, {4, -2, -10}},
        {J3Orientation::mirrored_in_x, 2, {-1, 2, -10}},
        {J3Orientation::mirrored_in_y, 2, {1, -2, -10}},
    };
    // One camera serves all rows. Quarter turns swap x and y and scale both by the aspect: (1, 2)
    // at aspect 3 becomes (-6, 3). The other rows are not scaled.
    const Shared<J3Camera> camera = make();
    for (const auto& c : cases) {
        context.orientation = c.orientation;
        J3_SetAspect(*camera, fixed(c.aspect));
        EXPECT_TRUE(is_near(seen_by(*camera, vector3(1, 2, 0)), c.seen));
    }
}

TEST_F(Camera, TellsHowFarItIsTurnedAboutY)
{
    const Shared<J3Camera> camera = make();
    EXPECT_EQ(J3_GetFrontAngleCamera(*camera), 0);
    J3_SetEyePos(*camera, fixed(10), 0, fixed(10));
    EXPECT_NEAR(J3_GetFrontAngleCamera(*camera), fixed(45), fixed(0.01));
    J3_SetEyePos(*camera, fixed(10), 0, 0);
    EXPECT_EQ(J3_GetFrontAngleCamera(*camera), -5856520);
}

TEST_F(Camera, UpOnTheLineOfSightStillGivesAView)
{
    // The eye goes to 10 times up with the target at the origin, so the cross product of up and
    // line of sight is zero. The right vector must still have length one.
    for (const VECTOR3 up : {vector3(1, 0, 0), vector3(0, 1, 0), vector3(0, -1, 0),
                             vector3(0, 0, 1), vector3(0, 0, -1)}) {
        const Shared<J3Camera> camera = make();
        J3_SetUp(*camera, up.x, up.y, up.z);
        J3_SetEyePos(*camera, 10 * up.x, 10 * up.y, 10 * up.z);
        EXPECT_NEAR(J3_VECTOR3_GetNorm(j3_SetCameraBasis(*camera).right), kFixedOne, 16) << up;
    }
}

TEST_F(Camera, FrustumKeepsItsHeadUpAndSurvivesSizesOfZero)
{
    const Shared<J3Camera> camera = make();
    const J3Frustum& frustum = camera->frustum;
    // Half of 90 degrees at near 10 gives a half width of 10, and the aspect of 2 a top of 20. The
    // ratio of 0.5 halves that.
    J3_SetPerspective(*camera, fixed(90), fixed(2), fixed(10), fixed(100));
    EXPECT_NEAR(frustum.top, fixed(20), 32);
    J3_SetRatio(*camera, fixed(0.5));
    EXPECT_NEAR(frustum.top, fixed(10), 32);

    EXPECT_NEAR(J3_GetXMagFromFov(*camera), fixed(10), 32);
    EXPECT_NEAR(J3_GetFovFromXMag(*camera), fixed(90), 256);

    // Without an angle the aspect works on the width that is there: half of it is 5 after the
    // ratio, and 5 * 6 = 30.
    camera->frustum.fov = 0;
    J3_SetAspect(*camera, fixed(6));
    EXPECT_NEAR(frustum.bottom, fixed(-30), 32);
    J3_SetFrustum(*camera, fixed(-1), fixed(1), fixed(-5), fixed(5));
    J3_SetAspect(*camera, fixed(1));
    EXPECT_EQ(frustum.projection[5], fixed(2));

    const MATRIX4 before = frustum.projection;
    // Each of these calls has a width, an aspect or a depth range of zero. The matrix stays as it
    // was, yet the near value is stored.
    J3_SetOrtho(*camera, 0, fixed(1), fixed(1), fixed(9));
    J3_SetPerspective(*camera, fixed(60), 0, fixed(1), fixed(9));
    J3_SetPerspective(*camera, fixed(60), fixed(1), fixed(9), fixed(9));
    EXPECT_EQ(frustum.projection, before);
    EXPECT_EQ(frustum.near, fixed(9));
}

TEST_F(Camera, AndLightsFollowAFrameUntilItIsGoneAndWhenItIsBack)
{
    const auto model = model_of(context, {.root = {.name = "head", .matrix = moved_by({1, 0, 0})}});
    const Shared<J3Camera> original = make();
    original->eye.follow(*model->root);
    const Shared<J3Camera> camera = J3_CopyCamera(*original);
    const Shared<J3Light> first = J3_CreateLight(context);
    J3_SetLightFrame(*first, J3_CreateFrame());
    J3_SetLightPos(*first, 0, 0, fixed(4));
    first->target.follow(*model->root);
    const Shared<J3Light> light = J3_CopyLight(*first);
    EXPECT_NE(light->place.frame(), first->place.frame());

    J3_SetPosX(J3_SetModelTransform(*model), fixed(2));
    J3_TransformModel(*model);
    // From the light at z = 4 the frame at x = 3 lies 5 away, hence 3/5 and -4/5. The box replaces
    // the tree after the first round, so the second sees the last place of a frame that is gone.
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(J3_GetEye(*camera), vector3(3, 0, 10));
        J3_UpdateLightTargetPos(*light);
        EXPECT_TRUE(is_near(light->direction, {0.6, 0, -0.8}));
        J3_MakeBox(*model, nullptr, kFixedOne, kFixedOne, kFixedOne);
    }
    // Another frame with the same name is followed again. It has no offset of its own, so only the
    // model's 2 remains.
    set_root_frame(*model, J3_CreateFrame("head"));
    J3_TransformModel(*model);
    EXPECT_EQ(J3_GetEye(*camera), vector3(2, 0, 10));
}

}  // namespace
