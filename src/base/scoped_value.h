// A value for a while: the old one is back when the scope ends, however it ends.
//
//     const ScopedValue current(parser.pool_index, sprite.pool_index);

#pragma once

#include <type_traits>
#include <utility>

template <class T>
class [[nodiscard]] ScopedValue {
public:
    ScopedValue(T& place, std::type_identity_t<T> value)
        : place_(place), old_(std::exchange(place, std::move(value)))
    {
    }
    ~ScopedValue() { place_ = std::move(old_); }
    ScopedValue(const ScopedValue&) = delete;
    ScopedValue& operator=(const ScopedValue&) = delete;

private:
    T& place_;
    T old_;
};
