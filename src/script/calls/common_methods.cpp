#include "script/calls/common_methods.h"

#include "script/objects/accessor_properties.h"
#include "script/values/value_conversion.h"

namespace {

using Arguments = std::span<const ScriptValue>;

CallResult has_own_property(ScriptEngine&, const ScriptValue& object, Arguments arguments,
                            ScriptValue& result)
{
    const MemberOwner* const owner = object.member_owner();
    const bool has_name = owner && !arguments.empty() && arguments[0].is_string();
    result = has_name && vhash_get(owner->members, arguments[0].string());
    return CallResult::done;
}

CallResult to_string(ScriptEngine& engine, const ScriptValue& object, Arguments arguments,
                     ScriptValue& result)
{
    result = q5_variabletoString(engine, object, arguments);
    return CallResult::done;
}

CallResult value_of(ScriptEngine& engine, const ScriptValue& object, Arguments, ScriptValue& result)
{
    result = method_value_of(engine, object);
    return CallResult::done;
}

CallResult add_property(ScriptEngine& engine, const ScriptValue& object, Arguments arguments,
                        ScriptValue& result)
{
    MemberOwner* const owner = object.member_owner();
    result = owner && call_add_property(engine, *owner, arguments);
    return CallResult::done;
}

CallResult do_nothing(ScriptEngine&, const ScriptValue&, Arguments, ScriptValue&)
{
    return CallResult::done;
}

const struct {
    ScriptName name;
    Method call;
} kCommonMethods[] = {
    {ScriptName::constant("hasOwnProperty"), has_own_property},
    {ScriptName::constant("toString"), to_string},
    {ScriptName::constant("valueOf"), value_of},
    {ScriptName::constant("addProperty"), add_property},
    {ScriptName::constant("watch"), do_nothing},
    {ScriptName::constant("unwatch"), do_nothing},
};

}  // namespace

CallResult call_common_method(ScriptEngine& engine, const ScriptValue& object,
                              const ScriptName& name, Arguments arguments, ScriptValue& result)
{
    for (const auto& common : kCommonMethods) {
        if (common.name == name) return common.call(engine, object, arguments, result);
    }
    return CallResult::unknown_name;
}
