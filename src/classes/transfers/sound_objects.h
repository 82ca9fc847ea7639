// What Sound objects play: a sound of the library that is attached to them, or a file that they
// have loaded. An object that has asked for a file plays nothing else.
//
// Library sounds are those of the movie whose script runs. An object that was started is held until
// the host reports the end or a script stops it.

#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "classes/transfers/lazy_loads.h"

void q5_vgSoundAttachSound(ScriptEngine& engine, ScriptObject& sound, std::string_view export_name);
void begin_sound_load(ScriptEngine& engine, LazyLoadEntry& load);
void end_sound_load(ScriptEngine& engine, LazyLoadEntry& load, const LoadEnd& end);

void q5_vgSoundStart(ScriptEngine& engine, ScriptObject& sound, uint32_t offset_in_seconds,
                     uint16_t loops);
// Without a name it stops all event sounds.
void q5_vgSoundStop(ScriptEngine& engine, ScriptObject& sound,
                    std::optional<std::string_view> export_name);
// The host says that an event sound is over.
void end_playback(ScriptEngine& engine, uint16_t play_id);
void stop_sounds_of_old_movies(ScriptEngine& engine);
bool is_sound_playing(ScriptEngine& engine, const ScriptObject& sound);

uint32_t q5_vgSoundGetDuration(ScriptEngine& engine, const ScriptObject& sound);  // milliseconds
uint32_t q5_vgSoundGetPosition(ScriptEngine& engine, ScriptObject& sound);        // thousandths

// What lies beyond 100 on either side is folded back.
void q5_vgSoundSetPan(ScriptEngine& engine, int16_t pan);

// ---- The player calls none of this

inline std::string_view q5_vgSoundGetID3() { return "mp3"; }
