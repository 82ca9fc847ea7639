/*
 * Reads the fill and line tables of shapes and appends each style to the one list of the
 * sub-shape. The type of the shape decides whether colours carry alpha and which form a line has;
 * a byte in front of each fill decides how the rest of it is read. Nothing in a style tells its
 * length, so a reader has to consume even the fields it drops, or the next style starts at the
 * wrong byte. Morph shapes share the helpers at the end.
 */
#include "content/tags/style_reader.h"

#include "content/library/resource_cache.h"
#include "content/tags/record_readers.h"

namespace {

constexpr int32_t kTwipsInPixel = 20;

uint8_t read_alpha(const ShapeSource& source)
{
    return source.has_alpha() ? q5a_cisReadByte(source.stream) : 255;
}

// Paints measure in pixels, the matrix of a fill begins at twips.
vmatrix read_fill_matrix(ContentInputStream& stream, int32_t scale)
{
    vmatrix matrix;
    q5_parserReadMatrix(stream, matrix);
    // The division comes first and drops the remainder: with scale 1, a cell of 50 becomes 2. The
    // offsets are left as q5_parserReadMatrix gives them.
    for (VFIXED* const cell : {&matrix.a, &matrix.b, &matrix.c, &matrix.d}) {
        *cell = *cell / kTwipsInPixel * scale;
    }
    return matrix;
}

GradientFill read_gradient(const ShapeSource& source, bool is_radial, bool has_focus)
{
    constexpr uint8_t first_with_spread_mode = 8;
    ContentInputStream& stream = source.stream;
    GradientFill gradient;
    gradient.is_radial = is_radial;
    gradient.matrix = read_gradient_matrix(stream, is_radial);

    const uint8_t count = q5a_cisReadByte(stream);
    const uint8_t version = q5_cacheGetSWFVersion(source.parser.cache, source.parser.pool_index);
    // From version 8 on, or with a focus, only the low four bits are the count, so 0x43 means 3
    // stops; otherwise the whole byte counts, and 0x43 means 67.
    gradient.stops.resize(version >= first_with_spread_mode || has_focus ? count & 15 : count);
    for (GradientStop& stop : gradient.stops) {
        stop.ratio = q5a_cisReadByte(stream);
        stop.colour = read_colour(stream);
        stop.alpha = read_alpha(source);
    }
    // The focal point is dropped, and read only to get to the next style.
    if (has_focus) q5a_cisReadWord(stream);
    return gradient;
}

BitmapFill read_bitmap_fill(const ShapeSource& source, bool is_clipped)
{
    constexpr VFIXED tolerance = 63;
    TagParser& parser = source.parser;
    const uint16_t id = q5a_cisReadWord(source.stream);
    BitmapFill fill;
    fill.is_clipped = is_clipped;
    fill.matrix = read_bitmap_matrix(source.stream);
    for (VFIXED* const scale : {&fill.matrix.a, &fill.matrix.d}) {
        // One plus 40 becomes exactly one, one plus 64 stays as it is.
        if (std::abs(*scale - kFixedOne) <= tolerance) *scale = kFixedOne;
    }
    fill.picture = q5_cacheGetResource<ImagePayload>(parser.cache, id, parser.pool_index);
    return fill;
}

// Of an unknown kind of fill only the type is read, and it draws nothing.
StyleLook read_fill(const ShapeSource& source)
{
    const FillType type = read_fill_type(source.stream);
    switch (type) {
        case FillType::solid: {
            SolidFill fill;
            fill.colour = read_colour(source.stream);
            fill.alpha = read_alpha(source);
            return fill;
        }
        case FillType::linear:
        case FillType::radial:
        case FillType::focal:
            // A focal gradient is kept as a radial one.
            return read_gradient(source, type != FillType::linear, type == FillType::focal);
        case FillType::repeating_bitmap:
        case FillType::clipped_bitmap:
            return read_bitmap_fill(source, type == FillType::clipped_bitmap);
        default:
            return {};
    }
}

float read_line_width(ContentInputStream& stream)
{
    // A width of 30 twips gives 1.5 pixels.
    return float(q5a_cisReadWord(stream)) / kTwipsInPixel;
}

StrokeLook read_line(const ShapeSource& source)
{
    StrokeLook line;
    line.width = read_line_width(source.stream);
    line.colour = read_colour(source.stream);
    line.alpha = read_alpha(source);
    return line;
}

// The newest form. A line with a fill is black.
StrokeLook read_wide_line(const ShapeSource& source)
{
    ContentInputStream& stream = source.stream;
    StrokeLook line;
    line.width = read_line_width(stream);
    if (read_line_has_fill(stream)) {
        // Read for its length alone: the look is thrown away and the colour keeps its default.
        read_fill(source);
    } else {
        line.colour = read_colour(stream);
        // Only shape4 gets here, and its colours have alpha, so has_alpha() need not be asked.
        line.alpha = q5a_cisReadByte(stream);
    }
    return line;
}

// Reads as many styles as the table says. Each takes at least a byte.
template <class ReadStyle>
bool read_table(const ShapeSource& source, SubShape& sub_shape, ReadStyle read_style)
{
    for (uint16_t count = read_style_count(source.stream); count > 0; --count) {
        // Checked before each style, so a count of 65535 in a short tag stops where the tag does.
        // Styles read up to then stay in the sub-shape. What the last style reads too much shows
        // only in the caller's later checks.
        if (bytes_left(source.stream, source.tag) <= 0) return false;
        add_style(sub_shape, read_style(source));
    }
    return true;
}

}  // namespace

bool q5_parserReadFillStyles(const ShapeSource& source, SubShape& sub_shape)
{
    return read_table(source, sub_shape, read_fill);
}

bool q5_parserReadLineStyles(const ShapeSource& source, SubShape& sub_shape)
{
    // Lines go behind the fills in the same list; the caller notes the number of fills in between,
    // to tell the two apart.
    const bool is_wide = source.type == ActorTypeCode::shape4;
    return read_table(source, sub_shape, is_wide ? read_wide_line : read_line);
}

// ---- What the tables of morph shapes have too

uint16_t read_style_count(ContentInputStream& stream)
{
    constexpr uint16_t wide_count_follows = 255;
    const uint16_t count = q5a_cisReadByte(stream);
    // 254 is still a count itself; 255 says that the count follows in 16 bits.
    return count == wide_count_follows ? q5a_cisReadWord(stream) : count;
}

FillType read_fill_type(ContentInputStream& stream)
{
    // 0x42 and 0x43 are taken as 0x40 and 0x41, so the difference is lost here. A code that is not
    // listed gives unknown.
    constexpr std::pair<uint8_t, FillType> types[] = {
        {0x00, FillType::solid},
        {0x10, FillType::linear},
        {0x12, FillType::radial},
        {0x13, FillType::focal},
        {0x40, FillType::repeating_bitmap},
        {0x41, FillType::clipped_bitmap},
        {0x42, FillType::repeating_bitmap},
        {0x43, FillType::clipped_bitmap},
    };
    const uint8_t stored = q5a_cisReadByte(stream);
    for (const auto& [code, type] : types) {
        if (code == stored) return type;
    }
    return FillType::unknown;
}

vmatrix read_gradient_matrix(ContentInputStream& stream, bool is_radial)
{
    constexpr int32_t linear_scale = 128, radial_scale = 64;
    // A cell of 100 comes to 640 for a linear gradient and to 320 for a radial one.
    return read_fill_matrix(stream, is_radial ? radial_scale : linear_scale);
}

vmatrix read_bitmap_matrix(ContentInputStream& stream) { return read_fill_matrix(stream, 1); }

bool read_line_has_fill(ContentInputStream& stream)
{
    constexpr uint32_t miter_join = 2;
    q5a_cisSkipBits(stream, 2);  // the cap at the start
    const uint32_t join = q5a_cisGetUBits(stream, 2);
    const bool has_fill = q5a_cisGetUBits(stream, 1);
    // 2 + 2 + 1 + 11 bits are two whole bytes, so the stream is at a byte again for the word that
    // a miter join adds.
    q5a_cisSkipBits(stream, 11);
    if (join == miter_join) q5a_cisReadWord(stream);
    return has_fill;
}
