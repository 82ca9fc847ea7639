// Writes the picture files that only the 3D engine reads: TGA, "WR" and "J3I ". It knows nothing of
// the engine, so that the two do not share their mistakes.

#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

struct PlainPicture {
    uint32_t width = 0, height = 0;
    uint32_t pixel_size = 3;          // 1: alpha; 2: 565, lowest byte first; 3: R, G, B; 4: with A
    std::vector<uint8_t> bytes = {};  // the top row first
};

// A picture from the colour 0xRRGGBBAA of each pixel.
PlainPicture paint_picture(uint32_t width, uint32_t height, uint32_t pixel_size,
                           const std::function<uint32_t(uint32_t x, uint32_t y)>& colour_at);

// For pixels of 2 to 4 bytes.
std::vector<uint8_t> tga_file(const PlainPicture& picture);
std::vector<uint8_t> raw_picture_file(const PlainPicture& picture);

struct ContainerOptions {
    enum Packing { plain, deflated, palette };  // a palette holds 256 colours at most
    struct Sheet {
        uint32_t frames = 1, columns = 1, rows = 1;
        bool has_records = false;
    };

    Packing packing = plain;
    std::optional<Sheet> sheet = {};
    bool unknown_bytes = false;  // stand between the fields of the header
};

std::vector<uint8_t> container_file(const PlainPicture& picture,
                                    const ContainerOptions& options = {});
