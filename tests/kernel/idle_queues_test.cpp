/*
 * Checks which entries two kernel queues hand out and in what order. The callbacks write numbers
 * into the shared list `noted`, which each test has to clear first.
 */
#include "kernel/idle_queues.h"

#include <gtest/gtest.h>

#include "kernel/player_handle.h"

namespace {

std::vector<int> noted;

TEST(EventQueue, GivesPlayersTheEventsThatAreMeantForThem)
{
    noted.clear();
    PlayerHandle handle;
    handle.player = make_owned<SwfPlayer>(handle);
    handle.functions.handle_event = [](SwfPlayer&, const HostEvent& event) {
        noted.push_back(event.value);
        return 1;
    };
    KernelEventQueue queue;
    q5w_evtPutEvent(queue, {&handle, {HostEventCode(6000), 1}});
    q5w_evtPutEvent(queue, {&handle, {HostEventCode(5999), 2}});
    q5w_evtPutEvent(queue, {nullptr, {HostEventCode(7000), 3}});
    q5w_evtPutEvent(queue, {&handle, {HostEventCode(7000), 4}});
    q5w_evtPutEvent(queue, {&handle, {HostEventCode(7000), 5}});
    // Four rounds use up four events, yet two are noted: code 5999 and the event without a handle
    // go by unheard. The fifth is left for q5w_evtGetEvent.
    for (int i = 0; i < 4; ++i) q5w_evtProcessOne(queue);
    EXPECT_EQ(noted, (std::vector{1, 4}));
    EXPECT_EQ(q5w_evtGetEvent(queue)->event.value, 5);
    EXPECT_FALSE(q5w_evtGetEvent(queue));
}

TEST(TimerQueue, CallsWhatIsDueInTheOrderOfTheTimes)
{
    noted.clear();
    KernelTimerQueue queue;
    const auto add = [&](int32_t id, uint32_t milliseconds_ago) {
        const auto note = [](const KernelTimer& timer) { noted.push_back(timer.id); };
        KernelTimer timer = q5w_tmrCreateInfo(nullptr, id, 1000000, note, nullptr);
        // The timer was made due 1000000 ahead, so this puts it 20 in the past for id 3. Timers 2
        // and 4 are equally late and keep the order of insertion.
        if (milliseconds_ago > 0) timer.due -= 1000000 + milliseconds_ago;
        q5w_tmrInsertIntoQueue(queue, timer);
    };
    add(1, 0);
    add(2, 10);
    add(3, 20);
    add(4, 10);
    add(5, 30);
    q5w_tmrDeleteFromQueue(queue, nullptr, 5);
    q5w_tmrProcess(queue);
    EXPECT_EQ(noted, (std::vector{3, 2, 4}));
    EXPECT_TRUE(q5w_tmrFindFromQueue(queue, nullptr, 1));
    EXPECT_FALSE(q5w_tmrFindFromQueue(queue, nullptr, 3));
}

}  // namespace
