// A button: which characters it shows in its states, and the code that its events run.

#pragma once

#include "base/affine_matrix.h"
#include "base/color_transform.h"
#include "content/characters/character.h"
#include "content/characters/clip_action_block.h"
#include "content/characters/sound_payload.h"

// One character in some of the button's states.
struct ButtonRecord {
    uint16_t depth = 0;
    uint16_t character_id = 0;
    vmatrix matrix;
    vcolor_transform color_transform;
    uint8_t states = 0;  // bits: 1 up, 2 over, 4 down, 8 hit area
};

struct ButtonSound {
    uint16_t sound_id = 0;  // 0 for none
    SoundInfoRecord info;
};

// In the order of the tag: over-up to idle, idle to over-up, over-up to over-down, over-down to
// over-up.
struct ButtonSounds {
    ButtonSound transitions[4];
};

struct ButtonPayload : Character {
    static constexpr bool is_kind(ActorTypeCode type) { return is_button(type); }

    Vector<ButtonRecord> records;
    bool track_as_menu = false;
    ClipActionBlock actions;

    // Brought by tags of their own; none without them.
    Shared<Vector<vcolor_transform>> color_transforms;  // one for each record
    Shared<ButtonSounds> sounds;
};
