// The texts of the GL programs.

#pragma once

#include <array>

#include "vg/gl/programs.h"

struct ProgramSource {
    const char* name;
    const char* vertex_stage;
    const char* fragment_stage;
};

// In the order of Program.
extern const std::array<ProgramSource, kProgramCount> shader_list;
