#include "text/embedded/static_text.h"

#include "content/library/resource_cache.h"
#include "kernel/log.h"

namespace {

// What one record leaves to the next.
struct Pen {
    Shared<FontPayload> font;
    int32_t size = 0;  // twips
    SolidFill fill = {.colour = 0, .alpha = 0};
    vspoint place;
};

void take_changes(Pen& pen, const MovieFonts& movie, const TextRecordEntry& record)
{
    if (record.flags & TextRecordEntry::has_font) {
        pen.font = q5_cacheGetResource<FontPayload>(movie.cache, record.font_id, movie.pool_index);
        pen.size = record.font_height;
    }
    if (record.alpha != 0) pen.fill = {record.colour, record.alpha};
    if (record.flags & TextRecordEntry::has_x_offset) pen.place.x = record.x_offset;
    if (record.flags & TextRecordEntry::has_y_offset) pen.place.y = record.y_offset;
}

Shared<VectorPath> write_glyphs(Pen& pen, std::span<const TextGlyph> glyphs,
                                const vmatrix& text_matrix, int32_t zoom)
{
    GlyphPath path(zoom);
    for (const TextGlyph& glyph : glyphs) {
        if (pen.font) {
            const VFIXED scale = glyph_scale(*pen.font, pen.size);
            vmatrix matrix = {scale, 0, 0, scale, pen.place.x, pen.place.y};
            vmatrix_multiply(matrix, matrix, text_matrix);
            path.add(*pen.font, glyph.index, matrix);
        }
        pen.place.x += glyph.advance;
    }
    return path.take();
}

}  // namespace

Shared<ShapeObject> shape_of_text(const MovieFonts& movie, TextPayload& text, int32_t zoom)
{
    Shared<ShapeObject>& kept = text.shapes[size_t(zoom)];
    if (kept) return kept;

    const auto shape = make_shared_value<ShapeObject>();
    shape->type = ActorTypeCode::shape1;
    shape->bounds = text.bounds;
    SubShape& paths = shape->sub_shapes.emplace_back();
    Pen pen;
    bool lacks_font = false;
    for (const TextRecordEntry& record : text.records) {
        take_changes(pen, movie, record);
        if (!pen.font && record.glyph_count > 0) lacks_font = true;
        if (auto path = write_glyphs(pen, text.glyphs_of(record), text.matrix, zoom)) {
            add_fill_path(paths, std::move(path), add_style(paths, pen.fill));
        }
    }
    if (!lacks_font) {
        kept = shape;
    } else if (!std::exchange(text.has_lacked_font, true)) {
        log_line(LogLevel::warning, kLogTag, "A text is shown without a font that is missing");
    }
    return shape;
}
