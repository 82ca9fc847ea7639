// DefineShape in its four forms.

#include "content/library/resource_cache.h"
#include "content/shapes/edge_chains.h"
#include "content/tags/record_readers.h"
#include "content/tags/shape_records.h"
#include "content/tags/style_reader.h"

namespace {

// The styles that all edges refer to until the next table, with the edges that each has so far.
struct OpenTable {
    Vector<StyleUnit> units;
    size_t fill_count = 0;
};

// False when the tag ends before the table does.
bool open_table(const ShapeSource& source, ShapeObject& shape, OpenTable& table)
{
    SubShape& sub_shape = shape.sub_shapes.emplace_back();
    if (!q5_parserReadFillStyles(source, sub_shape)) return false;
    table.fill_count = sub_shape.styles.size();
    if (!q5_parserReadLineStyles(source, sub_shape)) return false;
    table.units = Vector<StyleUnit>(sub_shape.styles.size());
    return true;
}

// False when the tag ends before the shape does.
bool read_styles_and_edges(const ShapeSource& source, ShapeObject& shape)
{
    using Step = ShapeRecords::Step;
    OpenTable table;
    if (!open_table(source, shape, table)) return false;

    ShapeRecords records(source.stream, source.tag.end);
    for (Step step = records.next(); step != Step::end; step = records.next()) {
        if (step == Step::cut) return false;
        if (step == Step::edge) {
            add_to_units(table.units, table.fill_count, records.edge(), records.styles());
        } else if (records.brings_tables()) {
            q5_generateVGPaths(shape.sub_shapes.back(), table.units);
            if (!open_table(source, shape, table)) return false;
            records.continue_behind_tables();
        }
    }
    q5_generateVGPaths(shape.sub_shapes.back(), table.units);
    return true;
}

// A shape that is only noted gets its bounds, which placements ask for. Whether the tag is sound
// shows when the shape is read.
void note_bounds(const ShapeSource& source, uint16_t id)
{
    ResourceIndex* const entry =
        q5_cacheGetResourceIndex(source.parser.cache, id, source.parser.pool_index);
    if (entry && !entry->character)
        q5_parserGetResVsRect(source.stream, source.type, entry->bounds);
}

int32_t q5_parserResShapeCommon(const ShapeSource& source)
{
    auto& [parser, stream, tag, type] = source;
    const uint16_t id = q5a_cisReadWord(stream);
    if (q5_parserResource(parser, tag, id, type)) {
        note_bounds(source, id);
        return kSuccess;
    }

    const auto shape = make_character<ShapeObject>(type);
    q5_parserReadVsRect(stream, shape->bounds);
    if (type == ActorTypeCode::shape4) {
        vsrect bounds_without_lines;
        q5_parserReadVsRect(stream, bounds_without_lines);
        q5a_cisReadByte(stream);
    }
    if (!read_styles_and_edges(source, *shape)) return kMalformedData;
    return enter_definition(parser, stream, tag, id, as_character(shape));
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
