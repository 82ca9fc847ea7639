// Numbers that come from content, scripts or the host may be anything. These are the only
// conversions from floating point to integers, and the only division by a divisor that the engine
// has not chosen itself.

#pragma once

#include <concepts>
#include <cstdint>
#include <limits>
#include <type_traits>
#include <utility>

// The value without its fraction; the nearest end of the range outside it, 0 for NaN.
template <std::integral Integer>
constexpr Integer to_integer(double value)
{
    using Limits = std::numeric_limits<Integer>;
    constexpr double past_largest = 2.0 * double(Integer(1) << (Limits::digits - 1));
    if (value != value) return 0;
    if (value >= past_largest) return Limits::max();
    if (value <= double(Limits::min())) return Limits::min();
    return Integer(value);
}

// The nearest value that the narrower type holds.
template <std::integral Integer>
constexpr Integer saturate(std::integral auto value)
{
    using Limits = std::numeric_limits<Integer>;
    if (std::cmp_less(value, Limits::min())) return Limits::min();
    if (std::cmp_greater(value, Limits::max())) return Limits::max();
    return Integer(value);
}

// The quotient without its fraction. A divisor of 0 gives 0, and the smallest number divided by -1
// wraps.
template <std::integral Dividend, std::integral Divisor>
constexpr auto divide(Dividend dividend, Divisor divisor)
{
    using Quotient = std::common_type_t<Dividend, Divisor>;
    if (divisor == 0) return Quotient(0);
    if constexpr (std::is_signed_v<Quotient>) {
        if (Quotient(divisor) == Quotient(-1))
            return Quotient(-std::make_unsigned_t<Quotient>(dividend));
    }
    return Quotient(Quotient(dividend) / Quotient(divisor));
}

// What remains of the dividend, with its sign; 0 for a divisor of 0.
template <std::integral Dividend, std::integral Divisor>
constexpr auto remainder_of(Dividend dividend, Divisor divisor)
{
    using Quotient = std::common_type_t<Dividend, Divisor>;
    if (divisor == 0) return Quotient(0);
    if constexpr (std::is_signed_v<Quotient>) {
        if (Quotient(divisor) == Quotient(-1)) return Quotient(0);
    }
    return Quotient(Quotient(dividend) % Quotient(divisor));
}
