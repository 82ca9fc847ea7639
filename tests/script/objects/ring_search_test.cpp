#include "script/objects/ring_search.h"

#include <gtest/gtest.h>

#include "script/engine_record.h"
#include "support/hostile/scarce_memory.h"
#include "support/players/quiet_player.h"

namespace {

size_t count_living(QuietPlayer& player)
{
    size_t count = 0;
    for (const MemberOwner* owner = player.engine().heap.first; owner; owner = owner->next) ++count;
    return count;
}

// Each makes a ring that `o` belongs to, and in which `o.get()` is 7.
constexpr const char* kRings[] = {
    "var o = {n: 7}; o.get = function () { return o.n; };",
    "var o = {get: seven}; o.child = {parent: o};",
    "var o = {}; var n = 7; (function () { o.get = function () { return n; }; })();",
    "var o = {get: seven}; o.addProperty('p', function () { return o; }, null);",
    "var o = {get: seven}; o.list = [[o]];",
    "function C() {} C.prototype.get = seven; var o = new C(); C.only = o;",
    "var o = {n: 7}; with (o) { o.get = function () { return o.n; }; }",
};

TEST(RingSearch, FreesRingsThatNobodyHoldsAndNoOthers)
{
    for (const int swf_version : {6, 8}) {
        for (const char* const ring : kRings) {
            SCOPED_TRACE(ring);
            QuietPlayer player(swf_version);
            player.run("function seven() { return 7; } function make() { " + std::string(ring) +
                       " return o; }");
            const size_t before = count_living(player);

            player.run("kept = make(); make(); make();");
            free_rings(player.engine());
            player.run("r = kept.get();");
            EXPECT_EQ(player.text("r"), "7");

            player.run("delete kept;");
            EXPECT_GT(count_living(player), before);
            free_rings(player.engine());
            EXPECT_EQ(count_living(player), before);
        }
    }
}

// A chain of assignments leaves its value in a register.
TEST(RingSearch, ALongRingNeedsNoRecursion)
{
    QuietPlayer player(8);
    const size_t before = count_living(player);
    player.run(
        "first = last = {}; for (i = 0; i < 100000; i++) last = last.next = {back: last};"
        "last.next = first; delete last;");
    free_rings(player.engine());
    EXPECT_GT(count_living(player), before + 100000);
    player.run("delete first; a = b = 0;");
    free_rings(player.engine());
    EXPECT_EQ(count_living(player), before);
}

TEST(RingSearch, KeepsWhatIsAtWork)
{
    static const ClassRow row = {.type = ObjectType::error,
                                 .is_at_work = [](ScriptEngine&, const ScriptObject& object) {
                                     return vhash_get(object.members, "busy") != nullptr;
                                 }};
    QuietPlayer player(8);
    player.engine().classes.add(row);
    const size_t before = count_living(player);
    player.run("e = new Error(); e.ring = [e]; e.busy = 1; e = new Error(); e.ring = [e]; e = 0;");
    free_rings(player.engine());
    EXPECT_EQ(count_living(player), before + 2);
}

TEST(RingSearch, AMovieThatMakesRingsInEveryTickStaysLevel)
{
    QuietPlayer player(8);
    player.run(
        "onEnterFrame = function () {"
        "    var m = _root.createEmptyMovieClip('m', 1); m.onRelease = function () { m; }; };");
    const size_t before = heap_memory_in_use();
    for (int tick = 0; tick < 10000; ++tick) ASSERT_EQ(player.tick(), 1);
    EXPECT_LT(heap_memory_in_use(), before + (2 << 20));
}

TEST(RingSearch, ALongRunCanMakeMoreRingsThanThereIsMemory)
{
    QuietPlayer player(8);
    const ScarceMemory scarce(100 << 20);
    player.run(
        "function f(n) { return function () { return n; }; }"
        "for (i = 0; i < 300000; i++) r = f(i)();");
    EXPECT_EQ(player.text("r"), "299999");
}

#ifdef KETU_FAILING_ALLOCATIONS
TEST(RingSearch, WithoutMemoryItLeavesAllToTheNextOne)
{
    QuietPlayer player(8);
    player.run(
        "function make() { var o = {n: 7}; o.get = function () { return o.n; }; return o; }"
        "kept = make();");
    const size_t before = count_living(player);
    player.run("make(); make();");
    for (int64_t allocations = 0; count_living(player) > before; ++allocations) {
        ASSERT_LT(allocations, 100);
        fail_allocations_after(allocations);
        free_rings(player.engine());
        fail_allocations_after(-1);
        player.run("r = kept.get();");
        ASSERT_EQ(player.text("r"), "7");
    }
    EXPECT_EQ(count_living(player), before);
}
#endif

}  // namespace
