#include <gtest/gtest.h>

#include "authoring/compiler/script_code.h"
#include "authoring/compiler/script_compiler.h"
#include "display/tree/actor.h"
#include "script/engine_record.h"
#include "script/objects/ring_search.h"
#include "script/objects/variables.h"
#include "script/run/scheduler.h"
#include "support/hostile/failing_memory.h"
#include "support/players/quiet_player.h"

namespace {

// Hand-written actions, for what no compiler writes.
struct Actions {
    ConstantTexts no_constants;
    ScriptCode code{no_constants};

    Actions& push(double number)
    {
        code.push_number(number);
        return *this;
    }
    // The texts stand in the push itself.
    Actions& push(const std::string& text)
    {
        ActionBytes data = {0};
        append_text(data, text);
        code.action(0x96, data);
        return *this;
    }
    Actions& then(std::initializer_list<uint8_t> opcodes)
    {
        for (const uint8_t opcode : opcodes) code.action(opcode);
        return *this;
    }
};

// Gives scripts a method of the test's own: `tool.name(...)`.
void add_tool(QuietPlayer& player, const ClassRow& row)
{
    ScriptEngine& engine = player.engine();
    engine.classes.add(row);
    set_member(global_object(engine), "tool", make_new_script_object(engine, row.type));
}

}  // namespace

TEST(Scheduler, CallsAreThroughBeforeTheActionAfterThem)
{
    QuietPlayer player(8);
    player.run(
        "log = ''; function a() { log += 'a'; b(); log += 'A'; } function b() { log += 'b'; }"
        "log += '1'; a(); log += '2';");
    EXPECT_EQ(player.text("log"), "1abA2");
}

TEST(Scheduler, WorkRunsInTheOrderOfItsMoment)
{
    QuietPlayer player(8);
    player.run("log = ''; function add(name) { log += name; }");
    ScriptFunction* const add = player.value("add").function();
    const auto queue = [&](RunWhen when, const char* name) {
        const ScriptValue arguments[] = {name};
        q5_insertFuncByteCode(player.engine(), when, ActionListKind::function, add, {}, {},
                              arguments);
    };
    queue(RunWhen::in_turn, "d");
    queue(RunWhen::next, "b");
    queue(RunWhen::in_turn, "e");
    queue(RunWhen::first, "a");
    queue(RunWhen::next, "c");
    EXPECT_EQ(q5_scriptProcess(player.engine()), 1);
    EXPECT_EQ(player.text("log"), "abcde");
}

TEST(Scheduler, CallsThatGoTooDeepLeaveNothingBehind)
{
    QuietPlayer player(8);
    EXPECT_EQ(player.run("n = 0; function f() { n++; f(); n = -1; } f(); n = -2;"), 1);
    EXPECT_EQ(player.text("n"), "199");
    EXPECT_EQ(player.run("r = n + 1;"), 1);
    EXPECT_EQ(player.text("r"), "200");
}

TEST(Scheduler, EndlessLoopEndsAndTheNextScriptRuns)
{
    QuietPlayer player(8);
    q5_scriptInsertByteCode(player.engine(), make_code_block(compile_script("while (1);", 8)),
                            player.main_movie(), RunWhen::in_turn);
    EXPECT_EQ(player.run("r = 'next';"), 1);
    EXPECT_EQ(player.text("r"), "next");
}

TEST(Scheduler, ActionsOfARemovedClipDoNotRunUnlessAskedTo)
{
    QuietPlayer player(8);
    player.run("_root.createEmptyMovieClip('clip', 1); r = '';");
    Actor* const clip = actor_of(player.value("clip"));
    ASSERT_TRUE(clip);
    const auto insert = [&](const char* source, bool run_when_removed) {
        q5_scriptInsertByteCode(player.engine(), make_code_block(compile_script(source, 8)), *clip,
                                RunWhen::in_turn)
            .run_when_removed = run_when_removed;
    };
    insert("_root.r += 'a'; this.removeMovieClip(); _root.r += 'b';", false);
    insert("_root.r += 'c';", false);
    insert("_root.r += 'd';", true);
    EXPECT_EQ(q5_scriptProcess(player.engine()), 1);
    EXPECT_EQ(player.text("r"), "abd");
}

// ---- The value stack

TEST(ValueStack, FrameActionsShareIt)
{
    QuietPlayer player(4);
    const auto insert = [&](Actions& actions) {
        q5_scriptInsertByteCode(player.engine(), make_code_block(actions.code.bytes),
                                player.main_movie(), RunWhen::in_turn);
    };
    insert(Actions().push("r").push(40));
    insert(Actions().push(2).then({kAdd, kSetVariable}));
    q5_scriptProcess(player.engine());
    EXPECT_EQ(player.text("r"), "42");
}

TEST(ValueStack, CallTakesNothingFromItsCaller)
{
    // f() pops three values and leaves two.
    Actions body;
    body.then({kPop, kPop, kPop}).push(1).push(2);
    ActionBytes definition = {'f', 0, 0, 0};
    append_word(definition, body.code.bytes.size());

    Actions actions;
    actions.code.action(kDefineFunction, definition);
    actions.code.append(body.code.bytes);
    actions.push("r").push("kept").push(0).push("f").then({kCallFunction, kPop, kSetVariable});

    QuietPlayer player(6);
    EXPECT_EQ(player.run_actions(actions.code.bytes), 1);
    EXPECT_EQ(player.text("r"), "kept");
}

TEST(ValueStack, SetterAndGetterKeepItInOrder)
{
    QuietPlayer player(8);
    player.run(
        "o = {}; o.addProperty('p', function () { return this.n * 2; },"
        "                           function (v) { this.n = v; });"
        "r = 'a' + (o.p = 5) + o.p + 'b';");
    EXPECT_EQ(player.text("r"), "a510b");
}

// ---- Host callbacks and sorts

TEST(Scheduler, HostCallDuringAnActionRunsAtOnce)
{
    static constexpr ClassMethod kMethods[] = {
        {"callBack", [](ScriptEngine& engine, const ScriptValue&,
                        std::span<const ScriptValue> arguments, ScriptValue& result) {
             q5_insertFuncByteCode(engine, RunWhen::as_call, ActionListKind::function,
                                   arguments[0].function(), {}, {});
             EXPECT_EQ(q5_scriptProcess(engine, false), 1);
             result = engine.run.values.pop();
             return CallResult::done;
         }}};
    static constexpr ClassRow kRow = {.type = ObjectType::load_vars, .methods = kMethods};

    QuietPlayer player(8);
    add_tool(player, kRow);
    player.run(
        "function f() { n = g(); return n + 1; } function g() { return 4; }"
        "r = 'a' + tool.callBack(f) + 'b';");
    EXPECT_EQ(player.text("r"), "a5b");
}

TEST(ComparatorSort, OrdersElementsByScriptFunction)
{
    QuietPlayer player(8);
    player.run("function down(a, b) { n++; return b - a; }");
    player.run("list = [3, 9, 1, 7]; list.sort(down); r = list;");
    EXPECT_EQ(player.text("r"), "9,7,3,1");
    player.run("list.sort(down, Array.DESCENDING); r = list;");
    EXPECT_EQ(player.text("r"), "1,3,7,9");
    player.run("n = 0; [5].sort(down); [].sort(down); [1, 2].sort(down); r = n;");
    EXPECT_EQ(player.text("r"), "1");
    player.run(
        "list = [2, 1]; try { list.sort(function () { throw 'x'; }); } catch (e) {"
        "r = e + list; }");
    EXPECT_EQ(player.text("r"), "x2,1");
}

// ---- Memory

TEST(Scheduler, CallsThatDefineFunctionsLeaveNothingBehind)
{
    const auto script = compile_script(
        "function f(n) { var g = function () { return n; }; function h() { return g(); } return "
        "h(); }"
        "r = f(5);",
        8);
    QuietPlayer player(8);
    player.run_actions(script);
    free_rings(player.engine());
    const size_t blocks = live_block_count();
    for (int i = 0; i < 10; ++i) player.run_actions(script);
    free_rings(player.engine());
    EXPECT_EQ(player.text("r"), "5");
    EXPECT_EQ(live_block_count(), blocks);
}

TEST(Scheduler, ARunWithoutEndFails)
{
    constexpr const char* scripts[] = {
        "function f() { while (true) { } } while (true) f();",
        "function f() { } a = new Array(1000000); a.sort(f); while (true) f();",
        "function f(n) { if (n > 0) { f(n - 1); f(n - 1); } } f(100);",
    };
    set_longest_run(20);
    for (const char* script : scripts) {
        QuietPlayer player(8);
        EXPECT_LT(player.run(script), 0) << script;
        EXPECT_LT(player.run("r = 1;"), 0) << "the movie has had its time";
    }
    set_longest_run(15'000);
    EXPECT_EQ(QuietPlayer(8).run("r = 1;"), 1);
}

TEST(Scheduler, LackOfMemoryEndsTheRunAndLeavesNothingBehind)
{
    const auto script = compile_script(
        "function f(a) { var g = function () { return a; }; try { return [g(), {b: a + 'x'}]; }"
        "                finally { } }"
        "r = f('text') + f(2).length; o = new f(1); with (o) { x = 'y' + r; }",
        8);
    with_each_allocation_failing([&] {
        QuietPlayer player(8);
        if (player.run_actions(script) == -11) throw std::bad_alloc();
    });
}
