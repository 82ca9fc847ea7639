// What a single call may cost that makes texts of Arrays.
//
// The text of an Array holds those of the Arrays in it, and a sort compares the texts of all
// elements. The same Array or text can be among them many times over, so all that one call makes
// shares one budget.

#pragma once

#include <cstddef>
#include <cstdint>

#include "script/objects/array_access.h"
#include "script/values/script_string.h"

class ArrayBudget {
public:
    // The outermost one opens the budget, and those within its life share it.
    ArrayBudget()
    {
        if (depth_++ > 0) return;
        indices_left_ = kLongestArrayWalk;
        bytes_left_ = kMostBytes;
    }
    ~ArrayBudget() { --depth_; }
    ArrayBudget(const ArrayBudget&) = delete;
    ArrayBudget& operator=(const ArrayBudget&) = delete;

    void spend_indices(size_t count) { indices_left_ -= int64_t(count); }
    void spend_bytes(size_t count) { bytes_left_ -= int64_t(count); }
    void spend_all() { indices_left_ = -1; }
    bool is_spent() const { return indices_left_ < 0 || bytes_left_ < 0; }

private:
    static constexpr int64_t kMostBytes = 4 * ScriptString::kMostBytes;

    static inline int32_t depth_ = 0;
    static inline int64_t indices_left_ = 0;
    static inline int64_t bytes_left_ = 0;
};
