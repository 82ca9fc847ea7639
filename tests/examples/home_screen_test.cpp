// The home screen of the examples, used as a person would. Pages are told by what a touch launches.

#include "support/players/home_screen.h"

#include <gtest/gtest.h>

#include <ctime>

#include "kernel/swf_player.h"

namespace {

constexpr ScreenSize kHalfSize = {240, 400};
// How far a colour may be off and still pass for the same look.
constexpr int kAlike = 10;

// The label of what a touch of the second icon launches.
std::string second_app(HomeScreen& home)
{
    const size_t before = home.player.commands().size();
    home.tap(186, 310);
    const std::vector<HostCommand> commands = home.player.commands();
    // The label is the second argument, as in "4", "Mail". Any number of new commands other than
    // one counts as nothing launched.
    return commands.size() == before + 1 ? commands.back().arguments.at(1) : "nothing";
}

}  // namespace

TEST(HomeScreen, TouchedIconLooksPressedAndReachesTheHost)
{
    HomeScreen home(kHalfSize);
    const Pixel sign = home.pixel(78, 322);
    EXPECT_TRUE(is_near(sign, {255, 255, 255, 255}));

    home.press(78, 310);
    EXPECT_FALSE(is_near(home.pixel(78, 322), sign, kAlike));
    // Pressing changes only the look. The command goes to the host when the finger is lifted.
    EXPECT_TRUE(home.player.commands().empty());

    home.lift();
    EXPECT_TRUE(is_near(home.pixel(78, 322), sign));
    EXPECT_EQ(home.player.commands(), (std::vector<HostCommand>{{"Launch", {"4", "Mail"}}}));
}

TEST(HomeScreen, FlicksAndLongDragsTurnPagesAndShortDragsDoNot)
{
    HomeScreen home(kHalfSize);
    // Drags slowly, so that the distance decides and not the speed.
    const auto drag_slowly = [&](int from, int to) {
        home.press(from, 310);
        home.drag_to(to, 30);
        home.lift();
        home.wait();
    };
    // 152 to the left is too short to turn the page, and the icon under the finger must not be
    // launched either. The 302 further down are enough.
    drag_slowly(402, 250);
    EXPECT_TRUE(home.player.commands().empty());
    EXPECT_EQ(second_app(home), "달력");
    drag_slowly(402, 100);
    EXPECT_EQ(second_app(home), "책");

    home.flick(HomeScreen::left);
    EXPECT_EQ(second_app(home), "Wallet");
    // The page with Wallet is the last, so this flick changes nothing: a single one to the right
    // later leads to the page before it.
    home.flick(HomeScreen::left);
    home.reload_icons();
    home.turn_screen();
    EXPECT_EQ(second_app(home), "Wallet");
    home.turn_screen();
    home.flick(HomeScreen::right);
    EXPECT_EQ(second_app(home), "책");
}

TEST(HomeScreen, TouchesThatTheSystemTakesTurnNoPageAndLaunchNothing)
{
    const struct {
        const char* name;
        void (*cancel)(MoviePlayer&, int x, int y);
    } hosts[] = {
        {"lifts the finger outside and brings the pointer back",  // as docs/hosting.md tells
         [](MoviePlayer& player, int x, int y) {
             player.handlePlayerEvent(HostEventCode::pointer, 2, -1000, -1000);
             player.handlePlayerEvent(HostEventCode::pointer, 4, x, y);
         }},
        {"drops the input and lifts the finger above the screen",
         [](MoviePlayer& player, int x, int) {
             // Also drops the move that still waits for the tick, so the page learns of the end of
             // the touch without having seen that move.
             player.eventQueueDeleteAll();
             player.handlePlayerEvent(HostEventCode::pointer, 2, x, -1);
         }},
    };
    const struct {
        const char* state;
        void (*begin)(HomeScreen&);
    } touches[] = {
        {"an icon is pressed", [](HomeScreen& home) { home.press(150, 310); }},
        {"the page is dragged",
         [](HomeScreen& home) {
             home.press(186, 310);
             home.drag_to(150, 2);
         }},
        {"the page turns",
         [](HomeScreen& home) {
             // Goes one page back first, so that the quick drag which follows turns to the page
             // where the test began.
             home.flick(HomeScreen::right);
             home.press(240, 430);
             home.drag_to(40, 1);
             home.lift();
             home.press(150, 310);
         }},
        {"it waits while the page turns back, as the word on a flick came late",
         [](HomeScreen& home) {
             home.press(240, 430);
             home.drag_to(40, 1);
             home.player.send_event({"AnotherEvent"});
             home.lift();
             home.player.tick();
             // The player itself takes pixels of the small screen: 75, 155 is the place that
             // HomeScreen calls 150, 310.
             home.player.touch_down(75, 155);
         }},
    };
    for (const auto& host : hosts) {
        for (const auto& [state, begin] : touches) {
            SCOPED_TRACE(std::string(state) + ", and the host " + host.name);
            HomeScreen home(kHalfSize);
            // Each of the eight pairs starts on the page with 책 and must end there, whether the
            // page was still, dragged or turning.
            home.flick(HomeScreen::left);
            begin(home);
            home.player.touch_move(75, 60);  // waits for the tick, as the following does
            host.cancel(home.player, 75, 60);
            home.wait();
            EXPECT_TRUE(home.player.commands().empty());
            // Taken before the tap below, which would itself bring a pressed icon back to rest. If
            // the two looks differ, the cancelled touch had left the icon pressed.
            const Pixel sign = home.pixel(186, 322);
            EXPECT_EQ(second_app(home), "책");
            EXPECT_TRUE(is_near(home.pixel(186, 322), sign)) << "the icon was still pressed";
        }
    }
}

TEST(HomeScreen, CubeBeginsWithTheLookOfItsPage)
{
    HomeScreen home(kHalfSize);
    home.flick(HomeScreen::left);
    const auto samples = [&] {
        return std::array{home.pixel(294, 284), home.pixel(186, 458), home.pixel(240, 600)};
    };
    const auto flat = samples();

    home.press(400, 560);
    home.drag_to(160);
    // Makes sure that the drag changes the picture at all. Otherwise the comparison after it would
    // prove nothing.
    EXPECT_FALSE(is_near(samples()[0], flat[0], kAlike));
    // Only 2 away from where the finger came down, so the cube has barely begun to turn and must
    // still look like the flat page.
    home.drag_to(398);
    for (size_t i = 0; i < flat.size(); ++i) {
        EXPECT_TRUE(is_near(samples()[i], flat[i], kAlike)) << samples()[i] << " for " << flat[i];
    }
}

TEST(HomeScreen, AtRestOnlyTheClockIsDrawn)
{
    HomeScreen home(kHalfSize);
    home.flick(HomeScreen::left);
    home.flick(HomeScreen::left);
    const int frames = home.player.shown_frames();
    const std::time_t start = std::time(nullptr);
    home.player.tick(100);
    // The clock follows real time, so the bound does too: one frame for each second that passed
    // and two to spare. If 3 seconds pass, 5 frames are allowed.
    EXPECT_LE(home.player.shown_frames() - frames, std::time(nullptr) - start + 2);
}

// The short form of bench/long_run.cpp.
TEST(HomeScreen, NothingGrowsWithUse)
{
    HomeScreen home({60, 100});
    // The first round is not measured, as things that are filled once would look like growth.
    home.use_for(400);
    const Holdings early = home.use_for(400).least_held;
    home.use_for(800);
    // Compares the least that was held in each of two rounds of equal length, so a passing peak
    // does not count as growth.
    const Holdings late = home.use_for(400).least_held;
    EXPECT_EQ(what_has_grown(early, late), "") << describe(early) << "\n" << describe(late);
}
