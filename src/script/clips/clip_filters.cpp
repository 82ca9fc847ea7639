#include "script/clips/clip_filters.h"

#include "base/numbers.h"
#include "display/offscreen/cached_bitmap.h"
#include "display/tree/actor_pool.h"
#include "script/lookup/member_access.h"
#include "script/objects/array_access.h"
#include "script/objects/variables.h"
#include "script/script_engine.h"
#include "script/values/known_names.h"
#include "script/values/value_conversion.h"

namespace {

// In the order of kFilterCorners.
constexpr std::array kCornerFields = {&ScriptFilter::top_left, &ScriptFilter::bottom_left,
                                      &ScriptFilter::top_right, &ScriptFilter::bottom_right};

bool q5_scriptIsFilters(const ScriptValue& value)
{
    return object_of_class(value, ObjectType::perspective_filter);
}

ScriptFilter q5_scriptSetScriptFilter(const ScriptObject& object)
{
    ScriptFilter filter;
    for (size_t i = 0; i < kFilterCorners.size(); ++i) {
        const ScriptValue corner = get_member(object, kFilterCorners[i]);
        const auto units = [&](const ScriptName& name) {
            const double pixels = convert_variable_to_double(get_member(*corner.object(), name));
            return to_integer<int32_t>(pixels * kUnitsPerPixel);
        };
        if (corner.is_object()) filter.*kCornerFields[i] = {units(names::x), units(names::y)};
    }
    return filter;
}

ScriptValue make_filter_object(ScriptEngine& engine, const ScriptFilter& filter)
{
    ScriptValue object = make_new_script_object(engine, ObjectType::perspective_filter);
    for (size_t i = 0; i < kFilterCorners.size(); ++i) {
        const vspoint corner = filter.*kCornerFields[i];
        set_member(*object.object(), kFilterCorners[i],
                   make_filter_corner(engine, corner.x >> 5, corner.y >> 5));
    }
    return object;
}

}  // namespace

ScriptValue make_filter_corner(ScriptEngine& engine, int32_t x, int32_t y)
{
    ScriptValue point = make_new_script_object(engine, ObjectType::point);
    set_member(*point.object(), names::x, convert_variable_to_string(engine, x));
    set_member(*point.object(), names::y, convert_variable_to_string(engine, y));
    return point;
}

ScriptValue q5_scriptGetFilters(ScriptEngine& engine, Actor& actor)
{
    ScriptValue array = make_array(engine);
    if (!actor.filters) return array;
    for (const ScriptFilter& filter : *actor.filters) {
        append_element(*array.object(), make_filter_object(engine, filter));
    }
    return array;
}

void q5_scriptSetFilters(ScriptEngine& engine, Actor& actor, const ScriptValue& value)
{
    ActorPool& pool = *bridge_of(engine).actor_pool;
    q5_scriptRemoveFilters(pool, actor);
    if (value.is_null()) return bypass_cache(actor);
    if (!object_of_class(value, ObjectType::array)) return;

    Vector<ScriptFilter> filters;
    for (const ScriptValue& element : get_elements(*value.object())) {
        if (q5_scriptIsFilters(element))
            filters.push_back(q5_scriptSetScriptFilter(*element.object()));
    }
    set_filters(actor, std::move(filters));
}
