// What a function finds when it is called: `this`, and the clip in which its names are looked up.

#include <gtest/gtest.h>

#include "display/tree/actor.h"
#include "script/run/call_frame.h"
#include "script/run/scheduler.h"
#include "support/players/quiet_player.h"

namespace {

// Clips `a` and `b`, an object `o`, and a function defined in `a` that tells what it finds.
constexpr const char* kStage = R"(
    label = place = 'main';
    _root.createEmptyMovieClip('a', 1); a.label = a.place = 'a';
    _root.createEmptyMovieClip('b', 2); b.label = b.place = 'b';
    _global.o = {label: 'o'};
    tellTarget ('a') {
        _global.f = function () { this.found = place; _root.seen = this.label + ' ' + place; };
    }
    f.label = 'f';
    seen = '';
)";

}  // namespace

TEST(Calls, FindThisAndTheirNames)
{
    const struct {
        const char* call;  // while `b` is the current clip
        const char* seen;
        const char* seen_below_6;  // there names are looked up where the function is called
    } cases[] = {
        {"f();", "b a", "b b"},
        {"o.m = f; o.m();", "o a", "o b"},
        {"_root.m = f; _root.m();", "main a", "main main"},
        {"f.prototype.label = 'new'; new f();", "new a", "new main"},
        {"C = function () { super(); }; __extends(C, f); C.prototype.label = 'sub'; new C();",
         "sub a", "sub main"},
        {"o.addProperty('p', f, null); o.p;", "o a", "o main"},
        {"o.addProperty('p', f, f); o.p = 1;", "o a", "o main"},
        {"_root.addProperty('p', f, null); _root.p;", "main a", "main main"},
        {"o.__resolve = f; o.missing;", "o a", "o main"},
        {"f.call(o);", "o a", "o main"},
        {"f.apply(o, []);", "o a", "o main"},
        {"f.call();", "b a", "b b"},
        {"f.m = f; f.m();", "f a", "f main"},
    };
    for (const int swf_version : {5, 8}) {
        for (const auto& c : cases) {
            QuietPlayer player(swf_version);
            player.run(kStage);
            player.run("tellTarget ('b') { " + std::string(c.call) + " }");
            EXPECT_EQ(player.text("seen"), swf_version < 6 ? c.seen_below_6 : c.seen)
                << c.call << " in SWF " << swf_version;
        }
    }
}

// Built-in methods that scripts have read as values, and which the player or another call runs.
TEST(Calls, OfBuiltInMethodsComeInTheirTurn)
{
    const struct {
        const char* script;
        const char* list;  // after the next tick
    } cases[] = {
        {"a.onEnterFrame = list.pop;", "3,1"},
        {"a.onEnterFrame = function () { list.push(this.getDepth()); };", "3,1,2,1"},
        {"o.addProperty('depth', b.getDepth, null); list[1] = o.depth;", "3,2,2"},
        {"o.addProperty('read', function () { return parseInt; }, null); list = o.read('0x10');",
         "16"},
        {"o.__resolve = list.push; o.missing;", "3,1,2,missing"},
        {"Pop = list.pop; new Pop();", "3,1"},
    };
    for (const auto& c : cases) {
        QuietPlayer player(8);
        player.run(kStage);
        player.run("list = [3, 1, 2];");
        player.run(c.script);
        player.tick();
        EXPECT_EQ(player.text("list"), c.list) << c.script;
    }
}

// Events, timers, listeners and class constructors of placed clips.
TEST(Calls, OfThePlayerFindThisAndTheirNames)
{
    const struct {
        ActionListKind kind;
        const char* this_name;  // a variable; none for the clip itself
        const char* clip;       // none for the main movie
        const char* seen;
    } cases[] = {
        {ActionListKind::function, nullptr, "b", "b a"},
        {ActionListKind::callback, "listener", nullptr, "o a"},
        {ActionListKind::callback, "listener", "b", "o a"},
        {ActionListKind::accessor, "b", "b", "b a"},
    };
    for (const auto& c : cases) {
        QuietPlayer player(8);
        player.run(kStage);
        player.run("handler = f; listener = o;");
        const ScriptValue acting = c.this_name ? player.value(c.this_name) : ScriptValue();
        const ActorRef clip = c.clip ? ActorRef(actor_of(player.value(c.clip))) : ActorRef();
        q5_insertFuncByteCode(player.engine(), RunWhen::in_turn, c.kind,
                              player.value("handler").function(), acting, clip);
        q5_scriptProcess(player.engine());
        EXPECT_EQ(player.text("seen"), c.seen);
    }
}

TEST(Calls, KnowWhoMadeThem)
{
    const char* const functions = R"(
        function who() { return name_of(arguments.caller); }
        function who_later() { name_of(); return name_of(arguments.caller); }
        function name_of(f) { return f === null ? 'nobody' : f.label; }
        function by(f) { return f(); }
        by.label = 'by'; r = '';
    )";
    const struct {
        const char* source;
        const char* callers;
    } cases[] = {
        {"r = [who(), who_later(), by(who), by(who_later)];", "nobody,nobody,by,by"},
        {"function f() { return [who.call({}), who_later.apply(null, [])]; } f.label = 'f'; r = "
         "f();",
         "f,f"},
        {"function C() { this.r = who(); } C.label = 'C'; r = new C().r;", "C"},
        {"o = {}; o.addProperty('p', who_later, null); function f() { return o.p; } f.label = 'f';"
         "r = f();",
         "f"},
        {"function order() { r += name_of(arguments.caller); return 0; }"
         "function f() { [1, 2].sort(order); } f.label = 'f'; f();",
         "f"},
    };
    for (const int swf_version : {5, 6, 8}) {
        for (const auto& c : cases) {
            QuietPlayer player(swf_version);
            player.run(functions);
            player.run(c.source);
            EXPECT_EQ(player.text("r"), c.callers) << c.source << " in SWF " << swf_version;
        }
    }
}

// A clip that was placed again under the same path takes the place of the one that is gone.
TEST(Calls, FindTheClipThatFollowsTheirOwn)
{
    QuietPlayer player(8);
    player.run(kStage);
    player.run("a.removeMovieClip();");
    player.tick();
    player.run("_root.createEmptyMovieClip('a', 1); a.place = 'second a'; f();");
    EXPECT_EQ(player.text("seen"), "main second a");
    player.run("a.removeMovieClip();");
    player.tick();
    player.run("f();");
    EXPECT_EQ(player.text("seen"), "main main");
}
