// System.IME: requests to the platform's input method, and the listeners of what it composes.

#include <algorithm>

#include "base/byte_strings.h"
#include "classes/input/input_classes.h"
#include "classes/input/listener_methods.h"
#include "display/tree/player_settings.h"
#include "kernel/porting_layer.h"

namespace {

// The platform counts them from 1.
constexpr std::string_view kConversionModes[] = {
    "ALPHANUMERIC_FULL",      "ALPHANUMERIC_HALF",      "CHINESE", "JAPANESE_HIRAGANA",
    "JAPANESE_KATAKANA_FULL", "JAPANESE_KATAKANA_HALF", "KOREAN",  "UNKNOWN"};

// 0 for a name that is none.
uint32_t mode_of(std::string_view name)
{
    const auto* const found = std::ranges::find(kConversionModes, name);
    return found == std::end(kConversionModes) ? 0 : uint32_t(found - kConversionModes) + 1;
}

ScriptValue send(const MethodCall& call, ImeCommand command, ImeRequest request = {})
{
    return q5_vgIMECommand(bridge_of(call.engine), command, request) != 0;
}

ScriptValue get_conversion_mode(const MethodCall& call)
{
    ImeRequest request;
    q5_vgIMECommand(bridge_of(call.engine), ImeCommand::get_conversion_mode, request);
    if (request.mode < 1 || request.mode > std::size(kConversionModes)) return {};
    return kConversionModes[request.mode - 1];
}

ScriptValue set_conversion_mode(const MethodCall& call)
{
    const ScriptString* const name = call.arguments.string(0);
    const uint32_t mode = name ? mode_of(name->view()) : 0;
    return mode != 0 ? send(call, ImeCommand::set_conversion_mode, {.mode = mode}) : ScriptValue();
}

ScriptValue get_enabled(const MethodCall& call) { return send(call, ImeCommand::get_enabled); }

ScriptValue set_enabled(const MethodCall& call)
{
    if (!call.arguments[0].is_boolean()) return {};
    return send(call, ImeCommand::set_enabled, {.enabled = call.arguments[0].is_true()});
}

ScriptValue do_conversion(const MethodCall& call) { return send(call, ImeCommand::do_conversion); }

ScriptValue set_composition_string(const MethodCall& call)
{
    const ScriptString* const text = call.arguments.string(0);
    if (!text) return {};
    return send(call, ImeCommand::set_composition_string, {.text = text->view()});
}

ScriptValue remove_ime_listener(const MethodCall& call)
{
    if (!call.arguments[0].is_object()) return {};
    return remove_listener<ListenerKind::ime>(call);
}

// Each mode is a member that holds its own name.
std::optional<ScriptValue> get_mode(ScriptEngine&, ScriptObject& ime, const ScriptName& name)
{
    const bool is_exact = name_rule(ime.members.swf_version) == NameRule::exact;
    const auto equal = is_exact ? str_equal : str_equal_loose;
    const ScriptString text = name.string();
    for (const std::string_view mode : kConversionModes) {
        if (equal(mode, text.view())) return mode;
    }
    return std::nullopt;
}

constexpr ClassMethod kMethods[] = {
    {"addListener", method<add_listener<ListenerKind::ime>>},
    {"doConversion", method<do_conversion>},
    {"getConversionMode", method<get_conversion_mode>},
    {"getEnabled", method<get_enabled>},
    {"removeListener", method<remove_ime_listener>},
    {"setCompositionString", method<set_composition_string>},
    {"setConversionMode", method<set_conversion_mode>},
    {"setEnabled", method<set_enabled>},
};

}  // namespace

const ClassRow ime_row = {.type = ObjectType::ime, .methods = kMethods, .get_member = get_mode};
