// What the process holds for the player that runs: all that must not grow in a long life.

#pragma once

#include <cstdint>
#include <string>

struct Holdings {
    int64_t blocks = 0;
    int64_t heap_bytes = 0;
    int64_t gpu_bytes = 0;  // as the engine counts them
    int64_t gl_objects = 0;
    int64_t open_files = 0;
    int64_t java_references = 0;
};

// While a MoviePlayer lives. It takes some milliseconds.
Holdings present_holdings();

// The smaller of each figure, which leaves out what is held only for a moment.
Holdings least_of(const Holdings& a, const Holdings& b);

std::string describe(const Holdings& holdings);

// The names of the figures that have grown; empty when none has.
std::string what_has_grown(const Holdings& early, const Holdings& late);
