// The pictures and icons that the host draws on request, as raw images.

#pragma once

#include <string_view>

#include "base/memory.h"

struct DeviceInfo;

// By the name that follows "memmovie://"; empty when there is none. It is a copy, because the host
// lends its picture only until the next one of its kind.
Vector<uint8_t> q5a_knlGetMemMovie(DeviceInfo& device, std::string_view name);
