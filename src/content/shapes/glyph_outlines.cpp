#include "content/shapes/glyph_outlines.h"

#include <algorithm>
#include <cmath>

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

Shared<VectorPath> flatten(const GlyphOutline& outline, int32_t halvings)
{
    Vector<CurveRecord> curves = outline.curves;
    const int64_t half = (1 << halvings) / 2;
    for (CurveRecord& curve : curves) {
        for (vspoint* const point : {&curve.start, &curve.control, &curve.end}) {
            *point = {int32_t((point->x + half) >> halvings),
                      int32_t((point->y + half) >> halvings)};
        }
    }
    PathBuilder builder;
    builder.add_curves(curves);
    return builder.build();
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

int32_t doublings_of(const vmatrix& m)
{
    const auto squared = [](double x, double y) { return x * x + y * y; };
    const double scale = std::max({squared(m.a, m.b), squared(m.c, m.d), 1.0});
    return (std::ilogb(scale) + 1) / 2 - std::ilogb(kFixedOne);
}

bool q5_vgPathAppendTransformedShape(VGHandle path, GlyphOutline& outline, const vmatrix& matrix,
                                     int32_t zoom)
{
    const int32_t halvings =
        std::clamp(-(doublings_of(matrix) + zoom), 0, int32_t(outline.flattened.size()) - 1);
    Shared<VectorPath>& flattened = outline.flattened[size_t(halvings)];
    if (!flattened) flattened = flatten(outline, halvings);
    if (!flattened) return false;

    const auto factor = [&](VFIXED value) {
        return float(value) * float(1 << halvings) / kFixedOne;
    };
    const auto pixels = [](int32_t units) { return float(units) / kUnitsPerPixel; };
    const float to_path[] = {
        factor(matrix.a),  factor(matrix.b),  0,  //
        factor(matrix.c),  factor(matrix.d),  0,  //
        pixels(matrix.tx), pixels(matrix.ty), 1,
    };
    ovgGetError();  // whoever left one
    ovgSeti(VG_MATRIX_MODE, VG_MATRIX_PATH_USER_TO_SURFACE);
    ovgLoadMatrix(to_path);
    ovgSimpleTransformPathZKI(path, flattened->get());
    return vector_library_agreed();
}
