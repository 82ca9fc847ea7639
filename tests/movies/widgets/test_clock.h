// The time of this test program. It stands still until a test lets it pass, so a movie sees the
// same hours and is as old as in its other lives. It takes the place of the platform's clocks.

#pragma once

#include <cstdint>

void let_time_pass(uint32_t milliseconds);

// The hour and date are again those with which the program began. Nothing else goes back.
void begin_day_anew();
