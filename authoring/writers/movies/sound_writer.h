// Sounds for test movies, and the tags that play them.

#pragma once

#include "authoring/writers/movies/byte_writer.h"

struct SoundDefinition {
    int compression = 3;  // 2 is MP3; 3 is none
    int rate_index = 3;   // 0 to 3: 5.5, 11, 22 and 44 kHz
    bool is_16_bit = true;
    bool is_stereo = false;
    uint32_t sample_count = 0;  // of a stream: in each block
    std::vector<uint8_t> data = {};
};

struct SoundStart {
    int sound = 0;
    bool stops = false;
    bool no_multiple = false;
    std::optional<uint32_t> in_point = std::nullopt;
    std::optional<int> loops = std::nullopt;
    std::vector<int> envelope = {};  // levels, 100 samples apart
};

int define_sound(MovieWriter& movie, const SoundDefinition& sound);
void start_sound(TimelineWriter& timeline, const SoundStart& start);
void write_sound_start(ByteWriter& out, const SoundStart& start);

// A block of an MP3 stream begins with two words: its samples, and how many of them to skip.
void sound_stream_head(TimelineWriter& timeline, const SoundDefinition& sound);
void sound_stream_block(TimelineWriter& timeline, const std::vector<uint8_t>& block);
