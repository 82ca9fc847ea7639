// Where scenes lie, and when they are drawn anew.

#include <gtest/gtest.h>

#include "display/render/draw_walk.h"
#include "j3script/stage/scene_view.h"
#include "script/script_engine.h"
#include "support/players/scene_stage.h"

namespace {

// The colour of the model that is hit, or "none".
std::string hit_at(SceneStage& stage, int x, int y)
{
    // The number and the node's name join into one text: red, 0xFF0000, hit at the root gives
    // "16711680root".
    return stage.result_of("h = s.hitTestPoint2D(" + std::to_string(x) + ", " + std::to_string(y) +
                           "); r = h ? h[0].getMaterial().getColor() + h[1] : 'none';");
}

}  // namespace

// The scene takes its place from the position of its clip and from the parents and stage above it,
// but not from the clip's own scale, rotation or alpha. On a screen of 300 by 200 the movie is
// doubled and centred, so x is 50 + 10 * 2 = 70 and the width 80. With p at 90 and mirrored, x is
// 90 - 10 - 40 = 40, and the colours change sides.
TEST(SceneView, LiesInThePlaceOfItsClipAndIsHitThere)
{
    const struct {
        int screen_width, screen_height;
        const char* script;
        const char* area;
        const char* quarters;
    } cases[] = {
        {100, 100, "", "10, 20, 40, 20", "rgbb"},
        {300, 200, "", "70, 40, 80, 40", "rgbb"},
        {200, 100, "Stage.scaleMode = 'exactFit';", "20, 20, 80, 20", "rgbb"},
        {100, 100, "p._x = 5; p._y = 4; p._xscale = p._yscale = 150;", "20, 34, 60, 30", "rgbb"},
        {100, 100, "p.c._xscale = 30; p.c._rotation = 40; p.c._alpha = 9;", "10, 20, 40, 20",
         "rgbb"},
        {100, 100, "p._y = 90; p._yscale = -100;", "10, 50, 40, 20", "bbrg"},
        {100, 100, "p._x = 90; p._xscale = -100;", "40, 20, 40, 20", "grbb"},
        {300, 200, "p.c.cacheAsBitmap = true; p.c._xscale = 50;", "70, 40, 80, 40", "rgbb"},
        {100, 100, "p._x = 7; p.cacheAsBitmap = true;", "17, 20, 40, 20", "rgbb"},
        {100, 100, "p._x = 7; p.cacheAsBitmap = true; s.setDisable();", "17, 20, 40, 20", "rgbb"},
        {100, 100, "s.setMovieClip(clip_at(p, 'd', 10, 20)); s.setView(9, 0);", "10, 20, 40, 20",
         "rgbb"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.script);
        SceneStage stage(c.screen_width, c.screen_height);
        stage.show("clip_at(this, 'p', 0, 0); s = flag_scene(clip_at(p, 'c', 10, 20), 40, 20);");
        stage.show(c.script);
        EXPECT_EQ(stage.covered_area(), c.area);

        int x, y, width, height;
        std::sscanf(c.area, "%d, %d, %d, %d", &x, &y, &width, &height);
        EXPECT_EQ(stage.quarters(x, y, width, height), c.quarters);
        // The points are the same for all cases, as they do not follow the moves of p or the size
        // of the screen. The clip lies at 10, 20 and measures 40 by 20, so its middle is 30, 30,
        // and x = 52 is just past its right edge at 50.
        EXPECT_EQ(hit_at(stage, 28, 28), "16711680root");
        EXPECT_EQ(hit_at(stage, 32, 28), "65280root");
        EXPECT_EQ(hit_at(stage, 48, 32), "255root");
        EXPECT_EQ(hit_at(stage, 52, 32), "none");
    }
}

// In the first case the matrix takes x, y to y, 100 - x. The scene from 10 to 50 across and 20 to
// 40 down therefore lands at 20, 50 and is 20 wide and 40 high.
TEST(SceneView, TurnsWithTheStage)
{
    constexpr int32_t one = kFixedOne, side = 100 * kUnitsPerPixel;
    const struct {
        int32_t turns;
        vmatrix stage;
        int x, y, width, height;
        const char* quarters;
    } cases[] = {
        {1, {0, -one, one, 0, 0, side}, 20, 50, 20, 40, "gbrb"},
        {2, {-one, 0, 0, -one, side, side}, 50, 60, 40, 20, "bbgr"},
        {3, {0, one, -one, 0, side, 0}, 60, 10, 20, 40, "brbg"},
    };
    for (const auto& c : cases) {
        SceneStage stage;
        stage.show("s = flag_scene(clip_at(this, 'c', 10, 20), 40, 20);");
        // The turn has to be set twice, in the matrix of the root for the shapes and in the 3D
        // context for the scene's picture.
        stage.pool().root->world_matrix = c.stage;
        q5_actorPoolSetTransMatrix(stage.pool(), stage.pool().root);
        J3i_RotateFrame(j3_context_of(stage.player().engine()), c.turns);
        stage.show();
        EXPECT_EQ(stage.quarters(c.x, c.y, c.width, c.height), c.quarters) << c.turns;
        EXPECT_EQ(stage.covered_area(), std::to_string(c.x) + ", " + std::to_string(c.y) + ", " +
                                            std::to_string(c.width) + ", " +
                                            std::to_string(c.height));
        // Hits still use the unturned coordinates of the movie, so the corners are the same for
        // each turn.
        EXPECT_EQ(hit_at(stage, 12, 22), "16711680root") << c.turns;
        EXPECT_EQ(hit_at(stage, 48, 22), "65280root") << c.turns;
    }
}

// The letters are ten samples across the screen, k for black. The red tile covers 20 to 80, and
// the box above hides 40 to 60 of it; at 70 the box covers 70 to 90, half on the tile. With its
// middle moved 20 to the left, the tile covers 0 to 60 and bares the black box below.
TEST(SceneView, StandsBetweenTheShapesAndIsRedrawnWithThem)
{
    SceneStage stage;
    stage.show(R"(
        box(this, "below", 0, 0, 0, 100, 100);
        s = flat_scene(clip_at(this, "c", 0, 0), 100, 100);
        m = tile(s, paint(RED), 0, 0, 60, 60);
        box(this, "above", BLUE, 40, 40, 20, 20);
    )");
    EXPECT_EQ(stage.row(50), "kkrrbbrrkk");
    stage.show("above._x = 70;");
    EXPECT_EQ(stage.row(50), "kkrrrrrbbk");
    stage.show("m.setPosX(-20);");
    EXPECT_EQ(stage.row(50), "rrrrrrkbbk");
}

TEST(SceneView, WhatComesAndGoesIsRepainted)
{
    // Each pair hides the scene and brings it back to the same place. At a _yscale of 1 the 20
    // pixels shrink to 0.2, too little to be drawn. A second scene on the clip pushes out the
    // first, and a duplicated clip does not take the scene with it.
    const struct {
        const char *goes, *comes;
    } cases[] = {
        {"s.setVisible(false);", "s.setVisible(0);"},
        {"s.setMovieClip(null);", "s.setMovieClip(c);"},
        {"c.removeMovieClip();", "s.setMovieClip(clip_at(this, 'd', 10, 20), 40, 20);"},
        {"c._visible = false;", "c._visible = true;"},
        {"_xscale = 0;", "_xscale = 100;"},
        {"_yscale = 1; s.setView(40, 20);", "_yscale = 100; s.setView(40, 20);"},
        {"s = null;", "s = flag_scene(c, 40, 20);"},
        {"s.setVisible(false); s = null;", "s = flag_scene(c, 40, 20);"},
        {"e = s.getActivatedCamera(); s.removeCameraByName('eye');", "s.addCamera(e);"},
        {"t = new Scene3D(c);", "s.setMovieClip(c); t = null;"},
        {"c.duplicateMovieClip('d', 9); c._x = 200;", "c._x = 10;"},
    };
    for (const auto& c : cases) {
        SceneStage stage;
        stage.show("s = flag_scene(clip_at(this, 'c', 10, 20), 40, 20);");
        stage.show(c.goes);
        EXPECT_EQ(stage.covered_area(), "nothing") << c.goes;
        stage.show(c.comes);
        EXPECT_EQ(stage.covered_area(), "10, 20, 40, 20") << c.comes;
        // Coming back costs one repaint; a tick with nothing new must not draw.
        EXPECT_FALSE(stage.show()) << c.comes;
    }
}

TEST(SceneView, ANewSceneTakesTheViewThatItsClipHadLast)
{
    SceneStage stage;
    stage.show(R"(
        s = flag_scene(clip_at(this, "c", 10, 20), 40, 20); s.setView("wide");
        s = new Scene3D(c); s.addCamera(new Camera3D()).setLocalPosZ(50);
        tile(s, paint(RED), 0, 0, 900, 900);
    )");
    // The tile of 900 would cover the whole screen if the new scene did not keep to 40 by 20. The
    // text "wide" is no size and has changed nothing.
    EXPECT_EQ(stage.covered_area(), "10, 20, 40, 20");
}

TEST(SceneView, AChangeShowsInEverySceneAndTheSameValueInNone)
{
    SceneStage stage;
    stage.show(R"(
        shared = paint(RED); text = new TextMaterial3D("t", 9, 9, 0, 0, "a"); light = new Light3D();
        s = flat_scene(clip_at(this, "a", 0, 0), 50, 100); m = tile(s, shared, 0, 0, 50, 20);
        t = flat_scene(clip_at(this, "b", 50, 0), 50, 100); tile(t, shared, 0, 0, 50, 20);
        tile(t, text, 0, 40, 9, 9); t.addLight(light); t.setState("light", 0);
        function set_all() {
            shared.attachColor(GREEN); shared.transformColor(); shared.setDiffuse(7); text.setText("b");
            text.setBold(); m.setRotateZ(180); m.setMaterial(shared); m.setVisible(); m.setDepth(2);
            s.setView(50, 100); s.setState("ZSort", 1); s.setVisible(); light.setLocalPos(1, 2, 3);
            light.setSpot(); s.getActivatedCamera().setLookAt(0, 0, 0);
        }
    )");
    // The bitmap has the scenes take their step before the script is through.
    stage.show(R"(onEnterFrame = function() {
        new flash.display.BitmapData(4, 4).draw(a);
        set_all();
    };)");
    // The two scenes are 50 wide each and share the material. If the change reached one of them
    // alone, half of the row would stay red.
    EXPECT_EQ(stage.row(50), "gggggggggg");
    // The same values are set again, and this must not lead to a repaint.
    EXPECT_FALSE(stage.show("onEnterFrame = set_all;"));
}

// The hand starts 40 left of the middle and moves 10 to the right with each frame, which is one
// letter of the row. The script draws the clip into a bitmap on each tick, and that must not move
// the animation on.
TEST(SceneView, AnimationsKeepTheTimeOfTheMovie)
{
    SceneStage stage;
    stage.add_sample_files();
    stage.show(R"(
        s = flat_scene(clip_at(this, "c", 5, 0), 100, 100); c.cacheAsBitmap = true;
        s.attachModelFile("arm.j3m"); wave = s.attachChannelFile("wave.j3a"); wave.play();
        onEnterFrame = function() { new flash.display.BitmapData(4, 4).draw(c); };
    )");
    EXPECT_EQ(stage.row(50), ".r........");
    stage.show();
    // Drawing again without a tick leaves the animation at frame 1.
    q5_actorPoolDraw(stage.pool(), true);
    EXPECT_EQ(stage.row(50), "..r.......");
    stage.show("s.setDisable(true);");
    EXPECT_EQ(stage.row(50), "..r.......");
    // Frame 6 puts the hand 20 right of the middle, at the eighth letter.
    stage.show("s.setDisable(false); s.stopAllAnimations(); s.setCurrentFrame(6);");
    EXPECT_EQ(stage.row(50), ".......r..");
    stage.show("s.playAllAnimations(false, 3);");
    // The tick that starts the animation shows frame 3, and this one frame 4, where the hand is in
    // the middle.
    stage.show();
    EXPECT_EQ(stage.row(50), ".....r....");
}

TEST(SceneView, OnLoadInitRunsOnceOnTheMainMovie)
{
    SceneStage stage;
    stage.add_sample_files();
    stage.add_file("dark.j3s", SceneFileWriter().scene_file({}));
    for (const std::string file : {"room.j3s", "dark.j3s"}) {
        // The result of loadFile() comes first in the log, so the handler must run after the call
        // has returned. It gets the scene as its argument and the main movie as this.
        stage.show(R"(
            log = ""; s = new Scene3D(this);
            s.onLoadInit = function(scene) { log += (scene == s) + " " + this; };
            log += s.loadFile(")" +
                   file + "\") + ' ';");
        stage.show();
        // Moving the movie forces a repaint, and neither that nor the ticks around it may call the
        // handler again.
        stage.show("_x += 1;");
        stage.show();
        EXPECT_EQ(stage.player().text("log"), "true true _level0") << file;
    }
}

TEST(SceneView, ParticlesCutNoHolesIntoShadows)
{
    SceneStage stage;
    // The small tile lies at -60, 0, 60, halfway between the light at -120, 0, 120 and the origin,
    // so its blue shadow falls on the middle of the black tile. The particles have a fully
    // transparent picture and float just in front of that spot.
    stage.show(R"(
        s = flat_scene(this, 100, 100); s.setState("DepthTest", 1);
        tile(s, paint(0), 0, 0, 100, 100); tile(s, paint(0), -60, 0, 30, 30).setPosZ(60);
        light = s.addLight(new Light3D("l", -120, 0, 120));
        light.setSpot(0, 0, 0, 0, 90); light.setShadowMap(false, 0xFF0000FF, 20, 400, 128, 0.01);
        clear = new Material3D(); clear.attachBitmap(new flash.display.BitmapData(1, 1, true, 0));
        p = s.addParticle(new Particle3D()); p.setParticles(30, 40, 40); p.setMaterial(clear);
        p.setBillBoard(); p.setPos(0, 0, 10);
    )");
    // Ten ticks give the particles time to appear before the middle of the row is read.
    for (int tick = 0; tick < 10; ++tick) stage.show();
    EXPECT_EQ(stage.row(50).substr(4, 2), "bb");
}
