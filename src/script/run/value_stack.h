// The operand stack of running scripts. Actions take their operands from it and leave their results
// on it.
//
// What lies below the floor belongs to an action list that waits for the running one. It is never
// taken: below the floor the stack counts as empty, and an empty stack gives undefined.

#pragma once

#include <cstddef>
#include <utility>

#include "base/memory.h"
#include "script/values/value.h"

class ValueStack {
public:
    ValueStack() { values_.reserve(128); }

    void push(ScriptValue value) { values_.push_back(std::move(value)); }

    ScriptValue pop()
    {
        if (values_.size() <= floor_) return {};
        ScriptValue value = std::move(values_.back());
        values_.pop_back();
        return value;
    }

    // Takes the topmost value, which must be there, and forgets it.
    void drop() { values_.pop_back(); }

    // The topmost `count` values, the deepest first; null when there are fewer.
    ScriptValue* top(size_t count = 1)
    {
        if (values_.size() - floor_ < count) return nullptr;
        return values_.data() + values_.size() - count;
    }

    size_t available() const { return values_.size() - floor_; }

    size_t height() const { return values_.size(); }
    size_t floor() const { return floor_; }

    // Drops what lies above `height`; the floor sinks with it.
    void cut(size_t height)
    {
        while (values_.size() > height) values_.pop_back();
        if (floor_ > values_.size()) floor_ = values_.size();
    }

    void set_floor(size_t floor) { floor_ = floor < values_.size() ? floor : values_.size(); }

private:
    Vector<ScriptValue> values_;
    size_t floor_ = 0;  // at most the height
};
