#include <gtest/gtest.h>

#include "authoring/compiler/script_compiler.h"
#include "authoring/writers/movies/text_writer.h"
#include "content/characters/edit_text_payload.h"
#include "content/library/resource_cache.h"
#include "host/device.h"
#include "script/code/code_block.h"
#include "script/run/scheduler.h"
#include "support/cell_font.h"
#include "support/hostile/failing_memory.h"
#include "support/players/movie_player.h"
#include "support/players/quiet_player.h"

namespace {

// From its fourth frame on: a frame with texts of all kinds, then one without.
std::vector<uint8_t> texts_come_and_go()
{
    MovieWriter movie({.width = 100, .height = 100});
    const int font = define_font(movie, {.glyphs = {{'a', {circle(0.3, -0.3, 0.3)}}}});
    const int text = define_text(movie, {.runs = {{.font = font, .color = 1, .glyphs = {{0, 9}}}}});
    const int field =
        define_edit_text(movie, {.bounds = {0, 0, 20, 20},
                                 .flags = EditTextPayload::use_outlines | EditTextPayload::border,
                                 .font = font,
                                 .variable = "_root.v",
                                 .text = "aaaaaaaaaaaaaaaaaaaa"});
    movie.show_frame(3);
    movie.place({.character = text, .depth = 1, .y = 20});
    movie.place({.character = field, .depth = 2, .name = "glyphs", .alpha = 0.5});
    movie.script(R"(
        this.createTextField("t", 1, 0, 30, 60, 40);
        t.html = t.wordWrap = t.border = true;
        t.htmlText = "<b>some words</b><br>and more";
        t.setTextFormat(1, 6, new TextFormat("a font with a long name", 9));
        t.addListener({});
    )");
    movie.show_frame();
    movie.remove(1);
    movie.remove(2);
    movie.script("t.removeTextField();");
    movie.show_frame();
    return movie.finish();
}

}  // namespace

TEST(TextMemory, FieldsLeaveNothingBehind)
{
    MoviePlayer player(texts_come_and_go(), {100, 100});
    player.tick(12);
    const size_t blocks = live_block_count();
    player.tick(49);
    EXPECT_EQ(device().player->player->cache->vmemory, 61u * 41 * 4);
    player.tick();
    EXPECT_EQ(device().player->player->cache->vmemory, 0u);
    EXPECT_EQ(live_block_count(), blocks);
}

#ifdef KETU_FAILING_ALLOCATIONS

TEST(TextMemory, ItsLackEndsNoMoreThanThePlayer)
{
    const std::vector<uint8_t> movie = texts_come_and_go();
    MoviePlayer(movie, {100, 100}).tick(2);
    const size_t blocks = live_block_count();
    bool was_short = true;
    for (int64_t allocations = 0; was_short; ++allocations) {
        {
            MoviePlayer player(movie, {100, 100});
            use_cell_font(device().player->kernel);
            testing::internal::CaptureStderr();
            fail_allocations_after(allocations);
            player.tick();
            was_short = is_memory_used_up();
            fail_allocations_after(-1);
            const std::string log = testing::internal::GetCapturedStderr();
            EXPECT_TRUE(player.is_playing() || log.find("ReportError") != log.npos) << log;
            if (player.is_playing()) player.tick();
        }
        EXPECT_EQ(live_block_count(), blocks) << "after " << allocations << " allocations";
    }
}

TEST(TextMemory, ItsLackIsTheResultOfAScriptThatMeasures)
{
    const auto script = compile_script("t.htmlText = '<b>some words</b><br>more'; t.textWidth;", 8);
    int32_t result = -11;
    for (int64_t allocations = 0; result == -11; ++allocations) {
        QuietPlayer player(8);
        player.run("this.createTextField('t', 1, 0, 0, 60, 40); t.html = t.wordWrap = true;");
        q5_scriptInsertByteCode(player.engine(), make_code_block(script), player.main_movie(),
                                RunWhen::in_turn);
        fail_allocations_after(allocations);
        result = q5_scriptProcess(player.engine());
        fail_allocations_after(-1);
    }
    EXPECT_EQ(result, 1);
}

TEST(TextMemory, StillFieldsAskForNone)
{
    MovieWriter movie;
    movie.script(R"(
        v = "a text that is too long to stand in a string itself";
        for (i = 0; i < 2; i++) this.createTextField("t" + i, i, 0, 30 * i, 60, 20);
        t0.text = v; t1.variable = "v";
        stop();
    )");
    movie.show_frame(2);
    MoviePlayer player(movie.finish());
    player.tick(3);
    fail_allocations_after(1);
    player.tick(3);
    EXPECT_FALSE(is_memory_used_up());
    fail_allocations_after(-1);
}

#endif
