// Calendar arithmetic on times as scripts hold them: milliseconds since 1970-01-01 00:00 as a
// double, which may have a fraction or be NaN.
//
// Nothing here knows of time zones; the caller shifts the time. Months count from 0, weekdays from
// Sunday as 0. The parts of NaN, and of times farther away than some three million years, are those
// of 1970-01-01 00:00.

#pragma once

#include <cstdint>

// The parts of a time.
int32_t YearFromTime(double time);
int32_t MonthFromTime(double time);
int32_t DateFromTime(double time);
int32_t WeekDay(double time);
int32_t HourFromTime(double time);
int32_t MinFromTime(double time);
int32_t SecFromTime(double time);
int32_t msFromTime(double time);

// Days from 1970-01-01. Months and dates out of range carry into the year.
double MakeDay(double year, double month, double date);

double date_msecFromDate(double year, double month, double date, double hours, double minutes,
                         double seconds, double ms);

// The time with one part replaced. A part out of range carries into the next larger one.
double SetMiliSeconds(double time, int32_t ms);
double SetSeconds(double time, int32_t seconds);
double SetMinutes(double time, int32_t minutes);
double SetHours(double time, int32_t hours);
double SetDate(double time, int32_t date);
double SetYear(double time, int32_t year);

// The date moves back to the month's last day when the month is shorter.
double SetMonth(double time, int32_t month);
