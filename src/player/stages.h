// The work of a player's start and of its ticks stands in tables of stages.

#pragma once

#include <cstdint>
#include <span>

#include "kernel/services.h"

struct SwfPlayer;

struct Stage {
    int32_t (*run)(SwfPlayer&);  // negative: the player cannot go on
    ErrorCode code = ErrorCode::out_of_memory;
    const char* text = "cache가 부족합니다. Play를 중지합니다.";  // tells where it ended
};

// Runs the stages in order, up to the first that fails or has no memory left. That one is reported,
// and the result is false.
bool run_stages(SwfPlayer& player, std::span<const Stage> stages);
