// The time of a movie: milliseconds that stand still while the player is paused. The value wraps;
// differences stay right.

#pragma once

#include <cstdint>
#include <optional>

#include "kernel/porting_layer.h"

struct MovieClock {
    uint32_t base_tick = 0;  // how far it is behind the system's clock
    std::optional<uint32_t> paused_at;

    uint32_t now() const { return paused_at ? *paused_at : q5wa_knlGetTick() - base_tick; }
    void pause() { paused_at = now(); }
    void resume()
    {
        if (paused_at) base_tick = q5wa_knlGetTick() - *paused_at;
        paused_at.reset();
    }
};
