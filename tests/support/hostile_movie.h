// Movies that nobody would make: valid tags with values from the ends of their range, tags that are
// valid in half, and hostile scripts.

#pragma once

#include <cstdint>
#include <vector>

#include "support/dice.h"

std::vector<uint8_t> hostile_movie(Dice& dice);
