// A movie without a host that takes touches and keys, for tests of what they do to its scripts.
//
// Scripts call note(text), and each piece of input gives back what was noted in its tick. The
// movie's clock moves only when a test lets time pass.

#pragma once

#include <string>

#include "authoring/writers/movies/movie_writer.h"
#include "display/input/event_queue.h"
#include "display/tree/actor_pool.h"
#include "support/players/quiet_player.h"
#include "support/vector_canvas.h"

class InputStage {
public:
    // Plays the first frame, on a screen that is `scale` times as large as the movie.
    explicit InputStage(std::vector<uint8_t> movie, int scale = 1);

    QuietPlayer& player() { return player_; }
    ActorPool& pool() { return *vgi_.actor_pool; }

    // What the source notes.
    std::string run(const std::string& source);
    // The value of an expression, as text.
    std::string value(const std::string& expression) { return run("note(" + expression + ");"); }

    // Points are pixels of the screen. A touch begins with the pointer's position, as the host's
    // do.
    std::string hover(int x, int y) { return pointer(PlayerEventType::mouse_position, x, y); }
    std::string press(int x, int y);
    std::string move(int x, int y) { return pointer(PlayerEventType::mouse_move, x, y); }
    std::string release(int x, int y) { return pointer(PlayerEventType::mouse_up, x, y); }

    // Keys of letters and digits, whose three codes are the same.
    std::string key_down(char key);
    std::string key_up(char key);
    std::string send(const PlayerEvent& event);

    // One tick after that much time.
    std::string tick(uint32_t milliseconds = 0);

private:
    std::string pointer(PlayerEventType type, int x, int y);
    std::string take_notes();

    VectorCanvas canvas_;
    vsrect2 screen_;
    QuietPlayer player_;
    VgI& vgi_;
    EventQueue queue_;
};

// A movie of 200 by 200 pixels that has a clip with a square of 20 pixels.
struct MovieWithSquare : MovieWriter {
    explicit MovieWithSquare(int swf_version = 8);

    void place_square(const std::string& name, int depth, double x, double y);
    // The movie, with the frame that is being written as its last one.
    std::vector<uint8_t> done();

    int shape;
    int square;
};
