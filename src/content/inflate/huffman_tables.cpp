/*
 * Builds look-up tables from nothing but the length of each symbol's code. The symbols are sorted
 * by length and number, and the codes are counted up in that order, with their first bit lowest.
 * Codes that fit in the root are written there; longer ones go to second tables, laid one behind
 * the other after the root and linked from it. What a symbol means comes from constant tables, to
 * whose entries the bits of the code are added.
 */
#include "content/inflate/huffman_tables.h"

#include <algorithm>

namespace {

using CountOfLength = std::array<uint32_t, kLongestCode + 1>;

constexpr CodeEntry meaning(uint32_t value, uint32_t extra_bits)
{
    return value << 16 | extra_bits;
}

// 256 literals, the end of the block, 29 lengths and two symbols without a meaning.
constexpr auto kLiteralMeanings = [] {
    std::array<CodeEntry, kLiteralSymbols> meanings = {};
    for (uint32_t literal = 0; literal < 256; ++literal) {
        meanings[literal] = meaning(literal, 0) | kLiteralCode;
    }
    meanings[256] = kEndOfBlock;
    uint32_t length = 3;
    // Eight lengths without extra bits, then four codes for each number of them. Code 8 starts at
    // 11 with 1 extra bit and covers 11 and 12, so code 9 starts at 13.
    for (uint32_t code = 0; code < 28; ++code) {
        const uint32_t extra_bits = code < 8 ? 0 : code / 4 - 1;
        meanings[257 + code] = meaning(length, extra_bits);
        length += 1 << extra_bits;
    }
    // The longest copy has a symbol of its own without extra bits, outside the pattern.
    meanings[285] = meaning(258, 0);
    meanings[286] = meanings[287] = kNoCode;
    return meanings;
}();

constexpr auto kDistanceMeanings = [] {
    std::array<CodeEntry, kDistanceSymbols> meanings = {};
    uint32_t distance = 1;
    // Two codes for each number of extra bits after the first four: code 4 covers 5 and 6, and
    // code 29 starts at 24577 with 13 extra bits and ends at 32768.
    for (uint32_t code = 0; code < 30; ++code) {
        const uint32_t extra_bits = code < 4 ? 0 : code / 2 - 1;
        meanings[code] = meaning(distance, extra_bits);
        distance += 1 << extra_bits;
    }
    meanings[30] = meanings[31] = kNoCode;
    return meanings;
}();

// Measures each code by the share it takes of the 2^15 codes of full length: one of 1 bit takes
// 16384, so two fill everything and a third code fails. Lengths that leave gaps pass.
bool codes_fit(const CountOfLength& counts)
{
    uint32_t taken = 0;
    for (size_t length = 1; length <= kLongestCode; ++length) {
        taken += counts[length] << (kLongestCode - length);
    }
    return taken <= 1 << kLongestCode;
}

// The code that follows `code`, both with their first bit lowest.
uint32_t next_code(uint32_t code, uint32_t length)
{
    // Adds one with the carry running downwards: the ones at the top are cleared and the first
    // zero below them is set. With 3 bits, 0 is followed by 4, 2, 6 and 1. A code of all ones
    // comes back unchanged.
    uint32_t bit = 1 << (length - 1);
    while (code & bit) bit >>= 1;
    return (code & (bit - 1)) | bit;
}

// How many bits behind the root tell the codes apart that begin like the next one, when `left`
// codes of its length are still to come.
uint32_t second_table_bits(const CountOfLength& counts, uint32_t root_bits, uint32_t length,
                           uint32_t left)
{
    uint32_t bits = length - root_bits;
    // Each further bit doubles the codes so far and adds those of the new length. With a root of
    // 11, one code of 12 bits left and two of 13, 1 of 2 places is taken, then 4 of 4: 2 bits.
    for (uint32_t taken = left; taken < 1u << bits && root_bits + bits < kLongestCode;) {
        ++bits;
        taken = taken * 2 + counts[root_bits + bits];
    }
    return bits;
}

}  // namespace

bool q5_HTable_create(std::span<CodeEntry> table, uint32_t root_bits,
                      std::span<const uint8_t> lengths, std::span<const CodeEntry> meanings)
{
    CountOfLength counts = {};
    // The lengths must not exceed kLongestCode, as they are used as an index.
    for (const uint8_t length : lengths) ++counts[length];
    counts[0] = 0;
    if (!codes_fit(counts)) return false;

    // Symbols in the order of their codes: by length, then by symbol.
    CountOfLength starts = {};
    for (size_t length = 1; length < kLongestCode; ++length) {
        starts[length + 1] = starts[length] + counts[length];
    }
    std::array<uint16_t, kLiteralSymbols> ordered;
    for (size_t symbol = 0; symbol < lengths.size(); ++symbol) {
        // Lengths 2, 1, 2 give the order 1, 0, 2.
        if (lengths[symbol] > 0) ordered[starts[lengths[symbol]]++] = uint16_t(symbol);
    }

    const auto entry_of = [&](uint16_t symbol, uint32_t bits) {
        // The bits of the code go in twice: alone, and on top of the extra bits. A code of 7 bits
        // with 2 extra bits drops 9.
        return meanings[symbol] + (bits << 8) + bits;
    };
    const uint16_t* symbol = ordered.data();
    uint32_t code = 0;

    // The root grows with the length of the codes: each further bit doubles it.
    table[0] = kNoCode | root_bits;
    for (uint32_t length = 1; length <= root_bits; ++length) {
        const uint32_t half = 1 << (length - 1);
        // The new bit is the highest of the index, so the copy lets shorter codes answer for both
        // its values. `code` needs no change for a new length: the zero it gains stands on top.
        std::copy_n(table.data(), half, table.data() + half);
        for (uint32_t left = counts[length]; left > 0; --left) {
            table[code] = entry_of(*symbol++, length);
            code = next_code(code, length);
        }
    }

    const uint32_t root_mask = (1 << root_bits) - 1;
    size_t begin = 0;
    size_t end = size_t{1} << root_bits;
    // No code has this root, so the first long code opens a table.
    uint32_t root = UINT32_MAX;
    for (uint32_t length = root_bits + 1; length <= kLongestCode; ++length) {
        for (uint32_t left = counts[length]; left > 0; --left) {
            // Codes with the same root bits follow one another, so a new root means that the last
            // second table is done.
            if ((code & root_mask) != root) {
                root = code & root_mask;
                const uint32_t bits = second_table_bits(counts, root_bits, length, left);
                begin = end;
                end += size_t{1} << bits;
                std::fill(table.data() + begin, table.data() + end, kNoCode | bits);
                table[root] = CodeEntry(begin << 16) | kSecondTable | bits << 8 | root_bits;
            }
            // The link has already dropped the root's bits, so only those behind it count.
            const CodeEntry entry = entry_of(*symbol++, length - root_bits);
            const size_t step = size_t{1} << (length - root_bits);
            // A code shorter than the table's index stands at each place whose low bits match:
            // with 1 bit in a table of 2, at two places that are 2 apart.
            for (size_t at = begin + (code >> root_bits); at < end; at += step) table[at] = entry;
            code = next_code(code, length);
        }
    }
    return true;
}

bool build_code_tables(CodeTables& tables, std::span<const uint8_t> literal_lengths,
                       std::span<const uint8_t> distance_lengths)
{
    // Lengths that do not fit leave their table as it was, but the literals may already be new
    // when the distances fail.
    return q5_HTable_create(tables.literals, kLiteralRootBits, literal_lengths, kLiteralMeanings) &&
           q5_HTable_create(tables.distances, kDistanceRootBits, distance_lengths,
                            kDistanceMeanings);
}
