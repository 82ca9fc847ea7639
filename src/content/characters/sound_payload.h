// A sound, and how a tag asks for it to be played.

#pragma once

#include "content/characters/character.h"

struct SoundEnvelopePoint {
    uint32_t position = 0;  // in samples of 44 kHz
    uint16_t left_level = 0;
    uint16_t right_level = 0;
};

struct SoundInfoRecord {
    uint32_t in_point = 0;
    uint32_t out_point = 0;
    uint16_t loop_count = 0;
    bool no_multiple = false;
    Vector<SoundEnvelopePoint> envelope;
};

struct SoundFormat {
    uint8_t compression = 0;
    uint8_t rate_index = 0;  // 0 to 3: 5.5, 11, 22 and 44 kHz
    bool is_16_bit = false;
    bool is_stereo = false;
    uint32_t sample_count = 0;
};

struct SoundPayload : Character {
    static constexpr bool is_kind(ActorTypeCode type) { return type == ActorTypeCode::sound; }

    SoundFormat format;
    Vector<uint8_t> data;
};
