// Services of the platform for a given player. They find its device and ask the porting layer.

#pragma once

#include <cstdint>
#include <span>

#include "base/memory.h"
#include "base/results.h"

struct PlayerHandle;
struct vrect;

enum class ErrorCode : int32_t {
    script_failure = kFailure,
    out_of_memory = kOutOfMemory,
    malformed_data = kMalformedData
};

void q5a_knlSetTimer(PlayerHandle& handle, uint32_t milliseconds);
int32_t q5a_knlGetTimezone(PlayerHandle& handle);
void q5a_knlFscommand2(PlayerHandle& handle, const char* command,
                       std::span<const String> arguments);
// Tells the host that an event of the pointer has reached the movie.
void q5a_knlMouseEventReturn(PlayerHandle& handle, int32_t code, int16_t x, int16_t y);

// kSuccess when there is a surface to draw on.
int32_t q5a_eglCreate(PlayerHandle& handle);

// Shows what was drawn. A picture that does not reach the screen is logged and marked in the
// player, which then draws the whole screen again; the result is kSuccess all the same, and the
// player goes on.
int32_t q5a_eglSwapBuffers(PlayerHandle& handle);

// Tells the developer why a player stops.
void q5a_knlReportError(ErrorCode code, const char* text);

// ---- The player calls none of this

// For a screen without EGL: the player paints, and the platform shows what has changed since the
// last time.
void q5w_disPaintFrame(PlayerHandle& handle);
void q5w_disFlushLCD(vrect& pending);
