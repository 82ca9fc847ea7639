/*
 * Translates between the player's play ids and the ids that the platform hands out, and passes
 * requests on under the platform's id. The pairs live in two lists of the kernel, one for event
 * sounds and one for streams, so the same play id may stand in both. Playing adds a pair when none
 * is known, pausing and resuming only look it up, and stopping a single sound removes it.
 */
#include "kernel/sound_service.h"

#include <algorithm>
#include <cstdlib>

#include "kernel/player_handle.h"

namespace {

uint16_t platform_id_of(const HostSoundIds& ids, uint16_t play_id)
{
    const auto pair = std::ranges::find(ids, play_id, &HostSoundId::play_id);
    return pair == ids.end() ? 0 : pair->platform_id;
}

uint16_t play_id_of(const HostSoundIds& ids, uint16_t platform_id)
{
    const auto pair = std::ranges::find(ids, platform_id, &HostSoundId::platform_id);
    return pair == ids.end() ? 0 : pair->play_id;
}

void remove_pair(HostSoundIds& ids, uint16_t platform_id)
{
    // Platform id 0 removes nothing, because take_platform_id never stores it; the result of a
    // failed lookup can therefore be passed in directly.
    std::erase_if(ids, [=](const HostSoundId& pair) { return pair.platform_id == platform_id; });
}

// The platform id that the play id has, or a new one; 0 when the platform gives none.
uint16_t take_platform_id(PlayerHandle& handle, HostSoundIds& ids, uint16_t play_id,
                          uint16_t (*next_id)(DeviceInfo&))
{
    // A play id that still has its pair keeps its platform id: if 5 is paired with 9, playing 5
    // again uses 9 and next_id is not called.
    if (const uint16_t known = platform_id_of(ids, play_id)) return known;
    const uint16_t platform_id = next_id(*handle.kernel.device);
    // A 0 is not recorded, so the next play of this id asks the platform again.
    if (platform_id != 0) ids.push_back({play_id, platform_id});
    return platform_id;
}

// A play id that was never played means nothing to the platform.
void tell_platform(const HostSoundIds& ids, uint16_t play_id, void (*service)(uint16_t platform_id))
{
    if (play_id == kAllSounds) return service(kAllSounds);
    if (const uint16_t platform_id = platform_id_of(ids, play_id)) service(platform_id);
}

}  // namespace

bool q5a_soundPlay(PlayerHandle& handle, const SoundSource& source, const SoundInfoRecord& info,
                   uint16_t play_id)
{
    const uint16_t id = take_platform_id(handle, handle.kernel.sound_ids, play_id, q5wa_soundID);
    if (id != 0) q5wa_soundPlay(id, source, info);
    return id != 0;
}

void q5a_soundStop(PlayerHandle& handle, uint16_t play_id)
{
    HostSoundIds& ids = handle.kernel.sound_ids;
    // The platform is told first, since the translation needs the pair that is removed below.
    tell_platform(ids, play_id, q5wa_soundStop);
    if (play_id == kAllSounds) return ids.clear();
    remove_pair(ids, platform_id_of(ids, play_id));
}

void q5a_soundPause(PlayerHandle& handle, uint16_t play_id)
{
    tell_platform(handle.kernel.sound_ids, play_id, q5wa_soundPause);
}

void q5a_soundResume(PlayerHandle& handle, uint16_t play_id)
{
    tell_platform(handle.kernel.sound_ids, play_id, q5wa_soundResume);
}

bool q5a_soundStreamPlay(PlayerHandle& handle, const SoundSource& source, uint16_t play_id,
                         bool is_first_block)
{
    // Later blocks of a stream find the pair that an earlier one made and so reach the same
    // platform id; is_first_block plays no part in the lookup.
    const uint16_t id = take_platform_id(handle, handle.kernel.stream_ids, play_id, q5wa_streamID);
    if (id != 0) q5wa_soundStreamPlay(id, source, is_first_block);
    return id != 0;
}

void q5a_streamSoundStop(PlayerHandle& handle, uint16_t play_id)
{
    HostSoundIds& ids = handle.kernel.stream_ids;
    tell_platform(ids, play_id, q5wa_soundStreamStop);
    if (play_id != kAllSounds) remove_pair(ids, platform_id_of(ids, play_id));
}

void q5a_streamSoundPause(PlayerHandle& handle, uint16_t play_id)
{
    tell_platform(handle.kernel.stream_ids, play_id, q5wa_soundStreamPause);
}

void q5a_streamSoundResume(PlayerHandle& handle, uint16_t play_id)
{
    tell_platform(handle.kernel.stream_ids, play_id, q5wa_soundStreamResume);
}

void q5a_soundSetVolume(PlayerHandle& handle, uint32_t volume)
{
    handle.kernel.volume = volume;
    q5wa_soundSetVolume(volume);
}

void q5a_soundSetPan(PlayerHandle& handle, int32_t pan)
{
    handle.kernel.pan = pan;
    q5wa_soundSetPan(pan);
}

void q5a_soundSetTransform(PlayerHandle& handle, const SoundTransform& levels)
{
    handle.kernel.sound_transform = levels;
    SoundTransform limited = levels;
    // Only the copy is changed, the kernel keeps the signs. Level 0xFFCE is -50 as int16_t and
    // goes out as 50; 300 goes out as 100. std::abs works on int here, so -32768 does not overflow
    // and ends as 100.
    for (uint16_t& level : limited) level = uint16_t(std::min(std::abs(int16_t(level)), 100));
    q5wa_soundSetTransform(limited);
}

uint16_t q5w_soundFindIDBySoundID(const PlayerHandle& handle, uint16_t platform_id)
{
    return play_id_of(handle.kernel.sound_ids, platform_id);
}

uint16_t q5w_streamFindIDBySoundID(const PlayerHandle& handle, uint16_t platform_id)
{
    return play_id_of(handle.kernel.stream_ids, platform_id);
}

void q5w_soundRemoveIDBySoundID(PlayerHandle& handle, uint16_t platform_id)
{
    // Only the list changes, the platform is not told. The next play of that play id takes a new
    // platform id.
    remove_pair(handle.kernel.sound_ids, platform_id);
}
