/*
 * Checks what preparing a world decides before anything is drawn: the order of the draw list,
 * whether the picture has changed, and which rectangle must be drawn anew. The tests change a
 * scene, prepare it and read the list, the flags or the bound rectangle, mostly without looking at
 * pixels. Changes reach the preparation through marks on objects, which several worlds may share,
 * or through flags of the world. The last test makes sure that a tick of mere movement works
 * within the memory already taken.
 */
#include "j3/render/world_preparation.h"

#include <gtest/gtest.h>

#include "j3/mesh/gpu_skin.h"
#include "j3/render/effector.h"
#include "j3/render/particle_system.h"
#include "j3/render/skybox.h"
#include "j3/render/world_renderer.h"

#include "support/players/stage_3d.h"

namespace {

// Gives one letter for each entry, in drawing order, as long as models have names of one letter
// and a single frame.
std::string order_of(const J3World& world)
{
    std::string names;
    for (const J3RenderFrame& entry : world.draw_list) names += entry.frame->model->name.view();
    return names;
}

J3Model& named(const char* name, J3Model& model)
{
    model.name = name;
    return model;
}

TEST(DrawList, LargerLayersComeFirstAndEqualKeysKeepTheirOrder)
{
    Stage3D stage;
    const struct {
        const char* name;
        int32_t layer;
    } planes[] = {{"a", 2}, {"b", 0}, {"c", -1}, {"d", 5}, {"e", 0}};
    for (const auto& plane : planes) {
        J3_SetFrameDepth(*named(plane.name, stage.add_plane({}, 10)).root, plane.layer, false);
    }
    stage.prepare();
    // Within a layer the newest model starts out first, so e comes before b although b was added
    // earlier.
    EXPECT_EQ(order_of(stage.world), "daebc");

    J3Model& b = *J3_FindObject(stage.world.models, "b");
    move_to(b, {0, 0, -10});
    stage.prepare();
    // Farther things are drawn first, and b is now 60 from the camera against 50 for e. Moving it
    // back makes the keys equal again, and b stays in front: ties keep the order of the last list,
    // not that of the world.
    EXPECT_EQ(order_of(stage.world), "dabec");
    move_to(b, {0, 0, 0});
    stage.prepare();
    EXPECT_EQ(order_of(stage.world), "dabec");
}

TEST(DrawList, EachModeSortsByItsOwnKey)
{
    // From z = 10 to -50; at z = -10; at z = -40; at z = -5, but far to the side. The camera is at
    // z = 50.
    Stage3D stage;
    named("b", stage.add_box({}, 60, {0, 0, -20}));
    named("n", stage.add_plane({}, 2, {0, 0, -10}));
    named("f", stage.add_plane({}, 2, {0, 0, -40}));
    named("s", stage.add_plane({}, 2, {150, 0, -5}));
    J3Camera& front = *stage.world.active_camera;
    J3Camera& behind = stage.add_camera({0, 0, -200}, 90);
    // Adding a camera makes it the active one, so the first is put back; the other is only to sort
    // by.
    stage.world.active_camera = &front;

    // Modes 0 and 7 do not sort and show the newest first. Modes 1 and 3 take the nearest and
    // farthest depth, where the box has 40 and 100, n 60, f 90 and s 55. Modes 4, 5 and 6 take the
    // true distance to the nearest point, the centre and the farthest point, which puts s first at
    // about 160. Mode 2 places the box between 60 and 55, although its centre is 70 deep.
    const struct {
        int32_t mode;
        J3Camera* sorting_camera;
        const char* order;
    } cases[] = {{0, nullptr, "sfnb"}, {1, nullptr, "fnsb"}, {2, nullptr, "fnbs"},
                 {3, nullptr, "bfns"}, {4, nullptr, "sfnb"}, {5, nullptr, "sfbn"},
                 {6, nullptr, "sbfn"}, {7, nullptr, "sfnb"}, {3, &behind, "bsnf"},
                 {4, &behind, "snfb"}};
    for (const bool full_update : {false, true}) {
        for (const auto& c : cases) {
            stage.world.full_update = full_update;
            stage.world.z_sort = c.mode;
            stage.world.sorting_camera = c.sorting_camera;
            // Plain writes to these fields mark nothing. Rebuilding also restores the order of the
            // world, without which ties would keep the order of the previous case.
            stage.world.flags |= kWorldRebuild;
            stage.prepare();
            EXPECT_EQ(order_of(stage.world), c.order) << c.mode << " " << full_update;
        }
    }
}

TEST(Preparation, AMarkShowsOnceInEachWorldThatHoldsTheObject)
{
    Stage3D stage;
    const Shared<J3Material> material = stage.material(0xFF0000FF);
    J3Model& model = stage.add_plane(material, 20);
    J3Light& light = stage.add_light({0, 0, 100});
    J3Camera& camera = *stage.world.active_camera;

    J3World other(*stage.context);
    const Shared<J3Model> twin = J3_CreateModel(*stage.context);
    J3_MakePlane(*twin, material.get(), kFixedOne, kFixedOne);
    J3_AttachObject(other, *twin);
    J3_AttachObject(other, light);
    J3_AttachObject(other, camera);
    // The other world is prepared first, so a mark that the first reader wiped out would be missed
    // by the stage. Its flags are emptied by hand to make each call report only what is new.
    const auto changes = [&] {
        prepare_world(other);
        const bool other_has_changed = std::exchange(other.flags, 0) & kWorldPictureChanged;
        return std::pair(stage.prepare(), other_has_changed);
    };

    // Takes up the changes from building the scene, so that the checks below start from rest.
    changes();
    for (J3ObjectHeader* object :
         std::initializer_list<J3ObjectHeader*>{material.get(), &light, &camera}) {
        mark_changed(*object);
        EXPECT_EQ(changes(), std::pair(true, true));
        EXPECT_EQ(changes(), std::pair(false, false));
    }
    mark_moved(model);
    EXPECT_EQ(changes(), std::pair(true, false));
    // This material is used in neither world, so its mark must not cause a picture.
    mark_changed(*stage.material(0));
    EXPECT_EQ(changes(), std::pair(false, false));
    stage.context->orientation = J3Orientation::half_turn;
    EXPECT_EQ(changes(), std::pair(true, true));
}

TEST(Preparation, OnlyWhatTheFramesCoverIsDrawnAnewUnlessSomethingFillsTheView)
{
    Stage3D stage;
    J3World& world = stage.world;
    stage.add_plane({}, 20, {10, 0, 0});
    // The plane covers 50 to 70 in x and 40 to 60 in y. The rectangle adds one pixel before it and
    // two after.
    const WindowRect around_plane = {49, 39, 23, 23};
    const auto expect_whole_view_until = [&](const auto& end) {
        EXPECT_TRUE(stage.prepare());
        EXPECT_GE(J3_GetBoundRect(world).width, 100);
        end();
        EXPECT_TRUE(stage.prepare());
        EXPECT_EQ(J3_GetBoundRect(world), around_plane);
    };

    const Shared<J3ParticleSys> particles = J3_CreateParticleSys(*stage.context);
    J3_AttachObject(world, *particles);
    J3_FogOn(world, 0, 0, 0, 0, true, kFixedOne);
    expect_whole_view_until([&] { J3_FogOff(world), J3_DeleteWorldObject(world, *particles); });

    set_skybox(world, J3_CreateSkybox(1, 1, 1));
    J3_SetSkyboxMaterial(*world.skybox, stage.material(four_colours()).get());
    expect_whole_view_until([&] { set_skybox(world, nullptr); });

    const Shared<J3Effector> blur = J3_CreateEffector(*stage.context, J3EffectorType::blur);
    J3_AttachObject(world, *blur);
    J3_PlayEffector(*blur, false, 0);
    expect_whole_view_until([&] { J3_StopEffector(*blur), mark_changed(*blur); });

    // The tube is far outside the view. With bones on the GPU its reach is not taken from its
    // frame, so the whole view is drawn; back on the CPU it adds nothing to the rectangle.
    J3Model& tube = stage.add_tree({}, tube_with_bones(), {1000, 0, 0});
    ASSERT_TRUE(J3_SetFramesGPUSkin(*tube.root, true));
    expect_whole_view_until([&] { J3_SetFramesGPUSkin(*tube.root, false); });
}

TEST(Preparation, ATickInWhichThingsOnlyMoveTakesNoMemory)
{
    Stage3D stage;
    std::vector<J3Model*> boxes;
    for (int i = 0; i < 40; ++i) boxes.push_back(&stage.add_box(stage.lit_material(), 5));
    stage.add_light({0, 0, 100});
    const Shared<J3ParticleSys> particles = J3_CreateParticleSys(*stage.context);
    J3_InitializeParticleSys(*particles, 10, kFixedOne, kFixedOne);
    J3_SetParticleSysMaterial(*particles, boxes[0]->root->meshes[0].material.get());
    J3_AttachObject(stage.world, *particles);
    // The first draw lets every buffer grow to its size, before allocations are forbidden.
    stage.draw();

#ifdef KETU_FAILING_ALLOCATIONS
    fail_allocations_after(0);
#endif
    const size_t blocks = live_block_count();
    for (int tick = 0; tick < 5; ++tick) {
        // As 41 is prime, the boxes have 40 different depths in each tick, in another order each
        // time: in the first, box 13 is at -39 and box 14 at -1. The list really has to be sorted
        // anew.
        for (int i = 0; i < 40; ++i) move_to(*boxes[i], {0, 0, -double(i * (tick + 3) % 41)});
        EXPECT_NO_THROW(prepare_world(stage.world));
        EXPECT_EQ(J3_RenderWorld(stage.world), 1);
    }
#ifdef KETU_FAILING_ALLOCATIONS
    fail_allocations_after(-1);
#endif
    // This also holds where allocations cannot be made to fail, but there it notices only blocks
    // that were kept or lost, not those taken and given back.
    EXPECT_EQ(live_block_count(), blocks);
}

}  // namespace
