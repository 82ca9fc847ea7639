#include "classes/core/present_time.h"

#include "classes/core/calendar_time.h"
#include "kernel/porting_layer.h"
#include "kernel/services.h"

double present_time()
{
    const KernelTime now = q5wa_knlGetCurrentTime();
    return now.microseconds / 1000.0 + double(now.seconds) * 1000;
}

double time_zone_offset_of_host(PlayerHandle& player)
{
    return 60000.0 * q5a_knlGetTimezone(player);
}

CalendarDate q5_get_date(PlayerHandle& player)
{
    const double time = present_time() - time_zone_offset_of_host(player);
    return {YearFromTime(time), MonthFromTime(time) + 1, DateFromTime(time)};
}

TimeOfDay q5_get_time(PlayerHandle& player)
{
    const double time = present_time() - time_zone_offset_of_host(player);
    return {HourFromTime(time), MinFromTime(time), SecFromTime(time), msFromTime(time)};
}
