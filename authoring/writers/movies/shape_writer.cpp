/*
 * Writes shapes as bit-packed records: the bounds, then for each part its tables of fills and
 * lines and the edges that refer to them. write_shape drives the whole, and an EdgeWriter made for
 * each part keeps the sizes of its style indexes and the current position in twips. Edges are
 * stored as steps from that position, so they have to be written in order. The form decides
 * whether colours carry alpha and which extra fields appear.
 */
#include "authoring/writers/movies/shape_writer.h"

#include <algorithm>
#include <bit>
#include <stdexcept>

namespace {

// Forms 1 and 2 have no room for alpha, so there it is dropped.
void write_color(ByteWriter& out, uint32_t color, int alpha, int form)
{
    out.rgb(color);
    if (form >= 3) out.number(uint32_t(alpha), 1);
}

// A picture goes before a gradient, and a gradient before a plain colour. write_fill_type chooses
// in the same order, and the two must agree, since the type byte tells a reader which fields
// follow.
void write_fill(ByteWriter& out, const FillLook& fill, int form)
{
    write_fill_type(out, fill);
    if (fill.picture) {
        out.word(fill.picture);
        write_fill_matrix(out, fill);
    } else if (!fill.gradient.empty()) {
        write_fill_matrix(out, fill);
        out.number(uint32_t(fill.gradient.size()), 1);
        for (const RampStop& stop : fill.gradient) {
            out.number(uint32_t(stop.ratio), 1);
            write_color(out, stop.color, stop.alpha, form);
        }
    } else {
        write_color(out, fill.color, fill.alpha, form);
    }
}

void write_styles(ByteWriter& out, const ShapePart& part, int form)
{
    write_style_count(out, part.fills.size());
    for (const FillLook& fill : part.fills) write_fill(out, fill, form);
    write_style_count(out, part.lines.size());
    for (const auto& [width, color] : part.lines) {
        out.word(twips(width));
        if (form == 4) out.word(0);  // round ends and joins
        write_color(out, color, 255, form);
    }
}

}  // namespace

// Index 0 means no style, so the indexes run from 0 to the count itself: 3 styles need 2 bits, 4
// need 3, and an empty table needs none.
EdgeWriter::EdgeWriter(ByteWriter& out, size_t fill_count, size_t line_count)
    : out_(out),
      fill_bits_(int(std::bit_width(fill_count))),
      line_bits_(int(std::bit_width(line_count)))
{
    out_.align();
    out_.bits(fill_bits_, 4);
    out_.bits(line_bits_, 4);
}

// Needs at least one point. The first is only moved to, and its control point is not used here.
void EdgeWriter::write_edges(const Edges& edges)
{
    x_ = twips(edges.points.front().x);
    y_ = twips(edges.points.front().y);
    out_.bits(0b0'01111, 6);  // another line style, both fill styles and place
    out_.signed_fields({x_, y_}, 5);
    out_.bits(edges.left, fill_bits_);
    out_.bits(edges.right, fill_bits_);
    out_.bits(edges.line, line_bits_);
    for (size_t i = 1; i < edges.points.size(); ++i) write_edge(edges.points[i]);
}

// Positions become twips before they are subtracted, so rounding errors do not add up along the
// outline. A straight step of no length writes nothing.
void EdgeWriter::write_edge(const OutlinePoint& point)
{
    const int x = twips(point.x), y = twips(point.y);
    if (point.control) {
        const int control_x = twips(point.control->first), control_y = twips(point.control->second);
        // The end is measured from the control point, not from the start: from (0, 0) by way of
        // (10, 0) to (10, 10) pixels gives 200, 0, 0, 200.
        write_deltas(0b10, {control_x - x_, control_y - y_, x - control_x, y - control_y});
    } else if (x != x_ && y != y_) {
        write_deltas(0b11, {x - x_, y - y_});
    } else if (x != x_ || y != y_) {
        write_deltas(0b11, {x == x_ ? y - y_ : x - x_}, x == x_);
    }
    x_ = x;
    y_ = y;
}

// Two deltas are a line in any direction, one is a level or an upright line.
void EdgeWriter::write_deltas(int kind, std::initializer_list<int> deltas, bool is_upright)
{
    // The width is stored less 2 in four bits, so it lies between 2 and 17. With 17 bits a delta
    // reaches 65535 twips, about 3276 pixels; longer edges must be split by the caller.
    const int width = std::max(2, ByteWriter::signed_width(deltas));
    if (width > 17) throw std::runtime_error("an edge is too long");
    out_.bits(kind, 2);
    out_.bits(width - 2, 4);
    // Only straight edges have this flag; a curve goes directly from the width to its four deltas.
    if (kind == 0b11) out_.bits(deltas.size() == 2, 1);
    if (deltas.size() == 1) out_.bits(is_upright, 1);
    for (const int delta : deltas) out_.bits(delta, width);
}

void write_bounds(ByteWriter& out, const std::vector<ShapePart>& parts)
{
    double x1 = 1e9, y1 = 1e9, x2 = -1e9, y2 = -1e9;
    const auto include = [&](double x, double y, double margin) {
        x1 = std::min(x1, x - margin);
        y1 = std::min(y1, y - margin);
        x2 = std::max(x2, x + margin);
        y2 = std::max(y2, y + margin);
    };
    for (const ShapePart& part : parts) {
        for (const Edges& edges : part.edges) {
            // Line indexes count from 1, and half of the line's width lies on either side of the
            // edge.
            const double margin = edges.line ? part.lines[edges.line - 1].width / 2 : 0;
            for (const OutlinePoint& point : edges.points) {
                include(point.x, point.y, margin);
                if (point.control) include(point.control->first, point.control->second, 0);
            }
        }
    }
    write_rectangle(out, twips(x1), twips(x2), twips(y1), twips(y2));
}

void write_style_count(ByteWriter& out, size_t count)
{
    // 255 in the first byte announces a count of two bytes, so 255 itself needs the long form too:
    // 254 takes one byte, 300 is written as 255 and then 300.
    out.number(uint32_t(std::min<size_t>(count, 255)), 1);
    if (count >= 255) out.number(uint32_t(count), 2);
}

void write_fill_type(ByteWriter& out, const FillLook& fill)
{
    if (fill.picture) return out.number(fill.is_clipped ? 0x41 : 0x40, 1);
    if (!fill.gradient.empty()) return out.number(fill.is_radial ? 0x12 : 0x10, 1);
    out.number(0, 1);
}

void write_fill_matrix(ByteWriter& out, const FillLook& fill)
{
    // To twips: from the pixels of a picture, or from a ramp that reaches 16384 to either side.
    const double unit = fill.picture ? 20 : 20.0 / 16384;
    // With a scale of 50 the ramp's 16384 becomes 50 * 20 = 1000 twips, or 50 pixels to either
    // side. The offset needs no such factor.
    Transform transform = fill.place;
    transform.scale_x *= unit;
    transform.scale_y *= unit;
    write_matrix(out, transform);
}

void write_shape(ByteWriter& out, const std::vector<ShapePart>& parts, int form)
{
    write_bounds(out, parts);
    if (form == 4) {
        write_bounds(out, parts);
        out.number(0, 1);
    }
    for (const ShapePart& part : parts) {
        // The tables of the first part follow the bounds directly; later ones are announced by a
        // record. Indexes begin at 1 again in each part, and their sizes can change, hence a new
        // EdgeWriter.
        if (&part != &parts.front()) out.bits(0b0'10000, 6);  // new styles
        write_styles(out, part, form);
        EdgeWriter edge_writer(out, part.fills.size(), part.lines.size());
        for (const Edges& edges : part.edges) edge_writer.write_edges(edges);
    }
    out.bits(0, 6);
}
