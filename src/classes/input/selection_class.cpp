// Selection: who has the focus, and what is selected in a text field that has it.
//
// Positions reach scripts as texts, "-1" when no text field has the focus.

#include <algorithm>

#include "base/byte_strings.h"
#include "classes/input/input_classes.h"
#include "classes/input/listener_methods.h"
#include "display/input/focus.h"
#include "display/input/text_caret.h"
#include "display/text_fields/field_life.h"
#include "display/tree/actor_pool.h"
#include "script/clips/clip_objects.h"
#include "script/lookup/target_paths.h"
#include "script/lookup/variable_lookup.h"
#include "text/text_field_state.h"

namespace {

ActorPool& pool_of(const MethodCall& call) { return *bridge_of(call.engine).actor_pool; }

// ---- The selection

int32_t begin_of(const TextFieldState& field)
{
    return std::min(field.selection_anchor, field.selection_caret);
}
int32_t end_of(const TextFieldState& field)
{
    return std::max(field.selection_anchor, field.selection_caret);
}
int32_t caret_of(const TextFieldState& field) { return field.selection_caret; }

template <int32_t (*position_of)(const TextFieldState&)>
ScriptValue get_position(const MethodCall& call)
{
    const Actor* const focused = focused_actor(pool_of(call));
    const int32_t position =
        focused && focused->text_field ? position_of(*focused->text_field) : -1;
    return convert_variable_to_string(call.engine, position);
}

void select_range(const MethodCall& call)
{
    const auto is_position = [&](size_t i) {
        return call.arguments.number(i) || call.arguments.string(i);
    };
    Actor* const focused = focused_actor(pool_of(call));
    if (!focused || !is_position(0) || !is_position(1)) return;
    q5_actorPoolSelectCaret(pool_of(call), *focused, SelectionMode::range,
                            convert_variable_to_integer<uint16_t>(call.arguments[0]),
                            convert_variable_to_integer<uint16_t>(call.arguments[1]));
}

// ---- The focus

// Content below SWF 6 knows a text field only by the variable that it shows.
ScriptValue path_for_old_content(ScriptEngine& engine, const Actor& focused)
{
    const std::string_view path = path_of_clip(engine, focused).view();
    const std::string_view parent = path.substr(0, path.rfind('.') + 1);
    if (!focused.text_field || focused.text_field->variable_name.empty()) return parent;
    const auto variable =
        resolve_variable(engine, focused.text_field->variable_name, focused.parent->script_object);
    if (!variable) return "null";
    return ScriptString(parent, variable->name.string().view());
}

ScriptValue get_focus(const MethodCall& call)
{
    const Actor* const focused = focused_actor(pool_of(call));
    if (!focused || !focused->script_object) return "null";
    if (focused->script_object->members.swf_version > 5) return path_of_clip(call.engine, *focused);
    return path_for_old_content(call.engine, *focused);
}

// An actor, or the path of a variable that holds one or that a text field shows.
Actor* find_focus_target(ScriptEngine& engine, const ScriptValue& target)
{
    if (target.is_object()) return q5_getActorFromVariable(engine, target);
    if (!target.is_string()) return nullptr;
    const ScriptVariable* const variable =
        find_variable_in_sprite_restrict(engine, current_clip(engine), target.string().view());
    if (!variable) return nullptr;
    if (variable->value.is_object()) return q5_getActorFromVariable(engine, variable->value);
    if (!variable->value.is_string() || !variable->text_fields) return nullptr;
    for (const ActorRef& field : *variable->text_fields) {
        if (field.get()) return field.get();
    }
    return nullptr;
}

void set_focus(const MethodCall& call)
{
    if (call.arguments.empty()) return;
    ActorPool& pool = pool_of(call);
    q5_actorPoolSetFocus(pool, find_focus_target(call.engine, call.arguments[0]));
    if (Actor* const focused = focused_actor(pool))
        q5_actorPoolSelectCaret(pool, *focused, SelectionMode::all);
}

constexpr ClassMethod kMethods[] = {
    {"addListener", method<add_listener<ListenerKind::selection>>, 6},
    {"getBeginIndex", method<get_position<begin_of>>},
    {"getCaretIndex", method<get_position<caret_of>>},
    {"getEndIndex", method<get_position<end_of>>},
    {"getFocus", method<get_focus>},
    {"removeListener", method<remove_listener_silently<ListenerKind::selection>>, 6},
    {"setFocus", method<set_focus>},
    {"setSelection", method<select_range>},
};

}  // namespace

const ClassRow selection_row = {.type = ObjectType::selection_class, .methods = kMethods};

// ---- The player calls none of this

WordRange q5_callStaticSelectionMethodDoubleClick(ActorPool& pool, Actor& field, int32_t position)
{
    const String text = shown_text(pool, field);
    WordRange word;
    for (std::string_view rest = text; !rest.empty(); ++word.end) {
        if (rest[0] == ' ' || rest[0] == '\r') {
            if (word.end == position) return {position, position};
            if (word.end > position) break;
            if (word.end > 0) word.begin = word.end + 1;
        }
        rest.remove_prefix(character_size(rest, field.text_field->ucs2));
    }
    return word;
}
