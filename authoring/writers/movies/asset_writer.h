// The names under which test movies offer characters, and take those of others.

#pragma once

#include "authoring/writers/movies/movie_writer.h"

struct NamedCharacter {
    int character = 0;
    std::string name = {};
};

void export_assets(MovieWriter& movie, const std::vector<NamedCharacter>& assets);

// The characters are new ones of the importing movie (next_character). The form is 1 or 2.
void import_assets(MovieWriter& movie, std::string_view url,
                   const std::vector<NamedCharacter>& assets, int form = 2);

// The script that runs once, before the sprite is first used.
void init_actions(MovieWriter& movie, int sprite, std::string_view script);
