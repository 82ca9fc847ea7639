// A quiet player that lies in a folder of its own, with a web that tests fill. The web stands in
// for the platform's downloads in this test program, and notes the pages that are opened.
//
//     LoadingPlayer player;
//     player.serve("http://h/a.txt", "n=1");
//     player.run("v = new LoadVars(); v.onLoad = function () { say(this.n); }; v.load(...);");
//     EXPECT_EQ(player.said_in_tick(), "1");

#pragma once

#include <map>
#include <string>
#include <vector>

#include "authoring/writers/movies/movie_writer.h"
#include "support/hostile/scarce_memory.h"
#include "support/players/quiet_player.h"
#include "support/temporary_folder.h"

struct SentRequest {
    uint16_t id;
    std::string url, local_path, headers, body, content_type;
};

MovieWriter one_frame(std::string_view script = "", const MovieSettings& settings = {});

class LoadingPlayer : public QuietPlayer {
public:
    explicit LoadingPlayer(const MovieWriter& movie = one_frame());

    PlayerHandle& handle();
    size_t open_pools();

    // A file beside the movie, and one on the web.
    void put(const std::string& name, const std::string& bytes);
    void serve(const std::string& url, const std::string& bytes) { web[url] = bytes; }

    // What scripts have given to say() since the last look, with blanks between.
    std::string said();
    std::string said_in_tick();

    // Ends the download of a request that was left pending.
    void finish(const SentRequest& request);

    const TemporaryFolder folder;
    std::map<std::string, std::string> web;
    bool leaves_downloads_pending = false;
    std::vector<SentRequest> requests;
    std::vector<std::string> pages;  // address, window and variables of each
};

inline std::string file_of(const MovieWriter& movie)
{
    const std::vector<uint8_t> bytes = movie.finish();
    return {bytes.begin(), bytes.end()};
}
