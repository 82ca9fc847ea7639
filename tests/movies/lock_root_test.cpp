// Setting `_lockroot` gives the running script the `_root` of that clip.

#include <gtest/gtest.h>

#include "authoring/writers/movies/movie_writer.h"
#include "support/players/movie_player.h"
#include "support/temporary_folder.h"

TEST(LockRoot, OfALoadedMovieChangesTheRootUntilTheScriptEnds)
{
    const TemporaryFolder folder;
    const auto write_movie = [&](const char* name, const char* script) {
        MovieWriter movie;
        movie.script(script);
        movie.show_frame();
        write_file(folder.path / name, movie.finish());
    };
    write_movie("part.swf", "title = 'part'; stop();");
    write_movie("main.swf", R"(
        title = 'main';
        createEmptyMovieClip('part', 1).loadMovie('part.swf');
        onMouseDown = function () {
            part._lockroot = true;
            fscommand2(eval('_root').title);  // the variable, not a preloaded register
        };
        onMouseUp = function () { fscommand2(_root.title, part._lockroot); };
        stop();)");

    MoviePlayer player((folder.path / "main.swf").string());
    player.tick(3);
    player.touch_down(5, 5);
    player.touch_up(5, 5);
    player.tick(2);
    EXPECT_EQ(player.commands(), (std::vector<HostCommand>{{"part", {}}, {"main", {"true"}}}));
}
