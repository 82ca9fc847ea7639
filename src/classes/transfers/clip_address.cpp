#include "classes/transfers/clip_address.h"

#include "display/tree/actor.h"
#include "script/lookup/target_paths.h"

ClipAddress address_of(ScriptEngine& engine, Actor& clip)
{
    return {&clip, get_name_by_sprite(engine, &clip)};
}

Actor* find_clip(ScriptEngine& engine, const ClipAddress& address)
{
    const auto is_on_stage = [](const Actor* clip) {
        return clip && !clip->removed && clip->script_object;
    };
    Actor* clip = address.actor.get();
    if (!is_on_stage(clip)) clip = get_sprite_by_name(engine, address.path.view());
    return is_on_stage(clip) ? clip : nullptr;
}
