#include "kernel/log.h"

#include <cstdarg>
#include <cstdio>

#ifdef __ANDROID__
#include <android/log.h>

void log_line(LogLevel level, const char* tag, const char* format, ...)
{
    static constexpr int priorities[] = {ANDROID_LOG_DEBUG, ANDROID_LOG_INFO, ANDROID_LOG_WARN,
                                         ANDROID_LOG_ERROR};
    va_list arguments;
    va_start(arguments, format);
    __android_log_vprint(priorities[int(level)], tag, format, arguments);
    va_end(arguments);
}

#else

// Debug lines only appear in debug builds: there is no reader that could filter them.
void log_line(LogLevel level, const char* tag, const char* format, ...)
{
#ifdef NDEBUG
    if (level == LogLevel::debug) return;
#endif
    static constexpr const char* names[] = {"debug", "info", "warning", "error"};
    va_list arguments;
    va_start(arguments, format);
    flockfile(stderr);
    std::fprintf(stderr, "%s: %s: ", tag, names[int(level)]);
    std::vfprintf(stderr, format, arguments);
    std::fputc('\n', stderr);
    funlockfile(stderr);
    va_end(arguments);
}

#endif
