// The platform's sounds for one player: which of them stands for which play id, and the volume, pan
// and transform that all of them share.
//
// A play id gets a platform id when it is first played, and keeps it until it is stopped or its end
// is reported. Event sounds and streams count their ids apart.

#pragma once

#include <cstdint>

#include "kernel/porting_layer.h"

struct PlayerHandle;

// To stop, pause and resume, this id means all sounds of the kind.
inline constexpr uint16_t kAllSounds = 0;

// ---- Event sounds. Playing answers false when the platform has no id for the sound.

bool q5a_soundPlay(PlayerHandle& handle, const SoundSource& source, const SoundInfoRecord& info,
                   uint16_t play_id);
void q5a_soundStop(PlayerHandle& handle, uint16_t play_id);
void q5a_soundPause(PlayerHandle& handle, uint16_t play_id);
void q5a_soundResume(PlayerHandle& handle, uint16_t play_id);

// ---- Streams

bool q5a_soundStreamPlay(PlayerHandle& handle, const SoundSource& source, uint16_t play_id,
                         bool is_first_block);
void q5a_streamSoundStop(PlayerHandle& handle, uint16_t play_id);
void q5a_streamSoundPause(PlayerHandle& handle, uint16_t play_id);
void q5a_streamSoundResume(PlayerHandle& handle, uint16_t play_id);

// ---- What all sounds share; VmBlock has the values

void q5a_soundSetVolume(PlayerHandle& handle, uint32_t volume);
void q5a_soundSetPan(PlayerHandle& handle, int32_t pan);
// Keeps the levels as they are; the platform gets their magnitudes, up to 100.
void q5a_soundSetTransform(PlayerHandle& handle, const SoundTransform& levels);

// ---- From the platform's ids to play ids; 0 for one that is not in use

uint16_t q5w_soundFindIDBySoundID(const PlayerHandle& handle, uint16_t platform_id);
uint16_t q5w_streamFindIDBySoundID(const PlayerHandle& handle, uint16_t platform_id);
void q5w_soundRemoveIDBySoundID(PlayerHandle& handle, uint16_t platform_id);
