// Lines for the developer: standard error with level and tag on Linux, the system log on Android.

#pragma once

enum class LogLevel { debug, info, warning, error };

inline constexpr char kLogTag[] = "Ketu";
// Of lines that the application's own tools look for.
inline constexpr char kSystemTag[] = "KetuPelorNative";

// Writes one line in printf form, without a closing line break.
[[gnu::format(printf, 3, 4)]] void log_line(LogLevel level, const char* tag, const char* format,
                                            ...);
