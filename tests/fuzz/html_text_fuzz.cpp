// HTML text in fields of every kind, in movies with Unicode and with the local code page.

#include <string>

#include "authoring/writers/movies/movie_writer.h"
#include "authoring/writers/movies/text_writer.h"
#include "content/characters/edit_text_payload.h"
#include "fuzz/fuzzed_player.h"

namespace {

// Puts six fields on one frame: plain, wrapped over several lines, and wrapped with automatic
// size, each without and with use_outlines. All six take their text from the variable "markup", so
// setting it once sends the same HTML down every one of these layout paths.
std::vector<uint8_t> movie_with_fields(int swf_version)
{
    MovieWriter movie({.width = 48, .height = 48, .swf_version = swf_version});
    const int font = define_font(movie, {.glyphs = {{' '},
                                                    {'A', {rectangle(0, -0.7, 0.5, 0.7)}},
                                                    {'B', {circle(0.3, -0.3, 0.3)}}}});
    using Flags = EditTextPayload;
    constexpr int kLines = Flags::multiline | Flags::word_wrap;
    int depth = 0;
    for (const int flags : {0, kLines, kLines | Flags::auto_size}) {
        for (const int outlines : {0, int{Flags::use_outlines}}) {
            const int field = define_edit_text(movie, {.bounds = {.width = 40, .height = 30},
                                                       .flags = Flags::html | flags | outlines,
                                                       .font = font,
                                                       .variable = "markup"});
            movie.place({.character = field, .depth = ++depth});
        }
    }
    movie.script("stop();");
    movie.show_frame();
    return movie.finish();
}

}  // namespace

// The parity of the size picks the movie, so inputs that differ by one byte in length reach
// different versions. Both movies are built on the first call and then kept. The text passes
// through c_str(), which ends it at the first zero byte.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static const std::vector<uint8_t> movies[] = {movie_with_fields(5), movie_with_fields(8)};
    FuzzedPlayer player(movies[size % 2]);
    player.set_variable("markup", std::string(data, data + size).c_str());
    player.play();
    return 0;
}
