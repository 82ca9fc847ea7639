/*
 * Writes fonts, static texts and text fields as tags of a movie. A font's glyphs go through the
 * EdgeWriter of shapes, in outlines scaled from the font's size of 1 to the units of its form.
 * Texts name a font by its character number and glyphs by their place in it, so a font is defined
 * before the text that uses it. Flags written ahead of optional fields tell a reader what follows;
 * flags and fields must therefore stay in step.
 */
#include "authoring/writers/movies/text_writer.h"

#include "authoring/writers/movies/shape_writer.h"

namespace {

enum Tag {
    kDefineFont = 10,
    kDefineText = 11,
    kDefineFontInfo = 13,
    kDefineText2 = 33,
    kDefineEditText = 37,
    kDefineFont2 = 48,
    kDefineFontInfo2 = 62,
    kDefineFont3 = 75,
};

// The size of a font in the pixels of its outlines.
double em_of(const FontDefinition& font) { return font.form == 3 ? 1024 : 1024.0 / 20; }

// A glyph has one fill and no lines, so its style indexes take one bit and none. Scaled by em,
// lengths turn into the font's units once they are twips: 51.2 pixels are 1024 units, and form 3
// is 20 times as fine.
void write_glyph(ByteWriter& out, const GlyphSource& glyph, double em)
{
    EdgeWriter edge_writer(out, 1, 0);
    for (Outline outline : glyph.outlines) {
        // Closes the copied outline, which must not be empty. The repeated first point brings its
        // control point along, so that one bends the closing edge.
        outline.push_back(outline.front());
        for (OutlinePoint& point : outline) {
            point.x *= em;
            point.y *= em;
            if (point.control)
                point.control = {point.control->first * em, point.control->second * em};
        }
        edge_writer.write_edges({.points = outline, .left = 1});
    }
    edge_writer.write_end();
}

// With their offsets; in the later forms that of the codes is the last of them.
void write_glyphs(ByteWriter& out, const FontDefinition& font)
{
    const int offset_size = font.form > 1 && font.has_wide_offsets ? 4 : 2;
    // Offsets count from the start of the table itself. Three glyphs in form 2 with narrow offsets
    // make (3 + 1) * 2 = 8 bytes, so the first glyph is at 8.
    const size_t table_size = (font.glyphs.size() + (font.form > 1)) * size_t(offset_size);
    ByteWriter glyphs;
    for (const GlyphSource& glyph : font.glyphs) {
        // Taken before the glyph is added, so the size so far is where it begins.
        out.number(uint32_t(table_size + glyphs.bytes.size()), offset_size);
        write_glyph(glyphs, glyph, em_of(font));
    }
    // The codes begin where the glyphs end, so write_codes has to come directly after this
    // function in the later forms.
    if (font.form > 1) out.number(uint32_t(table_size + glyphs.bytes.size()), offset_size);
    out.append(glyphs.bytes);
}

void write_name(ByteWriter& out, const FontDefinition& font)
{
    // The length is a single byte, so a name can have 255 bytes at most.
    out.number(uint32_t(font.name.size()), 1);
    out.append({font.name.begin(), font.name.end()});
}

void write_codes(ByteWriter& out, const FontDefinition& font)
{
    // No count is written: a reader knows it from the glyphs, and the codes must keep their order.
    for (const GlyphSource& glyph : font.glyphs) {
        out.number(uint32_t(glyph.code), font.has_wide_codes ? 2 : 1);
    }
}

void write_font_layout(ByteWriter& out, const FontDefinition& font)
{
    for (const double measure : {font.ascent, font.descent, font.leading}) {
        out.word(twips(measure * em_of(font)));
    }
    for (const GlyphSource& glyph : font.glyphs) out.word(twips(glyph.advance * em_of(font)));
    // A reader expects one rectangle of bounds for each glyph, so empty ones hold the places.
    for (size_t i = 0; i < font.glyphs.size(); ++i) write_rectangle(out, 0, 0, 0, 0);
    out.word(0);  // pairs with kerning
}

void write_named_font(ByteWriter& out, const FontDefinition& font)
{
    // Without glyphs the function returns before the layout, so the flag must not announce one.
    const bool has_layout = font.has_layout && !font.glyphs.empty();
    out.number((has_layout ? 128 : 0) | (font.has_wide_offsets ? 8 : 0) |
                   (font.has_wide_codes ? 4 : 0) | (font.is_italic ? 2 : 0) |
                   (font.is_bold ? 1 : 0),
               1);
    out.number(0, 1);  // the language
    write_name(out, font);
    out.word(int(font.glyphs.size()));
    if (font.glyphs.empty()) return;
    write_glyphs(out, font);
    write_codes(out, font);
    if (has_layout) write_font_layout(out, font);
}

void define_font_info(MovieWriter& movie, int character, const FontDefinition& font)
{
    ByteWriter out;
    out.word(character);
    write_name(out, font);
    // The same properties have other bits here than in write_named_font.
    out.number((font.is_italic ? 4 : 0) | (font.is_bold ? 2 : 0) | (font.has_wide_codes ? 1 : 0),
               1);
    if (font.info_form == 2) out.number(0, 1);  // the language
    write_codes(out, font);
    movie.tag(font.info_form == 2 ? kDefineFontInfo2 : kDefineFontInfo, out.bytes);
}

void write_box(ByteWriter& out, const TextFrame& box)
{
    write_rectangle(out, twips(box.x), twips(box.x + box.width), twips(box.y),
                    twips(box.y + box.height));
}

// The sizes of the fields of each glyph in a run. define_text stores them ahead of the runs, and
// write_run must use the same ones. Indexes reach 8191, signed advances 131071 twips.
constexpr int kIndexBits = 13, kAdvanceBits = 18;

void write_run(ByteWriter& out, const GlyphRunSource& run, int form)
{
    // The bit 128 is set in each run, so its first byte differs from the 0 that ends the text. An
    // x or y of 0 that is given is still written.
    out.number(128 | (run.font ? 8 : 0) | (run.color ? 4 : 0) | (run.y ? 2 : 0) | (run.x ? 1 : 0),
               1);
    if (run.font) out.word(run.font);
    if (run.color) out.rgb(*run.color);
    if (run.color && form == 2) out.number(uint32_t(run.alpha), 1);
    if (run.x) out.word(twips(*run.x));
    if (run.y) out.word(twips(*run.y));
    // The size belongs to the font but is stored after the colour and the position.
    if (run.font) out.word(twips(run.size));
    // The count is one byte, so a run holds 255 glyphs at most.
    out.number(uint32_t(run.glyphs.size()), 1);
    for (const GlyphStep& glyph : run.glyphs) {
        out.bits(glyph.index, kIndexBits);
        out.bits(twips(glyph.advance), kAdvanceBits);
    }
}

}  // namespace

int define_font(MovieWriter& movie, const FontDefinition& font)
{
    constexpr int codes[] = {kDefineFont, kDefineFont2, kDefineFont3};
    const int character = movie.next_character();
    ByteWriter out;
    out.word(character);
    if (font.form == 1) {
        write_glyphs(out, font);
    } else {
        write_named_font(out, font);
    }
    // The form picks the tag and must be 1 to 3.
    movie.tag(codes[font.form - 1], out.bytes);
    // The first form holds outlines only. Its name and codes come in a second tag, which refers to
    // the font by the same number.
    if (font.form == 1 && font.info_form != 0) define_font_info(movie, character, font);
    return character;
}

int define_text(MovieWriter& movie, const TextDefinition& text)
{
    const int character = movie.next_character();
    ByteWriter out;
    out.word(character);
    write_box(out, text.bounds);
    write_matrix(out, text.place);
    out.append({kIndexBits, kAdvanceBits});
    for (const GlyphRunSource& run : text.runs) write_run(out, run, text.form);
    out.number(0, 1);
    movie.tag(text.form == 2 ? kDefineText2 : kDefineText, out.bytes);
    return character;
}

int define_edit_text(MovieWriter& movie, const FieldDefinition& field)
{
    const int character = movie.next_character();
    ByteWriter out;
    out.word(character);
    write_box(out, field.bounds);
    // Bits for the optional fields are added to those of the caller, who must not set one for a
    // field that is not given: a reader would take the next bytes for it. An empty text that is
    // given still sets its bit.
    out.word(field.flags | (field.font ? 0x1 : 0) | (field.max_length ? 0x2 : 0) |
             (field.color ? 0x4 : 0) | (field.text ? 0x80 : 0) | (field.layout ? 0x2000 : 0) |
             (field.font_class ? 0x8000 : 0));
    if (field.font) {
        out.word(field.font);
        out.word(twips(field.size));
    }
    if (field.font_class) {
        out.text(*field.font_class);
        out.word(twips(field.size));
    }
    if (field.color) out.rgba(*field.color, field.alpha);
    if (field.max_length) out.word(*field.max_length);
    if (const auto& layout = field.layout) {
        out.number(uint32_t(layout->align), 1);
        for (const double length :
             {layout->left_margin, layout->right_margin, layout->indent, layout->leading}) {
            out.word(twips(length));
        }
    }
    // The name of the variable has no flag and is written even when empty.
    out.text(field.variable);
    if (field.text) out.text(*field.text);
    movie.tag(kDefineEditText, out.bytes);
    return character;
}
