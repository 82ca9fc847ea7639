/*
 * Tells kinds of content apart by comparing the first bytes with a table of signatures; the
 * variant for paths reads just enough of the file and hands it to the variant for memory. Two
 * further functions work on headers in memory: one rewrites a fixed block in place through an
 * index table, the other reads the measures of a texture.
 */
#include "kernel/streams/content_type.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "base/byte_order.h"
#include "kernel/streams/file_stream.h"

namespace {

// No signature is the beginning of another one, so the order of the entries does not matter. A new
// one that overlaps would have to stand before the shorter one.
constexpr struct {
    std::string_view signature;
    ContentType type;
} kSignatures[] = {
    {"FWS", ContentType::movie}, {"CWS", ContentType::movie},     {"KTU", ContentType::movie},
    {"CTU", ContentType::movie}, {"\xFF\xD8", ContentType::jpeg}, {"\x89P", ContentType::png},
    {"GIF", ContentType::gif},   {"WR", ContentType::raw_image},
};

// Where each byte of the stored block belongs. The variant's order is not known, so the bytes stay
// in place until somebody fills this table.
constexpr std::array<uint8_t, kHeaderBlockSize> kHeaderBlockOrder = [] {
    std::array<uint8_t, kHeaderBlockSize> order{};
    for (size_t i = 0; i < order.size(); ++i) order[i] = uint8_t(i);
    return order;
}();

}  // namespace

ContentType q5w_GetContentMIMEType(std::span<const uint8_t> content)
{
    const std::string_view bytes(reinterpret_cast<const char*>(content.data()), content.size());
    for (const auto& [signature, type] : kSignatures) {
        if (bytes.starts_with(signature)) return type;
    }
    return ContentType::unknown;
}

ContentType q5w_GetContentMIMEType(const char* path)
{
    const Owned<FileStream> file = q5a_fioOpen(path, FileMode::read);
    if (!file) return ContentType::unknown;
    // Four bytes cover the longest signature, which has three. A shorter file gives a shorter
    // span, and starts_with then fails for signatures that do not fit.
    uint8_t start[4];
    return q5w_GetContentMIMEType(std::span(start, q5a_fioRead(*file, start, sizeof start)));
}

bool restore_header_block(std::span<uint8_t> content)
{
    // 8 + 128: content below 136 bytes is left untouched.
    if (content.size() < kHeaderBlockOffset + kHeaderBlockSize) return false;
    const std::span<uint8_t> block = content.subspan(kHeaderBlockOffset, kHeaderBlockSize);
    std::array<uint8_t, kHeaderBlockSize> stored;
    // The copy lets bytes be written to any place of the block without losing some that are still
    // to be read.
    std::ranges::copy(block, stored.begin());
    for (size_t i = 0; i < stored.size(); ++i) block[kHeaderBlockOrder[i]] = stored[i];
    return true;
}

TextureSize q5a_knlGetImageSize(std::span<const uint8_t> data)
{
    constexpr size_t height_offset = 4, width_offset = 8, size = 12;
    // The size check comes first, as it covers the reads up to byte 11. Whatever fails here gets
    // the defaults of TextureSize, 480 by 800. The height stands before the width.
    if (data.size() < size || data[0] != 52 || data[1] != 0) return {};
    return {.descriptor = 0x10008C02,
            .width = read_little_endian(data.subspan(width_offset, 4)),
            .height = read_little_endian(data.subspan(height_offset, 4))};
}
