/*
 * Writes one random character definition into a movie, or random sound tags into a timeline.
 * Sizes, places and counts are drawn from short lists and ranges that mix plain values with zero,
 * negative and huge ones. Whatever a definition names is drawn from the ids without regard to
 * kind, so a text may take a sound for its font. The Dice belongs to the caller, so each draw here
 * also moves what the caller draws next.
 */
#include "support/hostile/hostile_characters.h"

#include "authoring/writers/movies/button_writer.h"
#include "authoring/writers/movies/morph_writer.h"
#include "authoring/writers/movies/picture_writer.h"
#include "authoring/writers/movies/text_writer.h"

namespace {

class HostileCharacter {
public:
    HostileCharacter(Dice& dice, MovieWriter& movie, int last_character)
        : dice_(dice), movie_(movie), last_character_(last_character)
    {
    }

    int define()
    {
        switch (dice_.below(8)) {
            case 0:
                return picture();
            case 1:
                return filled_shape();
            case 2:
                return morph();
            case 3:
                return font();
            case 4:
                return text();
            case 5:
                return field();
            case 6:
                return button();
            default:
                return sound();
        }
    }

private:
    // Reaches one past the last known id, so a character can name one that is not defined yet,
    // perhaps itself.
    int character() { return dice_.between(1, last_character_ + 1); }
    double length() { return dice_.one_of({0.0, 0.05, 12.0, 40.0, 90.0, -30.0, 1500.0}); }
    double factor() { return dice_.one_of({1.0, 1.0, 0.0, 0.001, -2.0, 50.0, 800.0}); }
    Transform place() { return {length(), length(), factor(), factor(), 30.0 * dice_.below(3)}; }
    // The four values are drawn apart, so a frame can be empty or turned inside out.
    TextFrame frame() { return {length(), length(), length(), length()}; }

    Outline outline()
    {
        Outline outline(size_t(dice_.between(1, 7)));
        for (OutlinePoint& point : outline) {
            point = {length(), length()};
            if (dice_.one_in(3)) point.control = {length(), length()};
        }
        return outline;
    }

    FillLook fill()
    {
        FillLook look = {
            .is_radial = dice_.one_in(2), .is_clipped = dice_.one_in(2), .place = place()};
        if (dice_.one_in(2)) look.picture = character();
        // Up to 15 stops, even beside a picture; their positions come in no order and may repeat.
        look.gradient.resize(size_t(dice_.below(16)));
        for (RampStop& stop : look.gradient)
            stop = {dice_.below(256), dice_.roll(), dice_.below(256)};
        return look;
    }

    int picture()
    {
        const int width = dice_.one_of({0, 1, 3, 50, 3073}), height = dice_.below(4);
        const PictureSource source = plain_picture(width, height, dice_.roll());
        return define_picture(movie_, source, LosslessForm(dice_.below(5)));
    }

    int filled_shape()
    {
        const FillLook look = fill();
        const ShapePart part = filled(look, outline());
        return movie_.define_shape_parts({part}, dice_.between(1, 4));
    }

    int morph()
    {
        FillLook look = fill();
        const ShapePart start = filled(look, outline());
        // Both ends share picture and stops and differ in place and outline, whose number of
        // points is drawn anew for each.
        look.place = place();
        const ShapePart end = filled(look, outline());
        return define_morph(movie_, start, end, dice_.between(1, 2));
    }

    int font()
    {
        FontDefinition font = {.has_layout = dice_.one_in(2),
                               .ascent = factor(),
                               .form = dice_.between(1, 3),
                               .info_form = dice_.below(3),
                               .has_wide_codes = dice_.one_in(2)};
        for (int count = dice_.below(4); count > 0; --count) {
            // Codes are drawn with repetition, so two glyphs can claim the same one. 0xAC00 needs
            // two bytes, whatever has_wide_codes says.
            font.glyphs.push_back({dice_.one_of({0, int{' '}, int{'a'}, 0xAC00}),
                                   {circle(0, 0, dice_.one_of({0.0, 0.4, 3.0}))},
                                   factor()});
        }
        return define_font(movie_, font);
    }

    int text()
    {
        TextDefinition text = {.bounds = frame(), .place = place(), .form = dice_.between(1, 2)};
        for (int count = dice_.below(3); count > 0; --count) {
            // The fonts made here have at most three glyphs, so indexes 3 and 4 lie beyond each of
            // them.
            text.runs.push_back(
                {.font = dice_.one_in(4) ? 0 : character(),
                 .size = length(),
                 .color = dice_.roll(),
                 .x = length(),
                 .glyphs = {{dice_.below(5), length()}, {dice_.below(5), length()}}});
        }
        return define_text(movie_, text);
    }

    int field()
    {
        // Clears bits 0, 1, 2, 7, 13 and 15, which in the tag announce optional fields. Set at
        // random they would promise fields that are not written, and what follows would be read
        // out of step.
        constexpr int flags_without_fields = 0x5F78;
        // One of the texts leaves its bold tag open, and the last breaks off after two bytes of a
        // three-byte UTF-8 character.
        return define_edit_text(
            movie_, {.bounds = frame(),
                     .flags = int(dice_.roll()) & flags_without_fields,
                     .font = dice_.one_in(4) ? 0 : character(),
                     .size = length(),
                     .layout = {{dice_.below(6), length(), length(), length(), length()}},
                     .variable = dice_.one_of({"", "a", "_root.b", "/a:b"}),
                     .text = dice_.one_of({"", "a a\ra", "<p><b>a</p>", "\xEA\xB0"})});
    }

    int button()
    {
        ButtonDefinition button = {.track_as_menu = dice_.one_in(2), .form = dice_.between(1, 2)};
        for (int count = dice_.below(4); count > 0; --count) {
            // States from 1 to 15 give each mix of the four button states except the empty one.
            button.looks.push_back({character(), dice_.between(1, 15), dice_.below(3), place()});
        }
        button.actions = {
            {dice_.below(512), dice_.below(128),
             dice_.one_of({"nextFrame();", "this.removeMovieClip();", "_root.gotoAndPlay(1);"})}};
        const int id = define_button(movie_, button);
        if (dice_.one_in(3)) define_button_colors(movie_, id, {dice_.roll() & 0xFFFFFF});
        if (dice_.one_in(3))
            define_button_sounds(movie_, id, {{{character()}, {character()}, {character()}, {}}});
        return id;
    }

    int sound()
    {
        // The sample count can be any 32-bit number, though no sound data is given with it.
        return define_sound(movie_, {.compression = dice_.below(16), .sample_count = dice_.roll()});
    }

    Dice& dice_;
    MovieWriter& movie_;
    int last_character_;
};

}  // namespace

int define_hostile_character(Dice& dice, MovieWriter& movie, int last_character)
{
    return HostileCharacter(dice, movie, last_character).define();
}

void write_hostile_sound(Dice& dice, TimelineWriter& timeline, int character)
{
    // Half of the calls start a sound. The others write a block of 0 to 8 zero bytes, and only one
    // in three of them puts a head before it, so a block can come without one.
    if (dice.one_in(2)) return start_sound(timeline, {.sound = character, .stops = dice.one_in(3)});
    if (dice.one_in(3)) sound_stream_head(timeline, {.compression = dice.below(4)});
    sound_stream_block(timeline, std::vector<uint8_t>(size_t(dice.below(5) * 2)));
}
