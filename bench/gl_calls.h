// Counts the calls of GL, and can take their time. A program that links `ketu_gl_calls` has all
// functions of GL itself, which pass each call on; gl_calls.cmake writes them.

#pragma once

#include <chrono>
#include <cstdint>
#include <string_view>

// Since the program began: of all functions whose names start like this.
int64_t gl_calls(std::string_view name = "gl");

// The time that has passed inside of GL, as far as `g_is_gl_timed` was set.
inline bool g_is_gl_timed = false;
inline std::chrono::steady_clock::duration g_time_in_gl = {};

// One function of the real GL.
struct GlFunction {
    explicit GlFunction(const char* name);

    const char* name;
    void* address;
    int64_t calls = 0;
};

// Lives as long as one call.
class GlCall {
public:
    explicit GlCall(GlFunction& function);
    ~GlCall();

private:
    std::chrono::steady_clock::time_point start_;
};
