// Movies that nobody would make: valid tags with values from the ends of their range, tags that are
// valid in half, and hostile scripts.

#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "support/hostile/dice.h"

// It may load the file at `neighbour` and import from it.
std::vector<uint8_t> hostile_movie(Dice& dice, const std::string& neighbour);
