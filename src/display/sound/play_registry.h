// Play ids: the numbers by which timelines, buttons and scripts name the sounds that they start.
//
// A library sound keeps one id for all timelines and buttons, and each Sound object has one of its
// own. Event sounds and streams have a list each. kernel/sound_service.h plays and stops by these
// ids.

#pragma once

#include <cstdint>

#include "base/memory.h"

struct ActorPool;
struct ScriptObject;

struct SoundPlayEntry {
    ScriptObject* sound = nullptr;  // only named: forget_sound_object comes before its end
    uint16_t resource_id = 0;       // of the library sound; 0 for a file
    uint16_t play_id = 0;
};

struct SoundPlayList {
    Vector<SoundPlayEntry> entries;  // oldest first; no two share a play id
    uint16_t last_play_id = 0;
};

// Which entry of a library sound will do.
enum class PlayEntryChoice { of_no_object = 0, of_anybody = 1 };

// The play id of a Sound object, which from now on stands for the given resource if that is not 0;
// without an object, the id of the resource. An entry is made when there is none. 0 when all ids
// are in use.
uint16_t q5_actorPoolGetSoundPlayID(ActorPool& pool, uint16_t resource_id,
                                    ScriptObject* sound = nullptr,
                                    PlayEntryChoice choice = PlayEntryChoice::of_no_object);
// The same for streams, where an object never takes over the entry of a resource.
uint16_t q5_actorPoolGetStreamSdPlayID(ActorPool& pool, uint16_t resource_id,
                                       ScriptObject* sound = nullptr);

// In either list; null when there is none. An entry moves when its list changes.
const SoundPlayEntry* q5_actorPoolFindSoundPlayListByID(const SoundPlayList& list,
                                                        uint16_t play_id);
const SoundPlayEntry* q5_actorPoolFindSoundPlayListByObj(const SoundPlayList& list,
                                                         const ScriptObject& sound);

void q5_actorPoolRemoveSoundPlayListByID(ActorPool& pool, uint16_t play_id);
void q5_actorPoolRemoveStreamSdPlayListByObject(ActorPool& pool, const ScriptObject& sound);

// No entry names the object any more, and a file that it plays is stopped.
void forget_sound_object(ActorPool& pool, const ScriptObject& sound);

// ---- Every sound of both lists

void pause_sounds(ActorPool& pool);
void resume_sounds(ActorPool& pool);
void stop_sounds(ActorPool& pool);
