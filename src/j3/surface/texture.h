// A picture on a surface, in two layers. J3TextureBase owns the GL texture and is shared by all who
// show the picture. J3Texture is a small value, one for each use, that says how it is laid on.
// A copy of a texture shares the base.
//
// All functions leave texture unit 0 active.

#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "base/texture_memory.h"
#include "j3/engine/context.h"
#include "j3/engine/gl_name.h"
#include "j3/math/matrix4.h"

struct J3RenderTarget;

// Bytes in this order, rows without gaps; 565 pixels are 16-bit numbers with red at the top.
enum class J3PixelFormat : uint32_t {
    none = 0,
    rgba = 0x100000,
    rgb = 0x200000,
    rgb565 = 0x400000,
    alpha = 0x800000,
};

int32_t bytes_per_pixel(J3PixelFormat format);

// Pixels that somebody else keeps. The first row has the texture coordinate 0.
struct J3Pixels {
    J3PixelFormat format = J3PixelFormat::none;
    int32_t width = 0, height = 0;
    std::span<const uint8_t> bytes;
    bool is_premultiplied = false;  // the colours, with their alpha
};

// The frames of an animation in one picture, row by row. None of the three is below 1.
struct J3SpriteSheet {
    int32_t frame_count = 1, columns = 1, rows = 1;
};

enum class J3LoadState : uint8_t { done, waiting, failed };

struct J3TextureBase {
    J3TextureBase(J3Context& context, std::string_view name, bool is_mask);
    ~J3TextureBase();

    J3Context& context;
    const String name;   // a full path, a key of the loader, or made up
    const bool is_mask;  // a file that is used as a mask has a base of its own

    int32_t width = 0, height = 0;
    J3PixelFormat format = J3PixelFormat::none;  // none until it has a picture
    bool is_cube_map = false;
    bool is_premultiplied = false;  // as is all that was drawn into it
    J3SpriteSheet sheet;
    J3LoadState load_state = J3LoadState::done;  // only a file that is loaded lazily has another

    uint32_t gl_texture = 0;
    GLName own_texture;            // none when gl_texture is somebody else's
    TextureMemory memory;          // of that one
    Owned<J3RenderTarget> target;  // only when it can be drawn into

    // What GL has been told last; 0 for nothing.
    int32_t gl_wrap = 0, gl_filter = 0;
};

struct J3Texture {
    Shared<J3TextureBase> base;  // never null

    // Maps (u, v, 1, 1): the repeats are elements 0 and 5, the offsets 12 and 13.
    MATRIX4 matrix = {};
    VFIXED angle = 0;  // of the turn that is applied to the matrix, in degrees
    bool is_tiled = false;
    bool is_smooth = true;
    bool is_drawn_upright = false;  // a scene has left its top row last, and the matrix undoes that
};

// ---- Making textures
//
// Where GL does not take the picture there is none, and a line in the log.

// Whether GL has textures of this size; none has a side below 1.
bool is_texture_size(int64_t width, int64_t height);

std::optional<J3Texture> J3_CreateTextureFromInfo(J3Context& context, std::string_view name,
                                                  const J3Pixels& pixels);

// A copy of a rectangle of the framebuffer that is bound.
std::optional<J3Texture> J3_CreateTextureFromScreen(J3Context& context, J3PixelFormat format,
                                                    int32_t x, int32_t y, int32_t width,
                                                    int32_t height, std::string_view name);

// A new base without a picture.
J3Texture J3_CreateResTexture(J3Context& context, std::string_view name, bool is_mask = false);

// Give a base its picture, or another one. False, with a line in the log, when there are too few
// bytes or GL does not take them. Faces are +X, -X, +Y, -Y, +Z, -Z, all of one format and size.
bool J3_SetTexImage(J3TextureBase& base, const J3Pixels& pixels);
bool J3_SetTexCubeMap(J3TextureBase& base, const std::array<J3Pixels, 6>& faces);
bool J3_CopyTexImage(J3TextureBase& base, J3PixelFormat format, int32_t x, int32_t y, int32_t width,
                     int32_t height);

// The brightness of the pixels becomes the alpha of the picture.
bool J3_SetTexImageToAlpha(J3TextureBase& base, const J3Pixels& pixels);

// A picture whose pixels have yet to be drawn.
bool make_blank_picture(J3TextureBase& base, J3PixelFormat format, int32_t width, int32_t height);

// ---- Asking

inline int32_t J3_GetWidth(const J3Texture& texture) { return texture.base->width; }
inline int32_t J3_GetHeight(const J3Texture& texture) { return texture.base->height; }

// Whether the picture can be transparent.
bool J3_GetTextureBlend(const J3Texture& texture);

// In bytes.
int64_t J3_GetTextureSize(const J3TextureBase& base);

// ---- How it is laid on

inline void J3_SetTiled(J3Texture& texture, bool tiled) { texture.is_tiled = tiled; }
inline bool J3_GetTiled(const J3Texture& texture) { return texture.is_tiled; }
inline void J3_SetSmooth(J3Texture& texture, bool smooth) { texture.is_smooth = smooth; }
inline bool J3_GetSmooth(const J3Texture& texture) { return texture.is_smooth; }

void J3_SetTextureRepeatUV(J3Texture& texture, VFIXED u, VFIXED v);
void J3_SetTextureOffsetUV(J3Texture& texture, VFIXED u, VFIXED v);

// A second flip undoes the first.
void J3_SetTextureFlipU(J3Texture& texture);
void J3_SetTextureFlipV(J3Texture& texture);

// About the middle of the picture. Angles do not add up.
inline void J3_SetTextureRotateUV(J3Texture& texture, VFIXED degrees) { texture.angle = degrees; }

// The matrix with its turn: what is drawn.
MATRIX4 drawn_matrix(const J3Texture& texture);

// What the programs expect in each texture unit.
inline constexpr int32_t kSurfaceUnit = 0;
inline constexpr int32_t kMaskUnit = 1;  // or the second picture of an effector
inline constexpr int32_t kShadowUnit = 2;
inline constexpr int32_t kEffectUnit = 3;  // the surroundings, or bumps

// Binds the picture to a texture unit, with the wrap and filter of this use.
void J3_ApplyTextureN(const J3Texture& texture, int32_t unit);

// ---- The player calls none of this

// The GL texture stays its owner's.
J3Texture J3_CreateTextureFromID(J3Context& context, std::string_view name, uint32_t gl_texture,
                                 J3PixelFormat format, int32_t width, int32_t height);

// Shares the base of this name, or makes one without a picture.
J3Texture J3_CreateEmptyTexture(J3Context& context, std::string_view name);

void J3_GenMipMap(const J3Texture& texture);

inline uint32_t J3_GetTextureID(const J3Texture& texture) { return texture.base->gl_texture; }
inline std::string_view J3_GetTextureName(const J3Texture& texture) { return texture.base->name; }

void J3_SetTextureCoordinates(J3Texture& texture, VFIXED repeat_u, VFIXED repeat_v, VFIXED offset_u,
                              VFIXED offset_v, VFIXED degrees);
