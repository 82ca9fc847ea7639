// Whole files, and the pictures that the host keeps in memory. Paths may have backslashes.

#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "base/memory.h"

struct J3Context;

// None when the file cannot be opened or read. `without_query` tells what its path may end in.
std::optional<Vector<uint8_t>> J3a_FileRead(std::string_view path);

// Whether a path begins with "memmovie://", and so names a picture of the host.
bool is_host_picture(std::string_view path);

// The bytes of a picture of the host, named by its whole path; none when the host has none.
std::optional<Vector<uint8_t>> J3a_GetMemMovie(const J3Context& context, std::string_view path);

// ---- The player calls none of this

// False unless all was written.
bool J3a_FileWrite(std::string_view path, std::span<const uint8_t> bytes);

// Traces of the 3D engine go nowhere.
inline void J3a_Trace(std::string_view) {}
