/*
 * Hands the host's variables, events and frame calls on to the scripts. Whether the script engine
 * exists decides the path: without it a plain variable is kept in pending_flash_vars, while the Ex
 * form and extended events are refused. A frame call first finds its clip by path and then runs
 * through the player's vgi.
 */
#include "display/timeline/timeline.h"
#include "display/tree/actor_pool.h"
#include "player/instance/player_operations.h"
#include "script/lookup/host_variables.h"
#include "script/lookup/target_paths.h"

int32_t swf_setFlashVar(SwfPlayer& player, std::string_view name, std::string_view value,
                        std::string_view target)
{
    if (player.script_engine) {
        return q5_scriptSetSpriteVariableValue2(*player.script_engine, target, name, value);
    }
    // The views are copied into strings, because the caller's text need not outlive this call.
    player.pending_flash_vars.push_back({String(name), String(value), String(target)});
    return 1;
}

int32_t swf_setFlashVarEx(SwfPlayer& player, std::string_view name, std::string_view value,
                          int32_t mode, std::string_view target, char separator)
{
    if (!player.script_engine) return -1;
    return q5_scriptSetSpriteVariableValue2Ex(*player.script_engine, name, value, mode, target,
                                              separator);
}

int32_t swf_sendExtendedEvent(SwfPlayer& player, ExtendedEventRecord event)
{
    if (!player.script_engine || event.texts.empty()) return 0;
    player.extended_events.push_back(std::move(event));
    return 1;
}

int32_t swf_callFrameAction(SwfPlayer& player, std::string_view target, std::string_view label,
                            uint32_t frame)
{
    // The engine is dereferenced for a non-empty target, so such a call needs a started player. An
    // empty target and a path without a clip both end in 1.
    Actor* const clip =
        target.empty() ? nullptr : get_sprite_by_name(*player.script_engine, target);
    if (!clip) return 1;
    // A label wins over the number: with a label and frame 5, the 5 is ignored. Frame 0 without a
    // label calls nothing.
    if (!label.empty()) return q5_vgCallLabel(*player.vgi, *clip, label);
    return frame == 0 ? 1 : q5_vgCall(*player.vgi, *clip, int32_t(frame));
}

// Scripts have no way yet to offer a function, so none is found.
int32_t swf_externalInterface(SwfPlayer&, std::string_view, const ExternalInterfaceArg*, int32_t,
                              ExternalInterfaceArg**)
{
    return 0;
}

int32_t swf_externalInterfaceFree(SwfPlayer&, ExternalInterfaceArg*) { return 0; }
