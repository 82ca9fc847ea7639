/*
 * Checks the drawing of whole worlds by reading single pixels and comparing them with colours
 * worked out by hand. A test builds a scene on the stage, then either draws it in one go or
 * prepares and renders it separately, when what happens between the two matters. The usual camera
 * stands at z = 50 and sees 100 by 100 units at z = 0, so coordinates there are pixels from the
 * middle, with y upwards. Closer things appear larger and farther ones smaller, which explains
 * several of the odd looking points.
 */
#include "j3/render/world_renderer.h"

#include <GLES2/gl2.h>
#include <gtest/gtest.h>

#include "j3/animation/key_tracks.h"
#include "j3/mesh/gpu_skin.h"
#include "j3/mesh/mesh_draw.h"
#include "j3/render/full_screen_quad.h"
#include "j3/render/shadow_map.h"
#include "j3/render/skybox.h"
#include "j3/surface/shader.h"
#include "support/pixel_assertion.h"
#include "support/players/stage_3d.h"

namespace {

// The bytes of the colour are red, green and blue from the top; the lowest does not matter to the
// pictures made here, so 0xFF000000 shows as solid red.
PlainPicture all_of(uint32_t colour)
{
    return paint_picture(1, 1, 3, [=](auto...) { return colour; });
}

class WorldPass : public testing::Test {
protected:
    // +X red, -X green, +Y and -Y black, +Z yellow, -Z blue.
    void add_sky(double size)
    {
        set_skybox(world, J3_CreateSkybox(fixed(size), fixed(size), fixed(size)));
        const Shared<J3Material> faces =
            stage.sky_material({all_of(0xFF000000), all_of(0x00FF0000), all_of(0), all_of(0),
                                all_of(0xFFFF0000), all_of(0x0000FF00)});
        faces->texture->is_smooth = false;
        J3_SetSkyboxMaterial(*world.skybox, faces.get());
    }

    Stage3D stage;
    J3World& world = stage.world;
};

TEST_F(WorldPass, StaysInsideViewportAndScissorAndLeavesGLToTheVectorLibrary)
{
    // The front of the box lies in z = 0 and more than fills the view, so its edges can only come
    // from the viewport and the scissor. The emission makes it red under any light.
    stage.add_box(stage.lit_material(0xFF0000FF), 1000, {0, 0, -500})
        .root->meshes[0]
        .material->shade->emission.x = kFixedOne;
    stage.add_light({0, 0, 50});
    world.depth_test = true;
    J3_SetViewport(world, 50, 50, 40, 40);
    J3_SetScissorRect(world, WindowRect{0, 70, 100, 30});
    // Prepared before the GL state is disturbed, so that rendering alone has to put it right.
    stage.prepare();

    // What others may have left.
    glEnable(GL_STENCIL_TEST);
    glStencilFunc(GL_NEVER, 0, 0);
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glFrontFace(GL_CW);
    glActiveTexture(GL_TEXTURE3);
    // The stencil test rejects every pixel, the mask blocks every colour, and the turned winding
    // makes front faces count as back faces. Rendering has to undo each of them.
    stage.render();
    // The viewport covers 50 to 90 both ways and the scissor starts at y = 70. The first point is
    // window pixel (70, 80), inside both; the second, (70, 60), lies only in the viewport, and the
    // third, (40, 80), only in the scissor.
    EXPECT_TRUE(shows(stage.at(20, 30), kRed));
    EXPECT_TRUE(shows(stage.at(20, 10), kWhite));
    EXPECT_TRUE(shows(stage.at(-10, 30), kWhite));

    // Both squares wind the same way, so the hole appears only under the even-odd rule. The corner
    // at (-45, -45) lies outside viewport and scissor, and is painted only if neither is left
    // behind.
    stage.canvas.fill(
        stage.canvas.path("M 0 0 L 100 0 L 100 100 L 0 100 Z M 40 40 L 60 40 L 60 60 L 40 60 Z"),
        stage.canvas.color(0x00FF00FF));
    EXPECT_TRUE(shows(stage.at(20, 30), kGreen));
    EXPECT_TRUE(shows(stage.at(-45, -45), kGreen));
    EXPECT_TRUE(shows(stage.at(-5, -5), kWhite));
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
}

TEST_F(WorldPass, DepthIsTestedForTheWorldOrForThoseWhoAsk)
{
    world.z_sort = 0;
    J3Model& far = stage.add_plane(stage.material(0x0000FFFF), 60, {0, 0, -10});
    J3Model& near = stage.add_plane(stage.material(0xFF0000FF), 20);
    stage.draw();
    EXPECT_TRUE(shows(stage.at(0, 0), kBlue)) << "the older model is drawn last";

    // One plane asks through its model and the other through its frame; either must be enough.
    far.wants_depth_test = near.root->wants_depth_test = true;
    stage.draw();
    EXPECT_TRUE(shows(stage.at(0, 0), kRed));

    // Nobody else clears the depth.
    far.wants_depth_test = near.root->wants_depth_test = false;
    world.depth_test = true;
    // If the depths of the last picture were kept, the red plane's old place at z = 0 would reject
    // both planes now.
    move_to(near, {0, 0, -20});
    stage.prepare();
    stage.render();
    EXPECT_TRUE(shows(stage.at(0, 0), kBlue));
}

TEST_F(WorldPass, FollowsTheTurnOfTheScreenAndBillboardsFollowTheCamera)
{
    J3Model& plane = stage.add_plane(stage.material(four_colours()), 80);
    world.active_camera->name = "projector";
    const struct {
        J3Orientation orientation;
        Pixel upper_left;
    } cases[] = {{J3Orientation::quarter_turn, kGreen},      {J3Orientation::half_turn, kBlack},
                 {J3Orientation::three_quarter_turn, kBlue}, {J3Orientation::mirrored_in_x, kGreen},
                 {J3Orientation::mirrored_in_y, kBlue},      {J3Orientation::upright, kRed}};
    // The upright case comes last on purpose: it leaves the context unturned for the checks after
    // the loop.
    for (const auto& c : cases) {
        stage.context->orientation = c.orientation;
        for (const bool is_billboard : {false, true}) {
            for (const char* const projector : {"", "projector"}) {
                J3_SetFrameBillboard(*plane.root, is_billboard);
                J3_SetFrameCameraMap(*plane.root, projector);
                stage.draw();
                EXPECT_TRUE(shows(stage.at(-20, 20), c.upper_left))
                    << int(c.orientation) << is_billboard << projector;
            }
        }
    }

    // From here the plane would be seen edge-on, as a mere line, if it did not turn to the new
    // camera.
    stage.add_camera({50, 0, 0}, 90);
    J3_SetFrameBillboard(*plane.root, true);
    for (const bool full_update : {false, true}) {
        world.full_update = full_update;
        stage.draw();
        EXPECT_TRUE(shows(stage.at(-20, 20), kRed));
    }
}

TEST_F(WorldPass, LightsAddUpPerVertexAndPerPixel)
{
    const Shared<J3Material> material = stage.lit_material(0x804000FF);
    material->shade->ambient = {0, 0, fixed(0.25), 0};
    material->shade->emission = {0, fixed(0.25), 0, 0};
    stage.add_plane(material, 4);
    stage.add_plane(stage.material(0x00FF00FF), 10, {-30, 0, 0});

    // From 60 degrees aside, half of the diffuse colour comes back.
    stage.add_light({866, 0, 500});
    for (const J3ShadeMode mode : {J3ShadeMode::phong, J3ShadeMode::gouraud}) {
        material->shade->mode = mode;
        stage.draw();
        EXPECT_TRUE(shows(stage.at(0, 0), Pixel{64, 96, 64}));
        EXPECT_TRUE(shows(stage.at(-30, 0), kGreen))
            << "a material without a shade keeps its colour";
    }

    // The emission counts once, and only the newest sixteen lights do at all.
    for (int count = 2; count <= 17; ++count) {
        stage.add_light({0, 0, 1000}).intensity = fixed(0.0625);
        if (count != 5 && count != 17) continue;
        stage.draw();
        EXPECT_TRUE(shows(stage.at(0, 0), count == 5 ? Pixel{96, 112, 80} : Pixel{128, 128, 64}));
    }

    world.lighting = false;
    // This colour is written as ARGB and therefore blue, unlike the RGBA that the stage takes.
    material->colour = colour_of_argb(0xFF0000FF);
    stage.draw();
    EXPECT_TRUE(shows(stage.at(0, 0), kBlue));
}

TEST_F(WorldPass, ASpotLightsItsConeAndTheBackOfATwoSidedSurface)
{
    const Shared<J3Material> material = stage.lit_material(0xFF0000FF);
    material->is_one_sided = false;
    material->shade->specular = {0, kFixedOne, 0, 0};
    material->shade->specular_level = fixed(0.5);
    // This plane shows its back, which a one-sided material would not draw, and which must be lit
    // as if its normal faced the light.
    turn_to(stage.add_plane(material, 4), {0, 180, 0});
    stage.add_plane(material, 4, {40, 0, 0});
    stage.add_spot({0, 0, 100}, {0, 0, 0}, 30);

    for (const J3ShadeMode mode : {J3ShadeMode::gouraud, J3ShadeMode::phong}) {
        material->shade->mode = mode;
        stage.draw();
        // Light and view both meet the surface head-on, so diffuse red is full and specular green
        // has its level of one half. The second plane is 40 off the axis at a distance of 100,
        // about 22 degrees, while the cone ends at 15.
        EXPECT_TRUE(shows(stage.at(0, 0), Pixel{255, 127, 0}));
        EXPECT_TRUE(shows(stage.at(40, 0), kBlack));
    }
}

TEST_F(WorldPass, BumpsTiltTheSurfaceAlsoOfMeshesWithoutTangents)
{
    const Shared<J3Material> material = stage.lit_material();
    material->effect = {J3EffectKind::bump, stage.texture(all_of(0xFF80FF00)), 1,
                        0};  // 45 degrees to +x
    stage.add_plane(material, 10, {0, 20, 0});
    stage.add_box(material, 10, {0, -20, 0});
    J3Light& light = stage.add_light({10000, 0, 10000});
    // The texel stands for the normal (1, 0, 1), which points straight at the light first. With x
    // negated, the light comes in at a right angle to it and gives nothing.
    for (const int32_t brightness : {255, 0}) {
        stage.draw();
        EXPECT_NEAR(stage.at(0, 20).red, brightness, 3);
        // The front of the box is at z = 5, nearer to the camera, so its middle appears at -20 *
        // 50 / 45, about -22.
        EXPECT_NEAR(stage.at(0, -22).red, brightness, 3);
        light.place.offset.x *= -1;
    }
}

TEST_F(WorldPass, FogThickensWithDistanceAndItsBackgroundHidesNothing)
{
    world.depth_test = true;
    stage.add_plane(stage.material(0xFF0000FF), 10, {0, 0, -150});
    J3_FogOn(world, 0x0000FF00, fixed(0.5), fixed(100), fixed(200), true, fixed(0.5));
    stage.draw();
    // The plane is 200 from the camera and the fog runs from 100 over a length of 200. Half of its
    // density of 0.5 is a quarter: red falls to 191 and blue rises to 64.
    EXPECT_TRUE(shows(stage.at(0, 0), Pixel{191, 0, 64}))
        << "halfway to an end at 300, where it is half";
    EXPECT_TRUE(shows(stage.at(40, 40), Pixel{127, 127, 255}));

    J3_FogOn(world, 0x0000FF00, kFixedOne, fixed(100), fixed(100), false, kFixedOne);
    // Now the fog is complete at 100 + 100 = 200, exactly where the plane is. Without a
    // background, the empty part of the view stays white.
    stage.draw();
    EXPECT_TRUE(shows(stage.at(0, 0), kBlue));
    EXPECT_TRUE(shows(stage.at(40, 40), kWhite));
}

TEST_F(WorldPass, TheSkyStandsBehindEverythingAndSurfacesMirrorIt)
{
    world.depth_test = true;
    add_sky(200);
    // At a distance of 550 the plane's centre appears at 400 * 50 / 550, about 36. The sky reaches
    // only 100 from its middle, so a depth test against it would hide the plane.
    stage.add_plane(stage.material(0x00FF00FF), 100, {0, 400, -500});
    const Shared<J3Material> mirror = stage.material(0x000000FF);
    stage.add_plane(mirror, 10);
    turn_to(stage.add_plane(mirror, 10, {0, -15, 0}), {0, 45, 0});

    mirror->effect = {J3EffectKind::reflect, {}, 0.5f, 1};
    stage.draw();
    EXPECT_TRUE(shows(stage.at(20, 0), kBlue));
    EXPECT_TRUE(shows(stage.at(0, 36), kGreen)) << "it stands outside the box";
    // The flat mirror sends the view back to +Z, which is yellow, and the one turned by 45 degrees
    // sends it aside to +X, which is red. A strength of 0.5 over a black material halves both.
    EXPECT_TRUE(shows(stage.at(0, 0), Pixel{127, 127, 0}));
    EXPECT_TRUE(shows(stage.at(0, -15), Pixel{127, 0, 0}));

    // With a ratio of 1 the ray goes on unbent, so the surface shows half of the blue behind it.
    mirror->effect->kind = J3EffectKind::refract;
    stage.draw();
    EXPECT_TRUE(shows(stage.at(0, 0), Pixel{0, 0, 127}));

    // A half turn about y, which brings the yellow +Z face before the camera.
    world.skybox->material->texture->matrix =
        matrix_of_columns({-kFixedOne, 0, 0}, {0, kFixedOne, 0}, {0, 0, -kFixedOne});
    stage.draw();
    EXPECT_TRUE(shows(stage.at(20, 0), Pixel{255, 255, 0}));

    // Without a sky, a surface mirrors its own picture.
    set_skybox(world, nullptr);
    mirror->effect = {J3EffectKind::reflect, stage.texture(all_of(0x00FF0000)), 1, 1};
    stage.draw();
    EXPECT_TRUE(shows(stage.at(0, 0), kGreen));
}

TEST_F(WorldPass, NothingRefractsASkyOfOneFlatPicture)
{
    set_skybox(world, J3_CreateSkybox(fixed(200), fixed(200), fixed(200)));
    J3_SetSkyboxMaterial(*world.skybox, stage.material(all_of(0x00FF0000)).get());
    const Shared<J3Material> glass = stage.material(0xFF0000FF);
    stage.add_plane(glass, 20);
    // Refraction alone leaves the glass its own red; the combined kind still reflects the green
    // sky.
    for (const auto& [kind, colour] :
         {std::pair{J3EffectKind::refract, kRed}, {J3EffectKind::reflect_and_refract, kGreen}}) {
        glass->effect = {kind, {}, 1, 0.7f};
        stage.draw();
        EXPECT_TRUE(shows(stage.at(0, 0), colour)) << uint32_t(kind);
    }
}

TEST_F(WorldPass, EachFrameHasItsOwnProjectorAlsoWithOneMaterial)
{
    world.active_camera->name = "projector";
    const Shared<J3Material> material = stage.material(four_colours());
    const auto add = [&](double x, double y, const char* camera) {
        J3_SetFrameCameraMap(*stage.add_plane(material, 20, {x, y, 0}).root, camera);
    };
    // A projected plane shows the part of the picture that lies there in the whole view, while the
    // name of no camera leaves a plane its own mapping. Each point would show another colour under
    // the wrong one: (20, 30) is green in the view but in the upper left, red quarter of its
    // plane. The unprojected plane sits between the others, so a projector carried over from a
    // neighbour shows up.
    add(-25, -25, "projector");
    add(25, -25, "nobody");
    add(25, 25, "projector");
    add(-25, 25, "projector");
    stage.draw();
    EXPECT_TRUE(shows(stage.at(-20, 20), kRed));
    EXPECT_TRUE(shows(stage.at(20, 30), kGreen));
    EXPECT_TRUE(shows(stage.at(20, -20), kRed)) << "its own upper left";
    EXPECT_TRUE(shows(stage.at(-30, -20), kBlue));
}

TEST_F(WorldPass, BonesBendAMeshAlikeOnTheCpuAndTheGpu)
{
    J3Model& tube =
        stage.add_tree(stage.lit_material(0xFF0000FF),
                       tube_with_bones({.radius = 5, .height = 60, .bones = 3}), {0, -30, 0});
    // Everything above the second bone now points to -x. The place where the straight tube ended,
    // at (0, 25), becomes empty, and (-25, -10) is covered.
    J3_SetRotateZ(J3_SetFrameTransform(*find_frame(tube, "bone1")), fixed(90));
    // A mesh without bones that shares the material; it must not take over the bones of the tube.
    stage.add_plane(tube.root->meshes[0].material, 10, {35, 35, 0});
    stage.add_light({0, 0, 1000});
    stage.draw();
    const std::vector<uint8_t> on_cpu = stage.canvas.surface().pixels();
    EXPECT_TRUE(shows(stage.at(0, 25), kWhite));
    EXPECT_EQ(stage.at(-25, -10).green, 0);

    ASSERT_TRUE(J3_SetFramesGPUSkin(*tube.root, true));
    stage.draw();
    const std::vector<uint8_t> on_gpu = stage.canvas.surface().pixels();
    int differing = 0;
    // The two ways round differently, so two levels in a channel are allowed, and a few bytes
    // along the edges may differ more.
    for (size_t i = 0; i < on_cpu.size(); ++i) differing += std::abs(on_cpu[i] - on_gpu[i]) > 2;
    EXPECT_LT(differing, 20);

    // Thirteen bones are more than the GPU way accepts, and the call says so instead of switching.
    EXPECT_FALSE(
        J3_SetFramesGPUSkin(*stage.add_tree({}, tube_with_bones({.bones = 13})).root, true));
}

TEST(GpuSkin, KeepsTheFourHeaviestInfluences)
{
    const Influence six[] = {{0, fixed(0.125)}, {1, fixed(0.0625)},  {2, fixed(0.125)},
                             {3, fixed(0.125)}, {4, fixed(0.03125)}, {5, fixed(0.125)}};
    // The first four fill the slots. Bone 4 is lighter than all of them and is dropped; bone 5
    // replaces bone 1, the lightest, in its slot. The weights kept add up to 0.5, so each is
    // doubled to 0.25.
    const GpuInfluences kept = strongest_influences(six);
    EXPECT_EQ(kept.bones, (std::array{fixed(0), fixed(5), fixed(2), fixed(3)}));
    EXPECT_EQ(kept.weights, (std::array{fixed(0.25), fixed(0.25), fixed(0.25), fixed(0.25)}));
    // Four influences or fewer pass unchanged. These add up to only 0.4375, and yet 0.0625 is not
    // scaled up.
    EXPECT_EQ(strongest_influences(std::span(six).first(4)).weights[1], fixed(0.0625));
}

TEST_F(WorldPass, DrawsTheVerticesThatAMeshShowsNow)
{
    J3Model& model = stage.add_plane(stage.material(0xFF0000FF), 20);
    J3Mesh& mesh = model.root->meshes[0];
    Vector<VECTOR3> shifted = mesh.base->positions;
    for (VECTOR3& position : shifted) position.x += fixed(30);
    stage.draw();

    // The count sizes the record of every key, so it has to match the positions stored below.
    const VertexSetHeader counts = {.position_count = uint32_t(shifted.size())};
    J3_SetNumKeys(mesh.vertex_set_keys, Track::vertex_set, 2, counts.record_size());
    J3_SetKeyVcache(*mesh.vertex_set_keys, 0, {mesh.base->positions, {}, {}});
    J3_SetKeyVcache(*mesh.vertex_set_keys, 50, {shifted, {}, {}});
    // This is the index of a key, not a time: it selects the set stored at 50.
    mesh.vertex_set = 1;
    mark_changed(model);
    stage.draw();
    EXPECT_TRUE(shows(stage.at(0, 0), kWhite));
    EXPECT_TRUE(shows(stage.at(30, 0), kRed));

    mesh.vertex_set_keys = nullptr;
    // A morph adds the weighted difference from the base, so a weight of -1 turns the shift of +30
    // into -30. The keys are taken away first, to let the morph act on the base positions.
    mesh.base->morph = {
        .weights = {-kFixedOne}, .positions = shifted, .normals = mesh.base->normals};
    mark_changed(model);
    stage.draw();
    EXPECT_TRUE(shows(stage.at(30, 0), kWhite));
    EXPECT_TRUE(shows(stage.at(-30, 0), kRed));
}

TEST_F(WorldPass, APictureAModelAndItsDepthCanBeDrawnAlone)
{
    J3Model& chosen = stage.add_plane(stage.material(0xFF0000FF), 20, {-25, 0, 0});
    stage.add_plane(stage.material(0x00FF00FF), 20, {25, 0, 0});
    const J3Texture background = stage.texture(all_of(0x0000FFFF));
    stage.prepare();

    const ShaderScope scope(*stage.context);
    // The background fills the view, so blue at the place of the second plane proves that only the
    // chosen model was drawn.
    J3_RenderTexture(*background.base);
    J3_Begin(*world.active_camera);
    J3_RenderModel(world, chosen);
    EXPECT_TRUE(shows(stage.at(-25, 0), Pixel{255, 0, 0}));
    EXPECT_TRUE(shows(stage.at(25, 0), Pixel{0, 0, 255}));

    // This must come before the next two calls, which work with the shader that the context holds
    // at that moment. Depth is written as grey, and since the red plane had no green at all, any
    // green there comes from this pass.
    ASSERT_TRUE(J3_SetShaderDepth(*world.active_camera));
    J3_ShaderApplyTransformMatrix(*stage.context->shader);
    draw_mesh_positions(*stage.context->shader, chosen.root->meshes[0]);
    EXPECT_GT(stage.at(-25, 0).green, 0);
    EXPECT_EQ(stage.at(-25, 0).green, stage.at(-25, 0).red);
}

TEST_F(WorldPass, AWorldThatIsNotPreparedAgainKeepsWhatIsLeftOfItsPicture)
{
    J3Model& leaving = stage.add_plane(stage.material(0xFF0000FF), 20, {-30, 0, 0});
    J3Model& reshaped = stage.add_plane(stage.material(0x00FF00FF), 20);
    stage.add_plane(stage.material(0x0000FFFF), 20, {30, 0, 0});
    stage.prepare();

    // The draw list still dates from before both changes, so rendering must not follow its entries
    // to frames that are gone. The untouched third plane still has to appear.
    J3_DeleteWorldObject(world, leaving);
    J3_MakeBox(reshaped, nullptr, kFixedOne, kFixedOne, kFixedOne);
    stage.render();
    EXPECT_TRUE(shows(stage.at(-30, 0), kWhite));
    EXPECT_TRUE(shows(stage.at(30, 0), kBlue));

    J3_DeleteAllWorldObjects(world, J3ObjectKind::camera);
    // With no camera left there is nothing to render from, which is reported as 0 instead of
    // failing.
    EXPECT_EQ(J3_RenderWorld(world), 0);
}

}  // namespace
