// The functions of Math. Its constants are plain members (script/objects/global_objects.cpp).

#include <algorithm>
#include <cmath>

#include "classes/core/core_classes.h"
#include "classes/method_arguments.h"
#include "script/script_engine.h"
#include "script/values/number_text.h"
#include "script/values/random_numbers.h"

namespace {

bool is_unfit(ScriptEngine& engine, const ScriptValue& argument)
{
    if (argument.is_undefined()) return running_swf_version(engine) >= 7;
    return argument.is_nan() || (argument.is_string() && argument.string().empty());
}

// One such among the first two arguments makes the result NaN, whatever is called.
bool has_unfit_argument(ScriptEngine& engine, std::span<const ScriptValue> arguments)
{
    return (arguments.size() > 0 && is_unfit(engine, arguments[0])) ||
           (arguments.size() > 1 && is_unfit(engine, arguments[1]));
}

template <double (*function)(double)>
ScriptValue of_one(const MethodCall& call)
{
    if (has_unfit_argument(call.engine, call.arguments.all())) return NAN;
    if (call.arguments.empty()) return {};
    return function(call.arguments.to_double(0));
}

template <double (*function)(double, double)>
ScriptValue of_two(const MethodCall& call)
{
    if (has_unfit_argument(call.engine, call.arguments.all())) return NAN;
    if (call.arguments.size() < 2) return {};
    return function(call.arguments.to_double(0), call.arguments.to_double(1));
}

// Never -0, which scripts would write with its sign.
double ceiling(double value)
{
    const double whole = std::ceil(value);
    return whole == 0 ? 0 : whole;
}

double larger(double a, double b) { return a < b ? b : a; }
double smaller(double a, double b) { return a < b ? a : b; }

// From 0 to 1, both included.
ScriptValue random_number(const MethodCall& call)
{
    if (has_unfit_argument(call.engine, call.arguments.all())) return NAN;
    return rand_kiss(random_state_of(call.engine)) / double(UINT32_MAX);
}

CallResult call_unknown(ScriptEngine& engine, const ScriptValue&, const ScriptName&,
                        std::span<const ScriptValue> arguments, ScriptValue& result)
{
    if (!has_unfit_argument(engine, arguments)) return CallResult::unknown_name;
    result = NAN;
    return CallResult::done;
}

constexpr ClassMethod kMethods[] = {
    {"abs", method<of_one<fabs>>},      {"acos", method<of_one<acos>>},
    {"asin", method<of_one<asin>>},     {"atan", method<of_one<atan>>},
    {"atan2", method<of_two<atan2>>},   {"ceil", method<of_one<ceiling>>},
    {"cos", method<of_one<cos>>},       {"exp", method<of_one<exp>>},
    {"floor", method<of_one<floor>>},   {"log", method<of_one<log>>},
    {"max", method<of_two<larger>>},    {"min", method<of_two<smaller>>},
    {"pow", method<of_two<pow>>},       {"random", method<random_number>},
    {"round", method<of_one<roundas>>}, {"sin", method<of_one<sin>>},
    {"sqrt", method<of_one<sqrt>>},     {"tan", method<of_one<tan>>},
};
static_assert(std::ranges::equal(kMethods, kMathFunctions, {}, &ClassMethod::name),
              "a function that is called as a value is found by its place");

}  // namespace

const ClassRow math_row = {
    .type = ObjectType::math_class,
    .methods = kMethods,
    .methods_in_any_case = true,
    .call_method = call_unknown,
};
