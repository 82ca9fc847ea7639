// Paths for tests, written as they would be drawn. Coordinates are units.

#pragma once

#include <initializer_list>

#include "vg/path/path.h"

class PathBuilder {
public:
    // The command may carry VG_RELATIVE. Coordinates are cut to fixed point, so they must stay
    // below 32768 in size, and their number has to fit the command.
    PathBuilder& add(int command, std::initializer_list<double> coordinates = {})
    {
        segments_.push_back(uint8_t(command));
        for (const double c : coordinates) coordinates_.push_back(int32_t(c * kFixedOne));
        return *this;
    }
    PathBuilder& move(double x, double y) { return add(VG_MOVE_TO, {x, y}); }
    PathBuilder& line(double x, double y) { return add(VG_LINE_TO, {x, y}); }
    PathBuilder& close() { return add(VG_CLOSE_PATH); }

    // Builds a fresh path each time, so a builder can be copied, extended and read again.
    ZVGPath path() const
    {
        ZVGPath path;
        append_segments(path, segments_, coordinates_);
        return path;
    }

private:
    Vector<uint8_t> segments_;
    Vector<int32_t> coordinates_;
};
