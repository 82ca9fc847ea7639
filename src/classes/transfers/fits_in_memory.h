// Files and messages can have any size. One that is too much for the memory costs its own load or
// connection, and the player goes on.

#pragma once

#include <new>

// Does the work; false when memory has ended before it was done.
template <class Work>
bool fits_in_memory(Work work)
{
    try {
        work();
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}
