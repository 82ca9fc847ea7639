#include "content/characters/clip_action_block.h"

#include <iterator>

uint32_t q5_eventProcess_Util_ConvertEventFlag(uint16_t condition)
{
    // By the bits of the word.
    constexpr uint32_t transitions[] = {
        ClipEventFlags::roll_over,        // idle to over-up
        ClipEventFlags::roll_out,         // over-up to idle
        ClipEventFlags::press,            // over-up to over-down
        ClipEventFlags::release,          // over-down to over-up
        ClipEventFlags::drag_out,         // over-down to out-down
        ClipEventFlags::drag_over,        // out-down to over-down
        ClipEventFlags::release_outside,  // out-down to idle
        ClipEventFlags::drag_over,        // idle to over-down
        ClipEventFlags::drag_out,         // over-down to idle
    };
    uint32_t flags = condition >> std::size(transitions) ? uint32_t(ClipEventFlags::key_press) : 0;
    for (size_t bit = 0; bit < std::size(transitions); ++bit) {
        if (condition >> bit & 1) flags |= transitions[bit];
    }
    return flags;
}
