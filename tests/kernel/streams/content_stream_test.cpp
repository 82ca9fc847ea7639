/*
 * Reads known bytes back through content streams and checks the values, first bits and bytes, then
 * positions, then a stream on a file beside one on memory. Reading moves the position of a stream,
 * so the checks within a test depend on their order. The tests after that write to a growing
 * memory stream, tell kinds of content by their first bytes, and probe the lengths at which a
 * header is too short.
 */
#include "kernel/streams/content_stream.h"

#include <gtest/gtest.h>

#include <array>
#include <cstdio>

#include "authoring/writers/movies/movie_writer.h"
#include "kernel/streams/content_type.h"
#include "kernel/streams/memory_stream.h"
#include "support/temporary_folder.h"

namespace {

TEST(ContentStream, ReadsBitsAndBytes)
{
    const uint8_t bytes[] = {0xB5, 0x0F, 0xA0, 0x78, 0x56, 0x34, 0x12, 'a', 'b', 0, 0xFF};
    const auto stream = q5a_cisCreateFromMemory(bytes, 0);
    // Bits come from the top of a byte: 0xB5 is 1 011 0101, which gives 1, 3 and 5.
    EXPECT_EQ(q5a_cisGetUBits(*stream, 1), 1u);
    EXPECT_EQ(q5a_cisGetUBits(*stream, 3), 3u);
    EXPECT_EQ(q5a_cisGetUBits(*stream, 4), 5u);
    EXPECT_EQ(q5a_cisReadByte(*stream), 0x0F);
    // The top three bits of 0xA0 are 101, with a sign 5 - 8 = -3.
    EXPECT_EQ(q5a_cisGetSBits(*stream, 3), -3);
    EXPECT_EQ(q5a_cisGetUBits(*stream, 0), 0u);
    // A read of whole bytes drops the rest of a byte begun by bits, here the low five of 0xA0, and
    // takes the lowest byte first.
    EXPECT_EQ(q5a_cisReadDWord(*stream), 0x12345678u);
    EXPECT_EQ(q5a_cisStrlen(*stream), 2u);
    EXPECT_EQ(q5a_cisReadString(*stream, 100), "ab");
    EXPECT_EQ(q5a_cisReadWord(*stream), 0x00FF) << "behind the end all is 0";
    EXPECT_EQ(q5a_cisGetUBits(*stream, 31), 0u);
    EXPECT_EQ(q5a_cisStrlen(*stream), 0u);

    q5a_cisSeek(*stream, 0);
    // Nineteen bits are two bytes and the 101 of 0xA0. The next 32 are its five zeros and the top
    // 27 bits of 0x78563412, hence the shift by 5.
    q5a_cisSkipBits(*stream, 19);
    EXPECT_EQ(q5a_cisGetUBits(*stream, 32), 0x78563412u >> 5);
}

TEST(ContentStream, CountsFromItsBase)
{
    const uint8_t bytes[12] = {0, 0, 0, 0, 0, 0, 0, 0, 42};
    const auto stream = q5a_cisCreateFromMemory(bytes, 8);
    EXPECT_EQ(q5a_cisGetCurPos(*stream), 0);
    EXPECT_EQ(q5a_cisGetEnd(*stream), 4);
    EXPECT_EQ(q5a_cisReadByte(*stream), 42);
    // The step goes far past the end, and the position stops at 4, the 12 bytes less the base of
    // 8.
    q5a_cisSeek(*stream, INT64_MAX / 2, SeekOrigin::current);
    EXPECT_EQ(q5a_cisGetCurPos(*stream), 4);
    q5a_cisSeek(*stream, 0);
    EXPECT_EQ(q5a_cisReadByte(*stream), 42);
}

TEST(ContentStream, ReadsFilesLikeMemory)
{
    std::vector<uint8_t> bytes(10000);
    // i * 7 alone repeats after 256 bytes; i / 256 makes the blocks differ, so that a read from
    // the wrong one shows.
    for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = uint8_t(i * 7 + i / 256);
    const TemporaryFolder folder;
    const std::string path = folder.path / "file";
    write_file(path, bytes);

    const auto from_file = q5a_cisCreateFromFile("FILE://" + path, 3);
    const auto from_memory = q5a_cisCreateFromMemory(bytes, 3);
    ASSERT_TRUE(from_file);
    const struct {
        int64_t position;
        size_t size;
    } reads[] = {{5000, 100}, {3100, 10}, {3, 4096},   {9990, 100},
                 {-5, 20},    {8000, 1},  {6000, 3000}};
    for (const auto& read : reads) {
        // The arrays start without values, so both reads must also fill what lies past the end: at
        // 9990 just 7 of the 100 bytes are left, as the base of 3 puts the end at 9997.
        std::array<uint8_t, 4096> a, b;
        q5a_cisSeek(*from_file, read.position);
        q5a_cisSeek(*from_memory, read.position);
        EXPECT_EQ(q5a_cisRead(*from_file, a.data(), read.size),
                  q5a_cisRead(*from_memory, b.data(), read.size));
        EXPECT_TRUE(std::equal(a.begin(), a.begin() + read.size, b.begin()))
            << "at " << read.position;
        EXPECT_EQ(q5a_cisGetCurPos(*from_file), q5a_cisGetCurPos(*from_memory));
    }

    q5a_cisDetach(*from_file);
    EXPECT_EQ(q5a_cisReadDWord(*from_file), 0u);
    EXPECT_EQ(q5a_cisGetCurPos(*from_file), 0);
    ASSERT_TRUE(q5a_cisAttach(*from_file));
    EXPECT_EQ(q5a_cisReadByte(*from_file), bytes[3]);

    std::remove(path.c_str());
    EXPECT_FALSE(q5a_cisCreateFromFile(path, 0));
    EXPECT_FALSE(q5a_cisCreateFromFile(folder.path.c_str(), 0)) << "a folder is not a file";
}

TEST(MemoryStream, GrowsWithWhatIsWrittenAndIsReadBack)
{
    MemoryStream written;
    q5a_mioWrite(written, std::vector<uint8_t>{'a', 'b', 'c', 'd'});
    // Writing at 3 replaces the d and goes on past the old end: abcd becomes abcxy.
    written.position = 3;
    q5a_mioWrite(written, std::vector<uint8_t>{'x', 'y'});
    written.position = 0;
    q5a_mioWrite(written, std::vector<uint8_t>{'z'});
    const auto stream = q5a_cisCreateFromMemory(written.bytes, 0);
    EXPECT_EQ(q5a_cisStrlen(*stream), 5u) << "it has no end mark";
    EXPECT_EQ(q5a_cisReadString(*stream, 100), "zbcxy");
}

TEST(ContentType, IsToldByTheFirstBytes)
{
    const struct {
        std::string_view bytes;
        ContentType type;
    } cases[] = {
        {"FWS\x08", ContentType::movie}, {"CTU", ContentType::movie},
        {"CTX", ContentType::unknown},   {"\xFF\xD8\xFF", ContentType::jpeg},
        {"\x89PNG", ContentType::png},   {"GIF8", ContentType::gif},
        {"WR", ContentType::raw_image},  {"W", ContentType::unknown},
        {"", ContentType::unknown},
    };
    for (const auto& c : cases) {
        const std::span bytes(reinterpret_cast<const uint8_t*>(c.bytes.data()), c.bytes.size());
        EXPECT_EQ(q5w_GetContentMIMEType(bytes), c.type) << c.bytes;
    }
}

TEST(ContentType, TellsTheSizeOfCompressedTextures)
{
    const uint8_t header[12] = {52, 0, 0, 0, 64, 0, 0, 0, 128, 1};
    // Byte 4 holds 64 and bytes 8 and 9 hold 128 + 1 * 256 = 384; the result has them the other
    // way round.
    EXPECT_EQ(q5a_knlGetImageSize(header), (TextureSize{0x10008C02, 384, 64}));
    EXPECT_EQ(q5a_knlGetImageSize(std::span(header).first(11)), (TextureSize{0x10201, 480, 800}));
}

TEST(ContentType, RefusesContentTooShortForItsHeaderBlock)
{
    std::vector<uint8_t> content(135);
    EXPECT_FALSE(restore_header_block(content));
    content.resize(136);
    EXPECT_TRUE(restore_header_block(content));
}

}  // namespace
