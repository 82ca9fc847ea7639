// "J3I " files: one picture or sprite sheet, whose pixels are plain, deflated, or indices behind a
// palette of 256.
//
//     "J3I ", length of the header (u32), length of the payload (u32), header, payload
//
// The header is a row of fields, each a tag byte and its value; bytes that are no tag are passed
// over. Numbers have their lowest byte first.

#pragma once

#include "j3/files/encoded_image.h"

// None when the header is cut, or a field reaches beyond it.
std::optional<J3ImageInfo> J3t_GetInfo(std::span<const uint8_t> file);

// The pixels of a file that has this info, in `room` or in the file; fewer than needed when it is
// too short. Palettes are expanded, because few GLs take them.
std::span<const uint8_t> J3t_Decode(std::span<const uint8_t> file, const J3ImageInfo& info,
                                    Vector<uint8_t>& room);
