// What a file holds, told by its first bytes.

#pragma once

#include <cstdint>
#include <span>

enum class ContentType : int32_t {
    movie = 1,
    jpeg = 7,
    png = 8,
    gif = 9,
    raw_image = 10,
    unknown = 11
};

ContentType q5w_GetContentMIMEType(std::span<const uint8_t> content);
ContentType q5w_GetContentMIMEType(const char* path);

// Where the engine's own variant keeps a block of its content in an order of its own.
inline constexpr size_t kHeaderBlockOffset = 8;
inline constexpr size_t kHeaderBlockSize = 128;

// Puts the block behind the file header into plain order. False when the content is too short to
// have one.
bool restore_header_block(std::span<uint8_t> content);

// ---- The player calls none of this

// The size of a texture whose format the 3D engine does not know itself. The descriptor is the 3D
// engine's: compressed for a header that begins with its own length, 52; anything else counts as a
// picture of the whole screen.
struct TextureSize {
    uint32_t descriptor = 0x10201;
    uint32_t width = 480, height = 800;
    bool operator==(const TextureSize&) const = default;
};
TextureSize q5a_knlGetImageSize(std::span<const uint8_t> data);
