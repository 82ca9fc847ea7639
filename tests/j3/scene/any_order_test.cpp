// Does to worlds what scripts can do, in any order and with any numbers. Worlds are also drawn and
// hit without a preparation. The checkers judge most of that.

#include <GLES2/gl2.h>

#include "authoring/writers/scenes/scene_file_sample.h"
#include "j3/animation/channel_player.h"
#include "j3/animation/controller.h"
#include "j3/mesh/gpu_skin.h"
#include "j3/render/effector.h"
#include "j3/render/material_target.h"
#include "j3/render/particle_system.h"
#include "j3/render/shadow_map.h"
#include "j3/render/skybox.h"
#include "j3/scene/picking.h"
#include "j3/scene/world_objects.h"
#include "support/hostile/dice.h"
#include "support/players/world_viewer.h"
#include "support/scene_values.h"

namespace {

// Side of the viewer's picture in pixels. dice_.below(kSize) gives 0 to 15, so touches stay inside
// it, and widths of 0 come up too.
constexpr int32_t kSize = 16;

// Keeps a few objects of each kind as a script would, and forgets them.
class Script {
public:
    Script(WorldViewer& viewer, uint32_t seed) : viewer_(viewer), dice_(seed) {}

    // Does one step: picks one of two scenes and runs a random action on its world. The held
    // objects are not tied to that scene, so one taken from the first world is later used with the
    // second, or after its own scene has been replaced.
    void act()
    {
        Shared<J3Scene>& scene = scenes_[dice_.below(2)];
        if (!scene || dice_.one_in(60)) {
            scene = viewer_.make_scene();
            J3f_DecodeScene(*scene, file_);
        }
        // show and use_model are listed twice, so each has two chances in twelve and the others
        // one.
        const auto action = dice_.one_of(
            {&Script::show, &Script::show, &Script::remove, &Script::use_model, &Script::use_model,
             &Script::use_channel, &Script::use_camera, &Script::use_light, &Script::use_material,
             &Script::use_particles, &Script::use_effector, &Script::set_up});
        (this->*action)(scene->world);
    }

private:
    // A quarter of the values are edge cases, an eighth of the rest raw rolls, the others whole
    // numbers. The bare 1 and -1 are the smallest fixed-point steps off zero; 1.0 is kFixedOne.
    VFIXED number()
    {
        if (dice_.one_in(4)) return dice_.one_of({0, 1, -1, INT32_MIN, INT32_MAX, kFixedOne});
        return dice_.one_in(8) ? VFIXED(dice_.roll()) : dice_.between(-40, 40) * kFixedOne;
    }

    // The one that is held, or else one of the world's, or none.
    template <class T>
    T* take(Shared<T>& held, const ObjectList<T>& list)
    {
        // Half the time the held object gives way to one of this world's, or to null if the list
        // is empty. Otherwise it stays, even if it belongs to the other world. The pointer is
        // borrowed from held.
        if (dice_.one_in(2)) held = list.empty() ? nullptr : dice_.one_of(list);
        return held.get();
    }

    void show(J3World& world)
    {
        if (dice_.one_in(2)) prepare_world(world);
        viewer_.draw(world);
        J3_HitTestPoint2D(world, dice_.below(kSize), dice_.below(kSize));
        J3_GetBoundRect(world);
    }

    void remove(J3World& world)
    {
        // An object that the script also holds outlives its removal here, and later actions go on
        // using it.
        const auto one_of = [&](const auto& list) {
            if (!list.empty()) J3_DeleteWorldObject(world, *dice_.one_of(list));
        };
        switch (dice_.below(10)) {
            case 0:
                return one_of(world.models);
            case 1:
                return one_of(world.channels);
            case 2:
                return one_of(world.cameras);
            case 3:
                return one_of(world.lights);
            case 4:
                return one_of(world.controllers);
            case 5:
                return J3_DeleteAllWorldObjects(world, J3ObjectKind(dice_.between(1, 8)));
            case 6:
                return one_of(world.particle_systems);
            case 7:
                return one_of(world.effectors);
            case 8:
                return set_skybox(world, nullptr);
            default:
                // Lets go of what is held but not of the scenes, so objects that a world shares
                // live on there.
                model_ = nullptr, channel_ = nullptr, camera_ = nullptr, light_ = nullptr;
                material_ = nullptr, particles_ = nullptr, effector_ = nullptr;
        }
    }

    void use_model(J3World& world)
    {
        J3Model* const model = take(model_, world.models);
        if (!model) return;
        J3Transform& placement = J3_SetModelTransform(*model);
        // Marked before the switch, since the branches return straight from their calls.
        mark_moved(*model);
        switch (dice_.below(12)) {
            case 0:
                return J3_AttachObject(world, *model);
            case 1:
                return J3_AttachObject(world, *J3_CopyModel(*model));
            // The copy's own Shared ends with this statement, so it lives on only through the
            // world.
            case 2:
                return J3_MakeCube(*model, {}, number(), number(), number());
            case 3:
                return J3_MakePage(*model, nullptr, nullptr, number(), number());
            case 4:
                // The shift drops the fraction: INT32_MAX becomes 32767, while a raw -1 stays -1.
                return turn_page(*model, PageTurn::point, number() >> 16, 0, 0, number() >> 16);
            case 5:
                // material_ is null before the first use_material and again once remove has let go
                // of it.
                return J3_SetFrameAllMaterial(*model->root, material_.get());
            case 6:
                return J3_SetFrameAllCameraMap(*model->root, "other");
            case 7:
                return J3_MulRotate(placement, {number(), number(), number()}, number());
            case 8:
                return J3_MulScale(placement, number(), number(), number());
            case 9:
                return J3_SetTranslate(*model->root, number(), number(), number(), number());
            case 10:
                J3_SetFramesGPUSkin(*model->root, dice_.one_in(2));
                return;
            default:
                J3_SetFrameBillboard(*model->root, true);
                J3_SetFrameDepth(*model->root, number(), dice_.one_in(2));
        }
    }

    void use_channel(J3World& world)
    {
        J3Channel* const channel = take(channel_, world.channels);
        if (!channel) return;
        // front() needs a channel with at least one animation. In two calls of three null is
        // passed on instead.
        J3Animation* const one = dice_.one_in(3) ? &channel->animations.front() : nullptr;
        switch (dice_.below(5)) {
            case 0:
                return J3_AttachObject(world, *J3_CopyChannel(*channel));
            case 1:
                return set_channel_model(*channel, model_.get());
            case 2:
                J3_SetChannelCurFrame(*channel, number(), one);
                return J3_ProcessChannelAtFrame(*channel, one);
            default:
                return J3_PlayChannel(*channel, dice_.one_in(2), number(), number(), one);
        }
    }

    void use_camera(J3World& world)
    {
        J3Camera* const camera = take(camera_, world.cameras);
        if (!camera) return;
        mark_changed(*camera);
        switch (dice_.below(7)) {
            case 0:
                return J3_AttachObject(world, *J3_CopyCamera(*camera));
            case 1:
                // Set without attaching the camera, which may be held from the other world.
                world.sorting_camera = camera;
                return;
            case 2:
                return J3_SetPerspective(*camera, number(), number(), number(), number());
            case 3:
                return J3_SetOrtho(*camera, number(), number(), number(), number());
            case 4:
                return J3_SetOrbit(*camera, number(), number());
            case 5:
                return J3_SetUp(*camera, number(), number(), number());
            default:
                dice_.one_of({J3_SetZoom, J3_SetPitch, J3_SetRatio, J3_SetMoveFB})(*camera,
                                                                                   number());
        }
    }

    void use_light(J3World& world)
    {
        J3Light* const light = take(light_, world.lights);
        if (!light) return;
        mark_changed(*light);
        switch (dice_.below(3)) {
            case 0:
                return J3_AttachObject(world, *J3_CopyLight(*light));
            case 1:
                return J3_SetLightToSpot(*light, {number(), 0, number()}, number(), number());
            default:
                J3_SetShadowMap(*light, {.near = number(), .far = number(), .size = 8});
        }
    }

    void use_material(J3World& world)
    {
        // Materials are not taken from the world. One is made when none is held.
        if (!material_) material_ = J3_CreateMaterial(world.context);
        mark_changed(*material_);
        switch (dice_.below(5)) {
            case 0:
                material_ = J3_CopyMaterial(*material_);
                return;
            case 1:
                material_->effect = {J3EffectKind::reflect, material_->texture, 0.5f};
                return;
            case 2:
                // This must come first, as the next line dereferences the world's skybox.
                set_skybox(world, J3_CreateSkybox(number(), number(), number()));
                return J3_SetSkyboxMaterial(*world.skybox, material_.get());
            default:
                // The world may show this very material.
                if (!J3_BeginMaterialDraw(*material_, dice_.below(kSize), kSize, true)) return;
                // Reached only when the begin call succeeded, which keeps begin and end paired.
                J3_RenderWorld(world);
                J3_EndMaterialDraw(*material_);
        }
    }

    void use_particles(J3World& world)
    {
        if (!take(particles_, world.particle_systems)) {
            particles_ = J3_CreateParticleSys(world.context);
        }
        J3_InitializeParticleSys(*particles_, dice_.between(-1, 20), number(), number());
        J3_SetParticleSysAge(*particles_, dice_.between(-1, 1), dice_.between(-1, 3));
        J3_SetParticleSysMaterial(*particles_, material_.get());
        // The copy takes over as the held one, so it is the copy that is added below.
        if (dice_.one_in(3)) particles_ = J3_CopyParticleSys(*particles_);
        J3_AddParticle(world, *particles_);
    }

    void use_effector(J3World& world)
    {
        // take() runs first in either case; the second test then replaces its choice one time in
        // four.
        if (!take(effector_, world.effectors) || dice_.one_in(4)) {
            effector_ = J3_CreateEffector(world.context, J3EffectorType(dice_.below(7)));
            J3_AttachObject(world, *effector_);
        }
        if (dice_.one_in(4)) effector_ = J3_CopyEffector(*effector_, "copy");
        // Without a fresh copy this often adds an effector that the world already has.
        J3_AddEffector(world, *effector_);
        if (takes_sprite_sheet(*effector_)) effector_->material = material_;
        J3_SetEffectorFBO(*effector_, dice_.below(kSize), kSize);
        J3_AddRippleEffectorPoint(effector_->ripple, dice_.below(kSize), dice_.below(kSize));
        J3_PlayEffector(*effector_, dice_.one_in(2), number());
    }

    void set_up(J3World& world)
    {
        world.z_sort = dice_.between(-1, 7);
        world.full_update = dice_.one_in(3);
        // The fields above are written directly, so the flag is raised by hand.
        world.flags |= kWorldRedrawAll;
        if (dice_.one_in(4)) J3_FogOn(world, 0, number(), number(), number(), true, number());
        // Rolled on its own, so fog may go at once, or be taken off where there is none.
        if (dice_.one_in(2)) J3_FogOff(world);
        if (dice_.one_in(8)) J3_SetViewAspect(world, number(), number());
        if (!dice_.one_in(4)) return;

        // This Shared ends with the call, so the box lives on only through what the world keeps.
        const Shared<J3Controller> box = J3_CreateController(world.context);
        J3_MakeBoxRotation(*box);
        J3_AttachObject(world, *box->model);
        J3_AttachObject(world, *box->channel);
        J3_AttachObject(world, *box);
    }

    WorldViewer& viewer_;
    Dice dice_;
    const FileBytes file_ = SceneFileWriter().scene_file(sample_scene());
    // Members are destroyed in reverse order, so the held objects are let go before the scenes.
    Shared<J3Scene> scenes_[2];
    Shared<J3Model> model_;
    Shared<J3Channel> channel_;
    Shared<J3Camera> camera_;
    Shared<J3Light> light_;
    Shared<J3Material> material_;
    Shared<J3ParticleSys> particles_;
    Shared<J3Effector> effector_;
};

TEST(AnyOrder, ReadsNothingThatHasGoneAndLeavesNothingBehind)
{
    // Counted before the viewer exists and again after the inner block has destroyed it, so blocks
    // kept by viewer, scenes or scripts show as a difference.
    const size_t blocks = live_block_count();
    {
        WorldViewer viewer(kSize);
        for (uint32_t seed = 0; seed < 16; ++seed) {
            Script script(viewer, seed);
            for (int step = 0; step < 300; ++step) script.act();
            // Asked once after 300 steps, so a failure names the seed but not the step.
            EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR}) << "seed " << seed;
        }
    }
    EXPECT_EQ(live_block_count(), blocks);
}

// Draws the scene twice without its figure. The first pass ticks, deletes and draws with no new
// preparation; the second deletes, prepares and draws. The pictures must be equal.
TEST(AnyOrder, WorldThatIsNotPreparedKeepsTheRestOfItsPicture)
{
    WorldViewer viewer(64);
    std::vector<uint8_t> pictures[2];
    for (const bool removes_first : {false, true}) {
        const Shared<J3Scene> scene = viewer.make_scene();
        J3World& world = scene->world;
        J3f_DecodeScene(*scene, SceneFileWriter().scene_file(sample_scene()));
        if (!removes_first) viewer.tick(world);
        ASSERT_TRUE(J3_DeleteWorldObjectByName(world, J3ObjectKind::model, "figure"));
        if (removes_first) prepare_world(world);
        viewer.draw(world);
        pictures[removes_first] = viewer.surface().pixels();
    }
    EXPECT_EQ(largest_difference(pictures[0], pictures[1]), 0);
    // Two blank pictures would be equal too, so the middle pixel must show something.
    EXPECT_GT(viewer.surface().pixel(32, 32).alpha, 0);
}

}  // namespace
