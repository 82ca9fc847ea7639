// What finished loads cost a movie that goes on for weeks.

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "authoring/compiler/script_compiler.h"
#include "ratio.h"
#include "script/script_engine.h"
#include "support/players/quiet_player.h"
#include "support/temporary_folder.h"

namespace {

// A movie whose one LoadVars object has downloaded that many addresses. There is no host here: the
// files are in their places before they are asked for.
class BusyMovie : public QuietPlayer {
public:
    explicit BusyMovie(int loads) : QuietPlayer(8)
    {
        player_of(engine()).player->temporary_folder = folder_.path.c_str();
        std::filesystem::create_directory(folder_.path / "h");
        for (int i = 0; i < loads; ++i)
            std::ofstream(folder_.path / "h" / std::to_string(i)) << "n=1";
        run("v = new LoadVars(); count = " + std::to_string(loads) +
            "; for (i = 0; i < count; ++i) v.load('http://h/' + i);"
            "createEmptyMovieClip('idle', 1).onEnterFrame = function () { this.getBytesTotal(); "
            "};");
        tick();
    }

    void load_last_ones_again()
    {
        run_actions(reloads_);
        tick();
    }

    void tick_quietly()
    {
        for (int i = 0; i < 5000; ++i) tick();
    }

private:
    const TemporaryFolder folder_;
    const std::vector<uint8_t> reloads_ =
        compile_script("for (i = count - 200; i < count; ++i) v.load('http://h/' + i);", 8);
};

void request_lookup(benchmark::State& state)
{
    BusyMovie many(4000), fewer(1000);
    compare(state, {.work = [&] { many.load_last_ones_again(); },
                    .against = [&] { fewer.load_last_ones_again(); },
                    .goal = 1.2});
}
RATIO_BENCHMARK(request_lookup);

void quiet_movie(benchmark::State& state)
{
    BusyMovie after_loads(1000), without(0);
    compare(state, {.work = [&] { after_loads.tick_quietly(); },
                    .against = [&] { without.tick_quietly(); },
                    .goal = 1.1});
}
RATIO_BENCHMARK(quiet_movie);

}  // namespace
