// Clips and scenes in textures and bitmaps.

#include <gtest/gtest.h>

#include "authoring/writers/movies/picture_writer.h"
#include "authoring/writers/pictures/png_writer.h"
#include "support/players/scene_stage.h"

namespace {

// `flag` is a hidden clip and `s` a scene in another one, both 40 by 40. The top left quarter of
// the screen shows the material `m`, and the one beside it the bitmap `b`. A black box moves below.
constexpr char kStage[] = R"(
    clip_at(this, "flag", 300, 300)._visible = false;
    box(flag, "r", RED, 0, 0, 20, 20); box(flag, "g", GREEN, 20, 0, 20, 20);
    box(flag, "b", BLUE, 0, 20, 40, 20);
    s = flag_scene(clip_at(clip_at(this, "outer", 300, 0), "inner", 0, 0), 40, 40);
    m = paint(0);
    shown = flat_scene(clip_at(this, "left", 0, 0), 40, 40); tile(shown, m, 0, 0, 40, 40);
    b = new flash.display.BitmapData(40, 40, true, 0xFF000000);
    clip_at(this, "right", 50, 0).attachBitmap(b, 1);
    box(this, "later", 0, 0, 80, 10, 10);
    g = flash.geom;
)";

struct Capture {
    const char* script;
    const char* quarters;
};

void expect_captures(int x, std::span<const Capture> cases)
{
    for (const Capture& c : cases) {
        SCOPED_TRACE(c.script);
        SceneStage stage;
        stage.add_sample_files();
        stage.show(kStage);
        for (const char* row : {".k........", "..k......."}) {
            stage.show(std::string(c.script) + " later._x += 10;");
            EXPECT_EQ(stage.quarters(x, 0, 40, 40), c.quarters);
            EXPECT_EQ(stage.row(85), row);
        }
    }
}

}  // namespace

TEST(Capture, TexturesComeOutWholeAndUprightEachTime)
{
    const Capture cases[] = {
        {"m.draw(40, 40, flag);", "rgbb"},
        {"m.draw(400, 200, 'flag', new g.Matrix(10, 0, 0, 5, 0, 0));", "rgbb"},
        {"m.draw(40, 40, flag, null, null, null, new g.Rectangle(20, 0, 99, 20));", ".g.."},
        {"m.draw(40, 40, flag, null, new g.ColorTransform(0, 1, 1, 1, 0, 0, 0, 0));", "kgbb"},
        {"m.draw(40, 40, flag); m.draw(40, 40, flag.g, new g.Matrix(1, 0, 0, 1, 0, 20));", "rggb"},
        {"flag.cacheAsBitmap = true; m.draw(40, 40, flag);", "rgbb"},
        {"m.draw(40, 40, outer);", "rgbb"},
        {"m.draw(80, 80, outer.inner, new g.Matrix(2, 0, 0, 2, 0, 0));", "rgbb"},
        {"outer.inner.cacheAsBitmap = true; m.draw(40, 40, outer.inner);", "rgbb"},
        {"t = tile(s, paint(RED), 10, 10, 20, 20); t.setLocalPosZ(5); t.setBillboard();"
         "m.draw(40, 40, outer);",
         "rrbb"},
        {"m.draw(40, 40, _root, new g.Matrix(1, 0, 0, 1, -300, 0));", "rgbb"},
        {"m.drawScene(s);", "rgbb"},
        {"m.drawScene(s); m.draw(40, 40, flag);", "rgbb"},
        {"m.draw(40, 40, flag); m.drawScene(s);", "rgbb"},
        {"s.addEffector(new ColorEffector3D()).play(); m.drawScene(s);", "rgbb"},
        {"t = flat_scene(null, 9, 9); m.drawScene(t, 0, 1, 0, 1); m.drawScene(t, 1, 0, 0, 1, "
         "true);",
         "gggg"},
        {"b.draw(flag); m.attachBitmap(b);", "rgbb"},
        {"m.loadFile('flag.tga', true); m.loadFile('missing.tga'); m.attachScreen(100, 0);",
         "rgbb"},
        {"m.loadFile('flag.tga'); m.setFlipU();", "grbb"},
        {"m.loadFile('flag.tga'); m.setFlipV();", "bbrg"},
        {"m.loadFile('flag.tga'); m.setTiled(true); m.setOffsetUV(0.5, 0);", "grbb"},
        {"m.loadFile('flag.tga'); m.setTiled(true); m.setRepeatUV(3, 1);", "grbb"},
        {"m.loadFile('flag.tga'); m.setTiled(true); m.setRotateUV(90);", "gbrb"},
        {"m.loadFile('flag.tga'); m.setTiled(true); m.rotation(180, 0, 0, 1);", "bbgr"},
        {"m.loadFile('flag.tga'); m.setTiled(false); m.setOffsetUV(0.5, 0);", "ggbb"},
        {"m.loadFile('flag.tga'); m.transformColor(0, 1, 1);", "kgbb"},
    };
    expect_captures(0, cases);
}

TEST(Capture, BitmapsComeOutWholeAndUprightEachTime)
{
    const Capture cases[] = {
        {"s.getBitmapData(b);", "rgbb"},
        {"b.draw(outer);", "rgbb"},
        {"b.draw(outer.inner, new g.Matrix(-1, 0, 0, 1, 40, 0));", "grbb"},
        {"t = flat_scene(null, 8, 8); tile(t, paint(GREEN), -2, -2, 4, 4); b.draw(flag);"
         "t.getBitmapData(b, true);",
         "rggb"},
        {"t = flat_scene(null, 8, 8); tile(t, paint(GREEN), -2, -2, 4, 4); b.draw(flag);"
         "t.getBitmapData(b, 1);",
         "kkgk"},
        {"m.loadFile('flag.tga'); m.getBitmapData(b);", "rgbb"},
        {"m.drawScene(s); m.getBitmapData(b);", "rgbb"},
        {"m.loadFile('flag.tga'); m.loadBacksideFile('red.tga'); m.getBitmapData(b, false, true);",
         "rrrr"},
        {"m.loadFile('flag.tga'); m.attachBacksideBitmap(new flash.display.BitmapData(1, 1, false, "
         "GREEN)); m.getBitmapData(b, false, true);",
         "gggg"},
        {"b.draw(flag); m.draw(20, 10, flag.g); m.getBitmapData(b, true);", "ggbb"},
        {"t = new TextMaterial3D('t', 40, 40, 0, 0, 'a', 'f', 16, 0xFF00FF00); t.setText('aa');"
         "t.loadBgImage('red.tga'); t.getBitmapData(b);",
         "grrr"},
        {"t = new TextMaterial3D('t', 40, 40, 0, 0, 'a\\n \\naa', 'f', 16, 0xFF00FF00);"
         "t.attachBgImage(new flash.display.BitmapData(1, 1, false, BLUE));"
         "t.setMultiline(); t.setScroll(2); t.getBitmapData(b);",
         "bbgb"},
        {"t = new TextMaterial3D('t', 40, 40, 0, 0, 'aa', 'f', 16, 0xFF00FF00);"
         "t.loadBgImage('red.tga'); t.clearBgImage(); t.getBitmapData(b);",
         "gkkk"},
    };
    expect_captures(50, cases);
}

TEST(Capture, TheScreenBecomesATexture)
{
    SceneStage stage;
    stage.show(std::string(kStage) + "flag._x = flag._y = 50; flag._visible = true;");
    stage.show("m.attachScreen(50, 50, 40, 40);");
    EXPECT_EQ(stage.quarters(0, 0, 40, 40), "rgbb");
    stage.show("m.attachScreen(80, 80, 5000, 5000);");
    EXPECT_EQ(stage.quarters(0, 0, 40, 40), "b...");
}

TEST(Capture, TextsAndTranslucentPartsLookInATextureAsOnTheStage)
{
    SceneStage stage;
    stage.show(kStage);
    stage.show(R"(
        card = clip_at(this, "card", 50, 0);
        box(card, "veil", 0xFF8040, 0, 30, 40, 10)._alpha = 50;
        card.createTextField("label", 9, 0, 0, 40, 40).text = "text";
        right._visible = false;
        m.draw(40, 40, card);)");
    EXPECT_EQ(stage.quarters(0, 0, 24, 36).substr(0, 2), "kk");
    for (const int y : {8, 24, 35}) {
        EXPECT_TRUE(is_near(stage.at(10, y), stage.at(60, y))) << stage.at(10, y) << " at " << y;
    }
}

TEST(Capture, ATranslucentSceneLooksInATextureAsOnTheStage)
{
    SceneStage stage;
    stage.show(R"(
        box(this, "ground", 0x204060, 0, 0, 100, 100);
        glass = paint(RED); glass.transformColor(1, 1, 1, 128 / 255); m = paint(0);
        s = flat_scene(clip_at(this, "bare", 0, 0), 50, 50); tile(s, glass, 0, 0, 50, 50);
        shown = flat_scene(clip_at(this, "again", 50, 0), 50, 50); tile(shown, m, 0, 0, 50, 50);
    )");
    for (const char* const script :
         {"m.drawScene(s);", "m.drawScene(flat_scene(null, 50, 50), 1, 0, 0, 128 / 255);"}) {
        stage.show(script);
        for (const int x : {25, 75}) {
            EXPECT_TRUE(is_near(stage.at(x, 25), Pixel{0x90, 0x20, 0x30}))
                << stage.at(x, 25) << script << x;
        }
    }
}

// A white square on white, half transparent at its edges, in textures that are made larger.
TEST(Capture, PicturesLeaveNoShadowInATexture)
{
    PngSource png = {8, 8, 6};
    PictureSource of_host = {8, 8};
    for (int i = 0; i < 64; ++i) {
        const int from_middle = std::max(std::abs(2 * (i % 8) - 7), std::abs(2 * (i / 8) - 7));
        const uint16_t white = from_middle < 6 ? 255 : 0,
                       alpha = from_middle < 4 ? white : white / 2;
        png.samples.insert(png.samples.end(), {white, white, white, alpha});
        of_host.pixels.push_back(alpha * 0x01010101u);
    }
    for (const char* const script : {"m.attachBitmap(square);", "m.loadFile('png');",
                                     "m.loadFile('of_host');", "m.draw(8, 8, square);"}) {
        SceneStage stage;
        stage.add_file("png", write_png(png));
        stage.add_file("of_host", raw_picture_file(of_host));
        stage.show(R"(
            square = new flash.display.BitmapData(8, 8, true, 0);
            square.fillRect(new flash.geom.Rectangle(1, 1, 6, 6), 0x7FFFFFFF);
            square.fillRect(new flash.geom.Rectangle(2, 2, 4, 4), 0xFFFFFFFF);
            m = new Material3D();
            s = flat_scene(clip_at(this, "c", 0, 0), 100, 100); tile(s, m, 0, 0, 100, 100);)");
        stage.show(script);
        EXPECT_EQ(stage.covered_area(), "nothing") << script;
        stage.show("box(this, 'ground', RED, 0, 0, 100, 100).swapDepths(-9);");
        EXPECT_TRUE(is_near(stage.at(50, 50), kWhite)) << script;
    }
}
