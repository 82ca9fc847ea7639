// All content is read through this stream: bytes, little-endian numbers and bit fields, from memory
// or from a file.
//
// Positions count from a base, so that a movie inside a larger buffer reads as if it began at 0.
// Bits are taken from the highest to the lowest; whatever reads whole bytes or seeks drops the bits
// left over. Behind the end everything reads as 0. A detached stream has lost its file: it reads
// zeros until it is attached again.

#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "base/memory.h"
#include "kernel/porting_layer.h"
#include "kernel/streams/file_stream.h"

struct FrameLookAhead;

// The sound that plays along with the timeline which is read through a stream.
struct StreamSoundState {
    uint8_t rate_index = 0;
    bool is_16_bit = false;
    bool is_stereo = false;
    uint8_t compression = 0;
    uint32_t samples_per_block = 0;
    uint16_t play_id = 0;  // the first is 1
    uint32_t blocks_since_play_id = 0;
    uint32_t gathered_block_count = 0;  // the sound starts with the second
    Vector<uint8_t> gathered;           // blocks that wait until the sound can start
};

struct ContentInputStream {
    std::span<const uint8_t> memory;  // of somebody who outlives the stream
    Owned<FileStream> file;           // in place of the memory
    String path;                      // of the file; empty for memory
    int64_t position = 0;             // in the memory
    int64_t base = 0;

    uint8_t bits_left = 0;
    uint8_t bits = 0;  // the unread ones, in the lowest places

    bool is_loaded_movie = false;
    bool has_utf8 = true;  // else its texts are in the local code page
    StreamSoundState sound;
    Shared<FrameLookAhead> look_ahead;  // what the timeline knows of the frame that is read
};

Owned<ContentInputStream> q5a_cisCreateFromMemory(std::span<const uint8_t> content, int64_t base);
// None when the file cannot be opened.
Owned<ContentInputStream> q5a_cisCreateFromFile(std::string_view path, int64_t base);

// Opens the file again that was closed while the stream lived on.
bool q5a_cisAttach(ContentInputStream& stream);
inline bool q5a_cisIsDetached(const ContentInputStream& stream)
{
    return !stream.path.empty() && !stream.file;
}

// Changes where positions count from; the stream stays where it is.
void q5a_cisChangeInitPos(ContentInputStream& stream, int64_t base);

// Moves within the content at most.
void q5a_cisSeek(ContentInputStream& stream, int64_t position,
                 SeekOrigin origin = SeekOrigin::start);
int64_t q5a_cisGetCurPos(const ContentInputStream& stream);

// Puts a stream back where it was.
class PositionScope {
public:
    explicit PositionScope(ContentInputStream& stream)
        : stream_(stream), position_(q5a_cisGetCurPos(stream))
    {
    }
    ~PositionScope() { q5a_cisSeek(stream_, position_); }
    PositionScope(const PositionScope&) = delete;
    PositionScope& operator=(const PositionScope&) = delete;

private:
    ContentInputStream& stream_;
    int64_t position_;
};

// Where the content ends, as a position.
int64_t q5a_cisGetEnd(const ContentInputStream& stream);

// Returns how many bytes there were; the rest of the buffer is zero.
size_t q5a_cisRead(ContentInputStream& stream, void* buffer, size_t size);
uint8_t q5a_cisReadByte(ContentInputStream& stream);
uint16_t q5a_cisReadWord(ContentInputStream& stream);
uint32_t q5a_cisReadDWord(ContentInputStream& stream);

// Bit fields of up to 32 bits; the signed ones take their sign from the first bit.
uint32_t q5a_cisGetUBits(ContentInputStream& stream, uint32_t count);
int32_t q5a_cisGetSBits(ContentInputStream& stream, uint32_t count);
void q5a_cisSkipBits(ContentInputStream& stream, uint32_t count);

// Drops the bits left over of the last byte.
inline void q5a_cisAlign(ContentInputStream& stream) { stream.bits_left = stream.bits = 0; }

// The text up to the next NUL, which is passed over, or up to `end` at the latest. UTF-8 becomes
// what the engine's texts have (base/utf8.h).
String q5a_cisReadString(ContentInputStream& stream, int64_t end);

// What is left of the content in memory, at the read position; empty for a file.
std::span<const uint8_t> q5a_cisGetCurrentPointer(const ContentInputStream& stream);

// ---- The player calls none of this

// Closes the file while the stream lives on, until q5a_cisAttach.
void q5a_cisDetach(ContentInputStream& stream);

// The content now lies in this buffer, with the size that it had. False for a file.
bool q5a_cisChangeBuffer(ContentInputStream& stream, const uint8_t* buffer);

uint32_t q5a_cisReadTriple(ContentInputStream& stream);

// How long the text up to the next NUL is, or up to the end of the content at the latest. The
// stream stays where it is.
size_t q5a_cisStrlen(ContentInputStream& stream);
