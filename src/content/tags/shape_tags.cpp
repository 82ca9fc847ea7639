// DefineShape in its four forms.

#include "content/library/resource_cache.h"
#include "content/shapes/edge_chains.h"
#include "content/tags/record_readers.h"
#include "content/tags/style_reader.h"

namespace {

// Reads the records of a shape: edges one after the other, and between them the choice of styles.
class ShapeReader {
public:
    ShapeReader(const ShapeSource& source, ShapeObject& shape)
        : source_(source), stream_(source.stream), shape_(shape)
    {
    }

    // False when the tag ends before the shape does.
    bool read()
    {
        if (!begin_styles()) return false;
        while (bytes_left(stream_, source_.tag) >= 0) {
            const uint32_t head = q5a_cisGetUBits(stream_, 6);
            if (head == 0) {
                finish_styles();
                return bytes_left(stream_, source_.tag) >= 0;
            }
            const bool is_edge = head & 0x20;
            if (is_edge) {
                read_edge(head);
            } else if (!read_style_change(head)) {
                return false;
            }
        }
        return false;
    }

private:
    struct Pen {
        int32_t x = 0, y = 0;  // twips, so that rounding does not add up
        vspoint in_units() const { return {twips_to_units(x), twips_to_units(y)}; }
    };

    // A new table, which all edges refer to until the next one.
    bool begin_styles()
    {
        SubShape& sub_shape = shape_.sub_shapes.emplace_back();
        if (!q5_parserReadFillStyles(source_, sub_shape)) return false;
        fill_count_ = sub_shape.styles.size();
        if (!q5_parserReadLineStyles(source_, sub_shape)) return false;
        units_ = Vector<StyleUnit>(sub_shape.styles.size());
        read_index_sizes();
        return true;
    }

    void finish_styles() { q5_generateVGPaths(shape_.sub_shapes.back(), units_); }

    void read_index_sizes()
    {
        fill_index_bits_ = q5a_cisGetUBits(stream_, 4);
        line_index_bits_ = q5a_cisGetUBits(stream_, 4);
    }

    bool read_style_change(uint32_t head)
    {
        enum Changes : uint32_t { move = 1, fill0 = 2, fill1 = 4, line = 8, new_styles = 16 };
        if (head & move) {
            const uint32_t bits = q5a_cisGetUBits(stream_, 5);
            pen_.x = q5a_cisGetSBits(stream_, bits);
            pen_.y = q5a_cisGetSBits(stream_, bits);
        }
        if (head & new_styles) {
            finish_styles();
            fill0_ = fill1_ = line_ = 0;
        }
        if (head & fill0) fill0_ = q5a_cisGetUBits(stream_, fill_index_bits_);
        if (head & fill1) fill1_ = q5a_cisGetUBits(stream_, fill_index_bits_);
        if (head & line) line_ = q5a_cisGetUBits(stream_, line_index_bits_);
        return !(head & new_styles) || begin_styles();
    }

    void read_edge(uint32_t head)
    {
        constexpr uint32_t is_straight = 0x10;
        const uint32_t bits = (head & 15) + 2;
        const vspoint from = pen_.in_units();
        if (head & is_straight) {
            read_straight_delta(bits);
            add_to_units([&](StyleUnit& unit, EdgeSide side) {
                q5_VGAddLine(unit, side, from, pen_.in_units());
            });
            return;
        }
        move_pen(bits);
        const vspoint control = pen_.in_units();
        move_pen(bits);
        add_to_units([&](StyleUnit& unit, EdgeSide side) {
            q5_VGAddCurve(unit, side, from, pen_.in_units(), control);
        });
    }

    void move_pen(uint32_t bits)
    {
        pen_.x += q5a_cisGetSBits(stream_, bits);
        pen_.y += q5a_cisGetSBits(stream_, bits);
    }

    void read_straight_delta(uint32_t bits)
    {
        const bool is_general = q5a_cisGetUBits(stream_, 1);
        if (is_general) {
            move_pen(bits);
        } else {
            const bool is_vertical = q5a_cisGetUBits(stream_, 1);
            (is_vertical ? pen_.y : pen_.x) += q5a_cisGetSBits(stream_, bits);
        }
    }

    // Hands an edge to the styles that are chosen; one that the table does not have gets none.
    template <class Add>
    void add_to_units(Add add)
    {
        const size_t line_count = units_.size() - fill_count_;
        if (fill0_ && fill0_ <= fill_count_) add(units_[fill0_ - 1], EdgeSide::fill0);
        if (fill1_ && fill1_ <= fill_count_) add(units_[fill1_ - 1], EdgeSide::fill1);
        if (line_ && line_ <= line_count) add(units_[fill_count_ + line_ - 1], EdgeSide::line);
    }

    const ShapeSource& source_;
    ContentInputStream& stream_;
    ShapeObject& shape_;

    Vector<StyleUnit> units_;  // one for each style of the table
    size_t fill_count_ = 0;
    uint32_t fill_index_bits_ = 0;
    uint32_t line_index_bits_ = 0;

    Pen pen_;
    size_t fill0_ = 0, fill1_ = 0, line_ = 0;  // counted from 1; 0 for none
};

// A shape that is only noted gets its bounds, which placements ask for. Whether the tag is sound
// shows when the shape is read.
void note_bounds(const ShapeSource& source, uint16_t id)
{
    ResourceIndex* const entry =
        q5_cacheGetResourceIndex(source.parser.cache, id, source.parser.pool_index);
    if (entry && !entry->character) q5_parserReadVsRect(source.stream, entry->bounds);
    q5a_cisSeek(source.stream, source.tag.end);
}

int32_t q5_parserResShapeCommon(const ShapeSource& source)
{
    auto& [parser, stream, tag, type] = source;
    const uint16_t id = q5a_cisReadWord(stream);
    if (q5_parserResource(parser, tag, id, type)) {
        note_bounds(source, id);
        return 1;
    }

    auto shape = make_shared_value<ShapeObject>();
    shape->type = type;
    q5_parserReadVsRect(stream, shape->bounds);
    if (type == ActorTypeCode::shape4) {
        vsrect bounds_without_lines;
        q5_parserReadVsRect(stream, bounds_without_lines);
        q5a_cisReadByte(stream);
    }
    if (!ShapeReader(source, *shape).read()) return kMalformedData;
    enter_character(parser.cache, id, parser.pool_index, as_character(shape), tag.position);
    return 1;
}

}  // namespace

int32_t q5_parserResShape(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    return q5_parserResShapeCommon({parser, stream, tag, ActorTypeCode::shape1});
}

int32_t q5_parserResShape2(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    return q5_parserResShapeCommon({parser, stream, tag, ActorTypeCode::shape2});
}

int32_t q5_parserResShape3(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    return q5_parserResShapeCommon({parser, stream, tag, ActorTypeCode::shape3});
}

int32_t q5_parserResV8ExtShape(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    return q5_parserResShapeCommon({parser, stream, tag, ActorTypeCode::shape4});
}
