// A movie in the ways in which it comes to a screen: launched, loaded into a clip, loaded there
// again, and twice side by side. Records tell what it has printed and shown.
//
// A launch plays three frames at once, so the records begin with the third one. From there on each
// way brings the same touches, keys and events, in the same ticks and at the same times of day.

#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "support/players/movie_player.h"

struct WidgetFile {
    explicit WidgetFile(const std::filesystem::path& path, const std::string& variable = {});

    std::filesystem::path path;
    std::string variable;  // "name=value", from the host at a launch, else behind the address

    // Of the movie itself.
    ScreenSize size;  // pixels
    uint32_t background = 0;
    int swf_version = 0;
};

struct PlayRecord {
    std::vector<std::string> prints;  // the tick, the name and the arguments of each fscommand2
    std::vector<std::vector<uint32_t>> pictures;
};

// The finger is on the movie, or that many copies further to the right.
PlayRecord play_launched(const WidgetFile& movie, int touched_copy = 0);

// Each time after the first it takes its own place in the clip.
PlayRecord play_loaded(const WidgetFile& movie, int times);

// The finger is on the second one. The first record has the prints of both.
std::array<PlayRecord, 2> play_side_by_side(const WidgetFile& movie);
