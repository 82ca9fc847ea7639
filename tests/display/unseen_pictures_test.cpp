// What becomes of the pictures of texts and cached clips when memory runs short.

#include <gtest/gtest.h>

#include "content/library/resource_cache.h"
#include "support/cell_font.h"
#include "support/players/picture_stage.h"

namespace {

// A text of eight lines, which is more than the fonts remember.
constexpr char kPages[] = R"(
    function open_page(kind, number) {
        var page = createEmptyMovieClip("page" + number, number);
        page.createTextField("t", 1, 0, 0, 2000, 500);
        page.t.background = kind == "text";
        for (var i = 0; i < 8; ++i) page.t.text += i + "\n";
        if (kind == "picture") box(page, "b", GREEN, 0, 0, 2000, 500)._parent.cacheAsBitmap = true;
        return page;
    }
)";

// As at the start of a tick, after something else has come that needs memory.
void limit_memory(PictureStage& stage, uint32_t megabytes = 260)
{
    ResourceCache& cache = stage.pool().cache;
    // The shift turns megabytes into bytes. The amount is only pretended: it is taken off again
    // below, so what remains is the real count less what the limit has freed.
    cache.vmemory += megabytes << 20;
    limit_gpu_memory(cache);
    cache.vmemory -= megabytes << 20;
    // Cleared only after the limit was applied, which could still see what the last tick left
    // here.
    cache.shown_vmemory = 0;
}

}  // namespace

TEST(UnseenPictures, GoWhenMemoryIsShortAndComeBack)
{
    for (const std::string kind : {"text", "picture"}) {
        // Five ways to be unseen: off the stage, transparent, invisible, behind a mask of 9 by 9
        // pixels, and scrolled to 5000 while the page is only 2000 wide.
        for (const char* hide : {"_x = -2000", "_alpha = 0", "_visible = false",
                                 "setMask(box(this, 'm', 0, 200, 0, 9, 9))",
                                 "scrollRect = new flash.geom.Rectangle(5000, 0, 9, 9)"}) {
            SCOPED_TRACE(kind + ' ' + hide);
            PictureStage stage;
            stage.show(kPages);
            stage.show("p = open_page('" + kind + "', 1);");
            const std::vector<uint8_t> seen = stage.surface().pixels();
            const uint32_t memory = stage.pool().cache.vmemory;
            // The page measures 2000 by 500, so its picture must take more than a byte for each
            // pixel. This makes sure that there is something to free.
            EXPECT_GT(memory, 500u * 2000);

            stage.show(std::string("p.") + hide + ";");
            // Nothing is shown between the two rounds, so the page is not used in the meantime.
            for (int tick = 0; tick < 2; ++tick) limit_memory(stage);
            EXPECT_LT(stage.pool().cache.vmemory, memory / 2);
            // Undoes each way of hiding, whichever was used. Where there is no mask m, the call on
            // it does nothing.
            stage.show(R"(
                p._x = 0; p._alpha = 100; p._visible = true; p.setMask(null); p.scrollRect = null;
                m.removeMovieClip();
            )");
            EXPECT_TRUE(stage.surface().pixels() == seen);
        }
    }
}

TEST(UnseenPictures, StayWhileTheyAreOfUse)
{
    // The page is in use in three ways: visible on a stage at rest, visible while something else
    // changes, and invisible but drawn into a bitmap in each tick.
    const struct {
        const char* script;
        const char* in_each_tick;
    } cases[] = {
        {"", ""},
        {"", "disc(this, 'd', RED, ++n, 50, 20);"},
        {"p._visible = false; b = new flash.display.BitmapData(90, 90);", "b.draw(p);"},
    };
    for (const auto& c : cases) {
        PictureStage stage;
        stage.show(kPages);
        stage.show(std::string("p = open_page('text', 1); n = 0;") + c.script + c.in_each_tick);
        const CellFontCalls& calls = use_cell_font(stage.pool().kernel.kernel);
        // Taken after the page was first shown. The fonts do not remember eight lines, so a lost
        // picture would have to draw characters again and raise the count.
        const int drawings = calls.drawings;
        for (int tick = 0; tick < 5; ++tick) {
            limit_memory(stage);
            stage.show(c.in_each_tick);
        }
        // Shows the page again and changes the stage over it, so that its picture is needed once
        // more.
        stage.show("p._visible = true; disc(this, 'd', RED, 50, 50, 50);");
        EXPECT_EQ(calls.drawings, drawings) << c.in_each_tick;
    }
}

TEST(UnseenPictures, StayBesideSomeLargePhotographs)
{
    PictureStage stage;
    stage.show(kPages);
    stage.show("p = open_page('text', 1);");
    const CellFontCalls& calls = use_cell_font(stage.pool().kernel.kernel);
    const int drawings = calls.drawings;
    stage.show("p._visible = false;");
    // The page is hidden as in the first test, but 200 megabytes are not enough to drive its
    // picture out, while 260 are.
    for (int tick = 0; tick < 2; ++tick) limit_memory(stage, 200);
    stage.show("p._visible = true;");
    EXPECT_EQ(calls.drawings, drawings);
}
