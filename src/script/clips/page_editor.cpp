#include "script/clips/page_editor.h"

#include <cstdlib>

#include "base/numbers.h"
#include "base/results.h"
#include "display/script_ops/clip_operations.h"
#include "display/timeline/timeline.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/lookup/variable_lookup.h"
#include "script/objects/array_access.h"
#include "script/objects/variables.h"
#include "script/values/value_conversion.h"

namespace {

using Arguments = std::span<const ScriptValue>;

constexpr uint32_t kColumns = 4;
constexpr double kRowHeight = 136, kFirstRowY = 33, kOneRowHeight = 140;
constexpr int32_t kRestingFrameIndex = 4;

const ScriptValue& argument(Arguments arguments, size_t i)
{
    return i < arguments.size() ? arguments[i] : undefined_value;
}

Vector<ScriptValue> names_in(const ScriptValue& list)
{
    return list.is_object() ? get_elements(*list.object()) : Vector<ScriptValue>();
}

Actor* make_icon(VgI& vgi, Actor& page, const ScriptString& name, int32_t depth, int32_t threshold)
{
    if (std::strtol(name.c_str(), nullptr, 10) >= threshold) {
        return q5_vgCreateEmptyMovieclip(vgi, page, name.view(), depth);
    }
    return q5_vgAttachMovieclip(vgi, page, String("icon_") += name.view(), name.view(), depth);
}

void set_as_script(ScriptEngine& engine, const ScriptValue& clip, const ScriptName& name,
                   const ScriptValue& value)
{
    if (set_check_script_object_addProperty(engine, clip, name, value)) return;
    set_member_with_predefined_member(engine, *clip.object(), name, value);
}

void set_up_icon(ScriptEngine& engine, Actor& icon, double x, double y)
{
    const ScriptValue clip = icon.script_object;
    if (!is_clip(clip)) return;
    set_as_script(engine, clip, "_x", x);
    set_as_script(engine, clip, "_y", y);
    q5_vgGotoFrame(engine.vgi, icon, kRestingFrameIndex);
    set_member(*clip.object(), "MouseMode", "addPage");
    set_member(*clip.object(), "checkFlag", false);
}

Actor* icon_of(const ScriptValue& page, const ScriptValue& name)
{
    if (!page.is_object() || !name.is_string()) return nullptr;
    const ScriptValue clip = get_member(*page.object(), name.string());
    return is_clip(clip) ? actor_of(clip) : nullptr;
}

}  // namespace

void q5_script2CMakePage(ScriptEngine& engine, Arguments arguments)
{
    const Vector<ScriptValue> names = names_in(argument(arguments, 0));
    const ScriptObject* const columns = argument(arguments, 1).object();
    const int32_t threshold = convert_variable_to_integer(argument(arguments, 3));
    for (uint32_t i = 0; i < names.size(); ++i) {
        const double row_y = i / kColumns * kRowHeight;
        if (ScriptVariable* const height = find_variable(engine, "mc_height")) {
            set_variable_value(*height, row_y + kOneRowHeight);
        }
        Actor* const page = actor_of(argument(arguments, 2));
        if (!page || !names[i].is_string()) continue;
        Actor* const icon = make_icon(engine.vgi, *page, names[i].string(), int32_t(i), threshold);
        const int32_t x =
            columns ? convert_variable_to_integer(get_element(*columns, i % kColumns)) : 0;
        if (icon) set_up_icon(engine, *icon, x, row_y + kFirstRowY);
    }
}

void q5_script2COKBtnClick(ScriptEngine& engine, Arguments arguments)
{
    const Vector<ScriptValue> names = names_in(argument(arguments, 0));
    if (names.empty()) return;
    ScriptObject& list = *arguments[0].object();
    uint32_t kept = 0;
    for (const ScriptValue& name : names) {
        Actor* const icon = icon_of(argument(arguments, 1), name);
        if (icon && get_member(*icon->script_object, "checkFlag").is_true()) {
            q5_vgRemoveMovieclip(engine.vgi, *icon);
        } else {
            set_element(list, kept++, name);
        }
    }
    set_array_length(list, int32_t(kept));
}

int32_t q5_script2CClearPageInfoAdd(ScriptEngine& engine, Arguments arguments)
{
    for (const ScriptValue& name : names_in(argument(arguments, 0))) {
        Actor* const icon = icon_of(argument(arguments, 1), name);
        if (icon) q5_vgRemoveMovieclip(engine.vgi, *icon);
    }
    return kSuccess;
}
