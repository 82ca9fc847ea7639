// The text of a 3D material, drawn as a text field in the fonts of the device would be.

#include "j3/upward_calls.h"
#include "kernel/log.h"

J3ScrollLimits J3a_GetFontScreen(PlayerHandle&, const J3FontScreenRequest&, std::span<uint8_t>)
{
    log_line(LogLevel::warning, kLogTag, "The texts of 3D materials are not drawn yet");
    return {};
}
