/*
 * Packs 5000 bytes with zlib and has the block decoder unpack them, whole or in pieces, checking
 * the result that each call returns. The fixture is made anew for each test, so the decoder and
 * the packed bytes start fresh.
 */
#include "kernel/streams/inflate_blocks.h"

#include <gtest/gtest.h>
#include <zlib.h>

namespace {

using Bytes = std::vector<uint8_t>;

struct InflateBlocks : testing::Test {
    InflateBlocks()
    {
        for (int i = 0; i < 5000; ++i) plain.push_back(uint8_t(i * i / 97 % 23));
        uLongf size = packed.size();
        compress(packed.data(), &size, plain.data(), plain.size());
        packed.resize(size);
    }

    Bytes plain, packed = Bytes(6000), output = Bytes(5000);
    Owned<InflateDecoder> decoder = q5a_LZ_InitDecoderas();
};

TEST_F(InflateBlocks, InputMayComeInPieces)
{
    InflateBlock block{.input = std::span(packed).first(100), .output = output};
    EXPECT_EQ(q5a_ZLIB_DecodeBlockas(*decoder, block), InflateResult::call_again);
    // The same block goes on, since its totals count over both calls; its input is now what
    // follows the first 100 bytes.
    block.input = std::span(packed).subspan(100);
    block.phase = InflatePhase::last;
    EXPECT_EQ(q5a_ZLIB_DecodeBlockas(*decoder, block), InflateResult::finished);
    EXPECT_EQ(block.total_input, packed.size());
    EXPECT_EQ(output, plain);
    EXPECT_EQ(q5a_ZLIB_DecodeBlockas(*decoder, block), InflateResult::refused);
}

TEST_F(InflateBlocks, FailuresAreToldApart)
{
    InflateBlock block{.input = packed, .output = std::span(output).first(10)};
    EXPECT_EQ(q5a_ZLIB_DecodeBlockas(*decoder, block), InflateResult::call_again);
    EXPECT_EQ(block.total_output, 10u);
    block = {.input = {}, .output = {}, .phase = InflatePhase::last};
    EXPECT_EQ(q5a_ZLIB_DecodeBlockas(*decoder, block), InflateResult::unfinished);

    // The two bytes of zlib header are skipped, as this call starts at the deflate data itself.
    EXPECT_EQ(q5a_KTLZ_DecodeTableas(std::span(packed).subspan(2)), InflateResult::call_again);
    EXPECT_EQ(q5a_KTLZ_DecodeTableas(std::span(packed).subspan(2, 4)), InflateResult::unfinished);

    // The two header bytes, read as one number, must be a multiple of 31, so one flipped bit
    // spoils them.
    packed[1] ^= 1;
    block = {.input = packed, .output = output};
    EXPECT_EQ(q5a_ZLIB_DecodeBlockas(*decoder, block), InflateResult::corrupt);
}

}  // namespace
