// From a path to a texture. A path names a file, from the context's base directory, or after
// "memmovie://" a picture of the host. A file is loaded once, and shared from then on. The host is
// asked each time, since its picture may have changed; only one that has not is shared.
//
// A load has succeeded when GL has taken a picture. One that fails leaves a line in the log.

#pragma once

#include <array>
#include <optional>
#include <span>
#include <string_view>

#include "j3/surface/texture.h"

enum class J3TextureUse {
    picture,
    lazy_picture,  // a file waits until it is first drawn, and only then shows whether it loads
    mask,          // its brightness is its alpha
};

// The layout of a sprite sheet stands in the base.
std::optional<J3Texture> J3_CreateTextureFromPath(J3Context& context, std::string_view path,
                                                  J3TextureUse use = J3TextureUse::picture);

// The faces are +X, -X, +Y, -Y, +Z and -Z, squares of one size and format.
std::optional<J3Texture> J3_CreateCubeMapFromPath(J3Context& context,
                                                  const std::array<std::string_view, 6>& faces);

// Gives a base the picture of the file that its name tells, or the one in these bytes.
bool J3_LoadTextureFromFile(J3TextureBase& base);
bool J3_LoadTextureFromPtr(J3TextureBase& base, std::span<const uint8_t> file);
