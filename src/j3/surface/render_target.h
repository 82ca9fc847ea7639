// Drawing into a texture.
//
// Every target has a depth buffer, and all but those whose depth can be read have a stencil too,
// because the vector library draws clips into some of them.

#pragma once

#include <optional>

#include "j3/surface/texture.h"
#include "vg/vector_graphics.h"

enum class J3TargetDepth {
    unused,
    tested,    // activation turns the depth test on
    readable,  // the same, and the buffer is a texture
};

struct J3TargetKind {
    J3PixelFormat format = J3PixelFormat::rgba;  // or rgb
    J3TargetDepth depth = J3TargetDepth::unused;
};

struct J3RenderTarget {
    J3TargetDepth depth = J3TargetDepth::unused;
    GLName depth_texture;
    GLName framebuffer;
    TextureMemory depth_memory;
    std::optional<TargetScope> before;  // while it is active: where draws went until then
};

// A texture with a name of its own, and neither picture nor target yet.
J3Texture J3_CreateFBOTexture(J3Context& context);

// Makes the base a transparent black target; one that is such a target already keeps its picture.
// False, with a line in the log and no target left, when GL has none of this kind and size.
bool J3_BindTextureFBO(J3TextureBase& base, int32_t width, int32_t height, J3TargetKind kind);

// Both of the above.
std::optional<J3Texture> make_target_texture(J3Context& context, int32_t width, int32_t height,
                                             J3TargetKind kind);

// Sends all drawing into the whole of the target, until it goes back to where it went before.
// False, with nothing changed, when the base has no target.
bool J3_ActivateTextureFBO(J3TextureBase& base);
void J3_DeactivateTextureFBO(J3TextureBase& base);

// The two as a scope. The base has a target.
class [[nodiscard]] ActiveTarget {
public:
    explicit ActiveTarget(J3TextureBase& base) : base_(base) { J3_ActivateTextureFBO(base); }
    ~ActiveTarget() { J3_DeactivateTextureFBO(base_); }
    ActiveTarget(const ActiveTarget&) = delete;
    ActiveTarget& operator=(const ActiveTarget&) = delete;

private:
    J3TextureBase& base_;
};

// Clears all of the active target, to opaque white or transparent black.
void J3_ClearTextureFBO(bool opaque);

// 0 unless the depth is readable.
uint32_t J3_GetFBODepthTextureID(const J3Texture& texture);
