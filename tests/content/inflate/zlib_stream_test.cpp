/*
 * Inflates zlib streams in two ways: inflate_whole goes from one span to another in a single call,
 * while ZlibDecoder works between two ring buffers that the caller fills and empties whenever it
 * stops. The streams come from zlib itself, set so that it produces different kinds of blocks, or
 * from BitWriter, which builds single blocks bit by bit, including ones that no sensible
 * compressor writes. Damaged streams and failing allocations are tried as well.
 */
#include "content/inflate/zlib_stream.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <random>
#include <vector>

#include "support/hostile/damaged_bytes.h"
#include "support/hostile/failing_memory.h"

namespace {

using Bytes = std::vector<uint8_t>;

// Words that repeat near and far, runs of one byte, and noise.
Bytes mixed_data(size_t size)
{
    // The seed is fixed, so a failure comes back with the same bytes on the next run.
    std::mt19937 random(7);
    Bytes data;
    while (data.size() < size) {
        const size_t kind = random() % 4;
        const size_t length = 1 + random() % 300;
        if (kind == 0) {
            data.insert(data.end(), length, uint8_t(random()));
        } else if (kind == 1) {
            for (size_t i = 0; i < length; ++i) data.push_back(uint8_t(random()));
        } else {
            // Kind 2 repeats from up to 12 bytes back, kind 3 from up to 33000, a little beyond
            // the 32768 that deflate can reach.
            const size_t distance = 1 + random() % (kind == 2 ? 12 : 33000);
            // The copy goes byte by byte because it may read what it has just written: a distance
            // of 2 and a length of 6 after "ab" add "ababab". A distance beyond the start gives
            // counting bytes instead.
            for (size_t i = 0; i < length; ++i) {
                data.push_back(distance <= data.size() ? data[data.size() - distance] : uint8_t(i));
            }
        }
    }
    // The last piece may overshoot by up to 299 bytes.
    data.resize(size);
    return data;
}

Bytes compressed(const Bytes& data, int level, int strategy = Z_DEFAULT_STRATEGY, int memory = 8)
{
    z_stream stream = {};
    EXPECT_EQ(deflateInit2(&stream, level, Z_DEFLATED, 15, memory, strategy), Z_OK);
    // With room for the whole result, a single deflate call with Z_FINISH reaches the end of the
    // stream.
    Bytes result(deflateBound(&stream, data.size()) + 1000);
    stream.next_in = const_cast<Bytef*>(data.data());
    stream.avail_in = uInt(data.size());
    stream.next_out = result.data();
    stream.avail_out = uInt(result.size());
    EXPECT_EQ(deflate(&stream, Z_FINISH), Z_STREAM_END);
    result.resize(stream.total_out);
    deflateEnd(&stream);
    return result;
}

struct Stream {
    const char* kind;
    Bytes bytes;
};

std::vector<Stream> streams_of(const Bytes& data)
{
    // Level 0 stores without compressing, the lowest memory setting makes zlib close its blocks
    // early, Z_FIXED rules out blocks that bring their own codes, Z_HUFFMAN_ONLY finds no repeats
    // and Z_RLE finds only those at distance 1.
    return {{"stored", compressed(data, 0)},
            {"fast", compressed(data, 1)},
            {"best", compressed(data, 9)},
            {"many small blocks", compressed(data, 6, Z_DEFAULT_STRATEGY, 1)},
            {"fixed codes", compressed(data, 9, Z_FIXED)},
            {"literals only", compressed(data, 6, Z_HUFFMAN_ONLY)},
            {"runs only", compressed(data, 6, Z_RLE)}};
}

// Writes fields with their lowest bit first, codes with their first bit first.
struct BitWriter {
    // A zlib header for deflate with a window of 32768 bytes; its check holds because 0x7801 is a
    // multiple of 31.
    Bytes bytes = {0x78, 0x01};
    // Bits still unused in the last byte; at 0 the next bit opens a new byte.
    int free_bits = 0;

    BitWriter& field(uint32_t value, int count)
    {
        for (int i = 0; i < count; ++i) {
            if (free_bits == 0) {
                bytes.push_back(0);
                free_bits = 8;
            }
            // The shift is taken before free_bits goes down, so the first bit of a byte lands at
            // position 0. The fields 1 (one bit) and 1 (two bits) make 0b011.
            bytes.back() |= uint8_t((value >> i & 1) << (8 - free_bits--));
        }
        return *this;
    }
    BitWriter& code(uint32_t value, int count)
    {
        // Huffman codes run the other way from fields: code(6, 3) writes 1, 1, 0, which fills the
        // lowest three bits with 0b011.
        for (int i = count - 1; i >= 0; --i) field(value >> i & 1, 1);
        return *this;
    }
};

TEST(ZlibStream, InflatesWhatCommonToolsCompress)
{
    for (const size_t size : {0, 1, 300, 200000}) {
        const Bytes data = mixed_data(size);
        for (const Stream& stream : streams_of(data)) {
            // The target has no byte to spare, so the end of the stream must be recognised without
            // room for more output.
            Bytes target(size);
            const Inflated inflated = inflate_whole(stream.bytes, target);
            EXPECT_EQ(inflated.result, ZlibResult::finished) << stream.kind << size;
            EXPECT_EQ(inflated.size, size) << stream.kind;
            EXPECT_EQ(target, data) << stream.kind << size;
        }
    }
}

TEST(ZlibStream, TakesAndGivesPiecesOfAnySize)
{
    const Bytes data = mixed_data(200000);
    std::mt19937 random(3);
    for (const Stream& stream : streams_of(data)) {
        for (const size_t largest : {1, 9, 1000, 60000}) {
            // The input ring is smaller than the largest pieces, so free_space() limits them; the
            // output ring is smaller than the data and has to be emptied on the way.
            RingBuffer input(8192);
            RingBuffer output(65536);
            ZlibDecoder decoder(input, output);
            Bytes target;
            size_t given = 0;
            while (!q5_ZLIB_isFinished(decoder)) {
                const ZlibResult result = q5_ZLIB_decode(decoder);
                ASSERT_NE(result, ZlibResult::malformed) << stream.kind;
                if (result == ZlibResult::needs_input) {
                    // Large pieces fill the ring to the brim.
                    const size_t size = std::min(
                        {1 + random() % largest, input.free_space(), stream.bytes.size() - given});
                    // A decoder that asks for input while the ring is full, or after the whole
                    // stream was given, would keep this loop going for ever.
                    ASSERT_GT(size, 0u) << stream.kind;
                    ASSERT_TRUE(
                        q5_Buffer_pushBlock(input, std::span(stream.bytes).subspan(given, size)));
                    given += size;
                }
                // Taking output as soon as there are `largest` bytes, and not just when the ring
                // is full, also moves the read position between the decoder's steps. Distances
                // must still reach bytes that were already taken.
                if (result == ZlibResult::output_full || output.count >= largest) {
                    Bytes piece(std::min(output.count, largest));
                    ASSERT_GT(piece.size(), 0u);
                    ASSERT_TRUE(q5_Buffer_popBlock(output, piece));
                    target.insert(target.end(), piece.begin(), piece.end());
                }
            }
            // The decoder may finish with output still waiting in the ring.
            Bytes rest(output.count);
            q5_Buffer_popBlock(output, rest);
            target.insert(target.end(), rest.begin(), rest.end());
            EXPECT_EQ(target, data) << stream.kind << " in pieces up to " << largest;
        }
    }
}

TEST(RingBuffer, GoesRoundItsMemory)
{
    RingBuffer source(8), target(8);
    const Bytes bytes = {1, 2, 3, 4, 5, 6};
    ASSERT_TRUE(q5_Buffer_pushBlock(source, bytes));
    // One byte, the 6, is left near the end of the memory, so the next push wraps round. The ring
    // then holds 6, 1, 2, 3, 4, 5, 6 with one place free, and a push of two bytes is refused as a
    // whole.
    ASSERT_TRUE(q5_Buffer_forward(source, 5));
    ASSERT_TRUE(q5_Buffer_pushBlock(source, bytes));
    EXPECT_FALSE(q5_Buffer_pushBlock(source, {bytes.data(), 2}));

    // A copy leaves the bytes where they are.
    EXPECT_FALSE(q5_Buffer_copyFrom(target, source, 8));
    ASSERT_TRUE(q5_Buffer_copyFrom(target, source, 4));
    ASSERT_TRUE(q5_Buffer_transferFrom(target, source, 4));
    uint32_t value = 0;
    // Both the copy and the transfer delivered 6, 1, 2, 3, read with the lowest byte first. After
    // the transfer the source has 4, 5, 6, too few for 32 bits, and the failed read takes none of
    // them.
    for (const uint32_t expected : {0x03020106u, 0x03020106u}) {
        ASSERT_TRUE(q5_Buffer_pop32Rev(target, value));
        EXPECT_EQ(value, expected);
    }
    EXPECT_FALSE(q5_Buffer_pop32Rev(source, value));
    EXPECT_EQ(source.count, 3u);

    // Eight bits are taken before the reset, so that the reset is shown to drop bits as well as
    // bytes.
    ASSERT_TRUE(q5_Buffer_readBits(source, value, 8));
    q5_Buffer_reset(source);
    EXPECT_FALSE(q5_Buffer_readBits(source, value, 1));
    EXPECT_EQ(source.free_space(), 8u);
    // Four bytes from distance 1: what the ring held before the reset must not come back.
    ASSERT_TRUE(q5_Buffer_duplicate(source, 4, 1));
    ASSERT_TRUE(q5_Buffer_pop32Rev(source, value));
    EXPECT_EQ(value, 0u) << "nothing stands before the new bytes";
}

TEST(ZlibStream, TellsWhereItHadToStop)
{
    const Bytes data = mixed_data(5000);
    const Bytes stream = compressed(data, 9);

    Bytes small(4000);
    const Inflated full = inflate_whole(stream, small);
    EXPECT_EQ(full.result, ZlibResult::output_full);
    EXPECT_EQ(full.size, small.size());
    EXPECT_EQ(small, Bytes(data.begin(), data.begin() + 4000));

    // Zeros let the check below see that nothing was written past the reported size.
    Bytes target(5000, 0);
    const Inflated cut = inflate_whole(std::span(stream).first(stream.size() / 2), target);
    EXPECT_EQ(cut.result, ZlibResult::needs_input);
    EXPECT_GT(cut.size, 1000u);
    EXPECT_TRUE(std::equal(target.begin(), target.begin() + ptrdiff_t(cut.size), data.begin()));
    EXPECT_EQ(std::count(target.begin() + ptrdiff_t(cut.size), target.end(), 0),
              ptrdiff_t(target.size() - cut.size));

    // With no input the decoder asks for input; with input but no room it reports full output.
    EXPECT_EQ(inflate_whole({}, target).result, ZlibResult::needs_input);
    EXPECT_EQ(inflate_whole(stream, {}).result, ZlibResult::output_full);
}

TEST(ZlibStream, JudgesSingleBlocks)
{
    const int kLast = 1, kStored = 0, kFixed = 1, kDynamic = 2;
    const auto block = [&](int kind) {
        return BitWriter().field(kLast, 1).field(uint32_t(kind), 2);
    };
    // The end symbol 256 is seven zero bits in the fixed codes. No checksum follows, and these
    // streams still count as finished.
    const auto end = [](BitWriter writer) { return writer.code(0, 7).bytes; };
    const auto with_header = [](uint8_t method, uint8_t flags, Bytes bytes) {
        bytes[0] = method;
        bytes[1] = flags;
        return bytes;
    };
    // A block that brings the codes of its lengths: 1 bit for length 0 and 1 for length 1, or, with
    // `repeats`, 2 bits for these, for a repeated length (16) and for many zeros (18).
    const auto dynamic = [&](uint32_t literals, uint32_t distances, bool repeats = false) {
        BitWriter writer = block(kDynamic);
        // The three counts are stored less 257, 1 and 4. Eighteen lengths are sent because symbol
        // 1 stands at the eighteenth place in the order that deflate prescribes.
        writer.field(literals - 257, 5).field(distances - 1, 5).field(18 - 4, 4);
        for (const int symbol : {16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1}) {
            // Codes are given out by rising symbol: without repeats 0 and 1 for the lengths 0 and
            // 1; with them 00, 01, 10 for symbol 16 and 11 for symbol 18.
            const bool has_code = symbol < 2 || (repeats && (symbol == 16 || symbol == 18));
            writer.field(has_code ? (repeats ? 2 : 1) : 0, 3);
        }
        return writer;
    };
    const auto zeros = [](BitWriter& writer, uint32_t count) -> BitWriter& {
        // Symbol 18 stands for 11 to 138 zeros, so `count` has to be in that range.
        return writer.code(3, 2).field(count - 11, 7);
    };
    // Lengths of 1 for 'a' and the end, and zeros from the last literal on into the distances.
    BitWriter crossing = dynamic(258, 10, true);
    // The parts add up to 97 + 1 + 138 + 20 + 1 + 11 = 268, which is 258 literals and 10
    // distances. The last run covers symbol 257 and all the distances. Then come the codes for 'a'
    // and the end.
    zeros(crossing, 'a').code(1, 2);
    zeros(crossing, 138);
    zeros(crossing, 255 - 'a' - 138).code(1, 2);
    zeros(crossing, 1 + 10).code(0, 1).code(1, 1);
    // A count of 258 means 257 literal lengths and one distance length, which is 0 here since 257
    // is not among `ones`.
    const auto lengths = [](BitWriter writer, std::initializer_list<int> ones, int count) {
        for (int symbol = 0; symbol < count; ++symbol) {
            writer.code(std::count(ones.begin(), ones.end(), symbol) > 0, 1);
        }
        return writer;
    };

    using enum ZlibResult;
    // In "a run", code 0xC5 is symbol 285, a length of 258, and distance code 0 is 1, so one 'x'
    // becomes 259. In "distance before the first byte", 7 bytes are copied from 4 back after a
    // single 'x': the three missing ones read as zeros, then the 'x' and those zeros follow again.
    const struct {
        const char* what;
        Bytes stream;
        ZlibResult result;
        // What came out before the stream was judged, also for malformed ones: distance code 30
        // leaves the literal before it.
        Bytes output;
    } cases[] = {
        {"method 7", with_header(0x77, 0x15, end(block(kFixed))), malformed, {}},
        {"window too large", with_header(0x88, 0x1C, end(block(kFixed))), malformed, {}},
        {"wrong check bits", with_header(0x78, 0x02, end(block(kFixed))), malformed, {}},
        {"dictionary", {0x78, 0x20, 1, 2, 3, 4, 0x4B, 0x04, 0x00}, finished, {'a'}},
        {"block of type 3", block(3).bytes, malformed, {}},
        {"stored, empty", block(kStored).field(0, 5).field(0xFFFF0000, 32).bytes, finished, {}},
        {"stored, wrong length",
         block(kStored).field(0, 5).field(0xFFFE0000, 32).bytes,
         malformed,
         {}},
        {"a run", end(block(kFixed).code(0x30 + 'x', 8).code(0xC5, 8).code(0, 5)), finished,
         Bytes(259, 'x')},
        {"distance before the first byte",
         end(block(kFixed).code(0x30 + 'x', 8).code(5, 7).code(3, 5)),
         finished,
         {'x', 0, 0, 0, 'x', 0, 0, 0}},
        {"distance code 30",
         end(block(kFixed).code(0x30, 8).code(1, 7).code(30, 5)),
         malformed,
         {0}},
        {"length code 286", end(block(kFixed).code(0xC6, 8)), malformed, {}},
        {"287 literal codes",
         block(kDynamic).field(30, 5).field(0, 9).field(0, 32).bytes,
         malformed,
         {}},
        {"no code for the lengths", block(kDynamic).field(0, 14).field(0, 32).bytes, malformed, {}},
        {"too many codes for the lengths",
         block(kDynamic).field(0, 14).field(0x249, 12).field(0, 32).bytes,
         malformed,
         {}},
        {"no distance codes",
         lengths(dynamic(257, 1), {'a', 256}, 258).code(0, 1).code(1, 1).bytes,
         finished,
         {'a'}},
        {"zeros for both alphabets at once", crossing.bytes, finished, {'a'}},
        {"a repeat of no length",
         dynamic(257, 1, true).code(2, 2).field(0, 32).bytes,
         malformed,
         {}},
        {"a single code", lengths(dynamic(257, 1), {256}, 258).code(0, 1).bytes, finished, {}},
        {"a code that nothing has",
         lengths(dynamic(257, 1), {256}, 258).field(0xFFFF, 16).bytes,
         malformed,
         {}},
        {"three codes of one bit",
         lengths(dynamic(257, 1), {1, 2, 256}, 258).field(0, 16).bytes,
         malformed,
         {}},
    };
    for (const auto& c : cases) {
        Bytes target(300, 0xEE);
        const Inflated inflated = inflate_whole(c.stream, target);
        EXPECT_EQ(inflated.result, c.result) << c.what;
        target.resize(inflated.size);
        EXPECT_EQ(target, c.output) << c.what;
    }
}

TEST(ZlibStream, SurvivesDamagedData)
{
    const Bytes data = mixed_data(3000);
    for (const Stream& stream : streams_of(data)) {
        read_damaged(std::span(stream.bytes), [](std::span<const uint8_t> bytes) {
            // There is more room than the 3000 bytes of the original, as damage can make the
            // output longer. The result itself is left open, because some damage still gives a
            // readable stream.
            Bytes target(4000);
            const Inflated inflated = inflate_whole(bytes, target);
            EXPECT_LE(inflated.size, target.size());
        });
    }
}

TEST(ZlibStream, SurvivesLackOfMemory)
{
    // Compressed outside the lambda, so that the failing allocations are those of the rings and
    // the decoder.
    const Bytes stream = compressed(mixed_data(3000), 9);
    with_each_allocation_failing([&] {
        RingBuffer input(8192);
        RingBuffer output(4096);
        q5_Buffer_pushBlock(input, stream);
        ZlibDecoder decoder(input, output);
        q5_ZLIB_decode(decoder);
    });
}

}  // namespace
