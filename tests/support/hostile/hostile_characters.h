// The characters and sounds of hostile movies, other than plain shapes and sprites. Their tags are
// well-formed; what they say and whom they name need not make sense.

#pragma once

#include "authoring/writers/movies/movie_writer.h"
#include "support/hostile/dice.h"

// Returns the new character. Those that it names are up to `last_character`, with luck.
int define_hostile_character(Dice& dice, MovieWriter& movie, int last_character);

void write_hostile_sound(Dice& dice, TimelineWriter& timeline, int character);
