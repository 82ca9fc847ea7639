/*
 * Decodes bit-packed outline records one at a time into edges and chosen styles. The head of a
 * record picks its reader, which updates the pen, the edge or the styles, and these carry over to
 * the next record. When a record brings tables, the caller reads them and then calls
 * continue_behind_tables() before next(), since the widths of the indexes change there.
 */
#include "content/tags/shape_records.h"

#include "content/tags/record_readers.h"

namespace {

// The bits of a record's head.
enum EdgeHead : uint32_t { kSize = 15, kIsStraight = 16, kIsEdge = 32 };
enum ChangeHead : uint32_t { kMove = 1, kFill0 = 2, kFill1 = 4, kLine = 8, kNewTables = 16 };

// The stream counts styles from 1, and 0 is none.
uint16_t read_style_index(ContentInputStream& stream, uint32_t bits)
{
    // A stored 0 wraps to 65535, a stored 1 becomes 0.
    return uint16_t(q5a_cisGetUBits(stream, bits) - 1);
}

}  // namespace

ShapeRecords::ShapeRecords(ContentInputStream& stream, int64_t limit)
    : stream_(stream), limit_(limit)
{
    read_index_sizes();
}

ShapeRecords::Step ShapeRecords::next()
{
    Step step = Step::edge;
    head_ = q5a_cisGetUBits(stream_, 6);
    if (head_ == 0) {
        step = Step::end;
    } else if (!(head_ & kIsEdge)) {
        step = read_style_change();
    } else if (head_ & kIsStraight) {
        read_straight_edge((head_ & kSize) + 2);
    } else {
        read_curved_edge((head_ & kSize) + 2);
    }
    // Checked after the read, so even an end record that crosses the limit counts as cut.
    return q5a_cisGetCurPos(stream_) > limit_ ? Step::cut : step;
}

bool ShapeRecords::brings_tables() const { return head_ & kNewTables; }

void ShapeRecords::continue_behind_tables()
{
    // head_ is still that of the record that brought the tables: an index it set already refers to
    // the new ones, the others would point into the old.
    if (!(head_ & kFill0)) styles_.fill0 = kNoStyle;
    if (!(head_ & kFill1)) styles_.fill1 = kNoStyle;
    if (!(head_ & kLine)) styles_.line = kNoStyle;
    read_index_sizes();
}

vspoint ShapeRecords::Pen::in_units() const { return {twips_to_units(x), twips_to_units(y)}; }

void ShapeRecords::read_index_sizes()
{
    q5a_cisAlign(stream_);
    fill_index_bits_ = q5a_cisGetUBits(stream_, 4);
    line_index_bits_ = q5a_cisGetUBits(stream_, 4);
}

ShapeRecords::Step ShapeRecords::read_style_change()
{
    if (head_ & kMove) {
        // A move counts from the origin, not from where the pen stands.
        pen_ = {};
        move_pen(q5a_cisGetUBits(stream_, 5));
    }
    if (head_ & kFill0) styles_.fill0 = read_style_index(stream_, fill_index_bits_);
    if (head_ & kFill1) styles_.fill1 = read_style_index(stream_, fill_index_bits_);
    if (head_ & kLine) styles_.line = read_style_index(stream_, line_index_bits_);
    return head_ & (kFill0 | kFill1 | kLine) ? Step::styles : Step::move;
}

void ShapeRecords::read_straight_edge(uint32_t bits)
{
    const Pen from = pen_;
    const bool is_general = q5a_cisGetUBits(stream_, 1);
    if (is_general) {
        move_pen(bits);
    } else {
        const bool is_vertical = q5a_cisGetUBits(stream_, 1);
        (is_vertical ? pen_.y : pen_.x) += q5a_cisGetSBits(stream_, bits);
    }
    // Halved in twips, before the conversion: from 0 to 5 the middle is 2.
    const Pen middle = {from.x + ((pen_.x - from.x) >> 1), from.y + ((pen_.y - from.y) >> 1)};
    edge_ = {true, from.in_units(), middle.in_units(), pen_.in_units()};
}

void ShapeRecords::read_curved_edge(uint32_t bits)
{
    edge_.is_straight = false;
    edge_.start = pen_.in_units();
    // The control point is relative to the start, the end to the control point.
    move_pen(bits);
    edge_.control = pen_.in_units();
    move_pen(bits);
    edge_.end = pen_.in_units();
}

void ShapeRecords::move_pen(uint32_t bits)
{
    pen_.x += q5a_cisGetSBits(stream_, bits);
    pen_.y += q5a_cisGetSBits(stream_, bits);
}
