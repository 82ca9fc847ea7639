#include "content/inflate/coded_data.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "content/inflate/huffman_tables.h"

namespace {

static_assert(std::endian::native == std::endian::little, "the first byte holds the lowest bits");

constexpr size_t kWord = 8;
constexpr size_t kLongestCopy = 258;

// The fast loop copies whole words and may write this far behind the end of a copy.
constexpr size_t kOverrun = 2 * kWord;

// What one pass of the fast loop takes and writes at most: it fills its bits twice and makes two
// literals and a copy.
constexpr size_t kInputForPass = 2 * kWord;
constexpr size_t kRoomForPass = 2 + kLongestCopy + kOverrun;

uint64_t load_word(const uint8_t* from)
{
    uint64_t word;
    std::memcpy(&word, from, kWord);
    return word;
}

uint64_t lowest_bits(uint64_t bits, uint32_t count) { return bits & ((uint64_t{1} << count) - 1); }

size_t value_with_extra_bits(CodeEntry entry, uint64_t bits)
{
    return entry_value(entry) + (lowest_bits(bits, bits_to_drop(entry)) >> code_bits(entry));
}

// Repeats what stands `distance` bytes back.
void copy_back(uint8_t* to, size_t length, size_t distance)
{
    const uint8_t* from = to - distance;
    const uint8_t* const end = to + length;
    if (distance >= kWord) {
        do {
            std::memcpy(to, from, kWord);
            std::memcpy(to + kWord, from + kWord, kWord);
            to += 2 * kWord;
            from += 2 * kWord;
        } while (to < end);
    } else if (distance == 1) {
        std::memset(to, *from, length);
    } else {
        // The first `distance` bytes of each word are right; the next word mends the others.
        do {
            std::memcpy(to, from, kWord);
            to += distance;
            from += distance;
        } while (to < end);
    }
}

size_t input_in_one_piece(const RingBuffer& input)
{
    return std::min(input.count, input.capacity - input.read_position);
}

size_t room_in_one_piece(const RingBuffer& output)
{
    return std::min(output.free_space(), output.capacity - output.write_position());
}

// The input ring's bits and bytes at hand, for the time of the fast loop.
struct FastReader {
    explicit FastReader(RingBuffer& ring) : ring(ring)
    {
        q5_Buffer_returnBits(ring);
        begin = next = ring.data + ring.read_position;
        last = begin + input_in_one_piece(ring) - kInputForPass;
        bits = ring.bits;
        bit_count = ring.bit_count;
    }
    ~FastReader()
    {
        next -= bit_count / 8;
        ring.bit_count = bit_count % 8;
        ring.bits = lowest_bits(bits, ring.bit_count);
        q5_Buffer_forward(ring, size_t(next - begin));
    }

    // After this at least 56 bits are there.
    void fill()
    {
        bits |= load_word(next) << bit_count;
        next += (63 - bit_count) / 8;
        bit_count |= 56;
    }
    void drop(CodeEntry entry)
    {
        bits >>= bits_to_drop(entry);
        bit_count -= bits_to_drop(entry);
    }
    size_t take_value(CodeEntry entry)
    {
        const size_t value = value_with_extra_bits(entry, bits);
        drop(entry);
        return value;
    }
    CodeEntry look_up(const auto& table, uint32_t root_bits) const
    {
        return table[lowest_bits(bits, root_bits)];
    }
    CodeEntry follow(const auto& table, CodeEntry entry)
    {
        if (!(entry & kSecondTable)) return entry;
        drop(entry);
        return table[entry_value(entry) + lowest_bits(bits, code_bits(entry))];
    }

    RingBuffer& ring;
    const uint8_t* begin;
    const uint8_t* last;  // from here on there is not enough for a pass
    const uint8_t* next;
    uint64_t bits;  // the higher ones may be those of the next bytes
    uint32_t bit_count;
};

// The output ring's free bytes at hand, for the same time.
struct FastWriter {
    explicit FastWriter(RingBuffer& ring) : ring(ring)
    {
        counted = next = ring.memory + ring.write_position();
        last = next + room_in_one_piece(ring) - kRoomForPass;
    }
    ~FastWriter()
    {
        std::memset(next, 0, kOverrun);
        count();
    }

    void count()
    {
        q5_Buffer_added(ring, size_t(next - counted));
        counted = next;
    }
    void copy(size_t length, size_t distance)
    {
        if (distance <= size_t(next - ring.memory)) {
            copy_back(next, length, distance);
            next += length;
        } else {
            // It reaches over the memory's end, or behind the first byte.
            count();
            q5_Buffer_duplicate(ring, length, distance);
            counted = next += length;
        }
    }

    RingBuffer& ring;
    uint8_t* counted;  // up to here the ring knows of the bytes
    uint8_t* last;
    uint8_t* next;
};

// Decodes as long as both rings have enough in one piece for any symbol, so that nothing needs to
// be asked on the way. Answers needs_input when that ends.
ZlibResult decode_fast(const CodeTables& codes, RingBuffer& input, RingBuffer& output)
{
    FastReader reader(input);
    FastWriter writer(output);
    while (reader.next <= reader.last && writer.next <= writer.last) {
        reader.fill();
        CodeEntry entry = reader.look_up(codes.literals, kLiteralRootBits);
        for (int literals = 0; (entry & kLiteralCode) && literals < 2; ++literals) {
            reader.drop(entry);
            *writer.next++ = uint8_t(entry_value(entry));
            entry = reader.look_up(codes.literals, kLiteralRootBits);
        }
        entry = reader.follow(codes.literals, entry);
        if (entry & kNoCode) return ZlibResult::malformed;
        const size_t value = reader.take_value(entry);
        if (entry & kEndOfBlock) return ZlibResult::block_finished;
        if (entry & kLiteralCode) {
            *writer.next++ = uint8_t(value);
            continue;
        }

        reader.fill();
        entry = reader.look_up(codes.distances, kDistanceRootBits);
        entry = reader.follow(codes.distances, entry);
        if (entry & kNoCode) return ZlibResult::malformed;
        writer.copy(value, reader.take_value(entry));
    }
    return ZlibResult::needs_input;
}

// A literal, the end of the block, or a copy.
struct Symbol {
    CodeEntry kind = 0;  // 0 for a copy
    uint8_t literal = 0;
    PendingCopy copy;
    uint32_t bits = 0;
};

// The next symbol with all that belongs to it. When it takes more bits than there are, it means
// nothing yet.
Symbol look_at_symbol(const CodeTables& codes, uint64_t bits)
{
    Symbol symbol;
    const auto take = [&](const auto& table, uint32_t root_bits) {
        CodeEntry entry = table[lowest_bits(bits, root_bits)];
        if (entry & kSecondTable) {
            bits >>= bits_to_drop(entry);
            symbol.bits += bits_to_drop(entry);
            entry = table[entry_value(entry) + lowest_bits(bits, code_bits(entry))];
        }
        const size_t value = value_with_extra_bits(entry, bits);
        symbol.kind = entry & (kLiteralCode | kEndOfBlock | kNoCode);
        symbol.bits += bits_to_drop(entry);
        bits >>= bits_to_drop(entry);
        return value;
    };
    const size_t value = take(codes.literals, kLiteralRootBits);
    if (symbol.kind == 0) {
        symbol.copy.length = value;
        symbol.copy.distance = take(codes.distances, kDistanceRootBits);
    } else {
        symbol.literal = uint8_t(value);
    }
    return symbol;
}

}  // namespace

ZlibResult decode_coded_data(const CodeTables& codes, PendingCopy& pending, RingBuffer& input,
                             RingBuffer& output)
{
    for (;;) {
        if (pending.length > 0) {
            const size_t size = std::min(pending.length, output.free_space());
            q5_Buffer_duplicate(output, size, pending.distance);
            pending.length -= size;
            if (pending.length > 0) return ZlibResult::output_full;
        }
        if (input_in_one_piece(input) >= kInputForPass &&
            room_in_one_piece(output) >= kRoomForPass) {
            const ZlibResult result = decode_fast(codes, input, output);
            if (result != ZlibResult::needs_input) return result;
        }

        q5_Buffer_loadBits(input);
        const Symbol symbol = look_at_symbol(codes, input.bits);
        if (symbol.bits > input.bit_count) return ZlibResult::needs_input;
        if (symbol.kind == kNoCode) return ZlibResult::malformed;
        if (symbol.kind == kLiteralCode) {
            if (!q5_Buffer_pushBlock(output, {&symbol.literal, 1})) return ZlibResult::output_full;
        } else {
            pending = symbol.copy;
        }
        q5_Buffer_popBits(input, symbol.bits);
        if (symbol.kind == kEndOfBlock) return ZlibResult::block_finished;
    }
}
