#include "content/inflate/zlib_stream.h"

#include <algorithm>
#include <array>
#include <optional>

#include "content/inflate/dynamic_codes.h"
#include "content/inflate/fixed_codes.h"

namespace {

constexpr int kDeflate = 8;
constexpr int kLargestWindow = 7;

using State = ZlibDecoder::State;

// Each step ends with the next state, or with what the caller has to know.
using StepResult = std::optional<ZlibResult>;
constexpr StepResult kGoOn = std::nullopt;

StepResult go_to(ZlibDecoder& decoder, State state)
{
    decoder.state = state;
    return kGoOn;
}

StepResult finish_block(ZlibDecoder& decoder)
{
    decoder.state = decoder.in_last_block ? State::finished : State::block_header;
    return ZlibResult::block_finished;
}

StepResult read_zlib_header(ZlibDecoder& decoder)
{
    std::array<uint8_t, 2> header;
    if (!q5_Buffer_popBlock(decoder.input, header)) return ZlibResult::needs_input;

    const auto [method, flags] = header;
    const bool is_valid = (method & 15) == kDeflate && method >> 4 <= kLargestWindow &&
                          (method * 256 + flags) % 31 == 0;
    if (!is_valid) return go_to(decoder, State::malformed);
    const bool has_dictionary = flags & 0x20;
    return go_to(decoder, has_dictionary ? State::dictionary_id : State::block_header);
}

// No dictionary is known; what refers to it reads as 0.
StepResult skip_dictionary_id(ZlibDecoder& decoder)
{
    if (!q5_Buffer_forward(decoder.input, 4)) return ZlibResult::needs_input;
    return go_to(decoder, State::block_header);
}

StepResult read_block_header(ZlibDecoder& decoder)
{
    uint32_t header = 0;
    if (!q5_Buffer_readBits(decoder.input, header, 3)) return ZlibResult::needs_input;

    State next = State::malformed;
    switch (header >> 1) {
        case 0:
            next = State::stored_length;
            break;
        case 1:
            decoder.codes = &fixed_code_tables();
            next = State::coded_data;
            break;
        case 2:
            if (!decoder.dynamic_codes) decoder.dynamic_codes = make_owned<DynamicCodes>();
            decoder.codes = &decoder.dynamic_codes->tables;
            next = State::codes;
            break;
    }
    q5_Buffer_popBits(decoder.input, 3);
    decoder.in_last_block = header & 1;
    return go_to(decoder, next);
}

// Stored data begins with a whole byte.
StepResult read_stored_length(ZlibDecoder& decoder)
{
    q5_Buffer_returnBits(decoder.input);
    uint32_t length_and_complement = 0;
    if (!q5_Buffer_pop32Rev(decoder.input, length_and_complement)) return ZlibResult::needs_input;
    q5_Buffer_popBits(decoder.input, decoder.input.bit_count);

    const uint32_t length = length_and_complement & 0xFFFF;
    if (length != (length_and_complement >> 16 ^ 0xFFFF)) return go_to(decoder, State::malformed);
    decoder.stored_bytes_left = length;
    return go_to(decoder, State::stored_data);
}

StepResult copy_stored_data(ZlibDecoder& decoder)
{
    const size_t size =
        std::min({decoder.stored_bytes_left, decoder.input.count, decoder.output.free_space()});
    q5_Buffer_transferFrom(decoder.output, decoder.input, size);
    decoder.stored_bytes_left -= size;
    if (decoder.stored_bytes_left == 0) return finish_block(decoder);
    return decoder.input.count == 0 ? ZlibResult::needs_input : ZlibResult::output_full;
}

StepResult read_codes(ZlibDecoder& decoder)
{
    const ZlibResult result = read_dynamic_codes(*decoder.dynamic_codes, decoder.input);
    if (result == ZlibResult::block_finished) return go_to(decoder, State::coded_data);
    if (result == ZlibResult::malformed) return go_to(decoder, State::malformed);
    return result;
}

StepResult read_coded_data(ZlibDecoder& decoder)
{
    const ZlibResult result =
        decode_coded_data(*decoder.codes, decoder.pending, decoder.input, decoder.output);
    if (result == ZlibResult::block_finished) return finish_block(decoder);
    if (result == ZlibResult::malformed) return go_to(decoder, State::malformed);
    return result;
}

StepResult stay_finished(ZlibDecoder& decoder)
{
    decoder.dynamic_codes = nullptr;
    return ZlibResult::finished;
}

StepResult stay_malformed(ZlibDecoder& decoder)
{
    decoder.dynamic_codes = nullptr;
    return ZlibResult::malformed;
}

}  // namespace

ZlibDecoder::ZlibDecoder(RingBuffer& input, RingBuffer& output) : input(input), output(output) {}

ZlibDecoder::~ZlibDecoder() = default;

ZlibResult q5_ZLIB_decode(ZlibDecoder& decoder)
{
    using Step = StepResult (*)(ZlibDecoder&);
    constexpr Step steps[] = {
        read_zlib_header,   skip_dictionary_id, read_block_header,
        read_stored_length, copy_stored_data,   read_codes,
        read_coded_data,    stay_finished,      stay_malformed,
    };

    // The caller may fill the input ring to the brim before the next call. Bytes that were taken
    // too early must be back in it by then.
    struct ReturnBits {
        RingBuffer& input;
        ~ReturnBits() { q5_Buffer_returnBits(input); }
    } return_bits{decoder.input};

    for (;;) {
        if (const StepResult result = steps[size_t(decoder.state)](decoder)) return *result;
    }
}

bool q5_ZLIB_isFinished(const ZlibDecoder& decoder) { return decoder.state == State::finished; }

Inflated inflate_whole(std::span<const uint8_t> source, std::span<uint8_t> target)
{
    RingBuffer input = RingBuffer::holding(source);
    RingBuffer output = RingBuffer::over(target);
    ZlibDecoder decoder(input, output);
    ZlibResult result = ZlibResult::block_finished;
    while (result == ZlibResult::block_finished) result = q5_ZLIB_decode(decoder);
    return {result, output.count};
}
