// A file that a sound movie loads in every way it can: as a movie or picture, as variables, as XML
// and as a sound.

#include <unistd.h>

#include <filesystem>

#include "authoring/writers/movies/movie_writer.h"
#include "fuzz/fuzzed_player.h"

namespace {

const std::string kPath = std::filesystem::absolute("loaded-" + std::to_string(getpid()));

std::vector<uint8_t> loading_movie()
{
    MovieWriter movie({.width = FuzzedPlayer::kScreenSize, .height = FuzzedPlayer::kScreenSize});
    movie.script("path = '" + kPath + "';" + R"(
        createEmptyMovieClip('clip', 1);
        loader = new MovieClipLoader();
        loader.addListener({onLoadInit: function (clip) { clip.duplicateMovieClip('twin', 2); }});
        loader.loadClip(path, clip);
        variables = new LoadVars();
        variables.load(path);
        xml = new XML();
        xml.onLoad = function () { text = this.cloneNode(true).toString(); };
        xml.load(path);
        sound = new Sound();
        sound.loadSound(path, false);
        onKeyUp = function () { clip.unloadMovie(); };
        Key.addListener(this);
        stop();)");
    movie.show_frame();
    return movie.finish();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static const std::vector<uint8_t> movie = loading_movie();
    write_file(kPath, {data, data + size});
    FuzzedPlayer(movie).play();
    return 0;
}
