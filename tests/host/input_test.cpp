#include <gtest/gtest.h>

#include "display/input/event_queue.h"
#include "host/device.h"
#include "support/movie_player.h"
#include "support/movie_writer.h"

namespace {

// What waits for the next tick, as "type x,y value".
std::vector<std::string> queued_input()
{
    std::vector<std::string> texts;
    PlayerEvent event;
    while (q5_eventQueuePop(*device().player->player->event_queue, event)) {
        texts.push_back(std::to_string(int(event.type)) + " " + std::to_string(event.x) + "," +
                        std::to_string(event.y) + " " + std::to_string(event.value));
    }
    return texts;
}

TEST(Input, TouchesAndKeysWaitForTheNextTick)
{
    MovieWriter movie;
    movie.show_frame(2);
    MoviePlayer player(movie.finish());
    using Texts = std::vector<std::string>;

    player.touch_down(10, 20);
    player.touch_move(15, 25, 10);
    player.touch_move(30, 40, 20);
    player.touch_up(30, 40, 30);
    EXPECT_EQ(queued_input(), (Texts{"4 10,20 0", "1 10,20 0", "3 30,40 0", "2 30,40 0"}))
        << "only the last of several moves counts";

    player.key_down('A', 'a');
    player.key_up(37);
    const int left_key = 37 << 16 | 1, letter = 'A' << 16 | 'a' << 8 | 'a';
    EXPECT_EQ(queued_input(), (Texts{"5 0,0 " + std::to_string(letter),  //
                                     "6 0,0 " + std::to_string(left_key)}));

    player.touch_down(1, 1);
    player.call("eventQueueDeleteAll", "()I");
    EXPECT_EQ(queued_input(), Texts());
}

}  // namespace
