// The home screen is used for a million ticks, nine hours at 30 a second, without waiting. After
// each tenth of the run it prints what is held. It fails when the last tenth differs from the
// second.
//
//     long_run [TICKS]

#include <cstdio>
#include <cstdlib>

#include "support/holdings.h"
#include "support/players/home_screen.h"

namespace {

constexpr ScreenSize kSmallScreen = {60, 100};  // software GL is slow
constexpr double kTimeTolerance = 1.25;

}  // namespace

int main(int count, char** arguments)
{
    const int ticks = count > 1 ? std::atoi(arguments[1]) : 1'000'000;
    HomeScreen home(kSmallScreen);

    Holdings held[10];
    double seconds[10];
    for (int tenth = 0; tenth < 10; ++tenth) {
        const UseFigures figures = home.use_for(ticks / 10);
        held[tenth] = figures.least_held;
        seconds[tenth] = figures.seconds_of_tick;
        std::printf("%2d: %s, %.0f microseconds a tick\n", tenth + 1, describe(held[tenth]).c_str(),
                    seconds[tenth] * 1e6);
        std::fflush(stdout);
    }

    std::string grown = what_has_grown(held[1], held[9]);
    if (seconds[9] > seconds[1] * kTimeTolerance) grown += " the time of a tick";
    std::printf("%s%s\n", grown.empty() ? "Nothing has grown." : "Has grown:", grown.c_str());
    return grown.empty() ? 0 : 1;
}
