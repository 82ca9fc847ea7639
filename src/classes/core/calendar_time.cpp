#include "classes/core/calendar_time.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int64_t kMsPerSecond = 1000;
constexpr int64_t kMsPerMinute = 60 * kMsPerSecond;
constexpr int64_t kMsPerHour = 60 * kMsPerMinute;
constexpr int64_t kMsPerDay = 24 * kMsPerHour;
constexpr int64_t kMsPerAverageYear = 31556952000;
constexpr double kFarthestTime = 1e17;

constexpr int kMonths = 12;
constexpr int32_t kDaysBeforeMonth[2][kMonths + 1] = {
    {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334, 365},
    {0, 31, 60, 91, 121, 152, 182, 213, 244, 274, 305, 335, 366},
};

constexpr int64_t floor_divide(int64_t value, int64_t divisor)
{
    return value / divisor - (value % divisor < 0);
}

constexpr int64_t modulo(int64_t value, int64_t divisor)
{
    return value - floor_divide(value, divisor) * divisor;
}

int64_t whole_ms(double time)
{
    return std::fabs(time) <= kFarthestTime ? int64_t(std::floor(time)) : 0;
}

double DayFromYear(double year)
{
    return 365 * (year - 1970) + std::floor((year - 1969) / 4) - std::floor((year - 1901) / 100) +
           std::floor((year - 1601) / 400);
}

bool is_leap_year(double year)
{
    return std::fmod(year, 4) == 0 && (std::fmod(year, 100) != 0 || std::fmod(year, 400) == 0);
}

// The days of the year that come before each month, and all of them at the end.
const int32_t (&days_before_month(double year))[kMonths + 1]
{
    return kDaysBeforeMonth[is_leap_year(year)];
}

int32_t day_of_year(double time)
{
    return int32_t(double(floor_divide(whole_ms(time), kMsPerDay)) -
                   DayFromYear(YearFromTime(time)));
}

double with_time_of_day(double time, double hours, double minutes, double seconds)
{
    return date_msecFromDate(YearFromTime(time), MonthFromTime(time), DateFromTime(time), hours,
                             minutes, seconds, msFromTime(time));
}

double with_date(double time, double year, double month, double date)
{
    return date_msecFromDate(year, month, date, HourFromTime(time), MinFromTime(time),
                             SecFromTime(time), msFromTime(time));
}

}  // namespace

int32_t YearFromTime(double time)
{
    // Years of average length are never more than one off.
    const int64_t ms = whole_ms(time);
    const int32_t year = int32_t(1970 + floor_divide(ms, kMsPerAverageYear));
    const double day = double(floor_divide(ms, kMsPerDay));
    if (day < DayFromYear(year)) return year - 1;
    return day < DayFromYear(year + 1) ? year : year + 1;
}

int32_t MonthFromTime(double time)
{
    const auto& days_before = days_before_month(YearFromTime(time));
    return int32_t(std::ranges::upper_bound(days_before, day_of_year(time)) - days_before) - 1;
}

int32_t DateFromTime(double time)
{
    return day_of_year(time) - days_before_month(YearFromTime(time))[MonthFromTime(time)] + 1;
}

int32_t WeekDay(double time)
{
    constexpr int32_t first_weekday = 4;  // 1970-01-01 was a Thursday
    return int32_t(modulo(floor_divide(whole_ms(time), kMsPerDay) + first_weekday, 7));
}

int32_t HourFromTime(double time)
{
    return int32_t(modulo(whole_ms(time), kMsPerDay) / kMsPerHour);
}

int32_t MinFromTime(double time)
{
    return int32_t(modulo(whole_ms(time), kMsPerHour) / kMsPerMinute);
}

int32_t SecFromTime(double time)
{
    return int32_t(modulo(whole_ms(time), kMsPerMinute) / kMsPerSecond);
}

int32_t msFromTime(double time) { return int32_t(modulo(whole_ms(time), kMsPerSecond)); }

double MakeDay(double year, double month, double date)
{
    month = std::trunc(month);
    year += std::floor(month / kMonths);
    if (!std::isfinite(year)) return NAN;
    const int rest = int(std::fmod(month, kMonths));
    const int month_of_year = rest < 0 ? rest + kMonths : rest;
    return std::floor(DayFromYear(year)) + days_before_month(year)[month_of_year] + date - 1;
}

double date_msecFromDate(double year, double month, double date, double hours, double minutes,
                         double seconds, double ms)
{
    return MakeDay(year, month, date) * kMsPerDay + ((hours * 60 + minutes) * 60 + seconds) * 1000 +
           ms;
}

double SetMiliSeconds(double time, int32_t ms) { return time - msFromTime(time) + ms; }

double SetSeconds(double time, int32_t seconds)
{
    return with_time_of_day(time, HourFromTime(time), MinFromTime(time), seconds);
}

double SetMinutes(double time, int32_t minutes)
{
    return with_time_of_day(time, HourFromTime(time), minutes, SecFromTime(time));
}

double SetHours(double time, int32_t hours)
{
    return with_time_of_day(time, hours, MinFromTime(time), SecFromTime(time));
}

double SetDate(double time, int32_t date)
{
    return with_date(time, YearFromTime(time), MonthFromTime(time), date);
}

double SetYear(double time, int32_t year)
{
    return with_date(time, year, MonthFromTime(time), DateFromTime(time));
}

double SetMonth(double time, int32_t month)
{
    const int64_t year = YearFromTime(time) + floor_divide(month, kMonths);
    const int64_t month_of_year = modulo(month, kMonths);
    const auto& days_before = days_before_month(double(year));
    const int32_t length = days_before[month_of_year + 1] - days_before[month_of_year];
    return with_date(time, double(year), double(month_of_year),
                     std::min(DateFromTime(time), length));
}
