// The class Point. Its class object is a Point, too, and so has the same methods.
//
// `length` is a stored member, which follows each change of `x` and `y`.

#include <cmath>
#include <optional>

#include "classes/geometry/geometry_classes.h"
#include "classes/geometry/geometry_objects.h"
#include "classes/method_arguments.h"
#include "script/lookup/number_members.h"
#include "script/objects/variables.h"
#include "script/values/known_names.h"

namespace {

double length_of(ScriptPoint point) { return std::sqrt(point.x * point.x + point.y * point.y); }

void store(ScriptObject& object, ScriptPoint point, double length)
{
    set_member(object, names::length, length);
    set_member(object, names::x, point.x);
    set_member(object, names::y, point.y);
}

void store(ScriptObject& object, ScriptPoint point) { store(object, point, length_of(point)); }

ScriptValue make_with_length(ScriptEngine& engine, ScriptPoint point, double length)
{
    ScriptValue object = make_new_script_object(engine, ObjectType::point);
    store(*object.object(), point, length);
    return object;
}

// for..in shows the order in which the members are stored.
ConstructResult construct(ScriptEngine&, ScriptObject& object, std::span<const ScriptValue> values)
{
    const MethodArguments arguments(values);
    const ScriptPoint point = {arguments.to_double(0), arguments.to_double(1)};
    if (!arguments.empty()) set_member(object, names::x, point.x);
    if (arguments.size() != 1) store(object, point);
    return ConstructResult::done;
}

ScriptString text_of_point(ScriptEngine& engine, ScriptObject& object)
{
    const ScriptName members[] = {names::x, names::y};
    return text_of_members(engine, object, members, members);
}

// ---- Methods

std::optional<ScriptPoint> point_argument(const MethodCall& call, size_t i)
{
    const ScriptObject* const object = call.arguments.object(i, ObjectType::point);
    return object ? std::optional(point_of(*object)) : std::nullopt;
}

ScriptValue add(const MethodCall& call)
{
    const auto other = point_argument(call, 0);
    if (!other) return {};
    const ScriptPoint own = point_of(call.object());
    return make_point(call.engine, {own.x + other->x, own.y + other->y});
}

ScriptValue subtract(const MethodCall& call)
{
    const auto other = point_argument(call, 0);
    if (!other) return {};
    const ScriptPoint own = point_of(call.object());
    return make_point(call.engine, {own.x - other->x, own.y - other->y});
}

ScriptValue copy(const MethodCall& call)
{
    const ScriptObject& own = call.object();
    return make_with_length(call.engine, point_of(own), get_number(own, names::length));
}

ScriptValue equals(const MethodCall& call)
{
    return point_argument(call, 0) == point_of(call.object());
}

void normalize(const MethodCall& call)
{
    const auto wanted = call.arguments.number(0);
    if (!wanted || *wanted < 0) return;
    const ScriptPoint own = point_of(call.object());
    const double length = length_of(own);
    if (length == 0) return store(call.object(), {});
    store(call.object(), {own.x * *wanted / length, own.y * *wanted / length});
}

void offset(const MethodCall& call)
{
    const auto dx = call.arguments.number(0), dy = call.arguments.number(1);
    if (!dx || !dy) return;
    const ScriptPoint own = point_of(call.object());
    store(call.object(), {own.x + *dx, own.y + *dy});
}

ScriptValue distance(const MethodCall& call)
{
    const auto a = point_argument(call, 0), b = point_argument(call, 1);
    return a && b ? length_of({a->x - b->x, a->y - b->y}) : ScriptValue();
}

// 1 is the first point and 0 the second.
ScriptValue interpolate(const MethodCall& call)
{
    const auto a = point_argument(call, 0), b = point_argument(call, 1);
    const auto part = call.arguments.number(2);
    if (!a || !b || !part) return {};
    const double rest = 1 - *part;
    return make_point(call.engine, {rest * b->x + *part * a->x, rest * b->y + *part * a->y});
}

ScriptValue polar(const MethodCall& call)
{
    const double length = call.arguments.to_double(0), angle = call.arguments.to_double(1);
    if (call.arguments.size() < 2 || !(length >= 0)) return {};
    if (length == 0) return make_point(call.engine, {});
    return make_with_length(call.engine, {length * std::cos(angle), length * std::sin(angle)},
                            length);
}

constexpr ClassMethod kMethods[] = {
    {"add", method<add>},
    {"clone", method<copy>},
    {"distance", method<distance>},
    {"equals", method<equals>},
    {"interpolate", method<interpolate>},
    {"normalize", method<normalize>},
    {"offset", method<offset>},
    {"polar", method<polar>},
    {"subtract", method<subtract>},
};

// ---- Members

MemberStore set_coordinate(ScriptEngine&, ScriptObject& object, const ScriptName& name,
                           const ScriptValue& value)
{
    if (name == names::length) return MemberStore::handled;
    if (name != names::x && name != names::y) return MemberStore::declined;
    const double coordinate = convert_variable_to_double(value);
    const double other = get_number(object, name == names::x ? names::y : names::x);
    set_member(object, names::length, length_of({coordinate, other}));
    set_member(object, name, coordinate);
    return MemberStore::handled;
}

}  // namespace

ScriptPoint point_of(const ScriptObject& object)
{
    return {get_number(object, names::x), get_number(object, names::y)};
}

ScriptValue make_point(ScriptEngine& engine, ScriptPoint point)
{
    return make_with_length(engine, point, length_of(point));
}

const ClassRow point_row = {
    .type = ObjectType::point,
    .construct = construct,
    .methods = kMethods,
    .set_member = set_coordinate,
    .to_string = text_of_point,
};
