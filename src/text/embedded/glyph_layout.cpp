#include "text/embedded/glyph_layout.h"

#include <algorithm>

#include "base/numbers.h"

namespace {

GlyphRun make_run(const Shared<FontPayload>& font, int32_t size, std::u16string_view text,
                  size_t most_glyphs)
{
    GlyphRun run;
    run.font = font;
    run.size = size;
    run.glyphs.reserve(std::min(text.size(), most_glyphs));
    for (const char16_t character : text) {
        if (run.glyphs.size() == most_glyphs) break;
        const auto glyph = q5_glyphCodeIndex(*font, character);
        if (!glyph) continue;
        run.glyphs.push_back({*glyph, character == u' ', q5_glyphGetAdv(*font, *glyph, size)});
    }
    return run;
}

// For a font without Korean characters: what was taken for one of these is two letters.
Ucs2String letters_of(std::u16string_view local_characters)
{
    Ucs2String letters;
    for (const char16_t character : local_characters) {
        if (character > 0xFF) letters += char16_t(character >> 8);
        letters += char16_t(character & 0xFF);
    }
    return letters;
}

bool has_same_font(const TextFormat& a, const TextFormat& b)
{
    return a.font == b.font && a.bold == b.bold && a.italic == b.italic;
}

void q5_actorGlyphsXYShift(std::span<PlacedGlyph> glyphs, int64_t right, int64_t down)
{
    for (PlacedGlyph& glyph : glyphs) {
        glyph.x += right;
        glyph.y += down;
    }
}

// Puts a line that has `slack` left over in its place.
void q5_actorGlyphsAlign(std::span<PlacedGlyph> line, TextAlign align, int64_t slack,
                         int64_t baseline)
{
    int64_t shift = 0;
    if (align == TextAlign::right) shift = slack;
    if (align == TextAlign::center) shift = slack / 2;
    q5_actorGlyphsXYShift(line, std::max<int64_t>(shift, 0), baseline);
}

struct GlyphLine {
    size_t first_glyph;
    int64_t top, bottom;
};

// Lines of glyphs between `left` and `limit`.
class GlyphLines {
public:
    GlyphLines(const GlyphText& text, const GlyphRules& rules, int64_t left, int64_t limit)
        : top(rules.gutter), rules_(rules), left_(left), limit_(limit)
    {
        for (const GlyphParagraph& paragraph : text.paragraphs) add_paragraph(paragraph);
    }

    Vector<PlacedGlyph> glyphs;
    Vector<GlyphLine> lines;
    int64_t top;  // of the open line
    int64_t rightmost = 0;

private:
    void add_paragraph(const GlyphParagraph& paragraph)
    {
        if (paragraph.runs.empty()) return;
        align_ = paragraph.align;
        x_ = left_ + rules_.indent;
        ascent_ = descent_ = 0;
        for (const GlyphRun& run : paragraph.runs) add_run(run);

        close_line(glyphs.size(), x_);
        top += line_height() * std::max(paragraph.break_count, 1);
    }

    void add_run(const GlyphRun& run)
    {
        const int32_t ascent = ascent_of(*run.font, run.size);
        const int32_t descent = descent_of(*run.font, run.size);
        ascent_ = std::max(ascent_, ascent);
        descent_ = std::max(descent_, descent);
        for (const RunGlyph& glyph : run.glyphs) {
            glyphs.push_back({&run, glyph.index, x_, 0});
            x_ += glyph.advance;
            rightmost = std::max(rightmost, x_);
            if (glyph.is_space) {
                behind_last_space_ = glyphs.size();
            } else if (rules_.word_wrap && x_ > limit_ && glyphs.size() - 1 > first_of_line_) {
                wrap();
                ascent_ = ascent;
                descent_ = descent;
            }
        }
    }

    int64_t line_height() const { return int64_t{ascent_} + descent_ + rules_.leading; }

    // The last glyph does not fit: its word begins a new line, or else the glyph alone.
    void wrap()
    {
        const size_t first =
            behind_last_space_ > first_of_line_ ? behind_last_space_ : glyphs.size() - 1;
        const int64_t line_end = glyphs[first].x;
        close_line(first, line_end);
        top += line_height();
        q5_actorGlyphsXYShift(std::span(glyphs).subspan(first), left_ - line_end, 0);
        x_ += left_ - line_end;
    }

    void close_line(size_t end, int64_t end_x)
    {
        q5_actorGlyphsAlign(std::span(glyphs).first(end).subspan(first_of_line_), align_,
                            limit_ - end_x, top + ascent_);
        lines.push_back({first_of_line_, top, top + ascent_ + descent_});
        first_of_line_ = end;
    }

    const GlyphRules& rules_;
    const int64_t left_, limit_;

    // Of the open line.
    TextAlign align_ = TextAlign::left;
    size_t first_of_line_ = 0, behind_last_space_ = 0;
    int64_t x_ = 0;
    int32_t ascent_ = 0, descent_ = 0;
};

// A measure of the font in whole pixels: cut, but rounded for the finer fonts.
int32_t measure_in_pixels(const FontPayload& font, int16_t measure, int32_t size)
{
    if (!font.info->has_layout) return size / 2;
    return ((measure * size >> 10) + fineness_of(font) / 2) / fineness_of(font);
}

bool fit_together(const GlyphLine& first, const GlyphLine& last, const GlyphRules& rules,
                  int32_t height)
{
    return last.bottom - first.top + 2 * rules.gutter <= height;
}

}  // namespace

GlyphText find_glyphs(const MovieFonts& movie, const Paragraphs& paragraphs, bool ucs2,
                      uint16_t field_font_id, size_t most_glyphs)
{
    GlyphText text;
    const TextFormat* format = nullptr;  // that led to the font
    Shared<FontPayload> font;
    for (const StyledText& paragraph : paragraphs) {
        Vector<GlyphRun> runs;
        for (const StyledTextUnit& unit : paragraph.units) {
            if (!format || !has_same_font(*format, unit.format)) {
                format = &unit.format;
                font = q5_glyphResolveFontContext(movie, *format, field_font_id);
            }
            if (!font) {
                text.lacks_font |= !unit.text.empty();
                continue;
            }
            const int32_t size = saturate<uint16_t>(unit.format.size.value_or(0) * kTwipsPerPixel);
            const bool has_letters_only = !ucs2 && !font->info->has_wide_codes;
            GlyphRun run = has_letters_only
                               ? make_run(font, size, letters_of(unit.text), most_glyphs)
                               : make_run(font, size, unit.text, most_glyphs);
            run.colour = unit.format.color.value_or(0);
            most_glyphs -= run.glyphs.size();
            if (!run.glyphs.empty()) runs.push_back(std::move(run));
        }
        text.paragraphs.push_back({std::move(runs), paragraph.align, paragraph.break_count});
    }
    return text;
}

TextLimits q5_glyphMeasure(const GlyphText& text, const GlyphRules& rules, int32_t width,
                           int32_t height)
{
    const GlyphLines layout(text, rules, rules.left_start, int64_t{width} - rules.right_inset);
    // The last line is the last place to scroll to, even in a field that has no room for it.
    const auto first_of_end = std::ranges::find_if(layout.lines, [&](const GlyphLine& line) {
        const GlyphLine& last = layout.lines.back();
        return &line == &last || fit_together(line, last, rules, height);
    });

    TextLimits measure;
    measure.text_width =
        rules.word_wrap ? width
                        : saturate<int32_t>(layout.rightmost + rules.right_inset + kTwipsPerPixel);
    measure.text_height = saturate<int32_t>(layout.top + rules.gutter);
    measure.maxscroll = saturate<int32_t>(first_of_end - layout.lines.begin() + 1);
    measure.maxhscroll =
        saturate<int32_t>(std::max<int64_t>(int64_t{measure.text_width} - width, 0));
    return measure;
}

int32_t last_glyph_line_of_view(const GlyphText& text, const GlyphRules& rules, int32_t width,
                                int32_t height, int32_t scroll)
{
    const GlyphLines layout(text, rules, rules.left_start, int64_t{width} - rules.right_inset);
    const Vector<GlyphLine>& lines = layout.lines;
    auto last = size_t(scroll);
    while (last < lines.size() &&
           fit_together(lines[size_t(scroll) - 1], lines[last], rules, height)) {
        ++last;
    }
    return int32_t(last);
}

Vector<PlacedGlyph> q5_glyphOffsets(const GlyphText& text, const GlyphRules& rules, int32_t width,
                                    int32_t scroll, int32_t hscroll)
{
    GlyphLines layout(text, rules, int64_t{rules.left_start} - hscroll,
                      int64_t{width} - rules.right_inset);
    if (scroll <= 1) return std::move(layout.glyphs);
    if (size_t(scroll) > layout.lines.size()) return {};

    const GlyphLine& first = layout.lines[size_t(scroll) - 1];
    layout.glyphs.erase(layout.glyphs.begin(),
                        layout.glyphs.begin() + std::ptrdiff_t(first.first_glyph));
    q5_actorGlyphsXYShift(layout.glyphs, 0, rules.gutter - first.top);
    return std::move(layout.glyphs);
}

GlyphExtent q5_actorGlyphsMeasureTextForFontMatrix(FontPayload& font, int32_t size,
                                                   std::u16string_view text, int32_t width)
{
    int64_t lines = 0, widest = 0;
    int64_t x = 0, word_start = -1;  // -1: the line has no space
    bool begins_line = true;
    for (const char16_t character : text) {
        if (character == u'\r' || character == u'\n') begins_line = true;
        const auto glyph = q5_glyphCodeIndex(font, character);
        if (!glyph) continue;

        const int32_t advance = q5_glyphGetAdv(font, *glyph, size);
        const bool wraps = width > 0 && character != u' ' && x + advance > width;
        if (begins_line || wraps) {
            x = begins_line || word_start < 0 ? 0 : x - word_start;
            word_start = -1;
            begins_line = false;
            ++lines;
        }
        x += advance;
        if (character == u' ') word_start = x;
        if (width <= 0 || x < width) widest = std::max(widest, x);
    }
    const int32_t ascent = measure_in_pixels(font, font.info->ascent, size);
    const int32_t descent = measure_in_pixels(font, font.info->descent, size);
    return {ascent, descent, saturate<int32_t>(widest),
            saturate<int32_t>(lines * (ascent + 2 + descent))};
}

TextLimits q5_actorGlyphsMeasureText(const Shared<FontPayload>& font, int32_t size,
                                     std::u16string_view text, GlyphRules rules, int32_t width,
                                     int32_t height)
{
    GlyphText glyphs;
    for (const StyledText& paragraph : q5a_convertPlainTexttoStyledText(text, {}, {})) {
        GlyphRun run = make_run(font, size, paragraph.units.front().text, SIZE_MAX);
        if (!run.glyphs.empty()) glyphs.paragraphs.emplace_back().runs.push_back(std::move(run));
    }
    if (rules.word_wrap) rules.right_inset += kTwipsPerPixel;
    TextLimits measure = q5_glyphMeasure(glyphs, rules, width, height - kTwipsPerPixel);
    measure.text_height += kTwipsPerPixel;
    return measure;
}
