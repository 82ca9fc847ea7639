#include "display/sound/play_registry.h"

#include <algorithm>

#include "display/tree/actor_pool.h"
#include "kernel/sound_service.h"

namespace {

constexpr uint16_t kLastResourceId = 0xFFFD;

SoundPlayEntry* entry_of_object(SoundPlayList& list, const ScriptObject* sound)
{
    const auto entry = std::ranges::find(list.entries, sound, &SoundPlayEntry::sound);
    return sound && entry != list.entries.end() ? &*entry : nullptr;
}

SoundPlayEntry* q5_actorPoolFindSoundPlayListByResID(SoundPlayList& list, uint16_t resource_id,
                                                     PlayEntryChoice choice)
{
    if (resource_id == 0 || resource_id > kLastResourceId) return nullptr;
    const auto entry = std::ranges::find_if(list.entries, [=](const SoundPlayEntry& candidate) {
        return candidate.resource_id == resource_id &&
               (!candidate.sound || choice == PlayEntryChoice::of_anybody);
    });
    return entry == list.entries.end() ? nullptr : &*entry;
}

SoundPlayEntry* new_entry(SoundPlayList& list)
{
    if (list.entries.size() >= UINT16_MAX) return nullptr;
    do {
        ++list.last_play_id;
    } while (list.last_play_id == kAllSounds ||
             q5_actorPoolFindSoundPlayListByID(list, list.last_play_id));
    return &list.entries.emplace_back(SoundPlayEntry{.play_id = list.last_play_id});
}

// Gives the entry, or a new one in place of none, to the resource and the object.
uint16_t claim(SoundPlayList& list, SoundPlayEntry* entry, uint16_t resource_id,
               ScriptObject* sound)
{
    if (!entry) entry = new_entry(list);
    if (!entry) return 0;
    if (resource_id != 0) entry->resource_id = resource_id;
    if (sound) entry->sound = sound;
    return entry->play_id;
}

using SoundService = void (*)(PlayerHandle&, uint16_t play_id);

void for_all_sounds(ActorPool& pool, SoundService for_events, SoundService for_streams)
{
    for (const auto& entry : pool.event_sounds.entries) for_events(pool.kernel, entry.play_id);
    for (const auto& entry : pool.stream_sounds.entries) for_streams(pool.kernel, entry.play_id);
}

}  // namespace

uint16_t q5_actorPoolGetSoundPlayID(ActorPool& pool, uint16_t resource_id, ScriptObject* sound,
                                    PlayEntryChoice choice)
{
    SoundPlayEntry* entry = entry_of_object(pool.event_sounds, sound);
    if (!entry)
        entry = q5_actorPoolFindSoundPlayListByResID(pool.event_sounds, resource_id, choice);
    return claim(pool.event_sounds, entry, resource_id, sound);
}

uint16_t q5_actorPoolGetStreamSdPlayID(ActorPool& pool, uint16_t resource_id, ScriptObject* sound)
{
    SoundPlayList& list = pool.stream_sounds;
    SoundPlayEntry* const entry = sound ? entry_of_object(list, sound)
                                        : q5_actorPoolFindSoundPlayListByResID(
                                              list, resource_id, PlayEntryChoice::of_no_object);
    return claim(list, entry, resource_id, sound);
}

const SoundPlayEntry* q5_actorPoolFindSoundPlayListByID(const SoundPlayList& list, uint16_t play_id)
{
    const auto entry = std::ranges::find(list.entries, play_id, &SoundPlayEntry::play_id);
    return entry == list.entries.end() ? nullptr : &*entry;
}

const SoundPlayEntry* q5_actorPoolFindSoundPlayListByObj(const SoundPlayList& list,
                                                         const ScriptObject& sound)
{
    const auto entry = std::ranges::find(list.entries, &sound, &SoundPlayEntry::sound);
    return entry == list.entries.end() ? nullptr : &*entry;
}

void q5_actorPoolRemoveSoundPlayListByID(ActorPool& pool, uint16_t play_id)
{
    std::erase_if(pool.event_sounds.entries,
                  [=](const SoundPlayEntry& entry) { return entry.play_id == play_id; });
}

void q5_actorPoolRemoveStreamSdPlayListByObject(ActorPool& pool, const ScriptObject& sound)
{
    std::erase_if(pool.stream_sounds.entries,
                  [&](const SoundPlayEntry& entry) { return entry.sound == &sound; });
}

// The entry of a library sound serves whoever asks for that sound next; nobody can ask for others.
void forget_sound_object(ActorPool& pool, const ScriptObject& sound)
{
    if (const SoundPlayEntry* const stream = entry_of_object(pool.stream_sounds, &sound)) {
        q5a_streamSoundStop(pool.kernel, stream->play_id);
        q5_actorPoolRemoveStreamSdPlayListByObject(pool, sound);
    }
    SoundPlayEntry* const entry = entry_of_object(pool.event_sounds, &sound);
    if (!entry) return;
    entry->sound = nullptr;
    if (entry->resource_id != 0) return;
    q5a_soundStop(pool.kernel, entry->play_id);
    q5_actorPoolRemoveSoundPlayListByID(pool, entry->play_id);
}

void pause_sounds(ActorPool& pool) { for_all_sounds(pool, q5a_soundPause, q5a_streamSoundPause); }

void resume_sounds(ActorPool& pool)
{
    for_all_sounds(pool, q5a_soundResume, q5a_streamSoundResume);
}

void stop_sounds(ActorPool& pool) { for_all_sounds(pool, q5a_soundStop, q5a_streamSoundStop); }
