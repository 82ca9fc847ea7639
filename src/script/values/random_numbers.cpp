#include "script/values/random_numbers.h"

void seed_rand_kiss(RandomState& state, uint32_t seed)
{
    state = {.x = seed | 1, .y = seed | 2, .z = seed | 4, .w = seed | 8};
}

uint32_t rand_kiss(RandomState& state)
{
    state.x = 69069 * state.x + 1;
    state.y ^= state.y << 13;
    state.y ^= state.y >> 17;
    state.y ^= state.y << 5;
    const uint32_t high_parts = (state.z >> 2) + (state.w >> 3) + (state.carry >> 2);
    const uint32_t sum = state.z + 2 * state.w + state.carry;
    state.carry = high_parts >> 30;
    state.z = state.w;
    state.w = sum;
    return state.x + state.y + state.w;
}
