// Scripts that nobody would write: random statements over everything that scripts can reach. They
// make, move and remove the clips in which they run, bend prototypes, and stop at nothing.

#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "support/hostile/dice.h"

// The names under which hostile movies export their symbols.
inline constexpr const char* kHostileSymbols[] = {"one", "two", "three"};

// Source text that the compiler takes.
std::string hostile_source(Dice& dice);

// Byte code: that of a source text, the same with damage, or actions in no order at all.
std::vector<uint8_t> hostile_actions(Dice& dice, int swf_version);
