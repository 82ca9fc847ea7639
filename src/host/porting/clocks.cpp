#include <ctime>

#include "kernel/porting_layer.h"

// Wraps to 0 after 2^32 ms, about 49.7 days. Unsigned differences between two ticks stay right
// across one wrap.
uint32_t q5wa_knlGetTick()
{
    timespec now{};
    clock_gettime(CLOCK_MONOTONIC, &now);
    return uint32_t(uint64_t(now.tv_sec) * 1000 + uint64_t(now.tv_nsec) / 1000000);
}

KernelTime q5wa_knlGetCurrentTime()
{
    timespec now{};
    clock_gettime(CLOCK_REALTIME, &now);
    const auto milliseconds = int32_t(now.tv_nsec / 1000000);
    return {.seconds = now.tv_sec, .microseconds = milliseconds * 1000};
}

int64_t q5wa_knlGetThreadTime()
{
    timespec computed{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &computed);
    return int64_t{computed.tv_sec} * 1000000 + computed.tv_nsec / 1000;
}

// Microseconds of the wall clock, which jumps when the system time is set, unlike q5wa_knlGetTick.
int64_t q5wa_mGetTick()
{
    timespec now{};
    clock_gettime(CLOCK_REALTIME, &now);
    return int64_t{now.tv_sec} * 1000000 + now.tv_nsec / 1000;
}
