// Runs an action with its first allocation failing, then its second, and so on, until it needs none
// that fail. Each time it must throw std::bad_alloc and leave no block behind.
//
// Whatever the action makes it must also end. What is made once for the process has to be there
// before. Does nothing in builds without KETU_FAILING_ALLOCATIONS.

#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <new>

#include "base/memory.h"

#ifdef KETU_FAILING_ALLOCATIONS

// True when the next allocation would fail.
inline bool is_memory_used_up()
{
    try {
        q5a_knlFree(q5a_knlMalloc(1));
        return false;
    } catch (const std::bad_alloc&) {
        return true;
    }
}

template <class Action>
void with_each_allocation_failing(Action action)
{
    bool finished = false;
    for (int64_t succeeding = 0;; ++succeeding) {
        const size_t blocks = live_block_count();
        bool threw = false;
        fail_allocations_after(succeeding);
        try {
            action();
        } catch (const std::bad_alloc&) {
            threw = true;
        }
        const bool used_up = is_memory_used_up();
        fail_allocations_after(-1);

        ASSERT_EQ(live_block_count(), blocks)
            << "left behind after " << succeeding << " allocations";
        if (!used_up) {
            ASSERT_FALSE(threw);
            return;
        }
        // The run that needed exactly what there was is the only one that may finish here.
        ASSERT_FALSE(finished) << "went on without allocation " << succeeding;
        finished = !threw;
    }
}

#else

template <class Action>
void with_each_allocation_failing(Action)
{
}

#endif
