// Actions that compute numbers.
//
// Doubles follow their own rules for NaN and the infinities. From SWF 7 on undefined and null are
// no numbers.

#include <cmath>
#include <functional>

#include "base/numbers.h"
#include "script/actions/action_support.h"
#include "script/actions/action_table.h"
#include "script/actions/number_rules.h"
#include "script/engine_record.h"
#include "script/run/script_run.h"
#include "script/values/number_text.h"
#include "script/values/random_numbers.h"
#include "script/values/value_conversion.h"

namespace {

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

// ---- Two operands, the left one below the right one

bool is_no_number(const ScriptRun& run, const ScriptValue& value)
{
    return run.running->swf_version >= 7 && (value.is_undefined() || value.is_null());
}

// Text must be a number as a whole.
double strict_number(const ScriptValue& value)
{
    if (!value.is_string()) return convert_variable_to_double(value);
    return convert_string_to_double_strict(value.string().view()).value_or(kNaN);
}

void add(ScriptRun& run)
{
    const ScriptValue right = run.values.pop();
    const ScriptValue left = run.values.pop();
    const bool has_undefined = left.is_undefined() || right.is_undefined();
    run.values.push(run.running->swf_version >= 7 && has_undefined
                        ? kNaN
                        : convert_variable_to_double(left) + convert_variable_to_double(right));
}

// Joins texts; an object before a number counts as text.
void add_2(ScriptRun& run)
{
    const ScriptValue right = run.values.pop();
    const ScriptValue left = run.values.pop();
    if (left.is_string() || right.is_string() || (left.is_object() && right.is_number())) {
        const ScriptString begin = convert_variable_to_string(run.engine, left);
        const ScriptString end = convert_variable_to_string(run.engine, right);
        run.values.push(ScriptString(begin.view(), end.view()));
    } else if (is_no_number(run, left) || is_no_number(run, right)) {
        run.values.push(kNaN);
    } else {
        run.values.push(convert_variable_to_double(left) + convert_variable_to_double(right));
    }
}

void subtract(ScriptRun& run)
{
    const ScriptValue right = run.values.pop();
    const ScriptValue left = run.values.pop();
    run.values.push(is_no_number(run, left) || is_no_number(run, right)
                        ? kNaN
                        : strict_number(left) - strict_number(right));
}

void multiply(ScriptRun& run)
{
    const ScriptValue right = run.values.pop();
    const ScriptValue left = run.values.pop();
    run.values.push(
        is_no_number(run, left) || is_no_number(run, right)
            ? kNaN
            : product(convert_variable_to_double(left), convert_variable_to_double(right)));
}

void divide(ScriptRun& run)
{
    const ScriptValue right = run.values.pop();
    const ScriptValue left = run.values.pop();
    const double divisor = convert_variable_to_double(right);
    const double dividend = convert_variable_to_double(left);
    if (is_no_number(run, left) || is_no_number(run, right)) {
        run.values.push(kNaN);
    } else if (divisor == 0 && run.running->swf_version <= 4 && dividend != 0 &&
               std::isfinite(dividend)) {
        run.values.push("#ERROR#");
    } else {
        run.values.push(quotient(dividend, divisor));
    }
}

void modulo(ScriptRun& run)
{
    const double right = convert_variable_to_double(run.values.pop());
    const double left = convert_variable_to_double(run.values.pop());
    run.values.push(rest_of_division(left, right));
}

// ---- One operand

void step(ScriptRun& run, double by)
{
    const ScriptValue value = run.values.pop();
    const bool is_nan = run.running->swf_version >= 7 && value.is_undefined();
    run.values.push(is_nan ? kNaN : convert_variable_to_double(value) + by);
}

void increment(ScriptRun& run) { step(run, 1); }
void decrement(ScriptRun& run) { step(run, -1); }

void to_integer_action(ScriptRun& run)
{
    const double number = convert_variable_to_double(run.values.pop());
    run.values.push(to_integer<int32_t>(constantdouble_to_zero(number)));
}

void to_number(ScriptRun& run)
{
    const ScriptValue value = run.values.pop();
    if (value.is_object()) {
        run.values.push(0);
    } else if (value.is_undefined() && run.running->swf_version >= 7) {
        run.values.push(kNaN);
    } else {
        run.values.push(strict_number(value));
    }
}

// ---- Bits

int32_t pop_bits(ScriptRun& run)
{
    const double number = convert_variable_to_double(run.values.pop());
    return bits_of(constantdouble_to_zero(number));
}

template <class Compute>
void combine_bits(ScriptRun& run, Compute compute)
{
    const int32_t right = pop_bits(run);
    const int32_t left = pop_bits(run);
    run.values.push(compute(left, right));
}

void bit_and(ScriptRun& run) { combine_bits(run, std::bit_and()); }
void bit_or(ScriptRun& run) { combine_bits(run, std::bit_or()); }
void bit_xor(ScriptRun& run) { combine_bits(run, std::bit_xor()); }
void bit_left_shift(ScriptRun& run) { combine_bits(run, shifted_left); }
void bit_right_shift(ScriptRun& run) { combine_bits(run, shifted_right); }
// Only a real shift makes the number unsigned.
void bit_unsigned_right_shift(ScriptRun& run)
{
    combine_bits(run, [](int32_t left, int32_t count) -> int64_t {
        return count & 31 ? int64_t(uint32_t(left) >> (count & 31)) : left;
    });
}

void random_number(ScriptRun& run)
{
    const double maximum = convert_variable_to_double(run.values.pop());
    const uint32_t count = std::isfinite(maximum) ? to_integer<uint32_t>(maximum) : 0;
    run.values.push(count == 0 ? 0 : remainder_of(rand_kiss(run.engine.random), count));
}

constexpr ActionRow kActions[] = {
    {Opcode::Add, add},
    {Opcode::Subtract, subtract},
    {Opcode::Multiply, multiply},
    {Opcode::Divide, divide},
    {Opcode::ToInteger, to_integer_action},
    {Opcode::RandomNumber, random_number},
    {Opcode::Modulo, modulo},
    {Opcode::Add2, add_2},
    {Opcode::ToNumber, to_number},
    {Opcode::Increment, increment},
    {Opcode::Decrement, decrement},
    {Opcode::BitAnd, bit_and},
    {Opcode::BitOr, bit_or},
    {Opcode::BitXor, bit_xor},
    {Opcode::BitLShift, bit_left_shift},
    {Opcode::BitRShift, bit_right_shift},
    {Opcode::BitURShift, bit_unsigned_right_shift},
};

}  // namespace

std::span<const ActionRow> arithmetic_actions() { return kActions; }
