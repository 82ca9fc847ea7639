/*
 * Writes a morph shape: pairs of styles for start and end, then the two outlines. The styles and
 * the start outline are built apart, because their size has to stand before them. Styles are
 * walked by the indexes of the start, so the end needs at least as many fills, lines and gradient
 * stops.
 */
#include "authoring/writers/movies/morph_writer.h"

#include "authoring/writers/movies/shape_writer.h"

namespace {

enum Tag { kDefineMorphShape = 46, kDefineMorphShape2 = 84 };

void write_fills(ByteWriter& out, const FillLook& start, const FillLook& end)
{
    write_fill_type(out, start);
    // The start alone decides the kind of fill; a plain colour has no matrix.
    if (!start.picture && start.gradient.empty()) {
        out.rgba(start.color, start.alpha);
        out.rgba(end.color, end.alpha);
        return;
    }
    if (start.picture) out.word(start.picture);
    write_fill_matrix(out, start);
    write_fill_matrix(out, end);
    if (start.picture) return;
    out.number(uint32_t(start.gradient.size()), 1);
    for (size_t i = 0; i < start.gradient.size(); ++i) {
        for (const RampStop& stop : {start.gradient[i], end.gradient[i]}) {
            out.number(uint32_t(stop.ratio), 1);
            out.rgba(stop.color, stop.alpha);
        }
    }
}

void write_lines(ByteWriter& out, const LineLook& start, const LineLook& end, int form)
{
    out.word(twips(start.width));
    out.word(twips(end.width));
    if (form == 2) out.append({0x20, 0, 0, 3});  // mitred joins, and their limit
    out.rgba(start.color, 255);
    out.rgba(end.color, 255);
}

void write_outline(ByteWriter& out, const ShapePart& part)
{
    EdgeWriter edge_writer(out, part.fills.size(), part.lines.size());
    for (const Edges& edges : part.edges) edge_writer.write_edges(edges);
    edge_writer.write_end();
}

}  // namespace

int define_morph(MovieWriter& movie, const ShapePart& start, const ShapePart& end, int form)
{
    ByteWriter first;
    write_style_count(first, start.fills.size());
    for (size_t i = 0; i < start.fills.size(); ++i)
        write_fills(first, start.fills[i], end.fills[i]);
    write_style_count(first, start.lines.size());
    for (size_t i = 0; i < start.lines.size(); ++i)
        write_lines(first, start.lines[i], end.lines[i], form);
    write_outline(first, start);

    const int character = movie.next_character();
    ByteWriter out;
    out.word(character);
    // Form 2 has two pairs of bounds; both get the same values.
    for (int pairs = form; pairs > 0; --pairs) {
        write_bounds(out, {start});
        write_bounds(out, {end});
    }
    if (form == 2) out.number(0, 1);
    // Tells how far behind this field the end outline begins, so that a reader can jump there.
    out.number(uint32_t(first.bytes.size()), 4);
    out.append(first.bytes);
    // The end outline brings no styles of its own; its edges use the pairs written above.
    write_outline(out, end);
    movie.tag(form == 2 ? kDefineMorphShape2 : kDefineMorphShape, out.bytes);
    return character;
}
