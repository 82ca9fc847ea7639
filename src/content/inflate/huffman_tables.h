// Look-up tables for the codes of compressed blocks.
//
// A table is asked with the next bits of the stream, the next one lowest. One look gives the
// symbol's meaning and how many bits to drop. Codes longer than the table's root lead to a second
// table, which is asked with the bits behind the root.

#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

// What a look tells, packed:
//   bits 0 to 7    bits to drop: the code (the root for a second table) and its extra bits
//   bits 8 to 11   bits of the code alone, or bits to ask the second table with
//   bits 12 to 15  the kind; none of them for a length or a distance
//   bits 16 to 31  the literal, what the extra bits are added to, or where the second table begins
using CodeEntry = uint32_t;

constexpr CodeEntry kLiteralCode = 1 << 12;
constexpr CodeEntry kSecondTable = 1 << 13;
constexpr CodeEntry kEndOfBlock = 1 << 14;
constexpr CodeEntry kNoCode = 1 << 15;  // no code ends here, or one without a meaning

inline uint32_t bits_to_drop(CodeEntry entry) { return entry & 0xFF; }
inline uint32_t code_bits(CodeEntry entry) { return entry >> 8 & 0xF; }
inline uint32_t entry_value(CodeEntry entry) { return entry >> 16; }

constexpr size_t kLongestCode = 15;
constexpr size_t kLiteralSymbols = 288;
constexpr size_t kDistanceSymbols = 32;
constexpr uint32_t kLiteralRootBits = 11;
constexpr uint32_t kDistanceRootBits = 8;

// Entries of the root and of all second tables. One that is asked with n bits belongs to at least
// n + 1 codes, save the last, whose codes may leave gaps; n is at most 4 and 7.
constexpr size_t kLiteralEntries = (1 << kLiteralRootBits) + kLiteralSymbols * 16 / 5 + 16;
constexpr size_t kDistanceEntries = (1 << kDistanceRootBits) + kDistanceSymbols * 128 / 8 + 128;

struct CodeTables {
    std::array<CodeEntry, kLiteralEntries> literals = {};
    std::array<CodeEntry, kDistanceEntries> distances = {};
};

// Builds both tables from the code length of each symbol, 0 for symbols without a code. False when
// the lengths claim more codes than there are.
bool build_code_tables(CodeTables& tables, std::span<const uint8_t> literal_lengths,
                       std::span<const uint8_t> distance_lengths);

// Builds one table. `meanings` has an entry for each symbol, with its extra bits as the bits to
// drop. A table whose codes fit in the root has 1 << root_bits entries.
bool q5_HTable_create(std::span<CodeEntry> table, uint32_t root_bits,
                      std::span<const uint8_t> lengths, std::span<const CodeEntry> meanings);
