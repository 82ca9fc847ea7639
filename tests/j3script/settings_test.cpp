// Where the methods of models, cameras and lights put them, and that what else is set arrives.

#include <gtest/gtest.h>

#include "j3/engine/resource_registry.h"
#include "j3/render/particle_system.h"
#include "j3/scene/world.h"
#include "j3script/objects/wrappers.h"
#include "support/players/scene_stage.h"

namespace {

// In expect_numbers `source` is a call put after a start; in CanBeRead it is a whole script that
// sets r itself. An array comes back as text joined by commas.
struct Call {
    const char* source;
    const char* result;
};

// The rounded numbers of `result` after each call on new objects.
void expect_numbers(const std::string& start, const std::string& result,
                    std::initializer_list<Call> calls)
{
    // One stage serves the whole list, yet the calls do not add up, because the start runs again
    // before each and makes its objects anew.
    SceneStage stage;
    for (const auto& [source, numbers] : calls) {
        // An empty source leaves an empty statement, so its row reads the start state. Turns go
        // through sines and cosines that need not come out whole, hence the rounding.
        const std::string script = start + source + "; r = " + result +
                                   "; for (i = 0; i < r.length; i++) r[i] = Math.round(r[i]);";
        EXPECT_EQ(stage.result_of(script), numbers) << source;
    }
}

}  // namespace

// The face is moved to 10,20,30 inside the model, so a call on the model acts on that point: 90
// degrees about x take y,z to -z,y, which gives 10,-30,20. Directions and axes need not have
// length 1: 5 along (0, 2, 0) adds 5 to y, not 10. identity() clears what the model itself got and
// leaves the face where it was moved.
TEST(Placement3D, OfModels)
{
    // A part of the model tells where it takes it.
    expect_numbers("m = new Model3D(); m.makeCube(); m.translateXYZ(10, 20, 30, 'face0');",
                   "[m.getX('face0'), m.getY('face0'), m.getZ('face0')]",
                   {
                       {"", "10,20,30"},
                       {"m.setLocalPosX(5)", "15,20,30"},
                       {"m.setLocalPosY(5)", "10,25,30"},
                       {"m.setLocalPosZ(5)", "10,20,35"},
                       {"m.setPosX(5)", "15,20,30"},
                       {"m.setPosY(5)", "10,25,30"},
                       {"m.setPosZ(5)", "10,20,35"},
                       {"m.setScaleX(2)", "20,20,30"},
                       {"m.setScaleY(2)", "10,40,30"},
                       {"m.setScaleZ(2)", "10,20,60"},
                       {"m.setRotateX(90)", "10,-30,20"},
                       {"m.setRotateY(90)", "30,20,-10"},
                       {"m.setRotateZ(90)", "-20,10,30"},
                       {"m.rotationX(90)", "10,-30,20"},
                       {"m.rotationY(90)", "30,20,-10"},
                       {"m.rotationZ(90)", "-20,10,30"},
                       {"m.rotation(90, 0, 0, 5)", "-20,10,30"},
                       {"m.translate(5, 0, 2, 0)", "10,25,30"},
                       {"m.scale(2); m.translateXYZ(1, 2, 3); m.identity()", "10,20,30"},
                   });
    // The local position and the one set by setPosX are kept apart: setPosX(4) leaves getLocalX at
    // 1. Twelve different numbers make a getter that reads a neighbour's field fail.
    expect_numbers(
        "m = new Model3D(); m.setLocalPos(1, 2, 3); m.setPosX(4); m.setPosY(5);"
        "m.setPosZ(6); m.setScaleX(7); m.setScaleY(8); m.setScaleZ(9);"
        "m.setRotateX(10); m.setRotateY(20); m.setRotateZ(30);",
        "[m.getLocalX(), m.getLocalY(), m.getLocalZ(), m.getPosX(), m.getPosY(),"
        " m.getPosZ(), m.getScaleX(), m.getScaleY(), m.getScaleZ(), m.getRotateX(),"
        " m.getRotateY(), m.getRotateZ()]",
        {{"", "1,2,3,4,5,6,7,8,9,10,20,30"}});
}

TEST(Placement3D, OfCameras)
{
    // The eye at z 50 looks at the origin, so forward is -z. Moves and translations shift eye and
    // target together. Yaw and pitch keep the eye and swing the target at its distance of 50.
    // Orbit and zoom keep the target and move the eye, zoom(2) from 50 to 25. The local position
    // setters move the eye alone.
    expect_numbers("c = new Camera3D(); c.setLocalPos(0, 0, 50); c.setLookAt(0, 0, 0);",
                   "[c.getX(), c.getY(), c.getZ(), c.getLookAtX(), c.getLookAtY(), c.getLookAtZ()]",
                   {
                       {"c.moveForward(10)", "0,0,40,0,0,-10"},
                       {"c.moveBackward(10)", "0,0,60,0,0,10"},
                       {"c.moveLeft(10)", "-10,0,50,-10,0,0"},
                       {"c.moveRight(10)", "10,0,50,10,0,0"},
                       {"c.moveUp(10)", "0,10,50,0,10,0"},
                       {"c.moveDown(10)", "0,-10,50,0,-10,0"},
                       {"c.yaw(90)", "0,0,50,-50,0,50"},
                       {"c.pitch(90)", "0,0,50,0,50,50"},
                       {"c.orbit(90)", "0,-50,0,0,0,0"},
                       {"c.orbit(0, 90)", "50,0,0,0,0,0"},
                       {"c.zoom(2)", "0,0,25,0,0,0"},
                       {"c.translate(5, 2, 0, 0)", "5,0,50,5,0,0"},
                       {"c.translateXYZ(1, 2, 3)", "1,2,53,1,2,3"},
                       {"c.setLocalPosX(7); c.setLocalPosY(8)", "7,8,50,0,0,0"},
                   });
    // The first row also pins the defaults of a new camera: 60, 10, 5000 and 1. The up vector is
    // read back with length 1, so 5,0,0 becomes 1,0,0.
    expect_numbers(
        "c = new Camera3D(); c.setLocalPos(1, 2, 3); c.setLookAt(1, 2, 0);",
        "[c.getLocalX(), c.getLocalY(), c.getLocalZ(), c.getUpX(), c.getUpY(), c.getUpZ(),"
        " c.getFov(), c.getNear(), c.getFar(), c.getRatio()]",
        {
            {"c.roll(90)", "1,2,3,-1,0,0,60,10,5000,1"},
            {"c.setUp(5, 0, 0); c.setFov(30); c.setNear(2); c.setFar(80); c.setRatio(3)",
             "1,2,3,1,0,0,30,2,80,3"},
        });
}

TEST(Placement3D, OfLights)
{
    // Unlike a model, a light has one position, whichever getter reads it. 5 along (0, 0, 2)
    // brings z from 3 to 8, and identity() drops even the position given to the constructor.
    expect_numbers("l = new Light3D('l', 1, 2, 3);",
                   "[l.getX(), l.getY(), l.getZ(), l.getLocalX(), l.getLocalY(), l.getLocalZ()]",
                   {
                       {"l.setLocalPos(4, 5, 6)", "4,5,6,4,5,6"},
                       {"l.setLocalPosX(7); l.setLocalPosY(8); l.setLocalPosZ(9)", "7,8,9,7,8,9"},
                       {"l.translate(5, 0, 0, 2)", "1,2,8,1,2,8"},
                       {"l.translateXYZ(1, 2, 3)", "2,4,6,2,4,6"},
                       {"l.identity()", "0,0,0,0,0,0"},
                   });
}

TEST(Settings3D, CanBeRead)
{
    SceneStage stage;
    // Taking off 0xFF000000 removes the opaque alpha, so 0xFF00FF00 reads 65280; a getter that
    // gave a negative signed number would fail. The particle is read from its clone, which must
    // carry the values over. With its one light off, the scene answers null and not an empty
    // array.
    const Call calls[] = {
        {"m = new Material3D(); m.setEmission(0xFF0000FF); m.setAmbient(0xFF00FF00);"
         "m.setDiffuse(0xFFFF0000); m.setSpecular(0xFFFFFF00); m.setShadeMode(1);"
         "m.setShadowReceiver(false);"
         "r = [m.getEmission() - 0xFF000000, m.getAmbient() - 0xFF000000,"
         "     m.getDiffuse() - 0xFF000000, m.getSpecular() - 0xFF000000, m.getShadeMode(),"
         "     m.getShadowReceiver()];",
         "255,65280,16711680,16776960,1,false"},
        {"l = new Light3D(); l.setAmbient(0xFF0000FF); l.setDiffuse(0xFF00FF00);"
         "l.setSpecular(0xFFFF0000);"
         "r = [l.getAmbient() - 0xFF000000, l.getDiffuse() - 0xFF000000,"
         "     l.getSpecular() - 0xFF000000];",
         "255,65280,16711680"},
        {"t = new TextMaterial3D('t', 20, 20); t.setFontFace('f'); t.setFontHeight(9);"
         "t.setFontColor(255); t.setAlign(1); t.setLeading(3); t.setPosition(4, 5);"
         "t.setBold(); t.setMultiline(); t.setWordwrap();"
         "r = [t.getFontFace(), t.getFontHeight(), t.getFontColor(), t.getAlign(), t.getLeading(),"
         "     t.getYPosition(), t.isBold(), t.isMultiline(), t.isWordwrap()];",
         "f,9,255,1,3,5,true,true,true"},
        {"p = new Particle3D(); p.setPos(1, 2, 3); p.setRotation(4, 5, 6); p = p.clone();"
         "r = [p.getX(), p.getY(), p.getZ(), p.getRotationX(), p.getRotationY(),"
         "     p.getRotationZ()];",
         "1,2,3,4,5,6"},
        {"s = new Scene3D(); s.attachModelFile('arm.j3m'); c = s.attachChannelFile('wave.j3a');"
         "c.play(true, 0, 8, 'hand'); r = [c.getName(), c.isPlaying()]; c.stop(); "
         "r.push(c.isPlaying());"
         "c.play(true, 0, 8, 'hand'); s.stopAllAnimations(); r.push(c.isPlaying());",
         "wave,true,false,false"},
        {"s = new Scene3D(); l = s.addLight(new Light3D()); l.deactivateLight();"
         "r = [s.getActivatedLight()]; l.activateLight(); r.push(s.getActivatedLight().length);"
         "l.setSpot(); l.clearSpot(); r.push(l.setShadowMap());",
         "null,1,false"},
    };
    stage.add_sample_files();
    for (const auto& [source, values] : calls) EXPECT_EQ(stage.result_of(source), values) << source;
}

TEST(Settings3D, OfASceneReachItsWorld)
{
    SceneStage stage;
    stage.show("s = new Scene3D();");
    // These references stay bound to the engine's own objects, so the second check sees what
    // setState wrote without asking for the world again.
    const J3World& world = engine_object_of<J3Scene>(stage.player().value("s"))->world;
    const auto& loads = *world.context.resources;
    const auto settings = [&] {
        return std::tuple(world.full_update, world.frustum_cull, world.depth_test, world.z_sort,
                          world.lighting, loads.lazy_loads_per_call, loads.frame_budget);
    };
    EXPECT_EQ(settings(), std::tuple(false, true, false, 3, true, 1, 50));
    stage.show(
        "s.setState('FullUpdate', 1); s.setState('FrustumCull', 0); s.setState('DepthTest', 1);"
        "s.setState('ZSort', 5); s.setState('Light', 0); s.setState('LazyLoad', 4);"
        "s.setState('MinFrameRate', 25);");
    // Each value differs from its default above, so a state that does not arrive fails.
    // MinFrameRate arrives as the time for one frame: 1000 / 25 = 40.
    EXPECT_EQ(settings(), std::tuple(true, false, true, 5, false, 4, 40));
}

TEST(Settings3D, OfAModelTurnItToTheCameraAndProjectItsPicture)
{
    SceneStage stage;
    stage.add_sample_files();
    // The flag is red and green above, blue below. It must not be one-sided, or nothing would show
    // once the eye is behind it. The corner covers the upper left quarter, in front of the larger
    // tile.
    stage.show(R"(
        s = flat_scene(this, 100, 100); eye = s.getActivatedCamera();
        flag = new Material3D(); flag.loadFile("flag.tga"); flag.setOneSide(false);
        m = tile(s, flag, 0, 0, 100, 100);
        corner = tile(s, flag, -25, 25, 50, 50); corner.setPosZ(1);
    )");
    // The steps build on one another. With the camera map the corner shows the part of the flag
    // that lies there in the whole view, its red quarter; without it, the whole flag within 50
    // pixels. From behind, left and right swap, rgbb to grbb, until the billboard turns the model
    // to the eye.
    const struct {
        const char* call;
        int side;  // of the area from the upper left
        const char* quarters;
    } steps[] = {
        {"corner.setCameraMap('eye');", 50, "rrrr"},
        {"corner.removeCameraMap();", 50, "rgbb"},
        {"corner.setVisible(false); eye.orbit(0, 180);", 100, "grbb"},
        {"m.setBillboard();", 100, "rgbb"},
        {"m.setBillboard(false);", 100, "grbb"},
    };
    for (const auto& [call, side, quarters] : steps) {
        stage.show(call);
        EXPECT_EQ(stage.quarters(0, 0, side, side), quarters) << call;
    }
}

TEST(Settings3D, OfParticlesReachTheEmitter)
{
    SceneStage stage;
    stage.show(
        "p = new Particle3D(); p.setSize(1, 2); p.setSpeed(3); p.setVariation(4);"
        "p.setTumble(5, 6, 7, 8); p.setAge(20, 40); p.setFade(9, 10); p.setRandom(false);"
        "p.setVisible(false, false); p.setRect(1, 1, 5, 5); p.clearRect();"
        "p.setParticleRotation(0, 0, 90);");
    const auto& p = *engine_object_of<J3ParticleSys>(stage.player().value("p"));
    // Scripts pass plain numbers and the engine keeps these in fixed point, so 3 is stored as 3 *
    // kFixedOne. Ages and fades are stored as they come and compared without it.
    const auto whole = [](VFIXED number) { return number / kFixedOne; };
    EXPECT_EQ(std::tuple(whole(p.width), whole(p.height), whole(p.speed), whole(p.variation),
                         whole(p.tumble_rate), whole(p.tumble_axis.z), p.life_minimum,
                         p.life_maximum, p.fade_in, p.fade_out),
              std::tuple(1, 2, 3, 4, 5, 8, 20, 40, 9, 10));
    EXPECT_FALSE(p.is_random || p.is_visible || p.is_processing);
    // A rectangle was set before, so a width of 0 means that clearRect took it back.
    EXPECT_EQ(p.scissor_width, 0);
    EXPECT_EQ(p.particle_rotation[1], kFixedOne) << "x has become y";
}

TEST(Settings3D, OfTheSkyShow)
{
    SceneStage stage;
    stage.add_sample_files();
    stage.show(
        "s = new Scene3D(this); s.setView(100, 100); s.addCamera(new Camera3D());"
        "m = new Material3D(); m.loadFile('red.tga'); s.applySkybox(200); s.setSkyboxMaterial(m);");
    EXPECT_EQ(stage.quarters(0, 0, 100, 100), "rrrr");
    // The calls run in this order on one scene. The sky is shown again before clearSkybox, so the
    // last empty picture comes from the clearing and not from the earlier hiding.
    for (const auto& [call, colours] :
         {std::pair("setSkyboxVisible(false)", "...."), std::pair("setSkyboxVisible()", "rrrr"),
          std::pair("clearSkybox()", "....")}) {
        stage.show(std::string("s.") + call + ";");
        EXPECT_EQ(stage.quarters(0, 0, 100, 100), colours) << call;
    }
}

TEST(Settings3D, OfAPageFoldItAndCastAShadowOnlyWithAMaterial)
{
    SceneStage stage;
    stage.show(R"(
        box(this, "table", 0, 0, 0, 100, 100);
        s = flat_scene(clip_at(this, "c", 0, 0), 100, 100);
        p = s.addModel(new Model3D()); p.makePage(paint(RED), null, 40, 80); p.setPosX(-20);
        copy = s.addModel(p.clone()); copy.setMaterial(paint(BLUE), "root"); copy.setPosX(20);
    )");
    // Each letter stands for 10 pixels. The page is 40 wide and centred 20 left of the middle, so
    // it covers 10 to 50, the four r; its copy covers 50 to 90.
    EXPECT_EQ(stage.row(20), "krrrrbbbbk");
    stage.show("p.flipPage(2, 20, 0, -4, 0);");
    EXPECT_EQ(stage.row(20), "krrkkbbbbk");
    // Material 1 draws where the fold had let the black table show, in the fourth column. The copy
    // was cloned before this, so its own fold below shows no green.
    stage.show("g = paint(GREEN); g.setOneSide(false); p.setMaterial(g, 'root', 1);");
    EXPECT_EQ(stage.row(20), "krrgkbbbbk");
    stage.show("copy.flipPage(2, 20, 0, -4, 0);");
    EXPECT_EQ(stage.row(20), "krrgkbbkkk");
}
