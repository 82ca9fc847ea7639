/*
 * Checks what a world does with its objects: which model a touch finds, what follows when models,
 * cameras and controllers come, move on or go, and how fog bears on the bounds. The fixture owns a
 * context, a scene whose world the tests change, and a camera. Many touches run through
 * model_at(), which first brings transforms and projected volumes up to date. Other tests write
 * world fields by hand to see one effect alone.
 */
#include "j3/scene/world.h"

#include "j3/animation/channel_player.h"
#include "j3/animation/controller.h"
#include "j3/render/world_preparation.h"
#include "j3/scene/picking.h"
#include "j3/scene/world_objects.h"
#include "support/scene_values.h"

namespace {

// A view of 100 by 100 pixels. At z = 0 it reaches from -50 to 50.
class World : public testing::Test {
protected:
    World()
    {
        // The eye stands 50 from z = 0 and sees 90 degrees, so there one unit is one pixel: x lies
        // at column 50 + x and y at row 50 - y. Touches count from the corner of the viewport, not
        // of the window.
        J3_SetEyePos(*camera, 0, 0, fixed(50));
        J3_SetPerspective(*camera, fixed(90), kFixedOne, fixed(1), fixed(1000));
        J3_AddCamera(world, *camera);
        J3_SetViewport(world, 7, 9, 100, 100);
    }

    J3Model& add_plane(const char* name, double z, double size = 20)
    {
        const Shared<J3Model> model = J3_CreateModel(context);
        model->name = name;
        J3_MakePlane(*model, nullptr, fixed(size), fixed(size));
        J3_SetPosZ(J3_SetModelTransform(*model), fixed(z));
        EXPECT_TRUE(J3_AddModel(world, *model));
        return *model;
    }

    // With and without the help of the volumes.
    std::string_view model_at(int32_t x, int32_t y)
    {
        // The volumes are projected with root.combined, so the transforms must be current first.
        J3_TransformWorld(world);
        for (const Shared<J3Model>& model : world.models) {
            J3Frame& root = *model->root;
            J3_MakeBoundModel(*root.bound, root.meshes[0]);
            J3_ProjectionBoundModel(*root.bound, camera->frustum.projection,
                                    J3_GetCameraMatrix(*camera), &root.combined,
                                    root.is_billboard ? &J3_GetBillBoardMatrix(*camera) : nullptr);
        }
        // The first touch ignores the volumes and the second goes by them; both must find the same
        // frame.
        world.full_update = true;
        const J3Frame* const frame = J3_HitTestPoint2D(world, x, y).frame;
        world.full_update = false;
        EXPECT_EQ(J3_HitTestPoint2D(world, x, y).frame, frame);
        return frame ? frame->model->name.view() : "";
    }

    J3Context context;
    Shared<J3Scene> scene = J3_CreateScene(context);
    // Must stay below scene, since members are initialised in the order of their declaration.
    J3World& world = scene->world;
    Shared<J3Camera> camera = J3_CreateCamera(context, true);
};

TEST_F(World, TouchHitsTheNearestVisibleModelInFrontOfTheCamera)
{
    // This plane lies 100 from the eye, so its 120 units fill columns 20 to 80. Older and newer
    // share columns 40 to 60, where the one added later wins. Above fills rows 5 to 15.
    add_plane("far", -50, 120);
    add_plane("older", 0);
    J3Model& newer = add_plane("newer", 0);
    add_plane("behind", 60);
    J3_SetPosY(J3_SetModelTransform(add_plane("above", 0, 10)), fixed(40));

    EXPECT_EQ(model_at(45, 57), "newer");
    EXPECT_EQ(model_at(38, 50), "far");
    EXPECT_EQ(model_at(50, 10), "above");
    EXPECT_EQ(model_at(50, 90), "");
    EXPECT_EQ(model_at(-1, 50), "");
    newer.root->is_visible = false;
    EXPECT_EQ(model_at(45, 57), "older");

    const Pick pick = pick_at(*camera, fixed(0.1), fixed(0.05));
    J3Model& older = *J3_FindObject(world.models, "older");
    // The ray meets the plane at (5, 2.5, 0). The distance is the depth of 50; the way along the
    // ray would be 50.31.
    EXPECT_NEAR(J3_IntersectModelf(older, pick).distance, fixed(50), 16);
    EXPECT_NEAR(J3_IntersectModel(older, pick).distance, fixed(50), fixed(0.5));

    // The ray is in camera space: 10 ahead it passes (1, 0.5, -10), 1.12 from the centre of the
    // sphere.
    EXPECT_TRUE(j3_IntersectSphere(pick.ray, vector3(0, 0, -10), fixed(2)));
    EXPECT_FALSE(j3_IntersectSphere(pick.ray, vector3(0, 0, 10), fixed(2)));
    EXPECT_EQ(J3_GetNearFar(world, *camera).far, fixed(100));

    // Now a pixel is two units wide, so the touch lands near (-10, -14), below the small planes.
    J3_SetOrtho(*camera, fixed(200), kFixedOne, fixed(1), fixed(1000));
    EXPECT_EQ(model_at(45, 57), "far");
    J3_SetViewport(world, 0, 0, 0, 0);
    EXPECT_EQ(model_at(0, 0), "");
}

TEST_F(World, TouchGoesByNoVolumeThatTheLastPreparationHasNotProjected)
{
    const J3Model& plane = add_plane("plane", 0);
    J3_FogOn(world, 0, kFixedOne, 0, fixed(100), true, kFixedOne);
    prepare_world(world);
    // The world has changed since its preparation, so the touch cannot tell from the present fog
    // which volumes were projected.
    J3_FogOff(world);
    EXPECT_EQ(J3_HitTestPoint2D(world, 48, 51).frame, plane.root.get());
}

TEST_F(World, TouchHitsWhatIsDrawn)
{
    J3Model& model = add_plane("it", 0);
    J3_SetRotateY(*model.placement, fixed(180));
    EXPECT_EQ(model_at(52, 51), "");
    const Shared<J3Material> two_sided = J3_CreateMaterial(context);
    two_sided->is_one_sided = false;
    J3_SetFrameAllMaterial(*model.root, two_sided.get());
    EXPECT_EQ(model_at(52, 51), "it");

    // Both triangles of a strip.
    J3_SetRotateY(*model.placement, 0);
    J3_MakePage(model, nullptr, nullptr, fixed(20), fixed(20));
    EXPECT_EQ(model_at(45, 45), "it");
    EXPECT_EQ(model_at(55, 55), "it");

    // A floor that reaches behind the camera.
    J3_MakePlane(model, nullptr, fixed(900), fixed(900));
    // The touch looks down 45 for each 50 ahead, so it meets the floor, 10 below, about 11 in
    // front of the eye. The floor goes on to 400 behind the eye.
    J3_SetRotateX(*model.placement, fixed(-90));
    J3_SetPosY(*model.placement, fixed(-10));
    EXPECT_EQ(model_at(50, 95), "it");

    // A billboard seen from the side.
    J3_MakePlane(model, nullptr, fixed(20), fixed(20));
    *model.placement = {};
    // From here the plane is seen edge-on unless it turns to the camera.
    J3_SetEyePos(*camera, fixed(50), 0, 0);
    J3_SetFrameBillboard(*model.root, true);
    EXPECT_EQ(model_at(57, 52), "it");
}

TEST_F(World, ModelThatMovesOnLeavesNothingBehind)
{
    J3Model& staying = add_plane("staying", 0);
    const auto model = model_of(context, {"moving", {.name = "body", .meshes = {triangle()}}});
    const auto channel = channel_of(context, {.animations = {{.frame = "body"}}});
    ASSERT_TRUE(J3_AddModel(world, *model));
    EXPECT_FALSE(J3_AddModel(world, *J3_CopyModel(*model)));
    J3_AddChannel(world, *channel);
    ASSERT_EQ(channel->model, model);
    // Filled by hand with a frame of each model, so that the move must take out just one of them.
    // Clearing the flags shows what the move raises.
    world.draw_list = {{model->root.get()}, {staying.root.get()}};
    world.flags = 0;

    const Shared<J3Scene> other = J3_CreateScene(context);
    ASSERT_TRUE(J3_AddModel(other->world, *model));
    EXPECT_EQ(world.models.size(), 1u);
    ASSERT_EQ(world.draw_list.size(), 1u);
    EXPECT_EQ(world.draw_list[0].frame, staying.root.get());
    EXPECT_FALSE(channel->model);
    EXPECT_EQ(world.flags, kWorldRebuild | kWorldRedrawAll);

    world.flags = other->world.flags = 0;
    // The frame now belongs to the other world, so only that one is to be rebuilt.
    EXPECT_TRUE(J3_SetFrameDepth(*model->root, 3, true));
    EXPECT_EQ(world.flags, 0u);
    EXPECT_EQ(other->world.flags, kWorldRebuild);
}

TEST_F(World, AnotherCameraTakesThePlaceOfTheActiveOne)
{
    const Shared<J3Camera> second = J3_CopyCamera(*camera, "second");
    J3_AddCamera(world, *second);
    EXPECT_EQ(world.active_camera, second.get());
    world.sorting_camera = second.get();
    EXPECT_FALSE(J3_ActivateObject(world, J3ObjectKind::camera, "third"));

    // The active camera falls back to the one that is left, while the sorting camera is only
    // cleared.
    EXPECT_TRUE(J3_DeleteWorldObjectByName(world, J3ObjectKind::camera, "second"));
    EXPECT_EQ(world.active_camera, camera.get());
    EXPECT_FALSE(world.sorting_camera);
    world.sorting_camera = camera.get();
    J3_DeleteAllWorldObjects(world, J3ObjectKind::camera);
    EXPECT_FALSE(world.active_camera || world.sorting_camera);
}

TEST_F(World, FogCoversTheWholeViewOnlyWhileItPaintsTheBackground)
{
    world.bound_rect = {0, 0, kFixedOne, kFixedOne};
    // The end is stretched: 100 + (200 - 100) / 0.25 = 500.
    J3_FogOn(world, 0xFF000080, kFixedOne, fixed(100), fixed(200), true, fixed(0.25));
    EXPECT_EQ(world.fog->colour, (VECTOR4{kFixedOne, 0, 0, 32896}));
    EXPECT_EQ(world.fog->end, fixed(500));
    EXPECT_EQ(J3_GetBoundRect(world), world.viewport);
    J3_FogOn(world, 0, 0, 0, kFixedOne, false, 0);
    // The bounds run from the middle to the far corner: they start at 7 + 50 and 9 + 50, less one
    // pixel, and measure 50 pixels plus 3.
    EXPECT_EQ(J3_GetBoundRect(world), (WindowRect{56, 58, 53, 53}));
    EXPECT_TRUE(J3_FogOff(world));
    EXPECT_FALSE(J3_FogOff(world));
}

TEST_F(World, BoxOfTheActiveControllerShowsOneSideAndThenTheNext)
{
    const auto add_box = [&](const char* name) {
        const Shared<J3Controller> box = J3_CreateController(context);
        J3_MakeBoxRotation(*box);
        box->name = name;
        J3_AttachObject(world, *box->model);
        J3_AttachObject(world, *box->channel);
        J3_AddController(world, *box);
        return box;
    };
    // Adding the second box makes it the active one and hides the model of the first.
    const Shared<J3Controller> box = add_box("first"), other = add_box("second");
    EXPECT_FALSE(box->model->is_visible);
    J3_DeleteWorldObject(world, *other);
    EXPECT_FALSE(other->model->is_visible);
    EXPECT_EQ(world.active_camera, box->camera.get());

    const Shared<J3Material> second_side = J3_CreateMaterial(context);
    // The six sides have the indices 0 to 5.
    EXPECT_EQ(J3_SetControllerMaterial(*box, second_side.get(), 6), nullptr);
    J3_SetControllerMaterial(*box, second_side.get(), 1);
    // side_at() projects no volumes, so the touch must not go by them.
    world.full_update = true;
    const auto side_at = [&](int32_t frame_number) {
        J3_SetChannelCurFrame(*box->channel, frame_number, nullptr);
        J3_ProcessChannelAtFrame(*box->channel, nullptr);
        J3_TransformWorld(world);
        const J3Frame* const frame = J3_HitTestPoint2D(world, 3, 95).frame;
        return frame ? &frame->meshes[0] : nullptr;
    };
    EXPECT_EQ(side_at(0)->name, "Object01-mesh");
    // Halfway between two sides nothing covers the corner pixel.
    EXPECT_EQ(side_at(15), nullptr);
    EXPECT_EQ(side_at(30)->material, second_side);
}

}  // namespace
