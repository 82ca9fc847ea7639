#include "content/shapes/glyph_outlines.h"

#include <algorithm>

#include "content/characters/sprite_payload.h"
#include "content/shapes/shape_manager.h"
#include "content/tags/shape_records.h"

namespace {

void add_edge(GlyphOutline& outline, const CurveRecord& edge)
{
    outline.curves.push_back(edge);
    vsrect& box = outline.bounds;
    for (const vspoint point : {edge.start, edge.control, edge.end}) {
        box = {std::min(box.x1, point.x), std::min(box.y1, point.y), std::max(box.x2, point.x),
               std::max(box.y2, point.y)};
    }
}

// The glyph at which the stream stands. It is empty when it is cut or brings styles of its own.
GlyphOutline q5_parserGlyphShape(ContentInputStream& stream, int64_t limit)
{
    using Step = ShapeRecords::Step;
    GlyphOutline outline;
    ShapeRecords records(stream, limit);
    for (Step step = records.next(); step != Step::end; step = records.next()) {
        if (step == Step::cut || (step == Step::styles && records.brings_tables())) return {};
        if (step == Step::edge) add_edge(outline, records.edge());
    }
    return outline;
}

}  // namespace

GlyphOutline* glyph_outline(FontPayload& font, uint32_t index)
{
    if (index >= font.glyphs.size()) return nullptr;
    FontGlyph& glyph = font.glyphs[index];
    if (!glyph.outline) {
        ContentInputStream& stream = *font.movie->stream;
        const PositionScope back(stream);
        q5a_cisSeek(stream, glyph.position);
        glyph.outline = make_owned<GlyphOutline>(q5_parserGlyphShape(stream, font.glyphs_end));
    }
    return glyph.outline->curves.empty() ? nullptr : glyph.outline.get();
}

bool q5_vgPathAppendTransformedShape(VGHandle path, GlyphOutline& outline, const vmatrix& matrix)
{
    if (!outline.flattened) {
        PathBuilder builder;
        builder.add_curves(outline.curves);
        outline.flattened = builder.build();
        if (!outline.flattened) return false;
    }
    const float to_path[] = {
        float(matrix.a) / kFixedOne,       float(matrix.b) / kFixedOne,       0,
        float(matrix.c) / kFixedOne,       float(matrix.d) / kFixedOne,       0,
        float(matrix.tx) / kUnitsPerPixel, float(matrix.ty) / kUnitsPerPixel, 1,
    };
    ovgGetError();  // whoever left one
    ovgSeti(VG_MATRIX_MODE, VG_MATRIX_PATH_USER_TO_SURFACE);
    ovgLoadMatrix(to_path);
    ovgSimpleTransformPathZKI(path, outline.flattened->get());
    return vector_library_agreed();
}
