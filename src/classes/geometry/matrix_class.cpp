// The class Matrix. A point goes to (a x + c y + tx, b x + d y + ty), in pixels.

#include <cmath>
#include <optional>

#include "base/rectangles.h"
#include "classes/geometry/geometry_classes.h"
#include "classes/geometry/geometry_objects.h"
#include "classes/method_arguments.h"
#include "display/tree/scale_rotation.h"
#include "script/lookup/member_access.h"
#include "script/lookup/number_members.h"
#include "script/objects/variables.h"

namespace {

struct Matrix {
    double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
};

const auto& kNames = kMatrixMembers;

Matrix matrix_of(const ScriptObject& object)
{
    const auto [a, b, c, d, tx, ty] = get_numbers(object, kNames);
    return {a, b, c, d, tx, ty};
}

void store(ScriptObject& object, const Matrix& m)
{
    set_numbers(object, kNames, std::array{m.a, m.b, m.c, m.d, m.tx, m.ty});
}

ConstructResult construct(ScriptEngine&, ScriptObject& object,
                          std::span<const ScriptValue> arguments)
{
    if (arguments.empty()) store(object, {});
    set_converted_numbers(object, kNames, arguments);
    return ConstructResult::done;
}

ScriptString text_of_matrix(ScriptEngine& engine, ScriptObject& object)
{
    return text_of_members(engine, object, kNames, kNames);
}

// ---- One more step behind those that the matrix takes

void concat(const MethodCall& call)
{
    const ScriptObject* const other = call.arguments.object(0, ObjectType::matrix);
    if (!other) return;
    const Matrix m = matrix_of(call.object()), n = matrix_of(*other);
    store(call.object(), {m.a * n.a + m.b * n.c, m.a * n.b + m.b * n.d,  //
                          m.c * n.a + m.d * n.c, m.c * n.b + m.d * n.d,
                          m.tx * n.a + m.ty * n.c + n.tx, m.tx * n.b + m.ty * n.d + n.ty});
}

void rotate(const MethodCall& call)
{
    const auto angle = call.arguments.number(0);
    if (!angle) return;
    const Matrix m = matrix_of(call.object());
    const double cos = std::cos(*angle), sin = std::sin(*angle);
    store(call.object(), {m.a * cos - m.b * sin, m.a * sin + m.b * cos,  //
                          m.c * cos - m.d * sin, m.c * sin + m.d * cos,  //
                          m.tx * cos - m.ty * sin, m.tx * sin + m.ty * cos});
}

void scale(const MethodCall& call)
{
    const auto x = call.arguments.number(0), y = call.arguments.number(1);
    if (!x || !y) return;
    const Matrix m = matrix_of(call.object());
    store(call.object(), {m.a * *x, m.b * *y, m.c * *x, m.d * *y, m.tx * *x, m.ty * *y});
}

void translate(const MethodCall& call)
{
    const auto x = call.arguments.number(0), y = call.arguments.number(1);
    if (!x || !y) return;
    const Matrix m = matrix_of(call.object());
    set_numbers(call.object(), std::span(kNames).last(2), std::array{m.tx + *x, m.ty + *y});
}

// ---- Another matrix altogether

void identity(const MethodCall& call) { store(call.object(), {}); }

void invert(const MethodCall& call)
{
    const Matrix m = matrix_of(call.object());
    const double determinant = m.a * m.d - m.b * m.c;
    if (determinant == 0) return identity(call);
    store(call.object(),
          {m.d / determinant, -m.b / determinant,  //
           -m.c / determinant, m.a / determinant, (m.c * m.ty - m.d * m.tx) / determinant,
           (m.b * m.tx - m.a * m.ty) / determinant});
}

// The arguments are a width and a height, then rotation, tx and ty as far as they are numbers.
std::optional<Matrix> box_of(const MethodArguments& arguments)
{
    std::array<double, 5> numbers = {};
    size_t count = 0;
    for (; count < numbers.size() && arguments.number(count); ++count) {
        numbers[count] = arguments.to_double(count);
    }
    if (count < 2) return std::nullopt;
    const auto [width, height, angle, tx, ty] = numbers;
    const double cos = std::cos(angle), sin = std::sin(angle);
    return Matrix{width * cos, height * sin, sin == 0 ? 0 : -(width * sin), height * cos, tx, ty};
}

// `c` comes first, as for..in shows of a Matrix that lacked members.
void store_box(ScriptObject& object, const Matrix& box)
{
    set_member(object, kNames[2], box.c);
    store(object, box);
}

void create_box(const MethodCall& call)
{
    if (const auto box = box_of(call.arguments)) store_box(call.object(), *box);
}

void create_gradient_box(const MethodCall& call)
{
    constexpr double kScale = 1 / 1638.4;  // gradients are defined on a square of as many pixels
    const auto box = box_of(call.arguments);
    if (!box) return;
    store_box(call.object(), {box->a * kScale, box->b * kScale, box->c * kScale, box->d * kScale,
                              box->tx + call.arguments.to_double(0) / 2,
                              box->ty + call.arguments.to_double(1) / 2});
}

// ---- New objects

ScriptValue copy(const MethodCall& call)
{
    ScriptValue object = make_new_script_object(call.engine, ObjectType::matrix);
    for (const ScriptName& name : kNames) {
        set_member(*object.object(), name,
                   convert_variable_to_number(get_member(call.object(), name)));
    }
    return object;
}

template <bool translates>
ScriptValue transform_point(const MethodCall& call)
{
    const ScriptObject* const object = call.arguments.object(0, ObjectType::point);
    if (!object) return {};
    const Matrix m = matrix_of(call.object());
    const auto [x, y] = point_of(*object);
    const ScriptPoint turned = {m.a * x + m.c * y, m.b * x + m.d * y};
    return make_point(call.engine,
                      translates ? ScriptPoint{turned.x + m.tx, turned.y + m.ty} : turned);
}

constexpr ClassMethod kMethods[] = {
    {"clone", method<copy>},
    {"concat", method<concat>},
    {"createBox", method<create_box>},
    {"createGradientBox", method<create_gradient_box>},
    {"deltaTransformPoint", method<transform_point<false>>},
    {"identity", method<identity>},
    {"invert", method<invert>},
    {"rotate", method<rotate>},
    {"scale", method<scale>},
    {"transformPoint", method<transform_point<true>>},
    {"translate", method<translate>},
};

MemberStore set_number(ScriptEngine&, ScriptObject& object, const ScriptName& name,
                       const ScriptValue& value)
{
    return set_if_number_member(object, kNames, name, value);
}

}  // namespace

ScriptValue make_matrix(ScriptEngine& engine, const vmatrix& m)
{
    const auto factor = [](VFIXED fixed) { return double(fixed) / kFixedOne; };
    ScriptValue object = make_new_script_object(engine, ObjectType::matrix);
    store(*object.object(), {factor(m.a), factor(m.b), factor(m.c), factor(m.d),
                             pixels_for_scripts(m.tx), pixels_for_scripts(m.ty)});
    return object;
}

const ClassRow matrix_row = {
    .type = ObjectType::matrix,
    .construct = construct,
    .methods = kMethods,
    .set_member = set_number,
    .to_string = text_of_matrix,
};
