// The home screen of the examples in a player, and a finger to use it with. Points are those of the
// movie, which has 480 x 800 pixels, whatever the size of the screen.

#pragma once

#include "support/holdings.h"
#include "support/players/movie_player.h"

struct UseFigures {
    Holdings least_held;         // after the last rounds
    double seconds_of_tick = 0;  // of the processor, in the quickest round
};

class HomeScreen {
public:
    enum Direction { left = -1, right = 1 };

    // It stands with all its icons.
    explicit HomeScreen(ScreenSize screen = {480, 800});

    // Each of these ends with a tick.
    void press(int x, int y);
    void drag_to(int x, int ticks = 6);
    void lift();

    // These end when all is at rest.
    void wait();
    void tap(int x, int y);
    void flick(Direction direction);
    void turn_screen();
    void reload_icons();

    // Does all of the above in rounds, each of which ends as it began.
    UseFigures use_for(int ticks);

    Pixel pixel(int x, int y);

    MoviePlayer player;

private:
    struct Point {
        int x = 0, y = 0;
    };

    Point on_screen(Point point) const;
    void tick(int count = 1);
    void use_one_round();

    ScreenSize screen_;
    Point finger_;
    int ticks_ = 0;
};
