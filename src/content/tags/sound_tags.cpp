/*
 * Reads sound definitions and the playing instructions that other tags share. A definition goes
 * into the cache with its sample bytes as stored; nothing is decoded here.
 */
#include "content/tags/sound_tags.h"

SoundFormat sound_format_of(uint8_t format)
{
    // 0x2F gives compression 2, rate index 3, 16 bits and stereo.
    return {.compression = uint8_t(format >> 4),
            .rate_index = uint8_t(format >> 2 & 3),
            .is_16_bit = (format & 2) != 0,
            .is_stereo = (format & 1) != 0};
}

SoundInfoRecord q5_parserSoundInfo(ContentInputStream& stream, uint8_t flags)
{
    enum : uint8_t { in_point = 1, out_point = 2, loops = 4, envelope = 8, no_multiple = 16 };
    SoundInfoRecord info;
    info.no_multiple = flags & no_multiple;
    // Fields without their flag are not in the stream and keep their defaults; the order of these
    // reads is that of the stream.
    if (flags & in_point) info.in_point = q5a_cisReadDWord(stream);
    if (flags & out_point) info.out_point = q5a_cisReadDWord(stream);
    if (flags & loops) info.loop_count = q5a_cisReadWord(stream);
    if (flags & envelope) info.envelope.resize(q5a_cisReadByte(stream));
    for (SoundEnvelopePoint& point : info.envelope) {
        point.position = q5a_cisReadDWord(stream);
        point.left_level = q5a_cisReadWord(stream);
        point.right_level = q5a_cisReadWord(stream);
    }
    return info;
}

int32_t q5_parserResSound(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    const uint16_t id = q5a_cisReadWord(stream);
    if (q5_parserResource(parser, tag, id, ActorTypeCode::sound)) return kSuccess;

    const auto sound = make_character<SoundPayload>(ActorTypeCode::sound);
    sound->format = sound_format_of(q5a_cisReadByte(stream));
    // Not part of the format byte, so sound_format_of leaves it to be set here.
    sound->format.sample_count = q5a_cisReadDWord(stream);
    sound->data = read_rest(stream, tag);
    return enter_definition(parser, stream, tag, id, as_character(sound));
}
