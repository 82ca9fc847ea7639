/*
 * Reads the code lengths at the start of a block in three steps: the counts, the lengths of the
 * length codes, and with these the lengths of both alphabets, from which the tables are built.
 * Each step moves `state` on when it is done. All progress stands in DynamicCodes, and bits are
 * dropped only once an item is whole, so after needs_input the same call goes on where it stopped.
 */
#include "content/inflate/dynamic_codes.h"

#include <algorithm>
#include <span>

namespace {

constexpr size_t kMostLiterals = 286;

// The order in which the lengths of the length codes come.
constexpr std::array<uint8_t, DynamicCodes::kLengthSymbols> q5_gCLHuffOrder = {
    16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15};

constexpr auto kLengthMeanings = [] {
    std::array<CodeEntry, DynamicCodes::kLengthSymbols> meanings = {};
    for (uint32_t symbol = 0; symbol < meanings.size(); ++symbol) meanings[symbol] = symbol << 16;
    meanings[16] |= 2;
    meanings[17] |= 3;
    meanings[18] |= 7;
    return meanings;
}();

ZlibResult read_counts(DynamicCodes& codes, RingBuffer& input)
{
    uint32_t counts = 0;
    if (!q5_Buffer_readBits(input, counts, 14)) return ZlibResult::needs_input;
    // From the lowest bit up: 5 bits, 5 bits and 4 bits, each stored less the smallest count. The
    // first can reach 31 + 257 = 288, hence the check below; the second ends at 32, which is
    // kDistanceSymbols.
    codes.literal_count = (counts & 31) + 257;
    codes.distance_count = (counts >> 5 & 31) + 1;
    codes.length_code_count = (counts >> 10) + 4;
    if (codes.literal_count > kMostLiterals) return ZlibResult::malformed;

    q5_Buffer_popBits(input, 14);
    // The block may send as few as 4 of the 19 lengths. The others must be 0, not those of the
    // block before.
    codes.length_code_lengths = {};
    codes.read = 0;
    codes.state = DynamicCodes::State::lengths_of_length_codes;
    return ZlibResult::block_finished;
}

ZlibResult read_lengths_of_length_codes(DynamicCodes& codes, RingBuffer& input)
{
    for (; codes.read < codes.length_code_count; ++codes.read) {
        uint32_t length = 0;
        if (!q5_Buffer_readBits(input, length, 3)) return ZlibResult::needs_input;
        q5_Buffer_popBits(input, 3);
        codes.length_code_lengths[q5_gCLHuffOrder[codes.read]] = uint8_t(length);
    }
    if (!q5_HTable_create(codes.length_codes, DynamicCodes::kLengthRootBits,
                          codes.length_code_lengths, kLengthMeanings)) {
        return ZlibResult::malformed;
    }
    codes.read = 0;
    codes.state = DynamicCodes::State::code_lengths;
    return ZlibResult::block_finished;
}

// One symbol gives one length, or repeats the last one, or gives many times 0.
ZlibResult read_code_lengths(DynamicCodes& codes, RingBuffer& input)
{
    // Both alphabets are one sequence here, so a repeat may run from the literals into the
    // distances.
    const size_t count = codes.literal_count + codes.distance_count;
    while (codes.read < count) {
        q5_Buffer_loadBits(input);
        // The remainder by 128 is the next 7 bits, of which some may not have come yet. The entry
        // therefore means something only after the check of its bits, which has to stay ahead of
        // the one for kNoCode.
        const CodeEntry entry = codes.length_codes[input.bits % codes.length_codes.size()];
        if (bits_to_drop(entry) > input.bit_count) return ZlibResult::needs_input;
        if (entry & kNoCode) return ZlibResult::malformed;

        const uint32_t symbol = entry_value(entry);
        // The extra bits stand above the code. If symbol 18 has a code of 3 bits, the entry drops
        // 10: the lowest 10 bits shifted down by 3 leave 0 to 127, which makes 11 to 138 zeros.
        const uint32_t extra =
            uint32_t(input.bits) % (1u << bits_to_drop(entry)) >> code_bits(entry);
        const size_t repeats = symbol < 16 ? 1 : extra + (symbol == 18 ? 11 : 3);
        if (symbol == 16 && codes.read == 0) return ZlibResult::malformed;
        if (repeats > count - codes.read) return ZlibResult::malformed;

        const uint8_t length = symbol < 16    ? uint8_t(symbol)
                               : symbol == 16 ? codes.lengths[codes.read - 1]
                                              : uint8_t{0};
        std::fill_n(codes.lengths.begin() + ptrdiff_t(codes.read), repeats, length);
        codes.read += repeats;
        q5_Buffer_popBits(input, bits_to_drop(entry));
    }
    const std::span lengths(codes.lengths);
    // Set before the build, as this is also how read_dynamic_codes knows that the last step is
    // through.
    codes.state = DynamicCodes::State::counts;
    return build_code_tables(codes.tables, lengths.first(codes.literal_count),
                             lengths.subspan(codes.literal_count, codes.distance_count))
               ? ZlibResult::block_finished
               : ZlibResult::malformed;
}

}  // namespace

ZlibResult read_dynamic_codes(DynamicCodes& codes, RingBuffer& input)
{
    using Step = ZlibResult (*)(DynamicCodes&, RingBuffer&);
    constexpr Step steps[] = {read_counts, read_lengths_of_length_codes, read_code_lengths};
    for (;;) {
        // From the first two steps block_finished only means that the next step can begin.
        const ZlibResult result = steps[size_t(codes.state)](codes, input);
        if (result != ZlibResult::block_finished || codes.state == DynamicCodes::State::counts) {
            return result;
        }
    }
}
