// The operand stack of running scripts. Actions take their operands from it and leave their results
// on it.
//
// What lies below the floor belongs to an action list that waits for the running one. It is never
// taken: below the floor the stack counts as empty, and an empty stack gives undefined.

#pragma once

#include <algorithm>
#include <cstddef>
#include <memory>
#include <utility>

#include "base/memory.h"
#include "script/values/value.h"

class ValueStack {
public:
    ValueStack() { make_room(128); }
    ValueStack(const ValueStack&) = delete;
    ValueStack& operator=(const ValueStack&) = delete;

    template <class Value>
    void push(Value&& value)
    {
        if (end_ == places_end_) return push_in_new_room(std::forward<Value>(value));
        std::construct_at(end_, std::forward<Value>(value));
        ++end_;
    }
    void push(ScriptValue&& value) { push<ScriptValue>(std::move(value)); }

    ScriptValue pop()
    {
        if (end_ == floor_) return {};
        return std::move(*--end_);
    }

    // The topmost value in its place, for an action that replaces it.
    ScriptValue& top()
    {
        if (end_ == floor_) push({});
        return end_[-1];
    }

    // Takes the topmost value, which must be there, and forgets it.
    void drop() { *--end_ = {}; }

    size_t available() const { return size_t(end_ - floor_); }
    size_t height() const { return size_t(end_ - places_.data()); }
    size_t floor() const { return size_t(floor_ - places_.data()); }

    // Drops what lies above `height`; the floor sinks with it.
    void cut(size_t height)
    {
        while (this->height() > height) drop();
        floor_ = std::min(floor_, end_);
    }

    void set_floor(size_t floor) { floor_ = places_.data() + std::min(floor, height()); }

private:
    void make_room(size_t size);
    void push_in_new_room(ScriptValue value);

    Vector<ScriptValue> places_;  // undefined from the end of the values on
    ScriptValue* end_ = nullptr;
    ScriptValue* floor_ = nullptr;  // at most the end
    ScriptValue* places_end_ = nullptr;
};
