// Morph shapes for test movies.

#pragma once

#include "authoring/writers/movies/movie_writer.h"

// Start and end must have styles of the same kinds, and only the start chooses among them. The
// form is 1 or 2.
int define_morph(MovieWriter& movie, const ShapePart& start, const ShapePart& end, int form = 1);
