// The class Rectangle. Its right and bottom edges do not belong to it.

#include <algorithm>
#include <optional>

#include "classes/geometry/geometry_classes.h"
#include "classes/geometry/geometry_objects.h"
#include "classes/method_arguments.h"
#include "script/lookup/number_members.h"
#include "script/objects/variables.h"
#include "script/values/known_names.h"

namespace {

const std::array kNames = {names::x, names::y, names::width, names::height};

void store(ScriptObject& object, const ScriptRectangle& own)
{
    set_numbers(object, kNames, std::array{own.x, own.y, own.width, own.height});
}

ConstructResult construct(ScriptEngine&, ScriptObject& object,
                          std::span<const ScriptValue> arguments)
{
    if (arguments.empty()) store(object, {});
    set_converted_numbers(object, kNames, arguments);
    return ConstructResult::done;
}

ScriptString text_of_rectangle(ScriptEngine& engine, ScriptObject& object)
{
    const ScriptName labels[] = {names::x, names::y, "w", "h"};
    return text_of_members(engine, object, kNames, labels);
}

// ---- Methods that take a point, or its two numbers

using PointArgument = std::optional<ScriptPoint> (*)(const MethodArguments& arguments);

std::optional<ScriptPoint> two_numbers(const MethodArguments& arguments)
{
    const auto x = arguments.number(0), y = arguments.number(1);
    return x && y ? std::optional(ScriptPoint{*x, *y}) : std::nullopt;
}

std::optional<ScriptPoint> one_point(const MethodArguments& arguments)
{
    const ScriptObject* const object = arguments.object(0, ObjectType::point);
    return object ? std::optional(point_of(*object)) : std::nullopt;
}

template <PointArgument argument>
ScriptValue contains(const MethodCall& call)
{
    const auto point = argument(call.arguments);
    if (!point) return {};
    const ScriptRectangle own = rectangle_of(call.object());
    return own.x <= point->x && point->x < own.right() && own.y <= point->y &&
           point->y < own.bottom();
}

template <PointArgument argument>
void inflate(const MethodCall& call)
{
    const auto by = argument(call.arguments);
    if (!by) return;
    const ScriptRectangle own = rectangle_of(call.object());
    store(call.object(),
          {own.x - by->x, own.y - by->y, own.width + 2 * by->x, own.height + 2 * by->y});
}

template <PointArgument argument>
void offset(const MethodCall& call)
{
    const auto by = argument(call.arguments);
    if (!by) return;
    const ScriptPoint corner = point_of(call.object());
    set_numbers(call.object(), kNames, std::array{corner.x + by->x, corner.y + by->y});
}

// ---- Methods that take another rectangle

std::optional<ScriptRectangle> other_rectangle(const MethodCall& call)
{
    const ScriptObject* const object = call.arguments.object(0, ObjectType::rectangle);
    return object ? std::optional(rectangle_of(*object)) : std::nullopt;
}

// All zeros when there is none.
ScriptRectangle overlap(const ScriptRectangle& a, const ScriptRectangle& b)
{
    const double left = std::max(a.x, b.x), right = std::min(a.right(), b.right());
    const double top = std::max(a.y, b.y), bottom = std::min(a.bottom(), b.bottom());
    const bool is_there = !a.is_empty() && !b.is_empty() && left < right && top < bottom;
    return is_there ? ScriptRectangle{left, top, right - left, bottom - top} : ScriptRectangle();
}

ScriptRectangle around_both(const ScriptRectangle& a, const ScriptRectangle& b)
{
    if (a.is_empty()) return b;
    if (b.is_empty()) return a;
    const double left = std::min(a.x, b.x), right = std::max(a.right(), b.right());
    const double top = std::min(a.y, b.y), bottom = std::max(a.bottom(), b.bottom());
    return {left, top, right - left, bottom - top};
}

template <auto combine>
ScriptValue combined(const MethodCall& call)
{
    const auto other = other_rectangle(call);
    if (!other) return {};
    return make_rectangle(call.engine, combine(rectangle_of(call.object()), *other));
}

ScriptValue intersects(const MethodCall& call)
{
    const auto other = other_rectangle(call);
    return other && !overlap(rectangle_of(call.object()), *other).is_empty();
}

ScriptValue contains_rectangle(const MethodCall& call)
{
    const auto other = other_rectangle(call);
    if (!other) return {};
    const ScriptRectangle own = rectangle_of(call.object());
    return !own.is_empty() && !other->is_empty() && own.x <= other->x && own.y <= other->y &&
           other->right() <= own.right() && other->bottom() <= own.bottom();
}

ScriptValue equals(const MethodCall& call)
{
    return other_rectangle(call) == rectangle_of(call.object());
}

// ---- Methods that take nothing

ScriptValue copy(const MethodCall& call)
{
    return make_rectangle(call.engine, rectangle_of(call.object()));
}

ScriptValue is_empty(const MethodCall& call) { return rectangle_of(call.object()).is_empty(); }
void set_empty(const MethodCall& call) { store(call.object(), {}); }

constexpr ClassMethod kMethods[] = {
    {"clone", method<copy>},
    {"contains", method<contains<two_numbers>>},
    {"containsPoint", method<contains<one_point>>},
    {"containsRectangle", method<contains_rectangle>},
    {"equals", method<equals>},
    {"inflate", method<inflate<two_numbers>>},
    {"inflatePoint", method<inflate<one_point>>},
    {"intersection", method<combined<overlap>>},
    {"intersects", method<intersects>},
    {"isEmpty", method<is_empty>},
    {"offset", method<offset<two_numbers>>},
    {"offsetPoint", method<offset<one_point>>},
    {"setEmpty", method<set_empty>},
    {"union", method<combined<around_both>>},
};

// ---- Edges. A new left or top edge moves the rectangle, the others change its size.

template <const ScriptName& start>
ScriptValue get_near_edge(ScriptEngine&, ScriptObject& object)
{
    return get_number(object, start);
}

template <const ScriptName& start>
MemberStore set_near_edge(ScriptEngine&, ScriptObject& object, const ScriptValue& value)
{
    return set_if_number_member(object, kNames, start, value);
}

template <const ScriptName& start, const ScriptName& extent>
ScriptValue get_far_edge(ScriptEngine&, ScriptObject& object)
{
    return get_number(object, start) + get_number(object, extent);
}

template <const ScriptName& start, const ScriptName& extent>
MemberStore set_far_edge(ScriptEngine&, ScriptObject& object, const ScriptValue& value)
{
    set_member(object, extent, convert_variable_to_double(value) - get_number(object, start));
    return MemberStore::handled;
}

// ---- Members that are Points

ScriptValue get_top_left(ScriptEngine& engine, ScriptObject& object)
{
    return make_point(engine, point_of(object));
}

ScriptValue get_bottom_right(ScriptEngine& engine, ScriptObject& object)
{
    const ScriptRectangle own = rectangle_of(object);
    return make_point(engine, {own.right(), own.bottom()});
}

ScriptValue get_size(ScriptEngine& engine, ScriptObject& object)
{
    const ScriptRectangle own = rectangle_of(object);
    return make_point(engine, {own.width, own.height});
}

// The size loses the corner's coordinates, not the way that it has moved.
void set_top_left(ScriptObject& object, ScriptPoint corner)
{
    const ScriptRectangle own = rectangle_of(object);
    store(object, {corner.x, corner.y, own.width - corner.x, own.height - corner.y});
}

void set_size(ScriptObject& object, ScriptPoint size)
{
    set_member(object, names::width, size.x);
    set_member(object, names::height, size.y);
}

void set_bottom_right(ScriptObject& object, ScriptPoint corner)
{
    const ScriptPoint start = point_of(object);
    set_size(object, {corner.x - start.x, corner.y - start.y});
}

template <void (*set)(ScriptObject&, ScriptPoint)>
MemberStore from_point(ScriptEngine&, ScriptObject& object, const ScriptValue& value)
{
    const ScriptObject* const point = object_of_class(value, ObjectType::point);
    if (!point) return MemberStore::declined;
    set(object, point_of(*point));
    return MemberStore::handled;
}

constexpr ComputedMember kMembers[] = {
    {"left", get_near_edge<names::x>, set_near_edge<names::x>},
    {"top", get_near_edge<names::y>, set_near_edge<names::y>},
    {"right", get_far_edge<names::x, names::width>, set_far_edge<names::x, names::width>},
    {"bottom", get_far_edge<names::y, names::height>, set_far_edge<names::y, names::height>},
    {"topLeft", get_top_left, from_point<set_top_left>},
    {"bottomRight", get_bottom_right, from_point<set_bottom_right>},
    {"size", get_size, from_point<set_size>},
};

MemberStore set_number(ScriptEngine&, ScriptObject& object, const ScriptName& name,
                       const ScriptValue& value)
{
    return set_if_number_member(object, kNames, name, value);
}

}  // namespace

ScriptRectangle rectangle_of(const ScriptObject& object)
{
    const auto [x, y, width, height] = get_numbers(object, kNames);
    return {x, y, width, height};
}

ScriptValue make_rectangle(ScriptEngine& engine, const ScriptRectangle& rectangle)
{
    ScriptValue object = make_new_script_object(engine, ObjectType::rectangle);
    store(*object.object(), rectangle);
    return object;
}

const ClassRow rectangle_row = {
    .type = ObjectType::rectangle,
    .construct = construct,
    .methods = kMethods,
    .members = kMembers,
    .set_member = set_number,
    .to_string = text_of_rectangle,
};
