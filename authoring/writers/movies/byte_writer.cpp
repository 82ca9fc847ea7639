/*
 * Writes the matrix and rectangle records, which begin and end on a byte border, and packs bytes
 * with zlib.
 */
#include "authoring/writers/movies/byte_writer.h"

#include <zlib.h>

#include <numbers>
#include <stdexcept>

void write_matrix(ByteWriter& out, const Transform& t)
{
    const double angle = t.rotation * std::numbers::pi / 180;
    // 16.16 fixed point: a scale of 0.5 becomes 32768.
    const auto fixed = [](double value) { return int(std::lround(value * 65536)); };
    out.align();
    out.bits(1, 1);
    out.signed_fields({fixed(std::cos(angle) * t.scale_x), fixed(std::cos(angle) * t.scale_y)}, 5);
    out.bits(1, 1);
    out.signed_fields({fixed(std::sin(angle) * t.scale_x), fixed(-std::sin(angle) * t.scale_y)}, 5);
    out.signed_fields({twips(t.x), twips(t.y)}, 5);
    out.align();
}

void write_rectangle(ByteWriter& out, int x1, int x2, int y1, int y2)
{
    out.align();
    out.signed_fields({x1, x2, y1, y2}, 5);
    out.align();
}

std::vector<uint8_t> compressed(const std::vector<uint8_t>& bytes)
{
    // compressBound gives the largest size the result can have; compress then sets size to the
    // real one, to which the vector is cut.
    uLongf size = compressBound(uLong(bytes.size()));
    std::vector<uint8_t> result(size);
    if (compress(result.data(), &size, bytes.data(), uLong(bytes.size())) != Z_OK) {
        throw std::runtime_error("the bytes cannot be compressed");
    }
    result.resize(size);
    return result;
}
