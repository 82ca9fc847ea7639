#include "script/run/time_limit.h"

#include <algorithm>

#include "kernel/log.h"
#include "kernel/porting_layer.h"

namespace {

int64_t longest_run = 15'000'000;

}  // namespace

void TimeLimit::begin()
{
    start_ = 0;
    interval_ = left_ = is_over_ ? 1 : 64;
}

// The clock is first read after some actions, since most runs are over by then.
bool TimeLimit::is_up()
{
    constexpr int64_t kLongTime = 10'000;
    constexpr int32_t kLongestInterval = 4096;
    const int64_t now = q5wa_knlGetThreadTime();
    if (start_ == 0) start_ = last_look_ = now;
    const bool is_slow = now - last_look_ > kLongTime;
    interval_ = is_slow ? std::max(interval_ / 16, 1) : std::min(interval_ * 2, kLongestInterval);
    left_ = interval_;
    last_look_ = now;
    if (is_over_ || now - start_ <= longest_run) return is_over_;
    log_line(LogLevel::warning, kLogTag, "the scripts of the movie have no end");
    return is_over_ = true;
}

void set_longest_run(int64_t milliseconds) { longest_run = milliseconds * 1000; }
