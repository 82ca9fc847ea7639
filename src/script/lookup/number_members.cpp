#include "script/lookup/number_members.h"

#include <algorithm>

#include "script/lookup/member_access.h"
#include "script/objects/variables.h"
#include "script/values/value_conversion.h"

double get_number(const ScriptObject& object, const ScriptName& name)
{
    const ScriptVariable* const member = vhash_get(object.members, name);
    return member ? convert_variable_to_double(member->value) : 0;
}

void set_numbers(ScriptObject& object, std::span<const ScriptName> names,
                 std::span<const double> numbers)
{
    for (size_t i = 0; i < std::min(names.size(), numbers.size()); ++i) {
        set_member(object, names[i], numbers[i]);
    }
}

void set_converted_numbers(ScriptObject& object, std::span<const ScriptName> names,
                           std::span<const ScriptValue> values)
{
    for (size_t i = 0; i < std::min(names.size(), values.size()); ++i) {
        set_member(object, names[i], convert_variable_to_double(values[i]));
    }
}

MemberStore set_if_number_member(ScriptObject& object, std::span<const ScriptName> names,
                                 const ScriptName& name, const ScriptValue& value)
{
    if (std::ranges::find(names, name) == names.end()) return MemberStore::declined;
    set_member(object, name, convert_variable_to_double(value));
    return MemberStore::handled;
}

ScriptString text_of_members(ScriptEngine& engine, const ScriptObject& object,
                             std::span<const ScriptName> names, std::span<const ScriptName> labels)
{
    String text;
    for (size_t i = 0; i < names.size(); ++i) {
        text += i == 0 ? "(" : ", ";
        text += labels[i].string().view();
        text += '=';
        text += convert_variable_to_string(engine, get_member(object, names[i])).view();
    }
    return ScriptString(text, ")");
}
