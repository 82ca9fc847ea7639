/*
 * Drives zlib's inflate over input that arrives in pieces. The public functions share one path,
 * decode, and differ in the window bits and in where inflate should stop. The first phase sets up
 * a z_stream with the output; further calls only supply input, and any result but call_again ends
 * the stream. Memory failures become results instead of exceptions.
 */
#include "kernel/streams/inflate_blocks.h"

#define ZLIB_CONST
#include <zlib.h>

#include <algorithm>
#include <limits>

namespace {

// No exception may pass through zlib.
void* allocate_for_zlib(void*, uInt count, uInt size)
{
    try {
        return q5a_knlMalloc(size_t{count} * size);
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

void free_for_zlib(void*, void* block) { q5a_knlFree(block); }

uInt count_for_zlib(size_t size)
{
    // zlib counts in uInt, which can be narrower than size_t; a longer span is offered only up to
    // that limit.
    return uInt(std::min<size_t>(size, std::numeric_limits<uInt>::max()));
}

void end_stream(InflateDecoder& decoder)
{
    // inflateEnd has to come first: it frees zlib's inner state, which is reached through the
    // z_stream.
    if (decoder.stream) inflateEnd(decoder.stream.get());
    decoder.stream = nullptr;
}

// Negative window bits mean data without header and check sum. Gives a result of zlib.
int begin_stream(InflateDecoder& decoder, std::span<uint8_t> output, int window_bits)
{
    static uint8_t no_room;  // zlib refuses a null pointer, even for no bytes
    // A first call in the middle of a stream gives up the old one.
    end_stream(decoder);
    try {
        decoder.stream = make_owned<z_stream>();
    } catch (const std::bad_alloc&) {
        return Z_MEM_ERROR;
    }
    z_stream& stream = *decoder.stream;
    stream.zalloc = allocate_for_zlib;
    stream.zfree = free_for_zlib;
    stream.next_out = output.empty() ? &no_room : output.data();
    stream.avail_out = count_for_zlib(output.size());
    return inflateInit2(&stream, window_bits);
}

InflateResult result_of(int zlib_result, InflatePhase phase)
{
    switch (zlib_result) {
        case Z_OK:
        // Z_BUF_ERROR only says that no progress was possible and is not fatal, so it counts like
        // Z_OK: in the last phase the end was missed, else more input may follow.
        case Z_BUF_ERROR:
            return phase == InflatePhase::last ? InflateResult::unfinished
                                               : InflateResult::call_again;
        case Z_STREAM_END:
            return InflateResult::finished;
        case Z_MEM_ERROR:
            return InflateResult::out_of_memory;
        case Z_DATA_ERROR:
            return InflateResult::corrupt;
        default:
            return InflateResult::refused;
    }
}

InflateResult decode(InflateDecoder& decoder, InflateBlock& block, int window_bits, int flush)
{
    // Without a stream only the first phase can go on; a further call after the end gives refused.
    int outcome = decoder.stream ? Z_OK : Z_STREAM_ERROR;
    if (block.phase == InflatePhase::first) {
        outcome = begin_stream(decoder, block.output, window_bits);
    }
    if (outcome == Z_OK) {
        z_stream& stream = *decoder.stream;
        // Input that the previous call left unread is not remembered. If total_input is 100 after
        // 150 bytes were given, the next input must begin at byte 100 of the stream. The output
        // buffer, in contrast, must stay in place through all calls.
        stream.next_in = block.input.data();
        stream.avail_in = count_for_zlib(block.input.size());
        outcome = inflate(&stream, flush);
        // Copied before end_stream destroys the z_stream that holds them.
        block.total_input = stream.total_in;
        block.total_output = stream.total_out;
    }
    const InflateResult result = result_of(outcome, block.phase);
    if (result != InflateResult::call_again) end_stream(decoder);
    return result;
}

}  // namespace

// Defined here because the header only declares z_stream_s, and destroying the owned stream needs
// the full type.
InflateDecoder::InflateDecoder() = default;
InflateDecoder::~InflateDecoder() { end_stream(*this); }

InflateResult q5a_ZLIB_DecodeBlockas(InflateDecoder& decoder, InflateBlock& block)
{
    return decode(decoder, block, MAX_WBITS, Z_NO_FLUSH);
}

Owned<InflateDecoder> q5a_LZ_InitDecoderas()
{
    try {
        return make_owned<InflateDecoder>();
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

InflateResult q5a_KTLZ_DecodeBlockas(InflateDecoder& decoder, InflateBlock& block)
{
    return decode(decoder, block, MAX_WBITS, Z_BLOCK);
}

InflateResult q5a_KTLZ_DecodeTableas(std::span<const uint8_t> block)
{
    constexpr int stopped_behind_tables = 256;  // a bit of z_stream::data_type
    InflateDecoder decoder;
    InflateBlock request;
    request.input = block;
    const InflateResult result = decode(decoder, request, -MAX_WBITS, Z_TREES);
    // This return must precede the access below: decoder.stream still exists only after
    // call_again.
    if (result != InflateResult::call_again) return result;
    // call_again alone may also mean that the input ran out within the tables; the bit shows that
    // inflate stopped right behind them.
    return decoder.stream->data_type & stopped_behind_tables ? result : InflateResult::unfinished;
}
