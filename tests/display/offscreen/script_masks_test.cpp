#include <gtest/gtest.h>

#include "content/library/resource_cache.h"
#include "support/players/picture_stage.h"

TEST(ScriptMasks, AreGivenTakenAwayAndHandedOn)
{
    PictureStage stage;
    stage.show(R"(box(this, "a", RED, 0, 0, 100, 30); box(this, "b", GREEN, 0, 30, 100, 30);
                  disc(this, "m", 0, 30, 30, 20);)");
    const struct {
        const char *script, *upper, *lower;
    } steps[] = {
        {"a.setMask(m);", ".rrrr.....", "gggggggggg"},
        {"m._x += 40; m._visible = false; m._alpha = 0;", ".....rrrr.", "gggggggggg"},
        {"b.setMask('m'); a.setMask(a); b.setMask('nobody');", "rrrrrrrrrr", ".....gggg."},
        {"m._visible = true; m._alpha = 100; m.setMask(null);", "rrrrrkkkkr", "gggggkkkkg"},
        {"a.setMask(m); m.clear();", "..........", "gggggggggg"},
        {"m.removeMovieClip(); b.setMask(m);", "rrrrrrrrrr", "gggggggggg"},
        {"a.setMask(b); a.removeMovieClip();", "..........", ".........."},
        {"b.setMask();", "..........", "gggggggggg"},
    };
    for (const auto& step : steps) {
        stage.show(step.script);
        EXPECT_EQ(stage.row(27), step.upper) << step.script;
        EXPECT_EQ(stage.row(33), step.lower) << step.script;
    }
}

TEST(ScriptMasks, RectanglesNeedNoTargetAndCutAsOtherMasksDo)
{
    for (const char* place : {"10.3, 20.7, 30, 40", "10.5, 20.5, 30, 40", "30.5, 60.5, -9, -50",
                              "7.1, 7.1, 31.7, 31.7"}) {
        PictureStage stage;
        stage.show(std::string("box(this, 'a', RED, 0, 0, 100, 100); box(this, 'm', 0, ") + place +
                   "); a.setMask(m);");
        for (const int scale : {100, 123, 167}) {
            stage.show("m._xscale = " + std::to_string(scale) + ";");
            EXPECT_EQ(stage.pool().cache.vmemory, 0u);
            const std::vector<uint8_t> by_scissor = stage.surface().pixels();
            stage.show("box(m, 'more', 0, 0, 0, 0, 0);");
            EXPECT_EQ(stage.pool().cache.vmemory, 100u * 100 * 4);
            EXPECT_EQ(stage.surface().pixels(), by_scissor) << place << ", scale " << scale;
            stage.show("m.more.removeMovieClip();");
        }
        stage.show("a.setMask(null);");
        EXPECT_EQ(stage.pool().cache.vmemory, 0u);
    }
}

// Masks share their sheets with others, and with what others have left there. GL finds the place of
// a thin line in the mask up to half a pixel beside the pixels that it colours.
TEST(ScriptMasks, ShowThinLinesAsIfTheyWereAlone)
{
    const std::string grids = R"(
        for (var i = 0; i < 4; i++) {
            var grid = createEmptyMovieClip("grid" + i, getNextHighestDepth());
            grid.lineStyle(1, 0);
            for (var at = 0; at < 100; at += 4) {
                grid.moveTo(at, 0); grid.lineTo(at, 100);
                grid.moveTo(0, at); grid.lineTo(100, at);
            }
            grid.setMask(disc(this, "m" + i, 0, 0, 0, 12));
        })";
    const std::string place = R"(
        for (var i = 0; i < 4; i++) {
            this["m" + i]._x = (i * 40 + step * 27) % 100;
            this["m" + i]._y = (i * 30 + step * 19) % 100;
        })";
    const auto picture = [&](int first_step) {
        PictureStage stage;
        stage.show(grids);
        for (int step = first_step; step < 8; ++step)
            stage.show("step = " + std::to_string(step) + ";" + place);
        return stage.surface().pixels();
    };
    EXPECT_EQ(picture(0), picture(7));
}

// More of them lie on one another than there are sheets, and what is drawn last needs the outermost
// one again.
TEST(ScriptMasks, InsideOneAnotherShareAFewSheets)
{
    PictureStage stage;
    stage.show(R"(
        var clip = this;
        for (var i = 0; i < 6; i++) {
            clip = clip.createEmptyMovieClip("inner", 0);
            clip.setMask(disc(this, "m" + i, 0, 30 + 4 * i, 50, 30));
        }
        box(clip, "a", RED, 0, 0, 100, 52);
        box(inner, "b", BLUE, 0, 52, 100, 50);)");
    EXPECT_EQ(stage.row(50), "..rrrr....");
    EXPECT_EQ(stage.row(53), "bbbbbb....");
    EXPECT_LE(stage.pool().cache.vmemory, 3u * 100 * 100 * 4);
}

TEST(ScriptMasks, OfCachedPairsLetThroughWhatTheirAlphaDoes)
{
    PictureStage stage;
    stage.show(R"(box(this, "a", RED, 0, 0, 100, 100); box(a, "m", 0, 20, 20, 60, 60);
                  a.m._alpha = 50; a.setMask(a.m); a.cacheAsBitmap = true;)");
    EXPECT_EQ(stage.row(50), "..rrrrrr..");
    stage.show("a.m.cacheAsBitmap = true;");
    EXPECT_EQ(stage.row(50), "..??????..");
    EXPECT_TRUE(is_near(stage.at(50, 50), {255, 127, 127})) << stage.at(50, 50);
    stage.show("a.cacheAsBitmap = false;");
    EXPECT_EQ(stage.row(50), "..rrrrrr..");
}
