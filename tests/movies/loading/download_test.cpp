// Loads through the desktop host, from files and from a server on this machine.
//
// A program of its own: the HTTP client leaves threads and files in the JVM, which other tests
// count.

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "authoring/writers/movies/movie_writer.h"
#include "base/memory.h"
#include "support/loopback_server.h"
#include "support/players/movie_player.h"
#include "support/temporary_folder.h"

namespace {

namespace fs = std::filesystem;

std::vector<uint8_t> square_movie(uint32_t colour, double x, std::string_view script = "")
{
    MovieWriter movie({.width = 200, .height = 200});
    movie.place({.character = movie.define_shape(
                     {{.fill = colour, .outlines = {rectangle(x, 0, 50, 50)}}})});
    movie.script(script);
    movie.show_frame();
    return movie.finish();
}

// Answers one request, and tells what it asked for.
std::string answer(LoopbackServer& server, const std::string& head, const std::string& body)
{
    server.accept_peer();
    std::string request;
    for (std::string byte = " "; !byte.empty() && !request.ends_with("\r\n\r\n"); request += byte) {
        byte = server.receive(1);
    }
    server.send("HTTP/1.1 " + head + "\r\nConnection: close\r\n\r\n" + body);
    server.close_peer();
    return request.substr(0, request.find(" HTTP"));
}

struct Downloads : testing::Test {
    Downloads() { fs::create_directory("movies"); }

    const WorkingFolder folder;
};

TEST_F(Downloads, OnlyWholeFilesReachTheMovie)
{
    LoopbackServer server;
    server.start();
    const std::vector<uint8_t> green = square_movie(0x00FF00, 100);
    std::vector<std::string> asked;
    std::jthread serving([&] {
        asked = {answer(server, "302 Found\r\nLocation: /moved", ""),
                 answer(server, "200 OK", {green.begin(), green.end()}),
                 answer(server, "404 Not Found", "<sorry/>"),
                 answer(server, "200 OK\r\nContent-Length: 100", "<cut/>")};
    });
    // The letter is Korean, as old movies write it.
    const std::string places = "letter = '\xBC\xAD'; host = 'http://127.0.0.1:";
    write_file("movies/blue.swf", square_movie(0x0000FF, 50));
    write_file("movies/main.swf",
               square_movie(0xFF0000, 0, places + std::to_string(server.port()) + R"(';
        createEmptyMovieClip('a', 1).loadMovie('blue.swf');
        createEmptyMovieClip('b', 2).loadMovie(host + '/a b|%41%' + letter + '.swf');
        x = new XML(); x.onLoad = function (ok) { fscommand2('Loaded', ok); };
        x.load(host + '/none'); x.load(host + '/cut');)"));

    MoviePlayer player(std::string("movies/main.swf"));
    serving.join();
    EXPECT_EQ(asked, (std::vector<std::string>{"GET /a%20b%7C%41%25%EC%84%9C.swf", "GET /moved",
                                               "GET /none", "GET /cut"}));
    EXPECT_EQ(player.commands(), std::vector<HostCommand>(2, {"Loaded", {"false"}}));
    EXPECT_TRUE(is_near(player.pixel(75, 25), {0, 0, 255}));
    EXPECT_TRUE(is_near(player.pixel(125, 25), {0, 255, 0}));
    EXPECT_EQ(std::distance(fs::directory_iterator("down_load/127.0.0.1"), {}), 1);
}

TEST_F(Downloads, PlayerGoesOnAndEndsWithoutItsFirstMovie)
{
    write_file("movies/blue.swf", square_movie(0x0000FF, 50));
    write_file("movies/main.swf", square_movie(0xFF0000, 0, "_root.loadMovie('blue.swf');"));
    MoviePlayer player(std::string("movies/main.swf"));
    player.resize({400, 400});
    player.tick();
    EXPECT_TRUE(is_near(player.pixel(50, 50), {255, 255, 255}));
    EXPECT_TRUE(is_near(player.pixel(150, 50), {0, 0, 255}));
}

TEST_F(Downloads, PlayersLeaveNoFileSocketOrMemoryBehind)
{
    LoopbackServer server;
    server.start();
    write_file("movies/blue.swf", square_movie(0x0000FF, 50));
    write_file("movies/main.swf",
               square_movie(0xFF0000, 0, "port = " + std::to_string(server.port()) + R"(;
        createEmptyMovieClip('a', 1).loadMovie('blue.swf');
        loader = new MovieClipLoader();
        loader.onLoadInit = function (clip) { fscommand2('Width', clip._width); };
        loader.loadClip('memmovie://Picture_7_four', 2);
        new Sound().loadSound('blue.swf', true);
        new XMLSocket().connect('127.0.0.1', port);
        onEnterFrame = function () { new LoadVars().load('blue.swf'); };)"));
    constexpr int rounds = 5;
    const auto tour = [&] {
        for (int round = 0; round < rounds; ++round) {
            MoviePlayer player(std::string("movies/main.swf"));
            EXPECT_EQ(player.commands(), std::vector<HostCommand>(1, {"Width", {"5"}}));
        }
        return std::pair(live_block_count(),
                         std::distance(fs::directory_iterator("/proc/self/fd"), {}));
    };
    const auto [blocks, files] = tour();
    const auto [later_blocks, later_files] = tour();
    EXPECT_EQ(later_blocks, blocks);
    EXPECT_LT(later_files, files + rounds);  // the JVM has one open now and then
}

TEST_F(Downloads, AddressesAreReadFromTheMovieWithEveryLaunchType)
{
    write_file("movies/near.swf", square_movie(0, 0, "fscommand2('Near');"));
    write_file("near.swf", square_movie(0, 0, "fscommand2('Far');"));
    write_file("movies/main.swf", square_movie(0, 0,
                                               "createEmptyMovieClip('a', 1).loadMovie('near.swf');"
                                               "padding = '" +
                                                   std::string(128, 'x') + "';"));
    const fs::path top = fs::current_path();
    const std::pair<fs::path, std::string> places[] = {
        {top, "movies/main.swf"}, {top / "movies", "main.swf"}, {"/", top / "movies/main.swf"}};
    for (const auto& [working_folder, path] : places) {
        for (const int type : {0, 1}) {
            fs::current_path(working_folder);
            MoviePlayer player(std::string("nothing"));
            player.launchwithtype(path, 90, 60, type);
            fs::current_path(top);
            player.tick(2);
            EXPECT_EQ(player.commands(), std::vector<HostCommand>(1, {"Near", {}})) << path << type;
        }
    }
}

}  // namespace
