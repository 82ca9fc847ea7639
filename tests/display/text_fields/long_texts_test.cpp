// Texts that are much larger than the screen, in cells of 6 by 14 pixels behind a gutter of 2.

#include <gtest/gtest.h>

#include "content/library/resource_cache.h"
#include "kernel/player_handle.h"
#include "support/cell_font.h"
#include "support/players/picture_stage.h"
#include "text/device/device_font_pool.h"

namespace {

// Line n of t has n % 10 spaces in front of a letter, and column n of u a letter where n % 7 is 0.
constexpr char kTexts[] = R"(
    createTextField("t", 1, 0, 0, 100, 100);
    createTextField("u", 2, 0, 200, 100, 100);
    t.autoSize = u.autoSize = "left";
    lines = columns = "";
    for (i = 0; i < 6000; i++) lines += "          ".substr(0, i % 10) + "a\n";
    for (i = 0; i < 3000; i++) columns += "a      ";
    t.text = lines; u.text = columns;
)";

}  // namespace

TEST(LongTexts, AreSeenAtEveryPlace)
{
    PictureStage stage;
    stage.show(kTexts);
    const struct {
        const char* source;
        int y;
        const char* row;
    } steps[] = {
        {"t._y = -14 * 123;", 8, "...k............."},
        {"t._y = -14 * 5678;", 8, "........k........"},
        {"Selection.setFocus(t); Selection.setSelection(0, 9999); t._y = -14 * 36;", 4,
         "kkkkkk..........."},
        {"", 12, "kkkkkk..........."},
        {"t.autoSize = 'none'; t._y = 0; t._height = 100; t.scroll = 4568;", 8,
         ".......k........."},
        {"t._visible = false; u._y = 0; u._x = -6 * 17003;", 8, "k......k......k.."},
        {"u.autoSize = 'none'; u._x = 0; u._width = 104; u.hscroll = 6 * 16000;", 8,
         "..k......k......k"},
    };
    for (const auto& step : steps) {
        stage.show(step.source);
        EXPECT_EQ(stage.row(step.y, 6), step.row) << step.source;
    }
}

TEST(LongTexts, ArePaintedOnceAndOnlyWhereTheyAreSeen)
{
    const struct {
        const char* start;
        const char* in_each_tick;
        int drawn_lines;  // for the screen
    } cases[] = {
        {"", "t._y -= 3;", 0},
        {"", "b.draw(this);", 0},
        {"", "b.draw(this, new flash.geom.Matrix(0.5, 0, 0, 0.5, 0, 0));", 0},
        {"", "b.draw(this, new flash.geom.Matrix(1, 0, 0, 1, 0, -2000));", 0},
        {"t.autoSize = 'none'; t._height = 100; t.scroll = 2;", "t.scroll++;", 10},
    };
    for (const auto& c : cases) {
        PictureStage stage;
        stage.show(R"(
            b = new flash.display.BitmapData(90, 90, true, 0);
            createTextField("t", 1, 0, 0, 100, 100);
            s = ""; for (i = 0; i < 1000; i++) s += i + "\n";
            t.autoSize = "left"; t.text = s; n = 50;
        )");
        stage.show(c.start);
        const CellFontCalls& calls = use_cell_font(stage.pool().kernel.kernel);
        int drawn_lines = 0;
        for (int tick = 0; tick < 10; ++tick) {
            stage.player().run(c.in_each_tick);
            const int drawn_before = calls.drawings;
            stage.show("t._alpha = ++n;");
            drawn_lines += calls.drawings - drawn_before;
        }
        EXPECT_EQ(drawn_lines, c.drawn_lines) << c.in_each_tick;
    }
}

TEST(LongTexts, TakeNoMoreMemoryThanTheScreenNeeds)
{
    PictureStage stage;
    stage.show(kTexts);
    uint32_t most = 0;
    for (int step = 0; step < 84; ++step) {
        stage.show("t._y -= 1000;");
        most = std::max(most, stage.pool().cache.vmemory);
    }
    EXPECT_GT(most, 0u);
    EXPECT_LE(most, 70u * 514 * 2);
    stage.show(R"(
        t.removeTextField(); u.removeTextField();
        createEmptyMovieClip("c", 3).createTextField("t", 1, -400000, -400000, 1000000, 1000000);
        c.t.border = true; c.transform.matrix = new flash.geom.Matrix(1, 0.1, 0.99, 0.11);
    )");
    EXPECT_EQ(stage.pool().cache.vmemory, 0u) << "for what is seen from its edge";
}

TEST(LongTexts, AskTheHostForNoPictureFarBeyondTheScreen)
{
    PictureStage stage;
    stage.show(R"(
        createTextField("t", 1, 0, 0, 100, 100);
        t.autoSize = "left"; t.text = "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa";
    )");
    const struct {
        int size;  // pixels, to which a letter adds 2
        char seen;
    } cases[] = {{12, 'k'}, {600, 'k'}, {1534, 'k'}, {1535, '.'}, {2400, '.'}, {1534, 'k'}};
    for (const auto& c : cases) {
        stage.show("size = " + std::to_string(c.size) +
                   "; t._x = t._y = -size; t._xscale = t._yscale = size / 12 * 100;");
        EXPECT_EQ(stage.row(2)[0], c.seen) << c.size;
        for (const auto& item : stage.pool().kernel.kernel.font_draw_pool->items) {
            EXPECT_LE(item.picture ? item.picture->width : 0, 3072) << c.size;
        }
    }
}
