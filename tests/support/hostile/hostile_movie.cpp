/*
 * Writes a whole random movie: definitions first, then imports, sprites and buttons, then the
 * exports and the frames of the main timeline. Most values are drawn from a plausible range and a
 * few from an extreme one, and one file in five gets some bytes overwritten at the end.
 * Definitions raise last_character_ as they go, and character() draws from the ids up to it, so
 * later tags mostly name something that exists. Sprites and the main timeline share
 * write_frames(), which picks tags by weight.
 */
#include "support/hostile/hostile_movie.h"

#include <cstring>
#include <string>

#include "authoring/compiler/script_code.h"
#include "authoring/writers/movies/asset_writer.h"
#include "authoring/writers/movies/button_writer.h"
#include "authoring/writers/movies/movie_writer.h"
#include "support/hostile/hostile_characters.h"
#include "support/hostile/hostile_script.h"

namespace {

// Codes of the SWF tags whose bodies are put together here by hand. The enum is unscoped so that
// they turn into int by themselves.
enum Tag {
    kPlaceObject = 4,
    kRemoveObject = 5,
    kDoAction = 12,
    kPlaceObject2 = 26,
    kExportAssets = 56,
    kDoInitAction = 59,
    kPlaceObject3 = 70
};

// Of whatever stands on the stage; scripts know some of them.
constexpr const char* kNames[] = {"a", "b", "", "d", "_root", "a.b"};

class HostileMovie {
public:
    // Members are set up in the order of their declaration: dice_ has to come before version_,
    // which is drawn from it, and both before movie_, whose settings use them. Two versions in
    // three lie from 6 to 8, the others anywhere from 1 to 9.
    HostileMovie(Dice& dice, const std::string& neighbour)
        : dice_(dice),
          neighbour_(neighbour),
          version_(dice.one_in(3) ? dice.between(1, 9) : dice.between(6, 8)),
          movie_({.width = length(),
                  .height = length(),
                  .frame_rate = double(dice.below(60)),
                  .swf_version = version_,
                  .signature = dice.one_in(8) ? "CWS" : "FWS"})
    {
    }

    std::vector<uint8_t> write()
    {
        // At least one shape has to come before anything calls character(). With last_character_
        // still 0 that could ask for between(1, 0), and Dice::below would then take a remainder by
        // zero.
        for (int count = dice_.between(1, 4); count > 0; --count) define_shape();
        for (int count = dice_.below(8); count > 0; --count) {
            last_character_ = define_hostile_character(dice_, movie_, last_character_);
        }
        // The count runs from -1 to 2, so half of the movies import nothing.
        for (int count = dice_.below(4) - 1; count > 0; --count) import_symbol();
        for (int count = dice_.between(1, 6); count > 0; --count) define_sprite();
        for (int count = dice_.below(3); count > 0; --count) define_any_button();
        export_symbols();
        write_frames(movie_, dice_.between(1, 5));
        std::vector<uint8_t> file = movie_.finish();
        if (dice_.one_in(5)) damage(file);
        return file;
    }

private:
    double length() { return dice_.one_in(10) ? dice_.one_of({0.0, 1.0, 5e7}) : 100; }
    double coordinate()
    {
        // Nine in ten lie from -50 to 150 in steps of a tenth, on or near a stage of 100; the rest
        // are whole numbers up to 1500 either way.
        return dice_.one_in(10) ? dice_.between(-1500, 1500) : dice_.between(-500, 1500) / 10.0;
    }
    double factor()
    {
        constexpr double factors[] = {0, 0.01, -1, 2, 0.5, 10, 16000, -16000};
        return dice_.one_in(2) ? 1 : dice_.one_of(factors);
    }
    // Mostly one of six depths, so that tags often meet what earlier ones placed; one in twenty is
    // any 16-bit depth.
    int depth() { return dice_.one_in(20) ? dice_.below(65536) : dice_.below(6); }
    // One that is defined, with luck.
    int character()
    {
        // With last_character_ 7 this is mostly 1 to 7. One draw in ten also admits 0, and one in
        // ten also admits 8.
        return dice_.between(dice_.one_in(10) ? 0 : 1, last_character_ + dice_.one_in(10));
    }

    std::vector<uint8_t> noise(int most)
    {
        std::vector<uint8_t> bytes(size_t(dice_.below(most)));
        for (uint8_t& byte : bytes) byte = uint8_t(dice_.roll());
        return bytes;
    }

    // The fills that edges choose need not exist.
    void define_shape()
    {
        std::vector<ShapePart> parts(size_t(dice_.between(1, 3)));
        for (ShapePart& part : parts) {
            part.fills.resize(size_t(dice_.below(4)));
            for (FillLook& fill : part.fills) fill = {dice_.roll() & 0xFFFFFF, dice_.below(256)};
            part.lines.resize(size_t(dice_.below(3)));
            for (LineLook& line : part.lines) line.width = dice_.one_of({0.0, 1.0, 5.0, 3000.0});
            part.edges.resize(size_t(dice_.between(1, 4)));
            for (Edges& edges : part.edges) {
                edges.points = outline();
                // A part has at most three fills, so a draw of 4 is always beyond them.
                edges.left = dice_.below(5);
                edges.right = dice_.below(5);
                // Unlike the fills, this one exists: 0 means no line, and the highest draw is the
                // last line. The added 1 also keeps the count above zero when the part has no
                // lines.
                edges.line = dice_.below(int(part.lines.size()) + 1);
            }
        }
        last_character_ = movie_.define_shape_parts(parts, dice_.between(1, 4));
    }

    Outline outline()
    {
        Outline outline(size_t(dice_.between(1, 12)));
        for (OutlinePoint& point : outline) {
            point = {coordinate(), coordinate()};
            if (dice_.one_in(3)) point.control = {coordinate(), coordinate()};
            // Goes back to the start of the outline and takes over its control point too. On the
            // first point it changes nothing.
            if (dice_.one_in(6)) point = outline.front();
        }
        return outline;
    }

    void define_sprite()
    {
        // The raise inside the callback holds while the frames are written; the id that
        // define_sprite() returns then replaces it.
        last_character_ = movie_.define_sprite([this](TimelineWriter& timeline) {
            ++last_character_;  // it may place itself
            write_frames(timeline, dice_.between(1, 4));
        });
    }

    void define_any_button()
    {
        ButtonDefinition button = {.track_as_menu = dice_.one_in(2)};
        ++last_character_;  // it may show itself
        button.looks.resize(size_t(dice_.between(1, 5)));
        for (ButtonLook& look : button.looks) look = {character(), dice_.between(1, 15), depth()};
        button.actions.resize(size_t(dice_.below(3)));
        for (ButtonAction& action : button.actions) {
            action = {dice_.below(512), dice_.one_in(3) ? dice_.below(100) : 0,
                      hostile_source(dice_)};
        }
        last_character_ = define_button(movie_, button);
    }

    void export_symbols()
    {
        // The body is a count, then an id and a name for each symbol. Ids are drawn apart, so
        // several names can stand for one character.
        ActionBytes body;
        append_word(body, std::size(kHostileSymbols));
        for (const char* symbol : kHostileSymbols) {
            append_word(body, size_t(character()));
            append_text(body, symbol);
        }
        movie_.tag(kExportAssets, body);
    }

    void import_symbol()
    {
        last_character_ = movie_.next_character();
        // One import in five goes to a drawn id instead of the new one, and that id may already
        // have a character.
        const int id = dice_.one_in(5) ? character() : last_character_;
        import_assets(movie_, neighbour_, {{id, dice_.one_of(kHostileSymbols)}},
                      dice_.between(1, 2));
    }

    void load_neighbour(TimelineWriter& timeline)
    {
        const std::string target = dice_.one_of({"this", "a", "_root.b", "_parent"});
        // The name goes between quotes as it is, so it must hold no quote or backslash.
        timeline.script(
            target + (dice_.one_in(4) ? ".unloadMovie();" : ".loadMovie(\"" + neighbour_ + "\");"));
    }

    void write_frames(TimelineWriter& timeline, int count)
    {
        for (; count > 0; --count) {
            if (dice_.one_in(3)) timeline.label(dice_.one_of({"start", "a", ""}));
            for (int tags = dice_.between(1, 6); tags > 0; --tags) write_tag(timeline);
            timeline.show_frame();
        }
    }

    void write_tag(TimelineWriter& timeline)
    {
        // Of 20 equal draws, 2 remove, 4 run actions, 8 place, and the other six cases get one
        // each.
        switch (dice_.below(20)) {
            case 0:
            case 1:
                return timeline.remove(depth());
            case 2:
            case 3:
            case 4:
            case 5:
                return timeline.tag(kDoAction, hostile_actions(dice_, version_));
            case 6:
                return place_with_actions(timeline);
            case 7: {
                ActionBytes body;
                append_word(body, size_t(character()));
                const ActionBytes code = hostile_actions(dice_, version_);
                body.insert(body.end(), code.begin(), code.end());
                return timeline.tag(kDoInitAction, body);
            }
            case 8: {
                const int code =
                    dice_.one_of({kPlaceObject, kRemoveObject, kPlaceObject2, kPlaceObject3});
                return timeline.tag(code, noise(30));
            }
            case 9: {
                // Code 0 is among these, which in SWF ends the timeline, so the tags written after
                // it may go unread.
                const int code = dice_.below(90);
                return timeline.tag(code, noise(60));
            }
            case 10:
                return write_hostile_sound(dice_, timeline, character());
            case 11:
                return load_neighbour(timeline);
            default:
                return place(timeline);
        }
    }

    void place(TimelineWriter& timeline)
    {
        // Character 0 makes this a change to what is at the depth, if anything is.
        Placement placement = {.character = dice_.one_in(5) ? 0 : character(),
                               .depth = depth(),
                               .x = coordinate(),
                               .y = coordinate(),
                               .scale_x = factor(),
                               .scale_y = factor(),
                               .rotation = double(dice_.below(4) * 30),
                               .name = dice_.one_of(kNames)};
        if (dice_.one_in(3)) placement.alpha = dice_.one_of({0.0, 0.5, 1.0, -100.0, 100.0});
        // Drawn apart from the placement's own depth, so a mask can end below where it stands.
        if (dice_.one_in(6)) placement.clip_depth = depth();
        if (dice_.one_in(6)) placement.ratio = dice_.below(65536);
        placement.form = dice_.one_in(6) ? dice_.between(1, 3) : 2;
        timeline.place(placement);
    }

    // Events with their actions, as the placement of a clip can bring them.
    void place_with_actions(TimelineWriter& timeline)
    {
        // Event flags take 16 bits up to SWF 5 and 32 from SWF 6 on. Each set of flags in the
        // body, the closing one included, must have the same width.
        const size_t flag_words = version_ >= 6 ? 2 : 1;
        const auto append_flags = [&](ActionBytes& bytes, uint32_t flags) {
            append_word(bytes, flags);
            if (flag_words == 2) append_word(bytes, flags >> 16);
        };
        constexpr int has_character = 2, has_name = 32, has_actions = 128;
        ActionBytes body = {has_character | has_name | has_actions};
        append_word(body, size_t(depth()));
        append_word(body, size_t(character()));
        append_text(body, dice_.one_of(kNames));
        append_word(body, 0);
        // Sums up the events of the whole list, but is drawn apart from the records below and need
        // not agree with them.
        append_flags(body, dice_.one_in(2) ? ~0u : dice_.roll());
        for (int count = dice_.between(1, 3); count > 0; --count) {
            append_flags(body, dice_.one_in(2) ? 1u << dice_.below(20) : dice_.roll());
            const ActionBytes code = hostile_actions(dice_, version_);
            // The size is a 32-bit number written as two words, the lower first: 70000 becomes
            // 4464 and 1.
            append_word(body, code.size());
            append_word(body, code.size() >> 16);
            body.insert(body.end(), code.begin(), code.end());
        }
        // Empty flags end the list of records.
        append_flags(body, 0);
        timeline.tag(kPlaceObject2, body);
    }

    void damage(std::vector<uint8_t>& file)
    {
        // The first four bytes, signature and version, stay as they are, so the file is still
        // taken for a movie. The length field after them can be hit. A place may be drawn twice.
        constexpr int behind_signature = 4;
        for (int changes = dice_.between(1, 20); changes > 0; --changes) {
            file[size_t(dice_.between(behind_signature, int(file.size()) - 1))] =
                uint8_t(dice_.roll());
        }
    }

    Dice& dice_;
    std::string neighbour_;
    int version_;
    MovieWriter movie_;
    // The highest id so far, and 0 only until the first shape is defined.
    int last_character_ = 0;
};

}  // namespace

// The draws go on from where the caller's Dice stands, so two calls with the same Dice give
// different movies.
std::vector<uint8_t> hostile_movie(Dice& dice, const std::string& neighbour)
{
    return HostileMovie(dice, neighbour).write();
}
