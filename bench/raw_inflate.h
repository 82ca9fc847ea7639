// The installed zlib as a yardstick for inflating. It leaves out the checksum, as the engine does.

#pragma once

#include <zlib.h>

#include <cstdint>
#include <cstdlib>
#include <span>

inline void inflate_raw(std::span<const uint8_t> stream, std::span<uint8_t> target)
{
    constexpr size_t header_size = 2;
    z_stream zlib = {};
    zlib.next_in = const_cast<Bytef*>(stream.data() + header_size);
    zlib.avail_in = uInt(stream.size() - header_size);
    zlib.next_out = target.data();
    zlib.avail_out = uInt(target.size());
    inflateInit2(&zlib, -MAX_WBITS);
    if (inflate(&zlib, Z_FINISH) != Z_STREAM_END) std::abort();
    inflateEnd(&zlib);
}
