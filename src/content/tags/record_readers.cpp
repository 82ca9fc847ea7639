/*
 * Reads the small records that tags are built from: headers, rectangles, matrices, colours, colour
 * transforms and filter lists. Most of them are packed in bits, with a field that gives the width
 * of the numbers behind it, so the fields must be read in exactly this order. Readers of packed
 * records align the stream at the end, which lets the caller go on with whole bytes. Filters are
 * only measured and passed over.
 */
#include "content/tags/record_readers.h"

#include "base/numbers.h"

namespace {

int16_t twips_to_pixels(int32_t twips)
{
    // Positive halves round up and negative values are cut towards zero: 30 twips give 2, 29 give
    // 1 and -30 give -1. Results beyond 16 bits are held at the limit.
    return saturate<int16_t>(twips / 20 + (twips % 20 > 9 ? 1 : 0));
}

void read_colour_transform(ContentInputStream& stream, vcolor_transform& transform, bool has_alpha)
{
    // Parts that the flags leave out keep these defaults, so nothing remains from an earlier use
    // of the target.
    transform = {};
    q5a_cisAlign(stream);
    const bool has_additions = q5a_cisGetUBits(stream, 1);
    const bool has_multipliers = q5a_cisGetUBits(stream, 1);
    // One width serves all multipliers and additions. The multipliers come first, although their
    // flag is the second.
    const uint32_t bits = q5a_cisGetUBits(stream, 4);
    if (has_multipliers) {
        transform.red_multiplier = int16_t(q5a_cisGetSBits(stream, bits));
        transform.green_multiplier = int16_t(q5a_cisGetSBits(stream, bits));
        transform.blue_multiplier = int16_t(q5a_cisGetSBits(stream, bits));
        // Alpha is read only where the record has it; otherwise its bits would be taken from the
        // additions or from what follows.
        if (has_alpha) transform.alpha_multiplier = int16_t(q5a_cisGetSBits(stream, bits));
    }
    if (has_additions) {
        transform.red_addition = int16_t(q5a_cisGetSBits(stream, bits));
        transform.green_addition = int16_t(q5a_cisGetSBits(stream, bits));
        transform.blue_addition = int16_t(q5a_cisGetSBits(stream, bits));
        if (has_alpha) transform.alpha_addition = int16_t(q5a_cisGetSBits(stream, bits));
    }
    q5a_cisAlign(stream);
}

// How many bytes of a filter follow its id. Unknown filters count as drop shadows.
int64_t filter_size(ContentInputStream& stream, uint8_t id)
{
    constexpr int64_t drop_shadow = 23, blur = 9, glow = 15, bevel = 27, colour_matrix = 80;
    switch (id) {
        case 1:
            return blur;
        case 2:
            return glow;
        case 3:
            return bevel;
        case 4:
        case 7: {  // gradients: a colour and a ratio for each stop
            const int64_t stops = q5a_cisReadByte(stream);
            // The byte with the number of stops is already consumed and not part of the result: 3
            // stops leave 3 * 5 + 19 = 34 bytes.
            return stops * 5 + 19;
        }
        case 5: {  // convolution
            const int64_t width = q5a_cisReadByte(stream);
            const int64_t height = q5a_cisReadByte(stream);
            // Both dimensions are consumed by now; a 3 by 3 matrix leaves 9 * 4 + 13 = 49 bytes.
            return width * height * 4 + 13;
        }
        case 6:
            return colour_matrix;
        default:
            return drop_shadow;
    }
}

}  // namespace

uint16_t q5_parserGetRecHeader(ContentInputStream& stream, uint8_t& short_length)
{
    const uint16_t word = q5a_cisReadWord(stream);
    // The low six bits are the length and the ten above them the code: 1669 is 26 * 64 + 5, so
    // code 26 and length 5.
    short_length = word & 63;
    return word >> 6;
}

uint32_t q5_parserReadRect(ContentInputStream& stream, vrect& rectangle)
{
    const uint32_t bits = q5a_cisGetUBits(stream, 5);
    rectangle.x1 = twips_to_pixels(q5a_cisGetSBits(stream, bits));
    rectangle.x2 = twips_to_pixels(q5a_cisGetSBits(stream, bits));
    rectangle.y1 = twips_to_pixels(q5a_cisGetSBits(stream, bits));
    rectangle.y2 = twips_to_pixels(q5a_cisGetSBits(stream, bits));
    q5a_cisAlign(stream);
    // The result leaves out the padding: with 15 bits for each number it is 65, though a stream
    // that began on a byte moves on by 72.
    return 5 + 4 * bits;
}

uint32_t q5_parserReadVsRect(ContentInputStream& stream, vsrect& rectangle)
{
    const uint32_t bits = q5a_cisGetUBits(stream, 5);
    rectangle.x1 = twips_to_units(q5a_cisGetSBits(stream, bits));
    rectangle.x2 = twips_to_units(q5a_cisGetSBits(stream, bits));
    rectangle.y1 = twips_to_units(q5a_cisGetSBits(stream, bits));
    rectangle.y2 = twips_to_units(q5a_cisGetSBits(stream, bits));
    q5a_cisAlign(stream);
    return 5 + 4 * bits;
}

uint32_t q5_parserReadMatrix(ContentInputStream& stream, vmatrix& matrix)
{
    matrix = {};
    uint32_t bits_read = 7;  // both flags and the size of the translation
    q5a_cisAlign(stream);
    if (q5a_cisGetUBits(stream, 1)) {
        const uint32_t bits = q5a_cisGetUBits(stream, 5);
        matrix.a = q5a_cisGetSBits(stream, bits);
        matrix.d = q5a_cisGetSBits(stream, bits);
        bits_read += 5 + 2 * bits;
    }
    if (q5a_cisGetUBits(stream, 1)) {
        const uint32_t bits = q5a_cisGetUBits(stream, 5);
        matrix.b = q5a_cisGetSBits(stream, bits);
        matrix.c = q5a_cisGetSBits(stream, bits);
        bits_read += 5 + 2 * bits;
    }
    const uint32_t bits = q5a_cisGetUBits(stream, 5);
    matrix.tx = twips_to_units(q5a_cisGetSBits(stream, bits));
    matrix.ty = twips_to_units(q5a_cisGetSBits(stream, bits));
    q5a_cisAlign(stream);
    // Without scale and rotation, a translation of 10 bits for each number gives 7 + 20 = 27. The
    // padding is not counted.
    return bits_read + 2 * bits;
}

void q5_parserGetResVsRect(ContentInputStream& stream, ActorTypeCode type, vsrect& rectangle)
{
    const PositionScope back(stream);
    // For other types the rectangle stays as the caller passed it.
    if (is_shape(type)) q5_parserReadVsRect(stream, rectangle);
}

uint32_t read_colour(ContentInputStream& stream)
{
    // Each byte has a statement of its own because the order of reads within one expression would
    // not be fixed. Bytes 1, 2, 3 give 0x010203.
    const uint32_t red = q5a_cisReadByte(stream);
    const uint32_t green = q5a_cisReadByte(stream);
    const uint32_t blue = q5a_cisReadByte(stream);
    return red << 16 | green << 8 | blue;
}

void q5_parserReadCxForm(ContentInputStream& stream, vcolor_transform& transform)
{
    read_colour_transform(stream, transform, false);
}

void q5_parserReadCxFormAlpha(ContentInputStream& stream, vcolor_transform& transform)
{
    read_colour_transform(stream, transform, true);
}

void q5_parserSkipFilterList(ContentInputStream& stream, uint32_t filter_count)
{
    for (; filter_count > 0; --filter_count) {
        const uint8_t id = q5a_cisReadByte(stream);
        // Measuring may itself consume bytes, so it has to come before the seek, which counts from
        // the position it leaves.
        const int64_t size = filter_size(stream, id);
        q5a_cisSeek(stream, size, SeekOrigin::current);
    }
}

void q5_parserGetResRect(ContentInputStream& stream, ActorTypeCode type, vrect& rectangle)
{
    const PositionScope back(stream);
    if (is_shape(type)) q5_parserReadRect(stream, rectangle);
}
