/*
 * Writes buttons in two forms, and the tags that give an existing button colours or sounds.
 * define_button collects the looks first, because the second form states their size before them.
 * The first form puts one script straight behind the looks; the second has a list of scripts, each
 * with the transitions and key that run it.
 */
#include "authoring/writers/movies/button_writer.h"

#include "authoring/compiler/script_compiler.h"

namespace {

enum Tag {
    kDefineButton = 7,
    kDefineButtonSound = 17,
    kDefineButtonCxform = 23,
    kDefineButton2 = 34
};

void write_look(ByteWriter& out, const ButtonLook& look, int form)
{
    out.number(uint32_t(look.states | (look.has_effects ? 16 | 32 : 0)), 1);
    if (form == 2 && look.states == 0) return;
    out.word(look.character);
    out.word(look.depth);
    write_matrix(out, look.place);
    if (form == 2) {
        out.bits(0b01, 2);  // multipliers only
        out.signed_fields({256, 256, 256, int(std::lround(look.alpha.value_or(1) * 256))}, 4);
    }
    if (!look.has_effects) return;
    out.append({1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0});  // one filter: a blur by nothing
    out.number(1, 1);                               // normal blending
}

void write_conditions(ByteWriter& out, const std::vector<ButtonAction>& actions, int swf_version)
{
    for (const ButtonAction& action : actions) {
        const std::vector<uint8_t> code = compile_script(action.script, swf_version);
        // The distance to the next record counts this word and the one after it, hence the 4: code
        // of 10 bytes gives 14. The last record has 0, which marks the end.
        out.word(&action == &actions.back() ? 0 : int(code.size()) + 4);
        // The key stands above the nine transition bits: release with key 13 gives 8 | 13 << 9 =
        // 6664.
        out.word(action.on | action.key << 9);
        out.append(code);
    }
}

}  // namespace

int define_button(MovieWriter& movie, const ButtonDefinition& button)
{
    ByteWriter looks;
    for (const ButtonLook& look : button.looks) write_look(looks, look, button.form);
    looks.number(0, 1);

    const int character = movie.next_character();
    ByteWriter out;
    out.word(character);
    if (button.form == 1) {
        out.append(looks.bytes);
        out.append(compile_script(button.actions.empty() ? "" : button.actions.front().script,
                                  movie.swf_version()));
    } else {
        out.number(button.track_as_menu, 1);
        // Counted from this word itself, so its own two bytes are added; 0 says that there are no
        // actions.
        out.word(button.actions.empty() ? 0 : int(looks.bytes.size()) + 2);
        out.append(looks.bytes);
        write_conditions(out, button.actions, movie.swf_version());
    }
    movie.tag(button.form == 1 ? kDefineButton : kDefineButton2, out.bytes);
    return character;
}

void define_button_colors(MovieWriter& movie, int button, const std::vector<uint32_t>& colors)
{
    ByteWriter out;
    out.word(button);
    for (const uint32_t color : colors) {
        out.align();
        out.bits(0b11, 2);  // multipliers and additions
        // Multipliers of 0 wipe out the look's own colour and the additions set the new one:
        // 0xFF8000 adds 255, 128 and 0.
        out.signed_fields({0, 0, 0, int(color >> 16), int(color >> 8 & 255), int(color & 255)}, 4);
    }
    movie.tag(kDefineButtonCxform, out.bytes);
}

void define_button_sounds(MovieWriter& movie, int button, const std::array<SoundStart, 4>& sounds)
{
    ByteWriter out;
    out.word(button);
    for (const SoundStart& sound : sounds) write_sound_start(out, sound);
    movie.tag(kDefineButtonSound, out.bytes);
}
