/*
 * Follows input from the host's calls to the queue where it waits for the next tick. Most tests
 * send events through the player or its handle and then empty the queue with queued_input, which
 * turns each event into a short text to compare. Since reading takes the events out, each check
 * sees only what came after the one before it. Extended events, which are meant for scripts, wait
 * in a list of their own, and the last test watches that list shrink tick by tick.
 */
#include <gtest/gtest.h>

#include <chrono>

#include "authoring/writers/movies/movie_writer.h"
#include "display/input/event_queue.h"
#include "host/device.h"
#include "player/player_wrapper.h"
#include "support/players/movie_player.h"

namespace {

using Texts = std::vector<std::string>;

// Has neither scripts nor shapes, so all that the queue holds comes from the test.
std::vector<uint8_t> empty_movie()
{
    MovieWriter movie;
    movie.show_frame(2);
    return movie.finish();
}

// What waits for the next tick, as "type x,y value".
Texts queued_input()
{
    Texts texts;
    PlayerEvent event;
    // Pops until nothing is left, so a second call right after gives an empty list. There must be
    // a player, as its queue is reached through the device.
    while (q5_eventQueuePop(*device().player->player->event_queue, event)) {
        texts.push_back(std::to_string(int(event.type)) + " " + std::to_string(event.x) + "," +
                        std::to_string(event.y) + " " + std::to_string(event.value));
    }
    return texts;
}

TEST(Input, TouchesAndKeysWaitForTheNextTick)
{
    MoviePlayer player(empty_movie());
    player.touch_down(10, 20);
    player.touch_move(15, 25, 10);
    player.touch_move(30, 40, 20);
    player.touch_up(30, 40, 30);
    // The touch down gives the two events 4 and 1. The move to (15, 25) was still waiting when the
    // next one came, so only (30, 40) is left of the moves.
    EXPECT_EQ(queued_input(), (Texts{"4 10,20 0", "1 10,20 0", "3 30,40 0", "2 30,40 0"}))
        << "only the last of several moves counts";

    player.key_down('A', 'a');
    player.key_up(37);
    // The key code sits above bit 16 and the letter below it. For 'A' and 'a' that is 65 * 65536 +
    // 97 * 256 + 97 = 4284769; for key 37, which has no letter, 37 * 65536 + 1 = 2424833.
    const int left_key = 37 << 16 | 1, letter = 'A' << 16 | 'a' << 8 | 'a';
    EXPECT_EQ(queued_input(), (Texts{"5 0,0 " + std::to_string(letter),  //
                                     "6 0,0 " + std::to_string(left_key)}));

    player.handlePlayerEvent(HostEventCode::focus, 3);
    player.handlePlayerEvent(HostEventCode::focus, 4);
    EXPECT_EQ(queued_input(), (Texts{"44 0,0 0", "45 0,0 0"})) << "the previous, the next";

    // Both events of this touch are still waiting when the queue is cleared.
    player.touch_down(1, 1);
    player.eventQueueDeleteAll();
    EXPECT_EQ(queued_input(), Texts());
}

// Hosts that have no timer of their own let the engine wait.
TEST(Input, TicksWaitFirstUnlessTheirOtherNumbersAreSet)
{
    using namespace std::chrono;
    MoviePlayer player(empty_movie());
    // The touch is there to prove that the tick ran: its events must be gone afterwards, whether
    // the call waited or not.
    const auto time_of_tick = [&](int wait, int b, int c) {
        player.touch_down(1, 1);
        const auto start = steady_clock::now();
        player.handlePlayerEvent(HostEventCode::tick, wait, b, c);
        const auto time = steady_clock::now() - start;
        EXPECT_EQ(queued_input(), Texts());
        return time;
    };
    EXPECT_GE(time_of_tick(20, 0, 0), milliseconds(20));
    // One other number that is not 0 is enough to skip the wait. Had the ten seconds been waited
    // for, the limit of five would show it, and it still leaves a slow machine plenty of time.
    EXPECT_LT(time_of_tick(10000, 1, 0), seconds(5));
    EXPECT_LT(time_of_tick(10000, 0, 1), seconds(5));
}

TEST(Input, PausedPlayersTakeOnlyFocusCommands)
{
    MoviePlayer player(empty_movie());
    PlayerHandle* const handle = device().player;
    const struct {
        HostEventCode code;
        int value;
        bool is_taken_in_pause;
    } events[] = {
        {HostEventCode::key_down, 'A', false}, {HostEventCode::key_up, 'A', false},
        {HostEventCode::pointer, 1, false},    {HostEventCode::text_input, 0xB0A1, false},
        {HostEventCode::focus, 3, true},       {HostEventCode::focus, 4, true},
    };
    const auto is_taken = [&](const auto& event) {
        // The call answers 1 even for an event that is dropped, so only the queue tells whether it
        // was taken. Looking also empties it for the next event.
        EXPECT_EQ(q5wi_handlePlayerEvent(handle, int(event.code), event.value, 0, 0), 1);
        return !queued_input().empty();
    };
    // Shows first that every event is taken by a player that runs. Otherwise an empty queue in the
    // pause would prove nothing.
    for (const auto& event : events) EXPECT_TRUE(is_taken(event)) << int(event.code);
    q5wi_pause(handle);
    for (const auto& event : events) {
        EXPECT_EQ(is_taken(event), event.is_taken_in_pause) << int(event.code);
    }
    player.tick();
    EXPECT_TRUE(player.is_playing()) << "ticks go on";
    q5wi_resume(handle);
    EXPECT_EQ(player.next_delay(), 1);
    for (const auto& event : events) EXPECT_TRUE(is_taken(event)) << int(event.code);
}

TEST(Input, EventsForScriptsComeInRunsOfTheirKind)
{
    MoviePlayer player(empty_movie());
    // A reference, so it shows the list as it is after each tick.
    const auto& waiting = device().player->player->extended_events;
    for (const auto& [name, kind] :
         {std::pair{"Touch", "3"}, {"Touch", "3"}, {"Touch", "4"}, {"Icon", "4"}, {"Icon", "4"}}) {
        const char* const texts[] = {name, kind, "the rest does not matter"};
        EXPECT_EQ(q5wi_sendExtendedEvent(device().player, 3, texts), 1);
    }
    // Of the five events the first tick takes the two Touch 3, the next the lone Touch 4 and the
    // third both Icon 4, which leaves 3, 2 and 0. A new name or a new second text ends a run, and
    // a tick with nothing waiting changes nothing.
    for (const size_t left : {3, 2, 0, 0}) {
        player.tick();
        EXPECT_EQ(waiting.size(), left);
    }
}

}  // namespace
