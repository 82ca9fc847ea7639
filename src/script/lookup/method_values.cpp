#include "script/lookup/method_values.h"

#include <algorithm>

#include "script/calls/global_functions.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/objects/script_function.h"

namespace {

struct CommonMethod {
    ScriptName name;
    uint8_t readable_from;
};

const CommonMethod kMethodsOfAll[] = {
    {ScriptName::constant("toString"), 0},    {ScriptName::constant("valueOf"), 0},
    {ScriptName::constant("addProperty"), 6}, {ScriptName::constant("registerClass"), 6},
    {ScriptName::constant("watch"), 6},       {ScriptName::constant("unwatch"), 6},
};

bool is_method_of_all(const ScriptName& name, uint8_t swf_version)
{
    return std::ranges::any_of(kMethodsOfAll, [&](const CommonMethod& method) {
        return swf_version >= method.readable_from && name == method.name;
    });
}

// Those of the first 110 numbers and their class objects, with few exceptions.
bool offers_global_functions(ObjectType type)
{
    using enum ObjectType;
    constexpr ObjectType kWithout[] = {
        plain,         xml_attributes,  removed_clip, external_interface, transform,  text_extent,
        flash_package, display_package, geom_package, external_package,   bitmap_data};
    const ObjectType instance = instance_class_of(type);
    return uint32_t(instance) < kClassObjectOffset && std::ranges::count(kWithout, instance) == 0;
}

}  // namespace

ScriptValue validate_member(ScriptEngine& engine, const ScriptValue& object, const ScriptName& name)
{
    const ObjectType type = object.is_object() ? object.object()->type : ObjectType::string;
    const ClassTable& classes = engine.classes;
    // A class object shows the methods of its objects.
    const ClassMethod* method = classes.find_method(type, name, NameRule::exact);
    if (!method) method = classes.find_method(instance_class_of(type), name, NameRule::exact);
    const uint8_t swf_version = running_swf_version(engine);
    const bool is_readable = method && swf_version >= method->readable_from;
    if (is_readable || is_method_of_all(name, swf_version)) {
        return make_native_function(engine, FunctionKind::method, name, object);
    }
    return offers_global_functions(type) ? make_global_function_value(engine, name) : ScriptValue();
}

ScriptValue make_global_function_value(ScriptEngine& engine, const ScriptName& name)
{
    if (!gf_get_global_function(name)) return {};
    return make_native_function(engine, FunctionKind::global, name,
                                get_member(global_object(engine), "Object"));
}
