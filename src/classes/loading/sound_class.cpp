// Sound: attaches, loads, starts and stops sounds. Volume, pan and transform are the player's, and
// all objects share them. Only handlers that the object has itself count.

#include <algorithm>

#include "classes/loading/loading_classes.h"
#include "classes/transfers/lazy_loads.h"
#include "classes/transfers/load_reports.h"
#include "classes/transfers/sound_objects.h"
#include "kernel/player_handle.h"
#include "kernel/sound_service.h"
#include "script/lookup/member_access.h"
#include "script/objects/variables.h"
#include "script/script_engine.h"

namespace {

const ScriptName kId3 = ScriptName::constant("id3");
const ScriptName kOnSoundComplete = ScriptName::constant("onSoundComplete");

// In the order of a SoundTransform.
const ScriptName kLevels[] = {ScriptName::constant("ll"), ScriptName::constant("lr"),
                              ScriptName::constant("rr"), ScriptName::constant("rl")};

ConstructResult construct(ScriptEngine&, ScriptObject& sound, std::span<const ScriptValue>)
{
    sound.number = -1;
    return ConstructResult::done;
}

// ---- What is played

void attach_sound(const MethodCall& call)
{
    const ScriptString* const name = call.arguments.string(0);
    if (name) q5_vgSoundAttachSound(call.engine, call.object(), name->view());
}

void load_sound(const MethodCall& call)
{
    const ScriptString* const url = call.arguments.string(0);
    if (!url || call.arguments.size() < 2) return;
    const LazyLoadEntry* const queued =
        find_lazy_load(call.engine, HttpRequestKind::sound, call.object());
    if (queued) drop_lazy_load(call.engine, *queued);
    insert_lazy_load(call.engine, {.kind = HttpRequestKind::sound,
                                   .url = *url,
                                   .loader = &call.object(),
                                   .streaming = call.arguments.to_boolean(call.engine, 1)});
    set_member(call.object(), kId3, {});
}

ScriptValue get_bytes_loaded(const MethodCall& call)
{
    return byte_counts_of(call.engine, call.object()).loaded;
}

ScriptValue get_bytes_total(const MethodCall& call)
{
    return byte_counts_of(call.engine, call.object()).total;
}

void start(const MethodCall& call)
{
    const auto loops = uint16_t(call.arguments.size() > 1 ? call.arguments.to_unsigned(1) : 1);
    q5_vgSoundStart(call.engine, call.object(), call.arguments.to_unsigned(0), loops);
}

void stop(const MethodCall& call)
{
    if (call.arguments.empty()) return q5_vgSoundStop(call.engine, call.object(), std::nullopt);
    const ScriptString* const name = call.arguments.string(0);
    if (name) q5_vgSoundStop(call.engine, call.object(), name->view());
}

ScriptValue get_duration(ScriptEngine& engine, ScriptObject& sound)
{
    return q5_vgSoundGetDuration(engine, sound);
}

ScriptValue get_position(ScriptEngine& engine, ScriptObject& sound)
{
    return uint64_t{q5_vgSoundGetPosition(engine, sound)} * q5_vgSoundGetDuration(engine, sound) /
           1000;
}

// ---- How it is played

ScriptValue get_volume(const MethodCall& call) { return player_of(call.engine).kernel.volume; }

void set_volume(const MethodCall& call)
{
    if (call.arguments.empty()) return;
    q5a_soundSetVolume(player_of(call.engine), std::min(call.arguments.to_unsigned(0), 100u));
}

ScriptValue get_pan(const MethodCall& call) { return player_of(call.engine).kernel.pan; }

void set_pan(const MethodCall& call)
{
    if (!call.arguments.empty())
        q5_vgSoundSetPan(call.engine, int16_t(call.arguments.to_integer(0)));
}

ScriptValue get_transform(const MethodCall& call)
{
    const SoundTransform& levels = player_of(call.engine).kernel.sound_transform;
    const ScriptValue transform = make_new_script_object(call.engine, ObjectType::sound);
    for (size_t i = 0; i < levels.size(); ++i)
        set_member(*transform.object(), kLevels[i], levels[i]);
    return transform;
}

// A level that is given as neither a number nor a text stays.
void set_transform(const MethodCall& call)
{
    const ScriptObject* const transform = call.arguments[0].object();
    if (!transform) return;
    SoundTransform levels = player_of(call.engine).kernel.sound_transform;
    for (size_t i = 0; i < levels.size(); ++i) {
        const ScriptValue level = get_member(*transform, kLevels[i]);
        if (level.is_number() || level.is_string()) {
            levels[i] = uint16_t(convert_variable_to_integer<uint32_t>(level));
        }
    }
    q5a_soundSetTransform(player_of(call.engine), levels);
}

bool is_at_work(ScriptEngine& engine, const ScriptObject& sound)
{
    return is_loading(engine, sound) || is_sound_playing(engine, sound);
}

constexpr ClassMethod kMethods[] = {
    {"attachSound", method<attach_sound>},
    {"getBytesLoaded", method<get_bytes_loaded>, 6},
    {"getBytesTotal", method<get_bytes_total>, 6},
    {"getPan", method<get_pan>},
    {"getTransform", method<get_transform>},
    {"getVolume", method<get_volume>},
    {"loadSound", method<load_sound>, 6},
    {"setPan", method<set_pan>},
    {"setTransform", method<set_transform>},
    {"setVolume", method<set_volume>},
    {"start", method<start>},
    {"stop", method<stop>},
};

constexpr ComputedMember kMembers[] = {{"duration", get_duration}, {"position", get_position}};

}  // namespace

const ClassRow sound_row = {
    .type = ObjectType::sound,
    .construct = construct,
    .methods = kMethods,
    .members = kMembers,
    .is_at_work = is_at_work,
};

void q5_scriptSoundLoadEnded(ScriptEngine& engine, ScriptObject& sound, bool success)
{
    queue_report(engine, sound, get_member(sound, load_names::on_load), success);
}

void q5_scriptSoundPlayEnded(ScriptEngine& engine, ScriptObject& sound)
{
    queue_report(engine, sound, get_member(sound, kOnSoundComplete));
}
