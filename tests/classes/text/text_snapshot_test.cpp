#include "authoring/writers/movies/text_writer.h"
#include "support/script_results.h"

TEST(TextSnapshot, SearchesAndSelectsInTheStaticTextsOfAClip)
{
    // "Aba" below "가b"; the glyph 9 is none of the font.
    MovieWriter movie;
    const int font = define_font(movie, {.glyphs = {{'A'}, {'a'}, {'b'}, {0xAC00}}});
    const int upper = define_text(movie, {.runs = {{.font = font, .glyphs = {{3}, {9}, {2}}}}});
    const int lower = define_text(movie, {.runs = {{.font = font, .glyphs = {{0}, {2}, {1}}}}});
    movie.place({.character = upper, .depth = 2});
    movie.place({.character = lower, .depth = 1});
    movie.show_frame();
    QuietPlayer player(movie.finish());
    player.tick();

    const ScriptResult scripts[] = {
        {"[s.getCount(), s.getText(-1, 99), s.getText(2, 1), s.getText(0, 1, true), s.getText(9, "
         "9), s.getText(0)]",
         "7,Aba가b,a,A\n,,undefined"},
        {"[s.findText(0, 'a', true), s.findText(-1, 'a', false), s.findText(2, 'b', true), "
         "s.findText(7, 'b', true), s.findText(0, 'a')]",
         "2,0,6,-1,undefined"},
        {"s.setSelected(2, 0, true)", "undefined"},
        {"[s.getSelectedText(), s.getSelected(0, 2), s.getSelected(2, 2), s.getSelected(1), "
         "s.getSelected(-1, 5)]",
         "a,false,true,true,false"},
        {"0; s.setSelected(-5, 2e9, true); s.setSelected(1, 6, false); r = s.getSelectedText(true)",
         "Ab\n"},
        {"[createEmptyMovieClip('c', 1).getTextSnapshot().getCount(), new "
         "TextSnapshot().getCount()]",
         "0,undefined"},
    };
    player.run("s = getTextSnapshot();");
    for (const ScriptResult& script : scripts) {
        player.run(std::string("r = ") + script.source);
        EXPECT_EQ(player.text("r"), script.result) << script.source;
    }
}
