// Stage: how large the movie is, and how it lies on the screen.

#include <algorithm>

#include "base/byte_strings.h"
#include "classes/input/input_classes.h"
#include "classes/input/listener_methods.h"
#include "display/tree/stage.h"

namespace {

struct NamedAlignment {
    std::string_view name;
    StageAlign code;
};

// The first name of a code is the one that scripts read.
constexpr NamedAlignment kAlignments[] = {
    {"T", StageAlign::top},           {"B", StageAlign::bottom},
    {"L", StageAlign::left},          {"R", StageAlign::right},
    {"TL", StageAlign::top_left},     {"LT", StageAlign::top_left},
    {"TR", StageAlign::top_right},    {"RT", StageAlign::top_right},
    {"BL", StageAlign::bottom_left},  {"LB", StageAlign::bottom_left},
    {"BR", StageAlign::bottom_right}, {"RB", StageAlign::bottom_right},
    {"CC", StageAlign::centre},
};

// By StageScaleMode.
constexpr std::string_view kScaleModes[] = {"exactFit", "showAll", "noBorder", "noScale"};

ScriptValue get_align(ScriptEngine& engine, ScriptObject&)
{
    const StageAlign align = q5_vgStageGetAlign(bridge_of(engine));
    if (align == StageAlign::centre) return {};
    return std::ranges::find(kAlignments, align, &NamedAlignment::code)->name;
}

void set_align(ScriptEngine& engine, const ScriptValue& value)
{
    if (!value.is_string()) return;
    for (const NamedAlignment& row : kAlignments) {
        if (str_equal_loose(row.name, value.string().view()))
            q5_vgStageSetAlign(bridge_of(engine), row.code);
    }
}

ScriptValue get_scale_mode(ScriptEngine& engine, ScriptObject&)
{
    return kScaleModes[size_t(q5_vgStageGetScaleMode(bridge_of(engine)))];
}

void set_scale_mode(ScriptEngine& engine, const ScriptValue& value)
{
    if (!value.is_string()) return;
    auto mode = StageScaleMode::show_all;
    for (size_t i = 0; i < std::size(kScaleModes); ++i) {
        if (str_equal_loose(kScaleModes[i], value.string().view())) mode = StageScaleMode(i);
    }
    q5_vgStageSetScaleMode(bridge_of(engine), mode);
}

ScriptValue get_show_menu(ScriptEngine& engine, ScriptObject&)
{
    return q5_vgStageGetShowMenu(bridge_of(engine));
}

void set_show_menu(ScriptEngine& engine, const ScriptValue& value)
{
    q5_vgStageSetShowMenu(bridge_of(engine),
                          convert_variable_to_program_boolean(value, running_swf_version(engine)));
}

ScriptValue get_width(ScriptEngine& engine, ScriptObject&)
{
    return q5_vgStageGetWidth(bridge_of(engine));
}

ScriptValue get_height(ScriptEngine& engine, ScriptObject&)
{
    return q5_vgStageGetHeight(bridge_of(engine));
}

// ---- The object takes no long texts, under any name.

MemberStore drop_long_text(ScriptEngine&, ScriptObject&, const ScriptValue& value)
{
    constexpr size_t longest = 15;  // bytes
    const bool is_long = value.is_string() && value.string().size() > longest;
    return is_long ? MemberStore::handled : MemberStore::declined;
}

template <void (*set)(ScriptEngine&, const ScriptValue&)>
MemberStore unless_long(ScriptEngine& engine, ScriptObject& object, const ScriptValue& value)
{
    if (drop_long_text(engine, object, value) == MemberStore::declined) set(engine, value);
    return MemberStore::handled;
}

MemberStore set_other_member(ScriptEngine& engine, ScriptObject& object, const ScriptName&,
                             const ScriptValue& value)
{
    return drop_long_text(engine, object, value);
}

constexpr ComputedMember kMembers[] = {
    {"align", get_align, unless_long<set_align>},
    {"height", get_height, drop_long_text},
    {"scaleMode", get_scale_mode, unless_long<set_scale_mode>},
    {"showMenu", get_show_menu, unless_long<set_show_menu>},
    {"width", get_width, drop_long_text},
};

constexpr ClassMethod kMethods[] = {
    {"addListener", method<add_listener<ListenerKind::stage>>, 6},
    {"removeListener", method<remove_listener_silently<ListenerKind::stage>>, 6},
};

}  // namespace

const ClassRow stage_row = {
    .type = ObjectType::stage_class,
    .methods = kMethods,
    .members = kMembers,
    .set_member = set_other_member,
};
