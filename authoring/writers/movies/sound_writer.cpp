/*
 * Builds the tags that define a sound, start it, or stream it along a timeline. Only define_sound
 * takes a character number, which SoundStart then refers to; a stream has a head that gives its
 * format, and blocks that are passed on as they come.
 */
#include "authoring/writers/movies/sound_writer.h"

namespace {

enum Tag { kDefineSound = 14, kStartSound = 15, kSoundStreamHead = 18, kSoundStreamBlock = 19 };

// The four fields fill exactly one byte.
void write_format(ByteWriter& out, const SoundDefinition& sound)
{
    out.bits(sound.compression, 4);
    out.bits(sound.rate_index, 2);
    out.bits(sound.is_16_bit, 1);
    out.bits(sound.is_stereo, 1);
}

}  // namespace

int define_sound(MovieWriter& movie, const SoundDefinition& sound)
{
    const int character = movie.next_character();
    ByteWriter out;
    out.word(character);
    write_format(out, sound);
    out.number(sound.sample_count, 4);
    out.append(sound.data);
    movie.tag(kDefineSound, out.bytes);
    return character;
}

void start_sound(TimelineWriter& timeline, const SoundStart& start)
{
    ByteWriter out;
    write_sound_start(out, start);
    timeline.tag(kStartSound, out.bytes);
}

void write_sound_start(ByteWriter& out, const SoundStart& start)
{
    out.word(start.sound);
    // Number 0 stands for no sound, and nothing may follow it.
    if (start.sound == 0) return;
    // The flags announce the optional fields below, so both must change together. A loop count of
    // 0 still counts as given.
    out.number((start.stops ? 32 : 0) | (start.no_multiple ? 16 : 0) |
                   (start.envelope.empty() ? 0 : 8) | (start.loops ? 4 : 0) |
                   (start.in_point ? 1 : 0),
               1);
    if (start.in_point) out.number(*start.in_point, 4);
    if (start.loops) out.word(*start.loops);
    if (!start.envelope.empty()) out.number(uint32_t(start.envelope.size()), 1);
    // Each level becomes a position and the same volume for left and right; the third one lies at
    // sample 200.
    for (uint32_t i = 0; i < start.envelope.size(); ++i) {
        out.number(i * 100, 4);
        out.word(start.envelope[i]);
        out.word(start.envelope[i]);
    }
}

void sound_stream_head(TimelineWriter& timeline, const SoundDefinition& sound)
{
    constexpr int mp3 = 2;
    ByteWriter out;
    out.number(0, 1);  // how it is best played
    write_format(out, sound);
    out.word(int(sound.sample_count));
    // MP3 streams have one more word in the head, the samples to skip at the start.
    if (sound.compression == mp3) out.word(0);
    timeline.tag(kSoundStreamHead, out.bytes);
}

void sound_stream_block(TimelineWriter& timeline, const std::vector<uint8_t>& block)
{
    timeline.tag(kSoundStreamBlock, block);
}
