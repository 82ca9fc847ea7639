// A whole player without Java, on a small screen, for one input of a fuzzer.

#pragma once

#include <cstdint>
#include <span>

class FuzzedPlayer {
public:
    static constexpr int32_t kScreenSize = 48;

    // The movie must outlive the player. Whether it starts does not matter.
    explicit FuzzedPlayer(std::span<const uint8_t> movie);
    ~FuzzedPlayer();
    FuzzedPlayer(const FuzzedPlayer&) = delete;
    FuzzedPlayer& operator=(const FuzzedPlayer&) = delete;

    void set_variable(const char* name, const char* value);

    // Some ticks, with a finger that crosses the screen and a key.
    void play();
};
