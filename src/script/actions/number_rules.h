// What the operators make of two numbers, where that is not simply what C++ makes of them.

#pragma once

#include <cmath>
#include <cstdint>

#include "base/numbers.h"

inline double without_negative_zero(double number) { return number + 0.0; }

inline double product(double left, double right) { return without_negative_zero(left * right); }

inline double quotient(double left, double right)
{
    return without_negative_zero(left / without_negative_zero(right));
}

// The library takes its time even for small whole numbers, which is what scripts mostly have.
inline double rest_of_division(double left, double right)
{
    const bool are_small = left >= 1 && left <= INT32_MAX && right >= 1 && right <= INT32_MAX;
    if (are_small && left == int32_t(left) && right == int32_t(right)) {
        return int32_t(left) % int32_t(right);
    }
    return without_negative_zero(std::fmod(left, right));
}

// The operator ==.
inline bool is_close(double left, double right) { return std::abs(left - right) < 0.001; }

// The low 32 bits of a finite number.
inline int32_t bits_of(double number) { return int32_t(to_integer<int64_t>(number)); }

inline int32_t shifted_left(int32_t bits, int32_t count) { return bits << (count & 31); }
inline int32_t shifted_right(int32_t bits, int32_t count) { return bits >> (count & 31); }
