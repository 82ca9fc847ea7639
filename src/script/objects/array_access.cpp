#include "script/objects/array_access.h"

#include <utility>

#include "base/numbers.h"
#include "script/lookup/member_access.h"
#include "script/objects/variables.h"
#include "script/values/value_conversion.h"

namespace {

ConstructResult construct_array(ScriptEngine&, ScriptObject& array,
                                std::span<const ScriptValue> arguments)
{
    if (arguments.size() == 1 && arguments[0].is_number()) {
        array.number = std::max(to_integer<int32_t>(arguments[0].number()), 0);
        return ConstructResult::done;
    }
    for (const ScriptValue& element : arguments) append_element(array, element);
    return ConstructResult::done;
}

ScriptString text_of_array(ScriptEngine& engine, ScriptObject& array)
{
    String text;
    const uint32_t length = array_length(array);
    for (uint32_t i = 0; i < length; ++i) {
        if (i > 0) text += ',';
        text += convert_variable_to_string(engine, get_element(array, i)).view();
        if (text.size() > ScriptString::kMostBytes) throw std::bad_alloc();
    }
    return ScriptString(text);
}

ScriptValue get_length(ScriptEngine&, ScriptObject& array) { return array.number; }

MemberStore set_length(ScriptEngine&, ScriptObject& array, const ScriptValue& value)
{
    array.number = to_integer<int32_t>(convert_variable_to_double(value));
    return MemberStore::handled;
}

template <int32_t value>
ScriptValue constant(ScriptEngine&, ScriptObject&)
{
    return value;
}

constexpr ComputedMember kMembers[] = {
    {"length", get_length, set_length},  {"CASEINSENSITIVE", constant<1>},
    {"DESCENDING", constant<2>},         {"UNIQUESORT", constant<4>},
    {"RETURNINDEXEDARRAY", constant<8>}, {"NUMERIC", constant<16>},
};

}  // namespace

const ClassRow array_row = {
    .type = ObjectType::array,
    .construct = construct_array,
    .members = kMembers,
    .to_string = text_of_array,
};

ScriptValue make_array(ScriptEngine& engine)
{
    return make_new_script_object(engine, ObjectType::array);
}

uint32_t array_length(const ScriptObject& array) { return to_integer<uint32_t>(array.number); }

ScriptValue get_element(const ScriptObject& array, uint32_t index)
{
    return get_member(array, ScriptName::of_index(index));
}

void set_element(ScriptObject& array, uint32_t index, ScriptValue value)
{
    set_member(array, ScriptName::of_index(index), std::move(value));
}

void append_element(ScriptObject& array, ScriptValue value)
{
    const uint32_t length = array_length(array);
    set_element(array, length, std::move(value));
    array.number = double(length) + 1;
}

void note_stored_element(ScriptObject& array, const ScriptName& name)
{
    if (name.is_index() && name.index() >= array.number) array.number = double(name.index()) + 1;
}
