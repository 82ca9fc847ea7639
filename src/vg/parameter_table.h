// Parameters that callers know by number, each with its place in the object that has it.
//
// Callers pass integers or floats, whatever the parameter is kept as. Not-a-number counts as 0 and
// infinities as the largest float; a float becomes the integer below it, limited to what an integer
// holds.

#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <span>
#include <type_traits>
#include <variant>

#include "base/numbers.h"
#include "vg/vector_graphics.h"

inline float zvgValidInputFloat(float value)
{
    constexpr float largest = std::numeric_limits<float>::max();
    return std::isnan(value) ? 0.0f : std::clamp(value, -largest, largest);
}

inline int32_t zvgFloatToInt(double value) { return to_integer<int32_t>(std::floor(value)); }

// What a setter was given.
class InputValues {
public:
    InputValues(int32_t count, const int32_t* values) : count_(count), integers_(values) {}
    InputValues(int32_t count, const float* values) : count_(count), floats_(values) {}

    bool is_valid() const { return count_ == 0 || (count_ > 0 && (integers_ || floats_)); }
    int32_t count() const { return count_; }
    float number(int32_t index) const
    {
        return integers_ ? float(integers_[index]) : zvgValidInputFloat(floats_[index]);
    }
    int32_t integer(int32_t index) const
    {
        return integers_ ? integers_[index] : zvgFloatToInt(number(index));
    }

private:
    int32_t count_;
    const int32_t* integers_ = nullptr;
    const float* floats_ = nullptr;
};

// Where a getter writes.
class OutputValues {
public:
    OutputValues(int32_t count, int32_t* values) : count_(count), integers_(values) {}
    OutputValues(int32_t count, float* values) : count_(count), floats_(values) {}

    bool is_valid() const { return count_ > 0 && (integers_ || floats_); }
    int32_t count() const { return count_; }
    void set(int32_t index, double value) const
    {
        if (integers_) {
            integers_[index] = zvgFloatToInt(value);
        } else {
            floats_[index] = float(value);
        }
    }

private:
    int32_t count_;
    int32_t* integers_ = nullptr;
    float* floats_ = nullptr;
};

// Where a parameter with one value is kept.
using Field = std::variant<int32_t*, float*, bool*, VGCapStyle*, VGJoinStyle*>;

template <class Owner>
struct ScalarParameter {
    int32_t number;
    bool (*accepts)(int32_t value);  // null: any value
    Field (*field)(Owner& owner);
};

template <class Owner>
struct ListParameter {
    int32_t number;
    bool (*set)(Owner& owner, const InputValues& values);  // false for a wrong count
    int32_t (*size)(const Owner& owner);
    double (*value)(const Owner& owner, int32_t index);
};

// Can be read; setting it has no effect.
template <class Owner>
struct FixedParameter {
    int32_t number;
    double (*value)(const Owner& owner);
};

template <class Owner>
struct ParameterTable {
    std::span<const ScalarParameter<Owner>> scalars;
    std::span<const ListParameter<Owner>> lists;
    std::span<const FixedParameter<Owner>> fixed;

    // False, with nothing changed, for an unknown number, a wrong count or a value out of range.
    bool set(Owner& owner, int32_t number, const InputValues& values) const;

    // False, with nothing written, for an unknown number or a wrong count.
    bool get(Owner& owner, int32_t number, const OutputValues& values) const;

    // How many values the parameter has; -1 for an unknown number.
    int32_t size(const Owner& owner, int32_t number) const;

    bool is_list(int32_t number) const { return find(lists, number) != nullptr; }

private:
    template <class Parameter>
    static const Parameter* find(std::span<const Parameter> parameters, int32_t number)
    {
        const auto found = std::ranges::find(parameters, number, &Parameter::number);
        return found == parameters.end() ? nullptr : &*found;
    }
};

template <class Owner>
bool ParameterTable<Owner>::set(Owner& owner, int32_t number, const InputValues& values) const
{
    if (!values.is_valid()) return false;
    if (const auto* list = find(lists, number)) return list->set(owner, values);
    if (values.count() != 1) return false;
    if (const auto* scalar = find(scalars, number)) {
        if (scalar->accepts && !scalar->accepts(values.integer(0))) return false;
        std::visit(
            [&](auto* field) {
                using Value = std::remove_pointer_t<decltype(field)>;
                if constexpr (std::is_same_v<Value, float>) {
                    *field = values.number(0);
                } else {
                    *field = Value(values.integer(0));
                }
            },
            scalar->field(owner));
        return true;
    }
    return find(fixed, number) != nullptr;
}

template <class Owner>
bool ParameterTable<Owner>::get(Owner& owner, int32_t number, const OutputValues& values) const
{
    if (!values.is_valid()) return false;
    if (const auto* list = find(lists, number)) {
        if (values.count() > list->size(owner)) return false;
        for (int32_t i = 0; i < values.count(); ++i) values.set(i, list->value(owner, i));
        return true;
    }
    if (values.count() != 1) return false;
    if (const auto* scalar = find(scalars, number)) {
        std::visit([&](const auto* field) { values.set(0, double(*field)); }, scalar->field(owner));
        return true;
    }
    const auto* constant = find(fixed, number);
    if (constant) values.set(0, constant->value(owner));
    return constant != nullptr;
}

template <class Owner>
int32_t ParameterTable<Owner>::size(const Owner& owner, int32_t number) const
{
    if (const auto* list = find(lists, number)) return list->size(owner);
    return find(scalars, number) || find(fixed, number) ? 1 : -1;
}
