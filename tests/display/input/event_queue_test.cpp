#include "display/input/event_queue.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

namespace {

using enum PlayerEventType;

PlayerEvent pointer(PlayerEventType type, uint16_t x) { return {.type = type, .x = x}; }

struct Popped {
    PlayerEventType type;
    uint16_t x;
    bool operator==(const Popped&) const = default;
};

std::vector<Popped> pop_all(EventQueue& queue)
{
    std::vector<Popped> popped;
    PlayerEvent event;
    while (q5_eventQueuePop(queue, event)) popped.push_back({event.type, event.x});
    return popped;
}

}  // namespace

TEST(EventQueue, PointerThatMovesOnReplacesItsLastPlace)
{
    const struct {
        const char* name;
        std::vector<Popped> pushed, popped;
    } cases[] = {
        {"down and moves",
         {{mouse_down, 1}, {mouse_move, 2}, {mouse_move, 3}, {mouse_move, 4}},
         {{mouse_down, 1}, {mouse_move, 4}}},
        {"a position keeps its kind",
         {{mouse_position, 1}, {mouse_move, 2}},
         {{mouse_position, 2}}},
        {"a move before a key",
         {{mouse_move, 1}, {key_down, 0}, {mouse_move, 3}},
         {{mouse_move, 3}, {key_down, 0}}},
        {"nothing passes an up",
         {{mouse_move, 1}, {mouse_up, 2}, {mouse_move, 3}},
         {{mouse_move, 1}, {mouse_up, 2}, {mouse_move, 3}}},
        {"kinds that nobody takes", {{PlayerEventType(7), 1}, {PlayerEventType(10), 2}}, {}},
    };
    for (const auto& c : cases) {
        EventQueue queue;
        for (const Popped& each : c.pushed) {
            EXPECT_TRUE(q5_eventQueuePush(queue, pointer(each.type, each.x)));
        }
        EXPECT_EQ(pop_all(queue), c.popped) << c.name;
    }
}

TEST(EventQueue, IsFullWith45EventsWhereverTheRingBegins)
{
    EventQueue queue;
    for (int round = 0; round < 3; ++round) {
        for (uint16_t x = 0; x < 45; ++x) {
            EXPECT_TRUE(q5_eventQueuePush(queue, pointer(mouse_down, x)));
        }
        EXPECT_FALSE(q5_eventQueuePush(queue, pointer(mouse_down, 99)));
        const std::vector<Popped> popped = pop_all(queue);
        ASSERT_EQ(popped.size(), 45u);
        EXPECT_EQ(popped.front().x, 0);
        EXPECT_EQ(popped.back().x, 44);
    }
}

TEST(EventQueue, TextsOfKeysEndInTheirField)
{
    EventQueue queue;
    PlayerEvent event = {.type = key_down, .value = 0x410041};
    std::memset(event.text, 'a', sizeof event.text);
    q5_eventQueuePush(queue, event);
    q5_eventQueuePop(queue, event);
    EXPECT_EQ(event.value, 0x410041u);
    EXPECT_EQ(std::strlen(event.text), 31u);
}

TEST(EventQueue, ForgetsAllWhenItIsEmptied)
{
    EventQueue queue;
    q5_eventQueuePush(queue, pointer(mouse_move, 1));
    q5_eventQueueInitialize(queue);
    EXPECT_TRUE(pop_all(queue).empty());

    // The move that is gone takes no later one in.
    q5_eventQueuePush(queue, pointer(mouse_move, 2));
    EXPECT_EQ(pop_all(queue).size(), 1u);
}
