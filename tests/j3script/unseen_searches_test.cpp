// No script and no picture tells whether a search for rings has run.

#include <gtest/gtest.h>

#include "authoring/writers/movies/movie_writer.h"
#include "base/texture_memory.h"
#include "script/engine_record.h"
#include "script/events/timers.h"
#include "script/objects/ring_search.h"
#include "support/gl_objects.h"
#include "support/holdings.h"
#include "support/hostile/dice.h"
#include "support/players/scene_stage.h"

namespace {

// `lose` leaves a value in a ring that no script can reach, `ring` in one that its result holds.
constexpr char kHelpers[] = R"(
    _global.lose = function(value) { var o = {}; o.f = function() { return value; }; };
    _global.ring = function(value) { value.me = value; return value; };
)";

// `making` runs first and `later` after the searches, so `later` can let go of what was made or
// ask whether it is still whole.
struct Case {
    const char* making;
    const char* later;  // sets r
    const char* result;
    const char* row;  // of the screen, 5 pixels below the top
};

TEST(UnseenSearches, KeepWhatShowsAndWhatScriptsCanFind)
{
    // `lose` makes its ring from a function and its object: o holds f, and f holds the scope in
    // which o lives. A named inner function does the same, since its scope holds it by name. A
    // count of holders never reaches zero there, so a search has to tell such a ring from one
    // whose scene is still on the screen.
    constexpr Case cases[] = {
        // A scene that only a ring holds.
        {"(function() { var s = flag_scene(clip_at(_root, 'c', 0, 0), 40, 40); lose(s); })();", "",
         "unset", "rrgg......"},
        {"(function() { var s = flag_scene(clip_at(_root, 'c', 0, 0), 40, 40);"
         "function helper() { return s; } })();",
         "", "unset", "rrgg......"},
        {"c = clip_at(this, 'c', 0, 0); c.scene = ring(flag_scene(c, 40, 40));", "delete c.scene;",
         "unset", "rrgg......"},
        // The ring held it, so the scene stays when its variable goes, as without a search.
        {"s = flag_scene(clip_at(this, 'c', 0, 0), 40, 40); lose(s);", "delete s;", "unset",
         "rrgg......"},
        {"s = flag_scene(clip_at(this, 'c', 0, 0), 40, 40); s.me = {scene: s}; lose(s.me);",
         "delete s.me; delete s;", "unset", "rrgg......"},
        // Members of what a scene holds.
        {"s = flat_scene(clip_at(this, 'c', 0, 0), 40, 40); (function() {"
         "var p = new Model3D('p'); p.makePlane(ring(paint(RED)), 20, 20); p.tag = 'icon7';"
         "p.getMaterial().tag = '!'; lose(p); s.addModel(p); })();",
         "p = s.getModelByName('p'); r = p.tag + p.getMaterial().tag;", "icon7!", ".rr......."},
    };
    for (const Case& c : cases) {
        // The expected values are the same for both runs: a search may change neither what scripts
        // read nor what is drawn.
        for (const bool searches : {false, true}) {
            SceneStage stage;
            stage.show(kHelpers);
            stage.show(c.making);
            // This makes 0 or 2 searches, before `later` drops or reads anything.
            for (int i = 0; i < 2 * searches; ++i) free_rings(stage.player().engine());
            // A `later` that sets no r is expected to give "unset".
            EXPECT_EQ(stage.result_of(c.later), c.result) << c.making;
            stage.show();
            // `later` may have deleted the last variable that led to the scene, so the search has
            // to run once more with just the ring left.
            if (searches) free_rings(stage.player().engine());
            // The clip moves down by 5, so row 15 of the screen crosses row 10 of the scene. There
            // the flag is red, then green, and the 20 pixel plane in the middle of 40 has its top
            // edge.
            stage.show("_root.c._y = 5;");
            EXPECT_EQ(stage.row(15), c.row) << c.making << (searches ? " searched" : "");
        }
    }
}

// Scripts that make things of all kinds, keep them in places of all kinds, ask for them later and
// let go of them.
class AnyScript {
public:
    // The same seed must give the same statements again, since two runs are compared step by step.
    explicit AnyScript(uint32_t seed) : dice_(seed) {}

    std::string statement()
    {
        // The function of its own makes x and n locals, so after it returns x lives on just where
        // `keeping` or the making itself has put it.
        if (dice_.one_in(2)) return "(function() { " + making() + keeping() + " })();";
        return dice_.one_of(kLater);
    }

private:
    // Each sets x.
    std::string making()
    {
        // The variable a holds whatever an earlier statement left there, a scene or something
        // else. Names such as 'm' + n % 3 repeat, so that later lookups of m0, m1 and m2 can find
        // a model. The callbacks add to `told` and read x or n, which shows whether their scope is
        // still whole.
        constexpr const char* kMakings[] = {
            "var x = flag_scene(any_clip(), 30, 30); x.tag = n;",
            "var x = flat_scene(any_clip(), 30, 30); tile(x, paint(GREEN), 0, 0, 9, 9).tag = n;",
            "var x = new Model3D('m' + n % 3); x.makePlane(paint(RED), 20, 20); x.tag = n;"
            "a.addModel(x);",
            "var x = new Camera3D('eye'); x.setLocalPos(n % 9, 0, 100); x.setOrtho(true, 15);"
            "x.tag = n; a.addCamera(x); a.activateCamera('eye');",
            "var x = paint(BLUE); x.tag = n; a.getModelByName('m1').setMaterial(x);",
            "var x = new XML('<a><b/><c>' + n + '</c></a>').firstChild.firstChild;",
            "var x = new flash.display.BitmapData(9, 9, false, RED); x.tag = n;"
            "any_clip().attachBitmap(x, 5);",
            "var x = new LoadVars(); x.onLoad = function(ok) { told += ok + this.v + n; };"
            "x.load('vars.txt');",
            "var x = new XML(); x.onLoad = function() { told += a = x.firstChild.firstChild; };"
            "x.load('list.xml');",
            "var x = new Sound(); x.onLoad = function(ok) { told += 'S' + ok + this.getVolume(); };"
            "x.loadSound('vars.txt'); x.start();",
            "var x = {n: n}; setTimeout(function() { told += 'T' + x.n; }, 1);",
            "var x = any_clip(); x.onEnterFrame = function() { this._x = (this._x + 1) % 60; };",
        };
        // count goes up before the making, so each thing gets a tag of its own and any_clip()
        // moves on to the next of the four places.
        return std::string("var n = ++count;") + dice_.one_of(kMakings);
    }

    // Put x somewhere, or nowhere.
    std::string keeping()
    {
        constexpr const char* kKeepings[] = {
            "",
            "function helper() { return x; }",
            "var o = {}; o.f = function() { return x; };",
            "x.me = x;",
            "a = x;",
            "b = x; x.other = a;",
            "c = {x: x}; c.f = function() { return x; }; var d = {c: c}; d.d = d;",
            "list.push(function() { return x; });",
            "any_clip().held = x;",
            "a.friend = x; x.friend = a;",
        };
        return dice_.one_of(kKeepings);
    }

    // These drop holders, fetch things back through closures and links, or write tags to `told`.
    // If a search had taken something still within reach, its tag would be missing from the text.
    static constexpr const char* kLater[] = {
        "a = b;",
        "delete b;",
        "c = c.x;",
        "a = list.shift()();",
        "list = [];",
        "clips[count % 4].removeMovieClip();",
        "a = clips[count % 4].held;",
        "told += [a.tag, a.friend.tag, b.other.tag, c.f().tag];",
        "told += a.nextSibling; told += a.parentNode; a = a.nextSibling;",
        "told += [a.getModelByName('m0').tag, a.getModelByName('m1').getMaterial().tag];",
        "told += a.getCameraByName('eye').tag; b = a.getModelByName('m2');",
        "a.setMovieClip(null); b.setMovieClip(any_clip(), 30, 30);",
        "told += list.length; for (i in list) told += list[i]().tag;",
    };

    Dice dice_;
};

// any_clip puts its clips at 0,0, 40,0, 0,40 and 40,40, so scenes of 30 by 30 do not cover one
// another.
constexpr char kStart[] = R"(
    count = 0; told = ''; list = []; clips = [];
    for (i = 0; i < 4; i++) clips[i] = clip_at(this, 'k' + i, 0, 0);
    _global.any_clip = function() {
        var i = _root.count % 4;
        return _root.clips[i] = clip_at(_root, 'k' + i, i % 2 * 40, i > 1 ? 40 : 0);
    };
)";

// Relative names such as vars.txt are resolved from the movie's address, so the movie is said to
// lie in the stage's folder, where the added files are.
void load_beside(SceneStage& stage)
{
    SwfPlayer& player = *player_of(stage.player().engine()).player;
    player.state = PlayerState::playing;
    player.location = (stage.folder() / "main.swf").c_str();
}

TEST(UnseenSearches, ScriptsTellAndShowTheSameWithAndWithoutThem)
{
    for (uint32_t seed = 1; seed <= 20; ++seed) {
        std::vector<std::string> told[2];
        // The run without searches comes first, because its pictures are the measure for the
        // second. In the first run the check below compares a picture with itself.
        for (const bool searches : {false, true}) {
            SceneStage stage;
            stage.add_file("vars.txt", {'v', '=', '7'});
            stage.add_file("list.xml",
                           {'<', 'a', '>', '7', '<', 'b', '/', '>', '<', '/', 'a', '>'});
            load_beside(stage);
            stage.show(kStart);
            size_t& next_search = stage.player().engine().heap.next_ring_search;
            AnyScript script(seed);
            for (int step = 0; step < 60; ++step) {
                const std::string source = script.statement();
                // A timeout of 1 set in step 3, at time 30, is due at 31 and so fires in step 4,
                // at 40. The stopped clock keeps this the same in both runs.
                stage.pool().clock.paused_at = uint32_t(step) * 10;  // timers fire one step later
                // 0 makes a search due at once and SIZE_MAX puts it off for good, so searches also
                // fall in the middle of running scripts.
                next_search = searches ? 0 : SIZE_MAX;
                stage.player().run(source);
                // Set again, so that the timers' scripts start from the same bound whatever the
                // run above did to it.
                next_search = searches ? 0 : SIZE_MAX;
                q5_eventProcess_TimerEvent(stage.player().engine());
                stage.show();
                if (searches) free_rings(stage.player().engine());
                std::string picture = source + stage.player().text("told") + "\n";
                for (int y = 2; y < 100; y += 6) picture += stage.row(y, 6) + "\n";
                told[searches].push_back(picture);
                // ASSERT ends the test at the first difference, as the steps after it would differ
                // merely in consequence. The text begins with the source that led to it.
                ASSERT_EQ(told[searches].back(), told[0][size_t(step)]) << seed << " " << step;
            }
        }
    }
}

// A class whose objects hold themselves, a timer and a scene, used by the movie's one frame.
FileBytes widget()
{
    MovieWriter movie({.swf_version = 8});
    // The script never clears the interval or the links, so the next turn, which removes the page,
    // leaves them behind.
    movie.script(R"(
        this.me = this;
        this.clock = setInterval(function() { ticks++; }, 1);
        var scene = flag_scene(this.createEmptyMovieClip('view', 1), 20, 20);
        scene.widget = this;
    )");
    movie.show_frame();
    return movie.finish();
}

// Whatever is made, each turn forgets it in rings.
TEST(UnseenSearches, WhatIsForgottenTakesNeitherHeapNorVideoMemory)
{
    constexpr const char* kTurns[] = {
        "var picture = new Material3D('page'); picture.draw(512, 512, this);"
        "var model = tile(flat_scene(new_page(), 90, 90), picture, 0, 0, 90, 90);"
        "model.onTouch = function() { model; return picture; };",
        "var scene = new Scene3D(new_page()); scene.onLoadInit = function() { scene; loaded++; };"
        "scene.loadFile('room.j3s');",
        "new_page().loadMovie('widget.swf');",
    };
    for (const char* const turn : kTurns) {
        SceneStage stage;
        stage.add_sample_files();
        stage.add_file("widget.swf", widget());
        load_beside(stage);
        stage.show(std::string("function new_page() { page.removeMovieClip();"
                               "    return page = clip_at(this, 'page', 0, 0); }"
                               "function turn() {") +
                   turn + "}");
        // Right after a search the least is held.
        const auto least_held = [&] {
            Holdings least = {
                .heap_bytes = INT64_MAX, .gpu_bytes = INT64_MAX, .gl_objects = INT64_MAX};
            // The loop calls no free_rings itself: the least counts on searches that start on
            // their own within 300 turns.
            for (int i = 0; i < 300; ++i) {
                stage.show("turn();");
                q5_eventProcess_TimerEvent(stage.player().engine());
                const Holdings now = {.heap_bytes = int64_t(heap_memory_in_use()),
                                      .gpu_bytes = int64_t(TextureMemory::all_in_use()),
                                      .gl_objects = count_gl_objects()};
                // This holds for every turn, not just for the least. At four bytes a pixel one
                // picture of 512 by 512 takes 1 MiB, so 300 kept ones would go far beyond 16 MiB.
                EXPECT_LE(now.gpu_bytes, 16 << 20) << turn;
                least = least_of(least, now);
            }
            return least;
        };
        // The result of the first round is dropped, so that what is made once and then kept does
        // not count as growth between the next two rounds.
        least_held();
        const Holdings early = least_held();
        EXPECT_EQ(what_has_grown(early, least_held()), "") << turn;
    }
}

}  // namespace
