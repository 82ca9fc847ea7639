// What all functions share that Java calls.

#pragma once

#include <jni.h>

#include <exception>

#include "base/results.h"
#include "kernel/log.h"

// Does the work of an entry. No exception leaves the library: lack of memory ends here and becomes
// kOutOfMemory.
template <class Work>
jint run_entry(Work work) noexcept
{
    try {
        return jint(work());
    } catch (const std::exception& failure) {
        log_line(LogLevel::error, kLogTag, "An entry of the host has failed: %s", failure.what());
        return kOutOfMemory;
    }
}
