// A movie with its display list and scripts, but without a screen and a host: for tests of what
// scripts compute.
//
//     QuietPlayer player(8);
//     player.run("r = 1 + 2;");
//     EXPECT_EQ(player.text("r"), "3");

#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "kernel/player_handle.h"
#include "script/values/value.h"

struct Actor;
struct ScriptEngine;

class QuietPlayer {
public:
    // An empty movie of that SWF version.
    explicit QuietPlayer(int swf_version);
    explicit QuietPlayer(std::vector<uint8_t> movie);
    ~QuietPlayer();
    QuietPlayer(const QuietPlayer&) = delete;
    QuietPlayer& operator=(const QuietPlayer&) = delete;

    ScriptEngine& engine();
    Actor& main_movie();

    // Runs the source as frame actions of the main movie, with all that it calls. The result is
    // that of the script engine.
    int32_t run(std::string_view source);
    int32_t run_actions(std::span<const uint8_t> actions);

    // Starts the loads that wait, steps all timelines and runs their scripts.
    int32_t tick();

    // A variable of the main movie.
    ScriptValue value(std::string_view name);
    std::string text(std::string_view name);

private:
    std::vector<uint8_t> movie_;
    PlayerHandle handle_;
};
