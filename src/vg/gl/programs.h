// The GL programs that draw everything, each built when it is first used.
//
// Positions and texture coordinates come as arrays, a colour as an array or as one constant value.
// `myMVMatrix` leads from positions to GL's own space, so it holds the projection too. Textures are
// read from units 0 and 1, as each program's source tells.

#pragma once

#include <array>
#include <cstdint>

struct VGContext;

enum class Program : int32_t {
    basic = 0,
    basicmask = 1,
    basicimage = 2,
    basicimagesrcalpha = 3,
    basicimagemask = 4,
    basicimagefbomask = 5,
    basicimagegradientmask = 6,
    blureffect = 7,
    displacementmap = 8,
    outfocus = 9,
    colormatrix = 10,
    colormatrixmask = 11,
};
inline constexpr int32_t kProgramCount = 12;

// How the programs for patterns find the texel of a place: as GL does, beyond the edges of an image
// that GL cannot repeat, or in the smaller copies of an image, everywhere or only inside it. Each
// is a program of its own, because old phones read a texture much more slowly where the fragment
// stage has a say in it.
enum class TexelSearch { plain, repeat, reflect, in_copies, in_copies_inside };
inline constexpr int32_t kTexelSearchCount = 5;

// The same number in every program, so that an array that is on means the same everywhere.
enum VertexAttribute : uint32_t { kMyVertex = 0, kColAttr = 1, kTexAttr0 = 2 };

// Locations of the uniforms; -1 for those that a program does not have.
struct ZGLProgram {
    uint32_t id = 0;  // 0 until it is built, or when it cannot be
    bool has_failed = false;
    int32_t myMVMatrix = -1;
    int32_t myTexMatrix = -1;
    int32_t myTexM = -1;
    int32_t myImgFMatrix = -1, myImgFAdd = -1;
    int32_t premultiplied = -1;  // 1 for textures of premultiplied colour, else 0
    int32_t TexWidth = -1, TexHeight = -1;
    int32_t Pixel_x = -1, Pixel_y = -1;
};

struct ProgramTable {
    ProgramTable() = default;
    ~ProgramTable();
    ProgramTable(const ProgramTable&) = delete;
    ProgramTable& operator=(const ProgramTable&) = delete;

    ZGLProgram programs[kTexelSearchCount][kProgramCount];
    const ZGLProgram* current = nullptr;  // one of them
};

// Makes a program current. One that cannot be built is named in the log and draws nothing.
const ZGLProgram& zglUseProgram(VGContext& context, Program program,
                                TexelSearch search = TexelSearch::plain);
