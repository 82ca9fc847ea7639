#include "script/run/value_stack.h"

#include <new>

void ValueStack::make_room(size_t size)
{
    const size_t old_height = height();
    const size_t old_floor = floor();
    places_.resize(size);
    end_ = places_.data() + old_height;
    floor_ = places_.data() + old_floor;
    places_end_ = places_.data() + size;
}

// A script that only pushes must not take all memory of the device.
void ValueStack::push_in_new_room(ScriptValue value)
{
    constexpr size_t kMostValues = 1 << 22;
    if (places_.size() >= kMostValues) throw std::bad_alloc();
    make_room(places_.size() * 2);
    *end_++ = std::move(value);
}
