// A movie without a host on a white screen, for tests and benchmarks of what its scripts make it
// show. Only what has changed is drawn.
//
// Scripts have two helpers: box(parent, name, colour, x, y, width, height) makes a clip at that
// place and draws a rectangle from its origin on, and disc(parent, name, colour, x, y, radius) a
// circle around it. Each new clip lies above the earlier ones.

#pragma once

#include <string>
#include <vector>

#include "display/tree/actor_pool.h"
#include "support/players/quiet_player.h"
#include "support/vector_canvas.h"

class PictureStage {
public:
    // An empty movie, or one of that size.
    explicit PictureStage(int width = 100, int height = 100, int samples = 1);
    PictureStage(std::vector<uint8_t> movie, int width, int height, int samples = 1);

    QuietPlayer& player() { return player_; }
    ActorPool& pool() { return *vgi_.actor_pool; }
    Actor& clip(const char* variable);

    // Runs the source and a tick. True when that had something to draw.
    bool show(const std::string& source = {});

    Pixel at(int x, int y) const { return canvas_.at(x, y); }
    const GLSurface& surface() const { return canvas_.surface(); }

    // A row of the screen, a letter for each `step` pixels: the first one of red, green, blue and
    // black (k), a dot for white, and a question mark for all other colours.
    std::string row(int y, int step = 10) const;

private:
    VectorCanvas canvas_;
    vsrect2 screen_;
    QuietPlayer player_;
    VgI& vgi_;
};
