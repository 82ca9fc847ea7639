// Host and scripts talk to each other while each allocation fails in turn.

#include <gtest/gtest.h>

#include <functional>

#include "authoring/writers/movies/movie_writer.h"
#include "host/device.h"
#include "kernel/external_interface_arg.h"
#include "player/player_wrapper.h"
#include "support/hostile/failing_memory.h"
#include "support/players/movie_player.h"

#ifdef KETU_FAILING_ALLOCATIONS

namespace {

// Longer than what a std::string keeps within itself, so each copy needs an allocation that can
// fail.
constexpr const char* kLongText = "a text that needs a block of its own";

// `talk` says whether the right answer came. It must when memory lasts; when not, the movie may
// end, but one that plays on answers the next time. No block is left behind.
void talk_with_each_allocation_failing(const std::string& script,
                                       const std::function<bool(MoviePlayer&)>& talk)
{
    MovieWriter movie;
    movie.script(script + "stop();");
    movie.show_frame();
    const std::vector<uint8_t> file = movie.finish();
    {
        // A first talk with all the memory it wants shows that the script works, and makes what is
        // made only once before the blocks are counted.
        MoviePlayer player(file);
        ASSERT_TRUE(talk(player));
    }
    const size_t blocks = live_block_count();
    bool was_short = true;
    // Allows 0 allocations, then 1, then 2 and so on, until a whole talk gets by without running
    // short. So each allocation of the talk is the first to fail in one of the rounds.
    for (int64_t allocations = 0; was_short; ++allocations) {
        SCOPED_TRACE(testing::Message() << "after " << allocations << " allocations");
        {
            MoviePlayer player(file);
            // Set only after the movie has started, so it is the talk that runs short and not the
            // launch.
            fail_allocations_after(allocations);
            const bool is_answered = talk(player);
            // Has to be asked before the limit is lifted in the next line.
            was_short = is_memory_used_up();
            fail_allocations_after(-1);
            // A missing answer is excused only by a lack of memory.
            EXPECT_TRUE(is_answered || was_short);
            // An answer without a single allocation would mean that the talk never needs memory,
            // and the loop would test nothing.
            EXPECT_FALSE(is_answered && allocations == 0);
            player.tick();
            // With memory back, the movie either has ended or gives the right answer again: it may
            // not play on half broken.
            EXPECT_TRUE(!player.is_playing() || talk(player));
        }
        // The player is gone by now, so the count must be back at its start. The loop stops at the
        // first number of allocations that leaves a block behind.
        ASSERT_EQ(live_block_count(), blocks);
    }
}

// Whether the next tick makes the script say just that.
bool says(MoviePlayer& player, const HostCommand& command)
{
    // One new command and no more: a second one in the same tick counts as a wrong answer, even if
    // the last is right.
    const size_t before = player.commands().size();
    player.tick();
    return player.commands().size() == before + 1 && player.commands().back() == command;
}

TEST(LackOfMemory, HostCallsAScript)
{
    const char* const script = R"(
        flash.external.ExternalInterface.addCallback('join', null, function (a, b) { return [a, b]; });)";
    talk_with_each_allocation_failing(script, [](MoviePlayer&) {
        // A copy, because the argument takes a pointer to text that may be changed.
        std::string text = kLongText;
        const ExternalInterfaceArg arguments[] = {
            {.type = ExternalType::string, .text = text.data()},
            {.type = ExternalType::number, .number = 7}};
        ExternalInterfaceArg* result = nullptr;
        const int32_t answer =
            q5wi_externalInterface(device().player, "join", arguments, 2, &result);
        // The answer and the result must agree, also when memory fails: 1 comes with a result and
        // 0 with none.
        EXPECT_EQ(answer, result ? 1 : 0);
        if (!result) return false;
        // The script returns an array of its two arguments, which arrives as one text joined by a
        // comma.
        EXPECT_EQ(result->text, text + ",7");
        // The result is the caller's until it is handed back here, through the same player that
        // made it.
        q5wi_externalInterfaceFree(device().player, result);
        return true;
    });
}

TEST(LackOfMemory, ScriptCallsTheHost)
{
    const char* const script = R"(
        onEnterFrame = function () {
            var host = flash.external.ExternalInterface;
            host.call('a function with a long name', 'text', 1, [2, 'three'], null);
            fscommand2(host.addCallback('a callback with a long name', null, onEnterFrame));
        };)";
    // The script does its work on every frame, so each tick is a talk of its own. The word "true"
    // is what addCallback returned, and it is sent only after host.call has taken a text, a
    // number, an array and null.
    talk_with_each_allocation_failing(script, [](MoviePlayer& player) {
        return says(player, {"true", {}});
    });
}

TEST(LackOfMemory, HostSendsAnExtendedEvent)
{
    const char* const script = R"(
        ExtendedEvents.Icon.addListener({
            onEvent: function (text) { heard = text; },
            onUpdate: function (list) { fscommand2(heard, list[0]); }});)";
    talk_with_each_allocation_failing(script, [](MoviePlayer& player) {
        const char* const event[] = {"Icon", kLongText};
        const char* const update[] = {"UPDATE", "more"};
        if (q5wi_sendExtendedEvent(device().player, 2, event) != 1) return false;
        // Lets onEvent store the text before the update is sent. The command at the end joins what
        // both events brought, so it is right only if neither was lost.
        player.tick();
        return q5wi_sendExtendedEvent(device().player, 2, update) == 1 &&
               says(player, {kLongText, {"more"}});
    });
}

}  // namespace

#endif
