// Buttons for test movies.
//
//     define_button(movie, {.looks = {{.character = square}},
//                           .actions = {{.on = ButtonAction::release, .script = "n = 1;"}}});

#pragma once

#include <array>

#include "authoring/writers/movies/sound_writer.h"

struct ButtonLook {
    enum States { up = 1, over = 2, down = 4, hit_area = 8, all = 15 };

    int character = 0;
    int states = all;
    int depth = 1;
    Transform place = {};
    std::optional<double> alpha = std::nullopt;  // 0 to 1; in the second form only
    bool has_effects = false;                    // a filter and a blend mode
};

struct ButtonAction {
    enum Transitions {
        roll_over = 1,
        roll_out = 2,
        press = 4,
        release = 8,
        drag_out = 16,
        drag_over = 32,
        release_outside = 64,
        menu_drag_over = 128,
        menu_drag_out = 256,
    };

    int on = 0;
    int key = 0;  // 1 to 127
    std::string script = {};
};

struct ButtonDefinition {
    std::vector<ButtonLook> looks = {};
    std::vector<ButtonAction> actions = {};  // the first form has one, for the release
    bool track_as_menu = false;
    int form = 2;
};

int define_button(MovieWriter& movie, const ButtonDefinition& button);

// Gives the looks of a button a colour each, in place of their own.
void define_button_colors(MovieWriter& movie, int button, const std::vector<uint32_t>& colors);

// For roll out, roll over, press and release.
void define_button_sounds(MovieWriter& movie, int button, const std::array<SoundStart, 4>& sounds);
