// Fonts, static texts and text fields for test movies.
//
//     const int font = define_font(movie, {.glyphs = {{'A', {rectangle(0, -0.7, 0.5, 0.7)}}}});
//     define_text(movie, {.runs = {{.font = font, .size = 20, .y = 30, .glyphs = {{0, 12}}}}});
//
// What belongs to a font is measured in its size, as 1. All other lengths are pixels.

#pragma once

#include "authoring/writers/movies/movie_writer.h"

struct GlyphSource {
    int code = 0;
    std::vector<Outline> outlines = {};  // the base line is at 0, and y points down
    double advance = 0.6;
};

struct FontDefinition {
    std::string name = "Blocks";
    std::vector<GlyphSource> glyphs = {};  // without any it stands for a font of the device
    bool is_bold = false;
    bool is_italic = false;
    bool has_layout = true;
    double ascent = 0.8, descent = 0.2, leading = 0;

    int form = 2;       // DefineFont 1 to 3
    int info_form = 1;  // the DefineFontInfo that follows the first form; 0 for none
    bool has_wide_codes = true;
    bool has_wide_offsets = false;
};

int define_font(MovieWriter& movie, const FontDefinition& font);

struct GlyphStep {
    int index = 0;
    double advance = 0;
};

// What is not given stays as the run before has left it.
struct GlyphRunSource {
    int font = 0;
    double size = 12;  // comes with the font
    std::optional<uint32_t> color = std::nullopt;
    int alpha = 255;  // comes with the colour, in the second form
    std::optional<double> x = std::nullopt, y = std::nullopt;
    std::vector<GlyphStep> glyphs = {};
};

struct TextFrame {
    double x = 0, y = 0, width = 100, height = 40;
};

struct TextDefinition {
    TextFrame bounds = {};
    Transform place = {};
    std::vector<GlyphRunSource> runs = {};
    int form = 1;
};

int define_text(MovieWriter& movie, const TextDefinition& text);

struct FieldParagraph {
    int align = 0;  // left, right, center, justify
    double left_margin = 0, right_margin = 0, indent = 0, leading = 0;
};

struct FieldDefinition {
    TextFrame bounds = {};
    int flags = 0;  // of EditTextPayload; those that tell what is given below are added
    int font = 0;
    std::optional<std::string> font_class = std::nullopt;
    double size = 12;  // comes with the font or its class
    std::optional<uint32_t> color = std::nullopt;
    int alpha = 255;
    std::optional<int> max_length = std::nullopt;
    std::optional<FieldParagraph> layout = std::nullopt;
    std::string variable = {};
    std::optional<std::string> text = std::nullopt;
};

int define_edit_text(MovieWriter& movie, const FieldDefinition& field);
