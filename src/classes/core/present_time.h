// What time it is, by the wall clock and the host's time zone. Both are asked at each call.

#pragma once

#include <cstdint>

struct PlayerHandle;

// Milliseconds since 1970-01-01 00:00 UTC, with a fraction.
double present_time();

// The milliseconds that turn local time into UTC.
double time_zone_offset_of_host(PlayerHandle& player);

struct CalendarDate {
    int32_t year = 0;
    int32_t month = 0;  // from 1
    int32_t day = 0;
};

struct TimeOfDay {
    int32_t hours = 0, minutes = 0, seconds = 0, ms = 0;
};

// In local time.
CalendarDate q5_get_date(PlayerHandle& player);
TimeOfDay q5_get_time(PlayerHandle& player);
