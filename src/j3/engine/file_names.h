// Names and paths. Inside the 3D engine, folders are separated by backslashes.

#pragma once

#include <cstdint>
#include <string_view>

#include "base/memory.h"

// 0 when the two differ in the case of ASCII letters at most; else the difference of the first
// bytes that differ, as signed numbers. The end of a text counts as 0.
int32_t J3_fieldcmp(std::string_view a, std::string_view b);

// The folder of a file with a backslash at the end; empty for a name without a folder, and for one
// that begins with a dot.
String j3_GetFilePath(std::string_view path);

// `relative` inside the folder `base`, with "./" and "../" worked out. It comes back as it is when
// there is no base, or when it climbs out of it.
String j3_MakeFileFullPath(std::string_view base, std::string_view relative);

// ---- The player calls none of this

// Never negative; 0 for the empty name.
int32_t j3_GetHashCode(std::string_view name);
