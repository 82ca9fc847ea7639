// The matrix of the draw at hand.
//
// A draw pushes the matrix that leads from its own coordinates to the surface. What follows, such
// as finding the place in a mask, reads it from the top. A push begins with the identity instead of
// copying the top; every slot above the top is the identity.

#pragma once

#include <array>
#include <cstdint>

#include "base/matrix4f.h"

struct VGContext;
struct ZGLProgram;
struct ZVGMatrix3x3;

enum class GLMatrixMode : int32_t { modelview = 0x1700, texture = 0x1702 };

struct MatrixStacks {
    GLMatrixMode mode = GLMatrixMode::modelview;
    int32_t modelview_depth = 0, texture_depth = 0;
    std::array<MATRIX4f, 32> modelview;
    std::array<MATRIX4f, 2> texture;
};

void zglInitMatrices(MatrixStacks& stacks);
void zglMatrixMode(MatrixStacks& stacks, GLMatrixMode mode);
void zglPushMatrix(MatrixStacks& stacks);  // a full stack stays as it is
void zglPopMatrix(MatrixStacks& stacks);
void zglMultMatrixf(MatrixStacks& stacks, const MATRIX4f& matrix);
void zglScalef(MatrixStacks& stacks, float x, float y, float z);
const MATRIX4f& zglGetCTM(const MatrixStacks& stacks);

// GL leaves open which side of an edge has a pixel whose middle lies right on it, and may answer
// otherwise for a target than for the surface. Edges of content often lie there, such as those of
// thin lines. So paths are drawn this far off their place, in pixels: the smallest steps that GLs
// commonly tell apart, and not along a diagonal, whose edges would stay where they are. They lead
// right and down, so that a thin line along the left or upper edge of a movie is seen.
inline constexpr float kPathOffsetX = 1.0f / 256, kPathOffsetY = -2.0f / 256;

// While it lives, draws go through `user_to_surface`.
class ModelviewScope {
public:
    ModelviewScope(VGContext& context, const ZVGMatrix3x3& user_to_surface);
    ~ModelviewScope();
    ModelviewScope(const ModelviewScope&) = delete;
    ModelviewScope& operator=(const ModelviewScope&) = delete;

private:
    VGContext& context_;
};

// Gives the program the way from the draw's coordinates to GL's own space: by the matrix of the
// draw, or any other.
void upload_modelview(VGContext& context, const ZGLProgram& program);
void upload_place(VGContext& context, const ZGLProgram& program, const MATRIX4f& place);

// Sets a texture matrix from positions to a texture of `width` x `height` pixels: `to_texels` leads
// to its pixels.
void upload_texture_matrix(VGContext& context, int32_t location, int32_t width, int32_t height,
                           const MATRIX4f& to_texels);

// The same for a texture that lies over the surface pixel on pixel, such as a mask.
void ovgSetTextureMatrix(VGContext& context, int32_t location, int32_t width, int32_t height);

// The matrix that the context's matrix mode selects.
ZVGMatrix3x3& zvgCurrentMatrix(VGContext& context);
