// Going to a frame by its label, as scripts mean it.

#pragma once

#include <cstdint>
#include <string_view>

struct Actor;
struct VgI;

// The text may also name a variable that holds the label. 0 when there is no such frame.
int32_t q5_vgGotoLabel(VgI& vgi, Actor& clip, std::string_view label);
