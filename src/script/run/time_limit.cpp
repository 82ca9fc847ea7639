#include "script/run/time_limit.h"

#include <algorithm>
#include <utility>

#include "kernel/log.h"
#include "kernel/porting_layer.h"

namespace {

int64_t longest_run = 15'000'000;  // in microseconds

}  // namespace

void TimeLimit::begin()
{
    has_looked_ = false;
    start_ = 0;
    interval_ = left_ = is_over_ ? 1 : 64;
}

// The clocks are first read after some actions, since most runs are over by then. That of the
// thread takes a call of the system, so the common one, which takes none, says when to ask it.
bool TimeLimit::is_up()
{
    constexpr uint32_t kLongTime = 10;
    constexpr int32_t kLongestInterval = 4096;
    const uint32_t now = q5wa_knlGetTick();
    if (!std::exchange(has_looked_, true)) last_look_ = last_question_ = now;
    const bool is_slow = now - last_look_ > kLongTime;
    interval_ = is_slow ? std::max(interval_ / 16, 1) : std::min(interval_ * 2, kLongestInterval);
    left_ = interval_;
    last_look_ = now;
    if (is_over_ || now - last_question_ < kLongTime) return is_over_;

    last_question_ = now;
    const int64_t computed = q5wa_knlGetThreadTime();
    if (start_ == 0) start_ = computed;
    if (computed - start_ <= longest_run) return false;
    log_line(LogLevel::warning, kLogTag, "the scripts of the movie have no end");
    return is_over_ = true;
}

void set_longest_run(int64_t milliseconds) { longest_run = milliseconds * 1000; }
