// From the first byte of a movie's file to its first tag: the file header, the body, which may be
// compressed, and the header of the movie at the start of the body.

#pragma once

#include <optional>

#include "content/characters/sprite_payload.h"

inline constexpr int64_t kFileHeaderSize = 8;

struct FileHeader {
    char first_letter = 0;        // F and K: plain; C: compressed
    bool is_own_variant = false;  // "KTU" and "CTU"
    uint8_t swf_version = 0;
    uint32_t length = 0;  // of the whole file when it is not compressed
};

FileHeader read_file_header(ContentInputStream& stream);

// A file can declare any length. This is as much of it as its compressed body could fill.
size_t credible_length(uint32_t declared_length, size_t compressed_size);

// All that the stream holds, from its first byte on.
Vector<uint8_t> read_whole(ContentInputStream& stream);

// A main timeline that owns its bytes. It has no frames yet.
Shared<SpritePayload> timeline_in_memory(Vector<uint8_t> content, int64_t position);

// The same for a whole file, standing at the start of its body; none when that cannot be inflated
// to its end. A length in the header that proves too small is raised.
Shared<SpritePayload> open_body(Vector<uint8_t> file, FileHeader& header);

// Gives the timeline its number of frames and the encoding of its texts, and returns the frame rate
// (8.8).
uint16_t read_movie_header(SpritePayload& timeline, uint8_t swf_version);

// Movies from version 8 on can say more of themselves in a first tag; 0 without it. From here on
// positions count from the first tag that follows.
uint32_t read_file_attributes(ContentInputStream& stream, uint8_t swf_version);
