// The sounds that a timeline starts and stops, and the stream of sound that plays along with it.

#include "content/library/resource_cache.h"
#include "content/tags/sound_tags.h"
#include "display/timeline/timeline_tags.h"
#include "display/tree/actor_pool.h"
#include "kernel/sound_service.h"

namespace {

constexpr uint8_t kMp3 = 2;

// The blocks of an MP3 stream begin with two numbers, or consist of the first.
void skip_block_head(ContentInputStream& stream, const Tag& tag)
{
    if (stream.sound.compression != kMp3) return;
    q5a_cisReadWord(stream);                                   // how many samples it has
    if (bytes_left(stream, tag) > 0) q5a_cisReadWord(stream);  // how many to pass over
}

void count_block(ActorPool& pool)
{
    pool.is_first_stream_block = pool.stream_block_sequence++ == 1;
}

void play_block(ActorPool& pool, const StreamSoundState& sound, std::span<const uint8_t> data,
                uint16_t play_id)
{
    const SoundFormat format = {sound.compression, sound.rate_index, sound.is_16_bit,
                                sound.is_stereo, sound.samples_per_block};
    q5a_soundStreamPlay(pool.kernel, {.format = &format, .data = data}, play_id,
                        pool.is_first_stream_block);
}

// A stream starts with two blocks at once.
void q5_parserSoundStreamBlockReady(ActorPool& pool, StreamSoundState& sound,
                                    std::span<const uint8_t> data)
{
    sound.gathered.insert(sound.gathered.end(), data.begin(), data.end());
    if (++sound.gathered_block_count < 2) return;

    count_block(pool);
    q5_actorPoolGetStreamSdPlayID(pool, sound.play_id);
    play_block(pool, sound, std::exchange(sound.gathered, {}), 1);
    ++sound.blocks_since_play_id;
}

void q5_parserSoundStreamBlock(ActorPool& pool, StreamSoundState& sound,
                               std::span<const uint8_t> data)
{
    constexpr uint32_t blocks_of_one_play_id = 21;
    count_block(pool);
    if (data.empty()) return;
    if (++sound.blocks_since_play_id == blocks_of_one_play_id) {
        sound.blocks_since_play_id = 0;
        q5_actorPoolGetStreamSdPlayID(pool, ++sound.play_id);
    }
    play_block(pool, sound, data, 0);
}

}  // namespace

int32_t q5_parserStartSound(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    if (parser.replay != ReplayMode::none || parser.suppress) return kSuccess;
    ActorPool& pool = parser.actor_pool;
    const uint16_t id = q5a_cisReadWord(stream);
    const uint8_t flags = q5a_cisReadByte(stream);
    const bool stops = flags >> 5 == 1;
    const SoundInfoRecord info = stops ? SoundInfoRecord{} : q5_parserSoundInfo(stream, flags);
    if (bytes_left(stream, tag) < 0) return kMalformedData;

    const auto sound =
        stops ? nullptr : q5_cacheGetResource<SoundPayload>(parser.cache, id, parser.pool_index);
    const uint16_t play_id = stops || sound ? q5_actorPoolGetSoundPlayID(pool, id) : 0;
    if (play_id == 0) return kSuccess;
    if (stops) {
        q5a_soundStop(pool.kernel, play_id);
        q5_actorPoolRemoveSoundPlayListByID(pool, play_id);
    } else {
        q5a_soundPlay(pool.kernel, {.format = &sound->format, .data = sound->data}, info, play_id);
    }
    return kSuccess;
}

int32_t q5_parserSoundStreamHead(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    StreamSoundState& sound = stream.sound;
    q5a_cisReadByte(stream);  // how it is best played
    const uint8_t format_byte = q5a_cisReadByte(stream);
    const uint16_t samples_per_block = q5a_cisReadWord(stream);
    if (format_byte != 0 || samples_per_block != 0) sound = {};

    const SoundFormat format = sound_format_of(format_byte);
    sound.compression = format.compression;
    sound.rate_index = format.rate_index;
    sound.is_16_bit = format.is_16_bit;
    sound.is_stereo = format.is_stereo;
    sound.samples_per_block = samples_per_block;
    const bool has_latency = format.compression == kMp3 && bytes_left(stream, tag) > 0;
    if (has_latency) q5a_cisReadWord(stream);
    sound.play_id = 1;

    ActorPool& pool = parser.actor_pool;
    pool.is_first_stream_block = false;
    pool.stream_block_sequence = 1;
    return kSuccess;
}

int32_t play_stream_block(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    skip_block_head(stream, tag);
    if (bytes_left(stream, tag) < 0) return kMalformedData;
    const TagBytes data(stream, bytes_left(stream, tag));
    if (stream.sound.gathered_block_count < 2) {
        q5_parserSoundStreamBlockReady(parser.actor_pool, stream.sound, data.span());
    } else {
        q5_parserSoundStreamBlock(parser.actor_pool, stream.sound, data.span());
    }
    return kSuccess;
}
