// The texts of the GL programs.

#pragma once

#include <array>

#include "vg/gl/programs.h"

struct ProgramSource {
    const char* name;
    const char* vertex_stage;
    const char* fragment_stage;
};

// What stands in front of each fragment stage: the first, and one of the others, by TexelSearch.
extern const char kFragmentPrecision[];
extern const std::array<const char*, kTexelSearchCount> kTexelDefinitions;

// In the order of Program.
extern const std::array<ProgramSource, kProgramCount> shader_list;
