#include "classes/bitmap/perspective_filter.h"

#include "classes/method_arguments.h"
#include "script/clips/clip_filters.h"
#include "script/lookup/member_access.h"
#include "script/objects/variables.h"
#include "script/values/known_names.h"

namespace {

ConstructResult construct(ScriptEngine& engine, ScriptObject& filter,
                          std::span<const ScriptValue> arguments)
{
    if (arguments.size() != kFilterCorners.size()) return ConstructResult::done;
    set_member(filter, "id", "0");
    for (size_t i = 0; i < kFilterCorners.size(); ++i) {
        const ScriptObject* const point = object_of_class(arguments[i], ObjectType::point);
        const auto pixels = [&](const ScriptName& name) {
            return point ? convert_variable_to_integer(get_member(*point, name)) : 0;
        };
        set_member(filter, kFilterCorners[i],
                   make_filter_corner(engine, pixels(names::x), pixels(names::y)));
    }
    return ConstructResult::done;
}

// Both filters have the same Points afterwards.
ScriptValue clone(const MethodCall& call)
{
    ScriptValue copy = make_new_script_object(call.engine, ObjectType::perspective_filter);
    for (const char* const corner : kFilterCorners) {
        set_member(*copy.object(), corner, get_member(call.object(), corner));
    }
    return copy;
}

constexpr ClassMethod kMethods[] = {{"clone", method<clone>}};

}  // namespace

const ClassRow perspective_filter_row = {
    .type = ObjectType::perspective_filter,
    .construct = construct,
    .methods = kMethods,
};
