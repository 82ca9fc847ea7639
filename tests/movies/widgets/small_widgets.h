// Small movies that each do one thing which is easily lost when a movie is not the main one. What
// is touched lies where movie_ways.h presses.

#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct SmallWidget {
    const char* name;
    std::vector<uint8_t> file;
    std::vector<std::string> prints;  // as a PlayRecord has them
    std::string variable = {};        // as a WidgetFile has it
};

std::vector<SmallWidget> small_widgets();

// What some of them load, by this name.
inline constexpr char kPartFile[] = "part.swf";
std::vector<uint8_t> part_movie();
