// A program as GL has built it, with the places of its names.

#pragma once

#include <array>
#include <cstdint>

#include "j3/engine/gl_name.h"
#include "j3/surface/shader_sources.h"

// The same number in every program.
enum J3Attribute : uint32_t {
    aVertex,
    aNormal,
    aTexCoord,
    aColorArray,
    aTangent,
    aBinormal,
    aBIndex,
    aBWeight,
    kJ3AttributeCount,
};

// Named as in the programs.
enum J3Uniform : uint32_t {
    uMVPMatrix,
    uMMatrix,
    uTexMatrix,
    uTexCubeMatrix,
    uBMatrix,
    uEyePos,
    uColor,
    uOffset,
    uNormalDir,
    uEmissionColor,
    uAmbientColor,
    uDiffuseColor,
    uSpecularColor,
    uLightPos,
    uAmbientLight,
    uDiffuseLight,
    uSpecularLight,
    uSpotCutOff,
    uSpotDirection,
    uFogColor,
    uFogValues,
    uLPMatrix,
    uLVMatrix,
    uShadowColor,
    uDepthBias,
    uDarkening,
    uPixelSize,
    uPremultiplied,
    kJ3UniformCount,
};

struct J3ShaderProgram {
    GLName name;  // none when it does not build, which is logged and not tried again
    std::array<int32_t, kJ3UniformCount> places;  // -1, which GL ignores, for those that it lacks
    uint32_t attributes = 0;                      // a bit for each that it reads
    uint64_t setting_number = 0;  // of the lights, eye and fog that it has been told
};

// Leaves the program in use.
J3ShaderProgram build_program(J3Program program);
