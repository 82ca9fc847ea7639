#include "classes/core/calendar_time.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string>

namespace {

constexpr double kDay = 86400000;

// Year-month-date hours:minutes:seconds.ms, with months from 1 as people write them.
std::string written(double time)
{
    char text[80];
    snprintf(text, sizeof text, "%d-%d-%d %d:%d:%d.%d", YearFromTime(time), MonthFromTime(time) + 1,
             DateFromTime(time), HourFromTime(time), MinFromTime(time), SecFromTime(time),
             msFromTime(time));
    return text;
}

double date(int year, int month, int day) { return MakeDay(year, month - 1, day) * kDay; }

TEST(CalendarTime, EveryDayOfEightCenturies)
{
    const int lengths[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    double day = date(1600, 1, 1) / kDay;
    int weekday = 6;  // a Saturday
    for (int year = 1600; year < 2400; ++year) {
        const bool leap = year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);
        for (int month = 0; month < 12; ++month) {
            for (int of_month = 1; of_month <= lengths[month] + (leap && month == 1);
                 ++of_month, ++day) {
                ASSERT_EQ(MakeDay(year, month, of_month), day);
                for (const double time : {day * kDay, (day + 1) * kDay - 1}) {
                    ASSERT_EQ(YearFromTime(time), year) << day;
                    ASSERT_EQ(MonthFromTime(time), month) << day;
                    ASSERT_EQ(DateFromTime(time), of_month) << day;
                    ASSERT_EQ(WeekDay(time), weekday) << day;
                }
                weekday = (weekday + 1) % 7;
            }
        }
    }
    EXPECT_EQ(day, date(2400, 1, 1) / kDay);
    EXPECT_EQ(date(1970, 1, 1), 0);
}

TEST(CalendarTime, ReadsTimesFarAndNear)
{
    const struct {
        double time;
        const char* text;
        int weekday;
    } cases[] = {
        {0, "1970-1-1 0:0:0.0", 4},
        {-1, "1969-12-31 23:59:59.999", 3},
        {-0.5, "1969-12-31 23:59:59.999", 3},
        {946684800000, "2000-1-1 0:0:0.0", 6},
        {-62198755200000, "-1-1-1 0:0:0.0", 5},
        {1e17, "3170843-11-7 9:46:40.0", 6},
        {-1e17, "-3166904-2-24 14:13:20.0", 1},
        {-1e300, "1970-1-1 0:0:0.0", 4},
        {INFINITY, "1970-1-1 0:0:0.0", 4},
        {NAN, "1970-1-1 0:0:0.0", 4},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(written(c.time), c.text) << c.time;
        EXPECT_EQ(WeekDay(c.time), c.weekday) << c.time;
    }
}

TEST(CalendarTime, PartsOutOfRangeCarry)
{
    const double january = date(2010, 1, 31) + 3723004;  // 1:02:03.004
    const double april = date(2012, 4, 1);
    const struct {
        double time;
        const char* text;
    } cases[] = {
        {SetDate(january, 32), "2010-2-1 1:2:3.4"},
        {SetDate(april, 31), "2012-5-1 0:0:0.0"},
        {SetDate(april, 0), "2012-3-31 0:0:0.0"},
        {SetHours(january, -1), "2010-1-30 23:2:3.4"},
        {SetMinutes(january, 60), "2010-1-31 2:0:3.4"},
        {SetSeconds(january, 3600), "2010-1-31 2:2:0.4"},
        {SetMiliSeconds(january, -4), "2010-1-31 1:2:2.996"},
        {SetYear(date(2012, 2, 29), 2013), "2013-3-1 0:0:0.0"},
        {SetYear(NAN, 2000), "2000-1-1 0:0:0.0"},
        // Months keep the date within the month.
        {SetMonth(january, 1), "2010-2-28 1:2:3.4"},
        {SetMonth(january, 25), "2012-2-29 1:2:3.4"},
        {SetMonth(january, 13), "2011-2-28 1:2:3.4"},
        {SetMonth(january, -1), "2009-12-31 1:2:3.4"},
        {SetMonth(january, -23), "2008-2-29 1:2:3.4"},
        {date_msecFromDate(2000, -1, 1, 25, 0, 0, 0), "1999-12-2 1:0:0.0"},
        {date_msecFromDate(2000, 26.9, 1, 0, 0, 0, 0), "2002-3-1 0:0:0.0"},
    };
    for (const auto& c : cases) EXPECT_EQ(written(c.time), c.text);

    for (const double part : {double(NAN), double(INFINITY), -1e300, 1e17, 1e308}) {
        for (const double time :
             {MakeDay(part, 0, 1), MakeDay(2000, part, 1), MakeDay(2000, 0, part)}) {
            written(time * kDay);
        }
    }
    for (const int32_t part : {INT32_MIN, INT32_MAX}) {
        for (const auto set :
             {SetMiliSeconds, SetSeconds, SetMinutes, SetHours, SetDate, SetMonth, SetYear}) {
            written(set(january, part));
        }
    }
}

}  // namespace
