/*
 * Builds a movie from a seed: a fixed set of characters, then 15 frames in which tags and scripts
 * change what stands at eight depths. Each choice is drawn in turn from one Dice, so adding,
 * dropping or moving a draw alters what follows for the same seed. Clips that tags place are named
 * after their depth, clip1 to clip8, and by these names the scripts find them. The characters must
 * all be defined before the first frame.
 */
#include "support/hostile/busy_movie.h"

#include "authoring/writers/movies/button_writer.h"
#include "authoring/writers/movies/morph_writer.h"
#include "authoring/writers/movies/text_writer.h"
#include "content/characters/edit_text_payload.h"
#include "support/hostile/dice.h"

namespace {

// Tags and scripts both draw from 1 to this number, so a script names a clip that a tag may have
// placed. Masks can reach further: one at depth 8 may clip up to depth 11.
constexpr int kDepths = 8;

// What scripts do to a clip.
constexpr const char* kChanges[] = {
    "clip._x = n;",
    "clip._y -= n / 4;",
    "clip._width = n;",
    "clip._yscale = 3 * n;",
    "clip._rotation += n;",
    "clip._alpha = n;",
    "clip._visible = !clip._visible;",
    "clip.inner._visible = !clip.inner._visible;",
    "clip.inner.inner._visible = !clip.inner.inner._visible;",
    "clip.swapDepths(n);",
    "clip.swapDepths(clip2);",
    "clip.removeMovieClip();",
    "clip.duplicateMovieClip(\"copy\", n);",
    "clip.play();",
    "clip.inner.nextFrame();",
    "clip.opaqueBackground = n * 0x20304;",
    "window.x = window.y = n / 8 - 5; window.width = window.height = n / 2; "
    "clip.scrollRect = window;",
    "clip.scrollRect = null;",
    "clip.setMask(clip2);",
    "clip2.setMask(clip); clip.cacheAsBitmap = clip2.cacheAsBitmap = n > 30;",
    "clip.setMask(clip.inner);",
    "clip.setMask(null);",
    "clip.cacheAsBitmap = !clip.cacheAsBitmap;",
    "_root.cacheAsBitmap = n > 50;",
    "clip._rotationxz = 4 * n; clip._rotateaxis = n % 3;",
    "clip.inner._rotationyz = 4 * n; clip.cacheAsBitmap = n > 50;",
    "clip._xrotation = n; clip._yrotation = 50 - n; clip._yaxis = n / 5;",
    "View._x = n;",
    "clip.filters = [new PerspectiveFilter(point(0, n), point(0, 100), point(120, 0), point(n, "
    "90))];",
    "clip.filters = n > 50 ? null : [];",
    "clip.lineStyle(n / 10, n * 0x10305, 80); clip.curveTo(-n, n, n / 3, 10); clip.lineTo(0, 12);",
    "clip.beginBitmapFill(bitmap); clip.lineTo(n, 0); clip.lineTo(0, 30);",
    "clip.clear();",
    "clip.attachBitmap(bitmap, n % 2);",
    "bitmap.fillRect(new flash.geom.Rectangle(0, 0, n / 3, 10), n * 0x2030405);",
    "bitmap.draw(clip);",
    "bitmap.draw(clip, new flash.geom.Matrix(n / 40, 0, 0, 0.5, 3, 3));",
    "clip._xscale = 8 * n;",
    "clip.lineStyle(0); clip.moveTo(2, 2); clip.lineTo(9, 2);",
    "clip.createTextField('field', 5, n / 9, 3, 30, 20); clip.field.text = 'a b a';",
    "clip.field.text += ' ab';",
    "clip.field.autoSize = n > 50 ? 'center' : 'left'; clip.cacheAsBitmap = n % 2 == 0;",
    "clip.field.wordWrap = clip.field.multiline = true; clip.field.scroll = n % 3;",
    "clip.field.border = n > 30; clip.field.background = n > 60;",
    "clip.field.embedFonts = !clip.field.embedFonts;",
    "clip.field.textColor = n * 0x30201;",
    "clip.field._x = n / 7; clip.field._width = n / 2;",
    "clip.field.removeTextField();",
    "clip.label = 'b' + n;",
    "Selection.setFocus(clip.field); Selection.setSelection(0, n % 3);",
    "clip.tabIndex = n; clip.focusEnabled = true; Selection.setFocus(clip);",
    "clip.inner.focusEnabled = true; Selection.setFocus(clip.inner);",
    "Selection.setFocus(null);",
    "clip._focusrect = clip.inner._focusrect = n > 70;",
    "clip.onPress = clip.inner.onPress = point;",
    "clip.hitArea = n > 30 ? clip2 : null;",
    "clip.unloadMovie();",
};

class BusyMovie {
public:
    explicit BusyMovie(uint32_t seed) : dice_(seed)
    {
        define_characters();
        // Goes into the first frame ahead of the other scripts, which use window, bitmap and point
        // without making them.
        movie_.script(R"(window = new flash.geom.Rectangle();
                         bitmap = new flash.display.BitmapData(30, 20, true, 0xC0FF8000);
                         function point(x, y) { return new flash.geom.Point(x, y); })");
        for (int frame = 0; frame < kBusyFrames; ++frame) {
            // The first frame gets five changes by tag, so at most five depths are filled, fewer
            // when a depth is drawn twice. Later frames get none or one, and one script each.
            for (int i = frame == 0 ? 5 : dice_.below(2); i > 0; --i) change_timeline();
            for (int i = frame == 0 ? 8 : 1; i > 0; --i) change_by_script();
            movie_.show_frame();
        }
    }
    std::vector<uint8_t> finish() const { return movie_.finish(); }

private:
    // The order in characters_ matters: seen_through() takes entries 2 and 3 and define_morphs()
    // takes entry 1, so the seven plain ones go in before either is called.
    void define_characters()
    {
        const int box =
            movie_.define_shape({{.fill = 0xFF0000, .outlines = {rectangle(0, 0, 20, 15)}}});
        const int ring = movie_.define_shape({{.fill = 0x00FF00,
                                               .fill_alpha = 128,
                                               .outlines = {circle(9, 9, 12), circle(9, 9, 5)}}});
        const int wedge = movie_.define_shape({{.fill = 0x0000FF,
                                                .line_width = 2,
                                                .line_color = 0x101010,
                                                .outlines = {{{0, 0}, {25, 5}, {10, 22}}}}});
        // Stands still on its first frame until a script calls play() or nextFrame(). The second
        // frame moves the box and adds the ring, the third takes the ring away.
        const int mover = movie_.define_sprite([=](TimelineWriter& frames) {
            frames.place({.character = box, .depth = 1});
            frames.script("stop();");
            frames.show_frame();
            frames.place({.depth = 1, .x = 8, .alpha = 0.5});
            frames.place({.character = ring, .depth = 3, .x = -5, .y = 9});
            frames.show_frame();
            frames.remove(3);
            frames.show_frame();
        });
        const int pair = movie_.define_sprite([=](TimelineWriter& frames) {
            frames.place({.character = mover, .depth = 1, .name = "inner"});
            frames.place({.character = mover, .depth = 2, .x = 10, .y = 10});
            frames.show_frame();
        });
        const int button =
            define_button(movie_, {.looks = {{.character = box, .states = ButtonLook::up},
                                             {.character = mover, .states = ButtonLook::over},
                                             {.character = ring, .states = ButtonLook::hit_area}}});
        characters_ = {box, ring, wedge, mover, pair, button, clip_of(button)};
        // Enters the same id twice, so that a draw finds it twice as often: 2 in 23 once the
        // morphs and texts are in.
        characters_.insert(characters_.end(), 2, seen_through(pair));
        define_morphs();
        define_texts();
    }

    int clip_of(int character, const char* name = "inner")
    {
        return movie_.define_sprite([=](TimelineWriter& frames) {
            frames.place({.character = character, .x = 2.3, .name = name});
            frames.show_frame();
        });
    }

    // A shape and a turned clip under a mask.
    int seen_through(int mask)
    {
        const int shape = characters_[2], clip = characters_[3];
        return movie_.define_sprite([=](TimelineWriter& frames) {
            // Masks depths 2 and 3, since a clip depth covers the depths above the mask up to and
            // including that number.
            frames.place({.character = mask, .depth = 1, .name = "inner", .clip_depth = 3});
            frames.place({.character = shape, .depth = 2, .scale_x = 2});
            frames.place({.character = clip, .depth = 3, .x = 5, .name = "turned"});
            frames.script("turned._rotationxz = 50;");
            frames.show_frame();
        });
    }

    void define_morphs()
    {
        const int morph = define_morph(movie_, filled({.color = 0x800080}, rectangle(0, 0, 9, 20)),
                                       filled({.color = 0x008080}, rectangle(-9, 5, 40, 9)));
        // With clip_depth 0 the morph is drawn as it is; with 2 it masks the ring. The second
        // frame sets the ratio to 40000 of 65535, about 61 percent of the way, and is reached only
        // when a script moves the clip on.
        const auto blending = [&](int clip_depth) {
            return movie_.define_sprite([=, this](TimelineWriter& frames) {
                frames.place({.character = morph, .clip_depth = clip_depth});
                frames.place({.character = characters_[1], .depth = 2});
                frames.script("stop();");
                frames.show_frame();
                frames.place({.ratio = 40000});
                frames.show_frame();
            });
        };
        characters_.insert(characters_.end(),
                           {morph, blending(0), clip_of(blending(2)), seen_through(blending(0))});
    }

    void define_texts()
    {
        const int font = define_font(movie_, {.glyphs = {{'a', {circle(0.3, -0.3, 0.3)}},
                                                         {'b', {rectangle(0, -0.7, 0.5, 0.7)}}}});
        const TextFrame frame = {0, 0, 33, 21};
        const int text = define_text(
            movie_,
            {.bounds = frame,
             .runs = {{.font = font, .size = 20, .color = 0, .y = 16, .glyphs = {{0, 12}, {1}}}}});
        characters_.insert(characters_.end(), {text, clip_of(text)});
        // The field comes once with flags 0 and once with use_outlines. Its holder is entered
        // twice; placed on the stage, it is the clip in which clip.field and clip.label find the
        // field and its variable.
        for (const int flags : {0, int(EditTextPayload::use_outlines)}) {
            const int field = define_edit_text(movie_, {.bounds = frame,
                                                        .flags = flags,
                                                        .font = font,
                                                        .color = 0x804000,
                                                        .variable = "label",
                                                        .text = "ab ba"});
            const int holder = clip_of(field, "field");
            characters_.insert(characters_.end(), {field, holder, holder, clip_of(holder)});
        }
    }

    // At a used depth one change in five removes, one in five of the rest (16 percent) replaces,
    // and the others move what is there. At a free depth a new character is placed.
    void change_timeline()
    {
        const int depth = dice_.between(1, kDepths);
        bool& is_used = is_used_[depth - 1];
        if (is_used && dice_.one_in(5)) {
            movie_.remove(depth);
            is_used = false;
            return;
        }
        if (is_used && dice_.one_in(5)) return movie_.replace(depth, dice_.one_of(characters_));

        // Character 0 stands for a move of what is already at the depth; a name is given only with
        // a new character. Positions are in twentieths of a pixel: a draw of 1234 gives 61.7 - 10
        // = 51.7, and x runs from -10 to 109.95.
        Placement placement = {.character = is_used ? 0 : dice_.one_of(characters_),
                               .depth = depth,
                               .x = dice_.below(20 * kBusyWidth) / 20.0 - 10,
                               .y = dice_.below(20 * kBusyHeight) / 20.0 - 10,
                               .name = is_used ? "" : "clip" + std::to_string(depth)};
        if (dice_.one_in(3)) placement.rotation = dice_.below(360);
        if (dice_.one_in(3)) placement.alpha = dice_.below(5) / 4.0;
        // Only a new character can become a mask. At depth 3 a draw of 2 gives clip depth 5, which
        // masks depths 4 and 5.
        if (!is_used && dice_.one_in(5)) placement.clip_depth = depth + dice_.between(1, 3);
        movie_.place(placement);
        is_used = true;
    }

    void change_by_script()
    {
        // Half of the scripts keep the last choice. With clip 4, n = 37 and the first change, the
        // script reads "clip = clip4; n = 37; clip._x = n;". The depth may be empty, and
        // ActionScript then passes over what is set on the missing clip.
        if (dice_.one_in(2)) chosen_ = dice_.between(1, kDepths);
        const std::string number = std::to_string(dice_.below(100));
        movie_.script("clip = clip" + std::to_string(chosen_) + "; n = " + number + "; " +
                      dice_.one_of(kChanges));
    }

    Dice dice_;
    MovieWriter movie_{{.width = kBusyWidth, .height = kBusyHeight}};
    std::vector<int> characters_;
    // Indexed by depth - 1. Tracks the tags alone: a clip that a script removes or moves to
    // another depth still counts as in its old place.
    bool is_used_[kDepths] = {};
    int chosen_ = 1;  // changes often meet in one clip
};

}  // namespace

std::vector<uint8_t> busy_movie(uint32_t seed) { return BusyMovie(seed).finish(); }
