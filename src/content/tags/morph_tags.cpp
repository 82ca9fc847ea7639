// DefineMorphShape in its two forms. Each style is stored with its start and its end side by side;
// the two outlines follow each other.

#include "content/characters/morph_payload.h"
#include "content/tags/record_readers.h"
#include "content/tags/shape_records.h"
#include "content/tags/style_reader.h"

namespace {

using Step = ShapeRecords::Step;
using LookPair = std::pair<StyleLook, StyleLook>;

// Holds references only, so it must not outlive the call that it is made for. Reading through it
// moves the caller's stream.
struct MorphSource {
    TagParser& parser;
    ContentInputStream& stream;
    const Tag& tag;
    bool is_second_form;
};

template <class Coloured>
void read_rgba(ContentInputStream& stream, Coloured& target)
{
    target.colour = read_colour(stream);
    target.alpha = q5a_cisReadByte(stream);
}

// The order is all four bytes of the start, then all four of the end.
LookPair read_solids(ContentInputStream& stream)
{
    SolidFill start, end;
    read_rgba(stream, start);
    read_rgba(stream, end);
    return {start, end};
}

LookPair read_gradients(ContentInputStream& stream, FillType type)
{
    GradientFill start, end;
    // Both matrices stand before the first stop, so they need a loop of their own. A focal
    // gradient counts as radial here.
    for (GradientFill* const gradient : {&start, &end}) {
        gradient->is_radial = type != FillType::linear;
        gradient->matrix = read_gradient_matrix(stream, gradient->is_radial);
    }
    // Only the low four bits are the count, which allows up to 15 stops. Each turn adds one stop
    // to both gradients, so the two lists stay equally long and stops with the same index belong
    // together.
    for (int count = q5a_cisReadByte(stream) & 15; count > 0; --count) {
        for (GradientFill* const gradient : {&start, &end}) {
            GradientStop& stop = gradient->stops.emplace_back();
            stop.ratio = q5a_cisReadByte(stream);
            read_rgba(stream, stop);
        }
    }
    // These four bytes are not kept, but they have to be consumed so that the next style is read
    // from its first byte.
    if (type == FillType::focal) q5a_cisReadDWord(stream);
    return {std::move(start), std::move(end)};
}

LookPair read_bitmaps(ContentInputStream& stream, bool is_clipped)
{
    BitmapFill start;
    start.is_clipped = is_clipped;
    start.picture_id = q5a_cisReadWord(stream);
    // The copy is made after the picture and the clipping are set and before a matrix is read:
    // both ends share the picture, and each gets its own matrix.
    BitmapFill end = start;
    start.matrix = read_bitmap_matrix(stream);
    end.matrix = read_bitmap_matrix(stream);
    return {start, end};
}

LookPair read_fills(const MorphSource& source)
{
    const FillType type = read_fill_type(source.stream);
    switch (type) {
        case FillType::solid:
            return read_solids(source.stream);
        case FillType::linear:
        case FillType::radial:
        case FillType::focal:
            return read_gradients(source.stream, type);
        case FillType::repeating_bitmap:
        case FillType::clipped_bitmap:
            return read_bitmaps(source.stream, type == FillType::clipped_bitmap);
        default:
            // The empty pair still takes a place in the table, so the styles behind it keep their
            // indices.
            return {};
    }
}

// A line with a fill is black.
LookPair read_lines(const MorphSource& source)
{
    StrokeLook start, end;
    for (StrokeLook* const line : {&start, &end}) {
        // Both widths come before the colours. The division is done in float, so that parts of a
        // pixel are kept.
        line->width = float(twips_to_units(q5a_cisReadWord(source.stream))) / kUnitsPerPixel;
    }
    // The question is put to the stream only in the second form; in the first, the colours follow
    // the widths directly.
    if (source.is_second_form && read_line_has_fill(source.stream)) {
        // The fill is read just to get past it, and its looks are dropped.
        read_fills(source);
    } else {
        read_rgba(source.stream, start);
        read_rgba(source.stream, end);
    }
    return {start, end};
}

// False when the tag ends before the table does.
bool read_table(const MorphSource& source, MorphPayload& morph,
                LookPair (*read)(const MorphSource&))
{
    for (uint16_t count = read_style_count(source.stream); count > 0; --count) {
        // Tested before each style, so a count that is too large for the tag stops here instead of
        // growing the tables further.
        if (bytes_left(source.stream, source.tag) <= 0) return false;
        auto [start, end] = read(source);
        // One style goes to each list, so an index means the same style at the start and at the
        // end.
        morph.start_styles.push_back(std::move(start));
        morph.end_styles.push_back(std::move(end));
    }
    return true;
}

bool q5_parserReadMorphFillStyles(const MorphSource& source, MorphPayload& morph)
{
    const bool is_whole = read_table(source, morph, read_fills);
    // Fills and lines share the lists, and this count is the border between them. It must be taken
    // before the lines are added: with 3 fills and 2 lines it is 3, and the first line has index
    // 3.
    morph.fill_count = uint32_t(morph.start_styles.size());
    return is_whole;
}

bool q5_parserReadMorphLineStyles(const MorphSource& source, MorphPayload& morph)
{
    return read_table(source, morph, read_lines);
}

// False when the tag ends before the outline does.
bool read_outline(const MorphSource& source, Vector<CurveRecord>& curves, Vector<StyleRun>& runs)
{
    ShapeRecords records(source.stream, source.tag.end);
    runs.emplace_back();  // of the edges before the first choice
    for (Step step = records.next(); step != Step::end; step = records.next()) {
        if (step == Step::cut) return false;
        if (step == Step::edge) curves.push_back(records.edge());
        if (step == Step::styles) runs.push_back(records.styles());
        // A run ends at the number of edges read so far. Two edges, a choice of styles and three
        // more edges give runs that end at 2 and 5.
        runs.back().end = uint32_t(curves.size());
    }
    return true;
}

// The end has the styles of the start, and as many edges: those that it lacks are points.
bool q5_parserReadMorphShapeRecords(const MorphSource& source, MorphPayload& morph)
{
    Vector<StyleRun> unused;
    if (!read_outline(source, morph.start_curves, morph.runs)) return false;
    if (!read_outline(source, morph.end_curves, unused)) return false;
    const vspoint last = morph.end_curves.empty() ? vspoint{} : morph.end_curves.back().end;
    // If the start has 5 edges and the end 3, two points are added where the end's last edge
    // stops. If the end has more edges than the start, the surplus is cut off. The run ends taken
    // from the start thus fit both lists.
    morph.end_curves.resize(morph.start_curves.size(), {true, last, last, last});
    return true;
}

int32_t define_morph(const MorphSource& source)
{
    auto& [parser, stream, tag, is_second_form] = source;
    const uint16_t id = q5a_cisReadWord(stream);
    if (q5_parserResource(parser, tag, id, ActorTypeCode::morph_shape)) return kSuccess;

    const auto morph = make_character<MorphPayload>(ActorTypeCode::morph_shape);
    q5_parserReadVsRect(stream, morph->start_bounds);
    q5_parserReadVsRect(stream, morph->end_bounds);
    if (is_second_form) {
        vsrect bounds_without_lines;
        q5_parserReadVsRect(stream, bounds_without_lines);
        // The second form has two more rectangles and a byte here. None of them is kept, but the
        // styles begin only behind them.
        q5_parserReadVsRect(stream, bounds_without_lines);
        q5a_cisReadByte(stream);
    }
    // The offset is not needed, because the second outline is read straight after the first.
    q5a_cisReadDWord(stream);  // where the second outline begins

    if (!q5_parserReadMorphFillStyles(source, *morph)) return kMalformedData;
    if (!q5_parserReadMorphLineStyles(source, *morph)) return kMalformedData;
    if (!q5_parserReadMorphShapeRecords(source, *morph)) return kMalformedData;
    return enter_definition(parser, stream, tag, id, as_character(morph));
}

}  // namespace

int32_t q5_parserResShapeMorph(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    return define_morph({parser, stream, tag, false});
}

int32_t q5_parserResV8ExtMorphShape(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    return define_morph({parser, stream, tag, true});
}
