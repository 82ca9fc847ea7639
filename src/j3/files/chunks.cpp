/*
 * Reads and writes the nested chunks of 3D files. On reading, j3f_DecodeHeader checks the header
 * and gives a reader for the body, from which further readers are cut; they all share one damage
 * flag owned by the caller, which must outlive them. On writing, a chunk's length is left open,
 * its contents are appended, and the length is filled in afterwards; finish does the same for the
 * whole body.
 */
#include "j3/files/chunks.h"

#include <algorithm>

#include "base/byte_strings.h"
#include "base/numbers.h"
#include "base/utf8.h"

namespace {

struct FileHeader {
    char mark[2] = {'J', '3'};
    J3FileKind kind = {};
    char blank = ' ';
    uint32_t version = 0x10001;  // bits 16 to 23 tell the format
    uint32_t body_length = 0;
};
// The header is copied as raw bytes both ways, so it must have no padding.
static_assert(sizeof(FileHeader) == 12);

// 2 + 4 = 6 bytes, added up because a struct of both would be padded to 8.
constexpr size_t kChunkHeaderSize = sizeof(J3Tag) + sizeof(uint32_t);

}  // namespace

bool ChunkReader::has_room_for(uint64_t count, uint64_t size) const
{
    // Divides because count * size could overflow. With 10 bytes left and a size of 4, a count of
    // 2 fits and 3 does not.
    return count <= divide(uint64_t{rest_.size()}, size);
}

std::optional<ChunkReader> ChunkReader::next()
{
    // Running out here is the normal end; j3f_GetField would call it damage.
    if (rest_.empty()) return {};
    const ChunkReader chunk = j3f_GetField();
    if (is_damaged()) return {};
    return chunk;
}

ChunkReader ChunkReader::j3f_GetField()
{
    ChunkReader chunk({}, {}, *is_damaged_);
    if (!require(rest_.size() >= kChunkHeaderSize)) return chunk;
    uint32_t length;
    std::memcpy(&length, rest_.data() + sizeof(J3Tag), sizeof length);
    // The check above keeps this subtraction from wrapping. With 10 bytes left, the length may be
    // 4 at most.
    if (!require(length <= rest_.size() - kChunkHeaderSize)) return chunk;

    std::memcpy(&chunk.tag_, rest_.data(), sizeof(J3Tag));
    chunk.rest_ = rest_.subspan(kChunkHeaderSize, length);
    rest_ = rest_.subspan(kChunkHeaderSize + length);
    return chunk;
}

void ChunkReader::read(bool& flag)
{
    // Starts from the present value, so a failed read leaves the flag as it was.
    uint32_t word = flag;
    read(word);
    flag = word != 0;
}

uint32_t ChunkReader::number()
{
    uint32_t word = 0;
    read(word);
    return word;
}

String ChunkReader::text() const
{
    const std::string_view bytes(reinterpret_cast<const char*>(rest_.data()), rest_.size());
    return text_of_utf8(up_to_nul(bytes));
}

std::span<const uint8_t> ChunkReader::array(uint64_t count, uint64_t size)
{
    // The room is checked first, so the product cannot overflow.
    if (!require(has_room_for(count, size) && count * size == rest_.size())) return {};
    return rest_;
}

ChunkReader j3f_DecodeHeader(std::span<const uint8_t> file, J3FileKind kind, bool& is_damaged)
{
    ChunkReader whole({}, file, is_damaged);
    FileHeader header;
    whole.read(header);
    // For a file under 12 bytes the header keeps its defaults, mark included, but `require` is
    // false once damage is marked, so the subspan below is not reached.
    if (!whole.require(header.mark[0] == 'J' && header.mark[1] == '3')) return whole;

    const auto body = file.subspan(sizeof header);
    const bool is_known = uint8_t(header.version >> 16) == 1 && header.kind == kind;
    if (!whole.require(is_known && header.body_length <= body.size())) return whole;
    return {{}, body.first(header.body_length), is_damaged};
}

ChunkWriter::ChunkWriter(J3FileKind kind)
{
    const FileHeader header = {.kind = kind};
    append(&header, sizeof header);
}

void ChunkWriter::j3f_SetField(J3Tag tag, std::span<const std::byte> payload)
{
    chunk(tag, [&] { append(payload.data(), payload.size()); });
}

void ChunkWriter::j3f_EncodeName(J3Tag tag, std::string_view text)
{
    chunk(tag, [&] {
        const String bytes = utf8_of_text(text);
        append(bytes.data(), bytes.size());
        // The closing NUL counts towards the chunk's length; `text` stops at it.
        bytes_.push_back(0);
    });
}

Vector<uint8_t> ChunkWriter::finish()
{
    // The body length is the last field of the header, so it lies just before the body as a
    // chunk's length does.
    set_length_before(sizeof(FileHeader));
    return std::move(bytes_);
}

size_t ChunkWriter::begin_chunk(J3Tag tag)
{
    append(&tag, sizeof tag);
    bytes_.resize(bytes_.size() + sizeof(uint32_t));
    // An offset and not a pointer, because the bytes may move as they grow.
    return bytes_.size();
}

void ChunkWriter::set_length_before(size_t start)
{
    const auto length = uint32_t(bytes_.size() - start);
    std::memcpy(&bytes_[start - sizeof length], &length, sizeof length);
}

void ChunkWriter::append(const void* bytes, size_t size)
{
    const auto* const first = static_cast<const uint8_t*>(bytes);
    bytes_.insert(bytes_.end(), first, first + size);
}

std::optional<std::string_view> J3_GetTitle(std::string_view name)
{
    const size_t dot = name.find('.');
    if (dot == std::string_view::npos) return {};
    // "arm.left.x" gives "arm.".
    return name.substr(0, dot + 1);
}

std::string_view J3_ReadString(std::string_view& source)
{
    if (source.empty()) return {};
    // Bytes from 0x80 up are negative and count as 0: only the length byte is taken then.
    const auto length = std::max<int>(static_cast<signed char>(source.front()), 0);
    // Cut to what is there: a length of 5 before 3 characters gives those 3 and empties the
    // source.
    const std::string_view text = source.substr(1, size_t(length));
    source.remove_prefix(1 + text.size());
    return text;
}
