// Cached, turned and filtered clips.

#include <gtest/gtest.h>

#include "content/library/resource_cache.h"
#include "display/offscreen/cached_bitmap.h"
#include "support/players/picture_stage.h"
#include "support/script_results.h"

namespace {

// 60 by 40 pixels at (20, 30): red on the left, blue on the right, and green along the top.
constexpr char kFlag[] =
    R"(box(this, "c", RED, 20, 30, 30, 40); box(c, "right", BLUE, 30, 0, 30, 40);
                            box(c, "top", GREEN, 0, 0, 60, 10);)";

// Paints the picture of a clip black, which lasts until it is built again.
void blacken_picture(Actor& clip)
{
    const DrawingInto picture(*clip.cache_state->target);
    const float black[] = {0, 0, 0, 1};
    ovgSetfv(VG_CLEAR_COLOR, 4, black);
    ovgClear(0, 0, 1000, 1000);
}

}  // namespace

TEST(CachedClips, AtWholePixelsLookAsDirectOnesDo)
{
    PictureStage stage;
    stage.show(std::string(kFlag) + R"(
        disc(c, "round", 0, 60.4, 45.7, 9)._alpha = 50;
        c.right.setMask(disc(c, "m", 0, 45, 20, 14));
        c.lineStyle(0); c.moveTo(-5, -3); c.lineTo(70, -3);
        c.createTextField("t", 9, 0, 12, 40, 20); c.t.text = "ab"; c.t.border = true;
        c._x = -7; c._yscale = 120;)");
    const std::vector<uint8_t> direct = stage.surface().pixels();
    for (const char* script : {"c.cacheAsBitmap = true;", "c.top.cacheAsBitmap = true;",
                               "_root.cacheAsBitmap = true;", "c.filters = null;"}) {
        EXPECT_TRUE(stage.show(script)) << script;
        EXPECT_LE(largest_difference(stage.surface().pixels(), direct), 1) << script;
    }
}

TEST(CachedClips, AreBuiltAgainOnlyWhenTheirContentChanges)
{
    const struct {
        const char* script;
        bool is_built;
    } cases[] = {
        {"c._x += 1.3;", false},
        {"_root._y = 3;", false},
        {"c.setMask(box(this, 'm', 0, 0, 0, 90, 90));", false},
        {"c.scrollRect = new flash.geom.Rectangle(5, 5, 50, 30);", false},
        {"c._rotationxz = 10;", false},
        {"c._xscale = 101;", true},
        {"_root._alpha = 99;", true},
        {"c.right._x++;", true},
        {"c.top._visible = false;", true},
        {"c.top.removeMovieClip();", true},
        {"c.top.swapDepths(c.right);", true},
        {"c.top.opaqueBackground = 1;", true},
        {"c.top.lineTo(3, 3);", true},
        {"c.top.setMask(c.right);", true},
    };
    for (const auto& c : cases) {
        PictureStage stage;
        stage.show(std::string(kFlag) + "c.cacheAsBitmap = true;");
        blacken_picture(stage.clip("c"));
        EXPECT_TRUE(stage.show(c.script)) << c.script;
        EXPECT_EQ(stage.row(50)[3] != 'k', c.is_built) << c.script;
        EXPECT_FALSE(stage.show()) << c.script;
    }
}

TEST(CachedClips, HaveAnOpaqueBackgroundOrNoneAsDirectOnesDo)
{
    for (const char* cached : {"", "c.cacheAsBitmap = true;", "_root.cacheAsBitmap = true;"}) {
        PictureStage stage;
        stage.show(std::string(kFlag) + "c.right._x = 40;" + cached);
        const struct {
            const char *colour, *row;
        } cases[] = {{"GREEN", "..rrrgbbb."},
                     {"null", "..rrr.bbb."},
                     {"0", "..rrrkbbb."},
                     {"undefined", "..rrr.bbb."}};
        for (const auto& c : cases) {
            stage.show(std::string("c.opaqueBackground = ") + c.colour + ";");
            EXPECT_EQ(stage.row(50), c.row) << c.colour << ", " << cached;
        }
        stage.show("seen = c.opaqueBackground;");
        EXPECT_TRUE(stage.player().value("seen").is_undefined());
    }
}

TEST(CachedClips, TooLargeForAPictureAreDrawnDirectlyAndRest)
{
    PictureStage stage;
    stage.show("box(this, 'c', RED, -4950, 0, 5000, 10).cacheAsBitmap = true;");
    EXPECT_EQ(stage.row(5), "rrrrr.....");
    EXPECT_EQ(stage.pool().cache.vmemory, 0u);
    EXPECT_FALSE(stage.show());
}

TEST(TurnedClips, ShowTheirPictureTurned)
{
    const struct {
        const char *script, *upper, *lower;
    } cases[] = {
        {"c._rotationxz = 180;", "..gggggg..", "..bbbrrr.."},
        {"c._rotationxz = -90;", "..........", ".........."},
        {"c._rotationxz = 180; c._rotateaxis = 2;", "........gg", "........bb"},
        {"c._rotationxz = 60; c._rotateaxis = 0;", "..gg......", "..rb......"},
        {"c._rotationyz = 180;", "..rrrbbb..", "..gggggg.."},
        {"c.cacheAsBitmap = true; c.filters = null; c._rotationyz = 180;", "..rrrbbb..",
         "..gggggg.."},
        {"c._yrotation = 180; c._yaxis = 20;", "gggggg....", "bbbrrr...."},
        {"c._xrotation = 180; c._xaxis = 20;", "..rrrbbb..", "..gggggg.."},
        {"c._rotationxz = 180; c._y = 0; _root.cacheAsBitmap = true; _root._y = 30;", "..gggggg..",
         "..bbbrrr.."},
        {"c._rotationxz = 180; c.scrollRect = new flash.geom.Rectangle(20, 0, 30, 40);",
         "..ggg.....", "..bbr....."},
        {"function p(x, y) { return new flash.geom.Point(x, y); }"
         "c.filters = [new PerspectiveFilter(p(70, 30), p(70, 70),"
         "p(-10, 30), p(-10, 70))];",
         "..ggggg...", "..brrrr..."},
    };
    for (const auto& c : cases) {
        PictureStage stage;
        stage.show(kFlag);
        stage.show(c.script);
        EXPECT_EQ(stage.row(35), c.upper) << c.script;
        EXPECT_EQ(stage.row(64), c.lower) << c.script;
        EXPECT_FALSE(stage.show()) << c.script;

        stage.show("c.removeMovieClip(); _root.cacheAsBitmap = false;");
        EXPECT_EQ(stage.row(35) + stage.row(64), std::string(20, '.')) << c.script;
        EXPECT_EQ(stage.pool().cache.vmemory, 0u) << c.script;
    }
}

// A mask inside the clip is turned with it, all others stay where they are.
TEST(TurnedClips, ShowOnlyWhatMasksLetThrough)
{
    const std::string outside = "box(this, 'm', 0, 30, 0, 20, 100)";
    const std::string round = "c.setMask(disc(c, 'm', 0, 30, 20, 16));";
    const struct {
        std::string script, row;
    } cases[] = {
        {"_root.setMask(" + outside + "); c._rotationxz = 180;", "...gg....."},
        {"_root.setMask(" + outside + "); c._yrotation = 180; c._yaxis = 30;", "...gg....."},
        {"c._rotationxz = 180; c.setMask(" + outside + ");", "...gg....."},
        {"c._rotationxz = 180; c.setMask(box(c, 'm', 0, 0, 0, 20, 40));", "......gg.."},
        {"c._yrotation = 180; c._yaxis = 30; c.setMask(box(c, 'm', 0, 0, 0, 20, 40));",
         "......gg.."},
        {round + "c._rotationyz = 1;", "....gg...."},
        {round + "function p(x, y) { return new flash.geom.Point(x, y); }"
                 "c.filters = [new PerspectiveFilter(p(20, 30), p(20, 70), p(80, 30), p(80, 70))];",
         "....gg...."},
    };
    for (const auto& c : cases) {
        PictureStage stage;
        stage.show(kFlag);
        stage.show(c.script);
        EXPECT_EQ(stage.row(35), c.row) << c.script;
        EXPECT_FALSE(stage.show()) << c.script;
    }
}

TEST(TurnedClips, InPerspectiveFollowTheEye)
{
    PictureStage stage;
    stage.show(std::string(kFlag) + "c._yrotation = 90; c._yaxis = 30;");
    EXPECT_EQ(stage.row(55), "..........");
    EXPECT_TRUE(stage.show("View._x = -150;"));
    EXPECT_EQ(stage.row(55).substr(0, 8), "..bbbrrr");
    EXPECT_FALSE(stage.show());
    stage.show("delete _global.View;");
    EXPECT_EQ(stage.row(55), "..........");
}

TEST(TurnedClips, PropertiesAndFiltersReadBack)
{
    expect_results(
        {8},
        {
            {"r = [_rotationxz, _rotateaxis, _rotatequal, _xaxis, cacheAsBitmap];",
             "0,1,1,0,false"},
            {"_rotationyz = 270.5; _xrotation = '30.9'; _rotateaxis = 3; _rotatequal = 0;"
             "r = [_rotationyz, _xrotation, _rotateaxis, _rotatequal, cacheAsBitmap];",
             "-89.5,30,1,0,true"},
            {"_xrotation = _yrotation = 5; _xrotation = 0; r = cacheAsBitmap; _yrotation = 0;"
             "r += ',' + cacheAsBitmap;",
             "true,false"},
            {"createEmptyMovieClip('a', 1)._yrotation = 5; a.duplicateMovieClip('b', 2);"
             "a._yrotation = 9; r = [b._yrotation, b.cacheAsBitmap];",
             "5,true"},
            {"p = new flash.geom.Point(3.9, 4); f = new PerspectiveFilter(p, p, 0, p);"
             "r = [f.id, typeof f.topLeft.x, f.topLeft.x, f.topRight.y, f.clone().topLeft == "
             "f.topLeft];",
             "0,string,3,0,true"},
            {"f = new PerspectiveFilter(0, 0, 0, 0); f.topRight.x = 10.7; f.bottomLeft.y = -0.5;"
             "this.filters = [5, f, 'x']; g = this.filters[0];"
             "r = [this.filters.length, g.topRight.x, g.bottomLeft.y, g == f, cacheAsBitmap];"
             "this.filters = 3; r.push(this.filters.length, cacheAsBitmap);",
             "1,10,-1,false,true,0,false"},
        });
}
