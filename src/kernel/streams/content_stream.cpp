/*
 * Reads bytes, numbers, bit fields and texts from either a span of memory or a file, behind one
 * set of functions. The small helpers at the top choose the source and work with its own
 * positions; the public functions add or subtract the base. Single bytes come through next_byte,
 * which does not touch the bits left over, so that q5a_cisGetUBits can build on it, while the
 * byte-wise readers align first.
 */
#include "kernel/streams/content_stream.h"

#include <algorithm>
#include <cstring>

#include "base/utf8.h"

namespace {

int64_t source_position(const ContentInputStream& stream)
{
    return stream.file ? stream.file->position : stream.position;
}

int64_t source_size(const ContentInputStream& stream)
{
    return stream.file ? stream.file->size : int64_t(stream.memory.size());
}

void move_source(ContentInputStream& stream, int64_t position)
{
    if (stream.file) {
        q5a_fioSeek(*stream.file, position, SeekOrigin::start);
    } else {
        // This limit keeps the position inside the memory, which q5a_cisRead relies on when it
        // subtracts the position from the size.
        stream.position = std::clamp<int64_t>(position, 0, int64_t(stream.memory.size()));
    }
}

// The next byte of the source, which leaves the bits left over alone.
uint8_t next_byte(ContentInputStream& stream)
{
    // For a file the memory is empty and the position stays 0, so this test fails and the file is
    // asked; a detached stream has neither and gives 0.
    if (stream.position < int64_t(stream.memory.size())) {
        return stream.memory[size_t(stream.position++)];
    }
    return stream.file ? read_byte(*stream.file) : 0;
}

}  // namespace

Owned<ContentInputStream> q5a_cisCreateFromMemory(std::span<const uint8_t> content, int64_t base)
{
    auto stream = make_owned<ContentInputStream>();
    stream->memory = content;
    stream->base = base;
    move_source(*stream, base);
    return stream;
}

Owned<ContentInputStream> q5a_cisCreateFromFile(std::string_view path, int64_t base)
{
    auto stream = make_owned<ContentInputStream>();
    stream->path = path;
    stream->base = base;
    return q5a_cisAttach(*stream) ? std::move(stream) : nullptr;
}

bool q5a_cisAttach(ContentInputStream& stream)
{
    stream.file = q5a_fioOpen(stream.path, FileMode::read);
    if (!stream.file) return false;
    move_source(stream, stream.base);
    return true;
}

void q5a_cisChangeInitPos(ContentInputStream& stream, int64_t base) { stream.base = base; }

void q5a_cisSeek(ContentInputStream& stream, int64_t position, SeekOrigin origin)
{
    q5a_cisAlign(stream);
    // Everything is worked out in positions of the source. With base 100, seeking to 20 from the
    // start goes to 120, which q5a_cisGetCurPos reports as 20 again. From the end, a negative
    // position steps back into the content.
    const int64_t from = origin == SeekOrigin::start     ? stream.base
                         : origin == SeekOrigin::current ? source_position(stream)
                                                         : source_size(stream);
    move_source(stream, from + position);
}

int64_t q5a_cisGetCurPos(const ContentInputStream& stream)
{
    return q5a_cisIsDetached(stream) ? 0 : source_position(stream) - stream.base;
}

int64_t q5a_cisGetEnd(const ContentInputStream& stream)
{
    return source_size(stream) - stream.base;
}

size_t q5a_cisRead(ContentInputStream& stream, void* buffer, size_t size)
{
    q5a_cisAlign(stream);
    size_t read = 0;
    if (stream.file) {
        read = q5a_fioRead(*stream.file, buffer, size);
    } else {
        read = std::min(size, stream.memory.size() - size_t(stream.position));
        if (read > 0) std::memcpy(buffer, stream.memory.data() + stream.position, read);
        stream.position += int64_t(read);
    }
    if (read < size) std::memset(static_cast<char*>(buffer) + read, 0, size - read);
    return read;
}

uint8_t q5a_cisReadByte(ContentInputStream& stream)
{
    q5a_cisAlign(stream);
    return next_byte(stream);
}

uint16_t q5a_cisReadWord(ContentInputStream& stream)
{
    // The low byte is read in a statement of its own, because C++ does not fix the order in which
    // the operands of | are evaluated. Bytes 34 12 (hex) give 0x1234.
    const uint16_t low = q5a_cisReadByte(stream);
    return uint16_t(low | next_byte(stream) << 8);
}

uint32_t q5a_cisReadDWord(ContentInputStream& stream)
{
    const uint32_t low = q5a_cisReadWord(stream);
    return low | uint32_t{q5a_cisReadWord(stream)} << 16;
}

uint32_t q5a_cisGetUBits(ContentInputStream& stream, uint32_t count)
{
    // 64 bits are needed: 7 bits left over and a request for 32 load four bytes, 39 bits in all.
    // Taking 3 bits of 0xB4 (10110100) returns 5 (101) and keeps 10100 with bits_left 5. No more
    // than 7 bits are ever left over, and the places above them are cleared, so the result needs
    // no mask.
    uint64_t value = stream.bits;
    uint32_t available = stream.bits_left;
    for (; available < count; available += 8) value = value << 8 | next_byte(stream);
    stream.bits_left = uint8_t(available - count);
    stream.bits = uint8_t(value & ((1u << stream.bits_left) - 1));
    return uint32_t(value >> stream.bits_left);
}

int32_t q5a_cisGetSBits(ContentInputStream& stream, uint32_t count)
{
    // Without this, the shift below would be by 32, which is undefined for a 32-bit value.
    if (count == 0) return 0;
    const uint32_t unused = 32 - count;
    // Moves the field's first bit into the sign place and shifts back arithmetically: 101 in 3
    // bits becomes -3.
    return int32_t(q5a_cisGetUBits(stream, count) << unused) >> unused;
}

void q5a_cisSkipBits(ContentInputStream& stream, uint32_t count)
{
    // The seek drops the bits left over, so they are counted off first. With 3 left and 21 to
    // skip, 18 remain: two whole bytes by seeking, then 2 bits.
    if (count > stream.bits_left) {
        count -= stream.bits_left;
        q5a_cisSeek(stream, count / 8, SeekOrigin::current);
        count %= 8;
    }
    q5a_cisGetUBits(stream, count);
}

String q5a_cisReadString(ContentInputStream& stream, int64_t end)
{
    q5a_cisAlign(stream);
    String text;
    end = std::min(end, q5a_cisGetEnd(stream));
    for (int64_t left = end - q5a_cisGetCurPos(stream); left > 0; --left) {
        const char byte = char(next_byte(stream));
        if (byte == '\0') break;
        text += byte;
    }
    return stream.has_utf8 ? text_of_utf8(text) : text;
}

std::span<const uint8_t> q5a_cisGetCurrentPointer(const ContentInputStream& stream)
{
    return stream.memory.subspan(size_t(stream.position));
}

void q5a_cisDetach(ContentInputStream& stream)
{
    q5a_cisAlign(stream);
    // Destroying the FileStream closes the file and loses the read position; q5a_cisAttach starts
    // again at the base.
    stream.file = nullptr;
}

bool q5a_cisChangeBuffer(ContentInputStream& stream, const uint8_t* buffer)
{
    // The size and the read position are kept, so the buffer must hold at least as many bytes as
    // the old one.
    if (stream.path.empty()) stream.memory = {buffer, stream.memory.size()};
    return stream.path.empty();
}

uint32_t q5a_cisReadTriple(ContentInputStream& stream)
{
    const uint32_t low = q5a_cisReadWord(stream);
    return low | uint32_t{next_byte(stream)} << 16;
}

size_t q5a_cisStrlen(ContentInputStream& stream)
{
    const PositionScope here(stream);
    // The size is taken after any conversion from UTF-8, and only then does the scope seek back,
    // which also drops bits left over.
    return q5a_cisReadString(stream, q5a_cisGetEnd(stream)).size();
}
