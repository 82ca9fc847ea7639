// The random numbers of scripts: the sum of a congruential generator, a shift register and an
// add-with-carry pair. The same seed gives the same numbers.

#pragma once

#include <cstdint>

struct RandomState {
    uint32_t x = 1;         // congruential
    uint32_t y = 2;         // shift register, never 0
    uint32_t z = 4, w = 8;  // add with carry
    uint32_t carry = 0;
};

void seed_rand_kiss(RandomState& state, uint32_t seed);

// The next number, any of 32 bits.
uint32_t rand_kiss(RandomState& state);
