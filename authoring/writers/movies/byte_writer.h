// The numbers, bit fields and records of which tags are made.

#pragma once

#include <cmath>
#include <cstdint>
#include <string_view>
#include <vector>

#include "authoring/writers/movies/movie_writer.h"

// A twip is a twentieth of a pixel: 1.5 pixels give 30.
inline int twips(double pixels) { return int(std::lround(pixels * 20)); }

// Bytes in little-endian order and bit fields from the highest bit on.
class ByteWriter {
public:
    std::vector<uint8_t> bytes;

    // size is 1 to 4 bytes; higher bytes of the value are dropped. 0x1234 in 2 bytes is written as
    // 34 12.
    void number(uint32_t value, int size)
    {
        align();
        for (int i = 0; i < size; ++i) bytes.push_back(uint8_t(value >> (8 * i)));
    }
    void text(std::string_view text)
    {
        align();
        bytes.insert(bytes.end(), text.begin(), text.end());
        bytes.push_back(0);
    }
    void append(const std::vector<uint8_t>& other)
    {
        align();
        bytes.insert(bytes.end(), other.begin(), other.end());
    }
    // Continues in the last byte while it has free bits, so fields of successive calls share bytes
    // until something aligns. The two bits 01 in a new byte make it 0x40. Negative values come out
    // in two's complement.
    void bits(int64_t value, int count)
    {
        for (int bit = count - 1; bit >= 0; --bit) {
            if (free_bits_ == 0) {
                bytes.push_back(0);
                free_bits_ = 8;
            }
            --free_bits_;
            bytes.back() |= uint8_t((value >> bit & 1) << free_bits_);
        }
    }
    // Several signed fields of one width, which stands before them.
    void signed_fields(std::initializer_list<int> values, int width_of_count)
    {
        // The width itself must fit in width_of_count bits, as bits keeps only the low ones: with
        // 4, it is at most 15.
        const int width = signed_width(values);
        bits(width, width_of_count);
        for (const int value : values) bits(value, width);
    }
    void rgb(uint32_t color)
    {
        for (int shift : {16, 8, 0}) number(color >> shift & 0xFF, 1);
    }
    void rgba(uint32_t color, int alpha)
    {
        rgb(color);
        number(uint32_t(alpha), 1);
    }
    void word(int value) { number(uint32_t(value), 2); }
    // Writes nothing; the bits left in the last byte stay 0 and the next field begins a new one.
    void align() { free_bits_ = 0; }

    // The least width, sign bit included, that holds all the values: 255 needs 9 bits, 256 needs
    // 10, and zeros alone give 1.
    static int signed_width(std::initializer_list<int> values)
    {
        int width = 1;
        for (const int value : values) {
            while (value < -(int64_t{1} << (width - 1)) || value >= int64_t{1} << (width - 1))
                ++width;
        }
        return width;
    }

private:
    int free_bits_ = 0;
};

void write_matrix(ByteWriter& out, const Transform& transform);

// In twips.
void write_rectangle(ByteWriter& out, int x1, int x2, int y1, int y2);

// As a zlib stream.
std::vector<uint8_t> compressed(const std::vector<uint8_t>& bytes);
