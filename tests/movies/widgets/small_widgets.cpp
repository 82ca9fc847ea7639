/*
 * Writes small movies in memory and pairs each with the lines its play has to print. One function
 * per movie records symbols, placed clips and scripts into a MovieWriter, and small_widgets() runs
 * these functions from a table and collects the finished bytes. Scripts report through fscommand2,
 * whose first argument is printed as a name and the rest in parentheses, so fscommand2('step', 7,
 * true) shows as step(7, true). Some of the movies load part_movie() under the name kPartFile, so
 * that file has to lie beside them.
 */
#include "movies/widgets/small_widgets.h"

#include "authoring/writers/movies/asset_writer.h"
#include "authoring/writers/movies/byte_writer.h"
#include "authoring/writers/movies/text_writer.h"

namespace {

// ---- A red square that scripts use

// Its symbol has the name "hand".
int define_hand(MovieWriter& movie)
{
    const int square =
        movie.define_shape({{.fill = 0xD04030, .outlines = {rectangle(0, 0, 60, 60)}}});
    // The shape is wrapped in a sprite because only a movie clip can take a class or have handlers
    // such as onPress.
    const int hand = movie.define_sprite([=](TimelineWriter& frames) {
        frames.place({.character = square});
        frames.show_frame();
    });
    // Object.registerClass('hand', ...) and attachMovie('hand', ...) find the symbol by this
    // exported name, while place() takes the number that is returned.
    export_assets(movie, {{hand, "hand"}});
    return hand;
}

// Like those of compilers, the class is defined by whoever comes first.
constexpr char kHandClass[] = R"(
    if (!_global.Hand) {
        _global.Hand = function () { fscommand2('made'); };
        Hand.prototype = new MovieClip();
        Hand.prototype.greet = function () { fscommand2('greets'); };
        Hand.prototype.onLoad = function () { fscommand2('onLoad'); };
        Hand.prototype.onEnterFrame = function () { this._x += 2; };
        Hand.prototype.onPress = function () { this._y += 20; fscommand2('onPress'); };
    }
    Object.registerClass('hand', Hand);)";

// Scripts reach the clip by its instance name, which is a different thing from the symbol's
// exported name. The square covers x from 10 to 70 and y from 30 to 90.
void place_hand(MovieWriter& movie, int hand)
{
    movie.place({.character = hand, .x = 10, .y = 30, .name = "hand"});
}

// The clip comes first in its frame, as tools write it.
void show_hand_and_its_class(MovieWriter& movie, int hand)
{
    place_hand(movie, hand);
    // Init actions run before the ordinary script of their frame, so greet() exists when the next
    // script calls it. The clip's own tag stands even earlier, yet made() is wanted, so the class
    // has to be registered before the clip is built.
    init_actions(movie, hand, kHandClass);
    // Without stop() a movie of several frames would start over and print its lines again.
    movie.script("hand.greet(); stop();");
    movie.show_frame();
}

// ---- The movies

void write_class_on_first_frame(MovieWriter& movie)
{
    show_hand_and_its_class(movie, define_hand(movie));
}

// The symbol is known from the first frame, but its class arrives only with the second, after an
// otherwise empty frame.
void write_class_behind_preloader(MovieWriter& movie)
{
    const int hand = define_hand(movie);
    movie.show_frame();
    show_hand_and_its_class(movie, hand);
}

// The jump passes over frame 2, the only one that brings the class. Its init actions have to run
// all the same, or the clip on frame 3 would be a plain one without greet().
void write_class_behind_jump(MovieWriter& movie)
{
    const int hand = define_hand(movie);
    movie.script("gotoAndStop(3);");
    movie.show_frame();
    init_actions(movie, hand, kHandClass);
    movie.show_frame();
    place_hand(movie, hand);
    movie.script("hand.greet();");
    movie.show_frame();
}

// All ways by which code of a class comes to run. Each tells whether `_root` is the movie of its
// clip.
void write_root_of_classes(MovieWriter& movie)
{
    const int hand = define_hand(movie);
    // tell() prints two checks: whether the `_root` its caller saw is the clip's parent, and
    // whether the one it reads itself is. Where two copies share `_global`, the first defines
    // Guide for both, so `_root` has to follow the clip and not the movie that brought the code.
    // The timer clears itself and so prints once. LoadVars reads part.swf as mere data, which is
    // why no part() line is wanted here.
    init_actions(movie, hand, R"(
        if (!_global.Guide) {
            _global.Guide = function () { this.tell('clip', _root); };
            Guide.prototype = new MovieClip();
            Guide.prototype.tell = function (who, root) {
                fscommand2(who, root == this._parent, _root == this._parent);
            };
            Guide.prototype.begin = function () {
                this.tell('method', _root);
                var guide = this;
                new Map(this);
                this.timer = setInterval(this, 'tick', 100);
                var list = new LoadVars();
                list.onData = function () { guide.tell('LoadVars', _root); };
                list.load('part.swf');
                Key.addListener(this);
            };
            Guide.prototype.tick = function () {
                this.tell('timer', _root);
                clearInterval(this.timer);
            };
            Guide.prototype.onPress = function () { this.tell('press', _root); };
            Guide.prototype.onKeyDown = function () { this.tell('key', _root); };
            _global.Map = function (guide) { guide.tell('new', _root); };
        }
        Object.registerClass('hand', Guide);)");
    movie.show_frame();
    // attachMovie() returns the new clip, so the constructor has printed 'clip' before begin()
    // prints 'method'.
    movie.script("attachMovie('hand', 'hand', 1, {_x: 10, _y: 30}).begin(); stop();");
    movie.show_frame();
}

void write_root_in_texts(MovieWriter& movie)
{
    // One glyph is enough, as the field only ever shows the score 55.
    const int font = define_font(movie, {.glyphs = {{'5', {rectangle(0, -0.7, 0.5, 0.7)}}}});
    const auto field = [&](const char* variable) {
        return define_edit_text(movie, {.bounds = {0, 0, 60, 30},
                                        .flags = 0x100,
                                        .font = font,
                                        .size = 20,
                                        .color = 0,
                                        .variable = variable,
                                        .text = ""});
    };
    // The field lies inside the menu but is bound to a variable of the movie around it. Nothing
    // prints its text, so a wrong `_root` shows only in the pictures.
    const int inner_field = field("_root.score");
    const int menu = movie.define_sprite([=](TimelineWriter& frames) {
        frames.place({.character = inner_field});
        frames.show_frame();
    });
    movie.place({.character = menu, .x = 100, .y = 10, .name = "menu"});
    // Here paths are texts that are resolved while the movie plays, in dot and in slash notation.
    // '_root.a' + 1 gives '_root.a1', which holds 'one', and '/:a1' names the same variable. The
    // mark is set through tellTarget and read back as menu.mark, while the rotation can be seen
    // only in the pictures.
    movie.script(R"(
        score = '55'; a1 = 'one';
        createEmptyMovieClip('box', 5);
        fscommand2('eval', eval('_root.a' + 1), eval('/:a1'), eval(_target) == this);
        tellTarget('/menu') { mark = 'marked'; }
        tellTarget('_root.menu') { _rotation = 20; }
        fscommand2('tellTarget', menu.mark);
    )");
    ByteWriter load;  // loadMovie("part.swf", "_root.box")
    load.number(0x96, 1);
    // The length of the two texts that follow: a leading byte for each makes 2, "part.swf" with
    // its closing zero 9, and "_root.box" with its own 10. It has to change along with the texts.
    load.word(2 + 9 + 10);
    for (const char* const text : {kPartFile, "_root.box"}) {
        load.number(0, 1);
        load.text(text);
    }
    load.append({0x9A, 1, 0, 0x40, 0});
    // These actions need the clip `box`, so their tag has to come after the script that creates
    // it.
    movie.tag(12, load.bytes);
    movie.script("stop();");
    movie.show_frame();
}

void write_timers(MovieWriter& movie)
{
    place_hand(movie, define_hand(movie));
    // The timeout is set last but is due first, at 200 ms; then come step at 300, turn at 500, and
    // step again at 600 and 900. step is called as a plain function and has to see the movie as
    // `this`, whereas turn gets the clip, because the interval names object and method.
    movie.script(R"(
        function step(way) { hand._x += way; fscommand2('step', way, this == _root); }
        hand.turn = function () { this._rotation += 10; fscommand2('turn', this._name); };
        setInterval(step, 300, 20);
        setInterval(hand, 'turn', 500);
        setTimeout(step, 200, 7);
        stop();)");
    movie.show_frame();
}

void write_listeners(MovieWriter& movie)
{
    place_hand(movie, define_hand(movie));
    // Each event that is heard also moves the hand by 10, so one that is lost or comes twice shows
    // in the pictures too. The six wanted lines take it from x 10 to 70. The key code is part of
    // the name, hence "key 97()" with empty parentheses. Focus changes only when the hand is
    // pressed, so its line follows that of the mouse.
    movie.script(R"(
        function heard(what) { fscommand2(what); _root.hand._x += 10; }
        Key.addListener({onKeyDown: function () { heard('key ' + Key.getAscii()); }});
        Mouse.addListener({onMouseDown: function () { heard('mouse'); }});
        System.IME.addListener({onIMEComposition: function () { heard('IME'); }});
        ExtendedEvents.Ping.addListener({onEvent: function () { heard('Ping'); }});
        Selection.addListener({onSetFocus: function (from, to) { if (to == hand) heard('focus'); }});
        hand.focusEnabled = true;
        hand.onPress = function () { Selection.setFocus(this); };
        stop();)");
    movie.show_frame();
}

void write_nested_loads(MovieWriter& movie)
{
    // Two containers load the same part in two ways, so part() is wanted twice. onLoadInit comes
    // after the first frame of the loaded movie has run, which puts loaded() last. No file has the
    // name 'no file', so the XML reports false, and its handler still has to see this movie as
    // `_root`.
    movie.script(R"(
        createEmptyMovieClip('box', 1).loadMovie('part.swf');
        createEmptyMovieClip('frame', 2)._x = 80;
        loader = new MovieClipLoader();
        loader.onLoadInit = function (clip) { fscommand2('loaded', clip == frame); };
        loader.loadClip('part.swf', frame);
        text = new XML();
        text.onLoad = function (success) { fscommand2('text', success, _root == box._parent); };
        text.load('no file');
        stop();)");
    movie.show_frame();
}

void write_own_load_event(MovieWriter& movie)
{
    place_hand(movie, define_hand(movie));
    // The handler is set by the movie's own first script, so the load event has to come after that
    // script. `$version` has to be readable here even if another movie has loaded this one.
    movie.script(
        "onLoad = function () { hand._x += 50; fscommand2('onLoad', $version); }; stop();");
    movie.show_frame(2);
}

void write_names(MovieWriter& movie)
{
    place_hand(movie, define_hand(movie));
    // Up to SWF 6 names ignore case, from SWF 7 on they do not. Each value is written in one
    // spelling and read in another: with version 6 this gives 5, 7, 7, 9, with version 7 four
    // times undefined.
    movie.script(R"(
        Score = 5; hand.Value = 7;
        hand.box = hand.createEmptyMovieClip('Box', 1);
        hand.Box.Value = 9;
        fscommand2('names', score, hand.value, HAND.Value, hand.Box.value);
        stop();)");
    movie.show_frame();
}

void write_text_field(MovieWriter& movie)
{
    // In SWF 8 createTextField() returns the new field, so typeof gives object. Without a returned
    // value it would be undefined.
    movie.script(R"(
        var field = createTextField('label', 1, 10, 10, 100, 40);
        field.text = 'label';
        fscommand2('field', typeof field);
        stop();)");
    movie.show_frame();
}

void write_variable(MovieWriter& movie)
{
    place_hand(movie, define_hand(movie));
    movie.show_frame(4);
    // No script sets `place`. It comes from outside, as "place=70" in the table, and moves the
    // hand from x 10 to 70.
    movie.script("hand._x = place; fscommand2('place', place); stop();");
    movie.show_frame();
}

}  // namespace

std::vector<SmallWidget> small_widgets()
{
    // Three movies share these lines, as it must not matter in which frame the class arrives.
    // onLoad comes before greets because the clip is loaded before the script of its frame runs.
    const std::vector<std::string> hand_class = {"0: made()", "0: onLoad()", "0: greets()",
                                                 "3: onPress()"};
    // A row gives a version or a variable only where it differs from the defaults. The version
    // stands before the variable, so a row with a variable has to name both.
    const struct {
        const char* name;
        void (*write)(MovieWriter&);
        std::vector<std::string> prints;
        int swf_version = 8;
        std::string variable = {};
    } rows[] = {
        {"class on the first frame", write_class_on_first_frame, hand_class},
        {"class behind a preloader", write_class_behind_preloader, hand_class},
        {"class behind a jump", write_class_behind_jump, hand_class},
        {"_root of classes",
         write_root_of_classes,
         {"0: clip(true, true)", "0: method(true, true)", "0: new(true, true)",
          "0: LoadVars(true, true)", "3: press(true, true)", "3: timer(true, true)",
          "6: key(true, true)"}},
        {"_root in texts",
         write_root_in_texts,
         {"0: eval(one, one, true)", "0: tellTarget(marked)", "0: part(true, true)"}},
        {"timers",
         write_timers,
         {"6: step(7, true)", "8: step(20, true)", "13: turn(hand)", "16: step(20, true)",
          "24: step(20, true)"}},
        {"listeners",
         write_listeners,
         {"3: mouse()", "3: focus()", "6: key 97()", "8: IME()", "9: Ping()", "11: mouse()"}},
        {"nested loads",
         write_nested_loads,
         {"0: text(false, true)", "0: part(true, true)", "0: part(true, true)", "0: loaded(true)"}},
        {"onLoad of the main timeline", write_own_load_event, {"0: onLoad(OEM 8,0,55,0)"}},
        {"names of SWF 6", write_names, {"0: names(5, 7, 7, 9)"}, 6},
        {"names of SWF 7",
         write_names,
         {"0: names(undefined, undefined, undefined, undefined)"},
         7},
        {"variable from outside", write_variable, {"2: place(70)"}, 8, "place=70"},
        {"text field of SWF 8", write_text_field, {"0: field(object)"}},
    };
    std::vector<SmallWidget> widgets;
    for (const auto& row : rows) {
        // Each row needs a writer of its own, since the version is given when the writer is made.
        MovieWriter movie({.swf_version = row.swf_version});
        row.write(movie);
        widgets.push_back({row.name, movie.finish(), row.prints, row.variable});
    }
    return widgets;
}

std::vector<uint8_t> part_movie()
{
    MovieWriter movie;
    define_hand(movie);
    // The part has to find its own symbol 'hand', even when the movie that loads it has one of
    // that name. It prints part(true, true) if it is its own `_root` and still has a parent, the
    // clip it was loaded into.
    movie.script(R"(
        attachMovie('hand', 'hand', 1, {_xscale: 50});
        fscommand2('part', _root == this, _parent != undefined);
        stop();)");
    movie.show_frame();
    return movie.finish();
}
