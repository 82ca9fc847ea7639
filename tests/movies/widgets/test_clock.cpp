/*
 * Answers the platform's clock calls from one count of milliseconds that only let_time_pass()
 * advances. begin_day_anew() shifts just the date, so ticks and thread time never run backwards.
 */
#include "movies/widgets/test_clock.h"

#include "kernel/porting_layer.h"

namespace {

constexpr int64_t kFirstSecond = 1'700'000'000;  // of the system's time

int64_t passed = 0;  // milliseconds
int64_t start_of_day = 0;

}  // namespace

void let_time_pass(uint32_t milliseconds) { passed += milliseconds; }
void begin_day_anew() { start_of_day = passed; }

uint32_t q5wa_knlGetTick() { return uint32_t(passed); }

KernelTime q5wa_knlGetCurrentTime()
{
    const int64_t now = passed - start_of_day;
    // With 1234 ms since the day began, this gives 1 second and 234000 microseconds.
    return {.seconds = kFirstSecond + now / 1000, .microseconds = int32_t(now % 1000 * 1000)};
}

int64_t q5wa_knlGetThreadTime() { return passed * 1000; }
int64_t q5wa_mGetTick() { return kFirstSecond * 1'000'000 + (passed - start_of_day) * 1000; }
