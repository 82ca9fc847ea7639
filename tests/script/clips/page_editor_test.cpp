#include "script/clips/page_editor.h"

#include <gtest/gtest.h>

#include "authoring/writers/movies/movie_writer.h"
#include "support/players/quiet_player.h"

TEST(PageEditor, LaysOutThinsOutAndClearsAPage)
{
    MovieWriter movie;
    const int icon = movie.define_sprite([](TimelineWriter& frames) { frames.show_frame(6); });
    movie.tag(56, {1, 0, uint8_t(icon), 0, 'i', 'c', 'o', 'n', '_', '2', 0});
    movie.show_frame();
    QuietPlayer player(movie.finish());
    player.tick();
    player.run(
        "names = ['1', '2', 3, '4', '5', '6']; columns = [10, 20.9, 30]; mc_height = 0;"
        "createEmptyMovieClip('page', 1);"
        "function tell() { r = ''; for (var n = 1; n <= 6; n++) { var c = page[n];"
        "    if (c) r += n + ':' + c._x + ',' + c._y + ',' + c._currentframe + ' '; } }");
    const auto page = [&] {
        player.run("tell();");
        return player.text("r");
    };

    // 1 has no symbol, and 3 is no text.
    const ScriptValue making[] = {player.value("names"), player.value("columns"),
                                  player.value("page"), 3};
    q5_script2CMakePage(player.engine(), making);
    EXPECT_EQ(page(), "2:20,33,5 4:0,33,0 5:10,169,0 6:20,169,0 ");
    EXPECT_EQ(player.text("mc_height"), "276");

    const ScriptValue list_and_page[] = {player.value("names"), player.value("page")};
    player.run("page[4].checkFlag = page[5].checkFlag = true; page[6].checkFlag = 1;");
    q5_script2COKBtnClick(player.engine(), list_and_page);
    EXPECT_EQ(page(), "2:20,33,5 6:20,169,0 ");
    EXPECT_EQ(player.text("names"), "1,2,3,6");

    EXPECT_EQ(q5_script2CClearPageInfoAdd(player.engine(), list_and_page), 1);
    EXPECT_EQ(page(), "");
    EXPECT_EQ(player.text("names"), "1,2,3,6");
}
