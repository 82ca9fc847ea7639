// The home screen of the examples, used as a person would. Pages are told by what a touch launches.

#include "support/players/home_screen.h"

#include <gtest/gtest.h>

#include <ctime>

namespace {

constexpr ScreenSize kHalfSize = {240, 400};
constexpr int kAlike = 10;

// The label of what a touch of the second icon launches.
std::string second_app(HomeScreen& home)
{
    const size_t before = home.player.commands().size();
    home.tap(186, 310);
    const std::vector<HostCommand> commands = home.player.commands();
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
    EXPECT_TRUE(home.player.commands().empty());

    home.lift();
    EXPECT_TRUE(is_near(home.pixel(78, 322), sign));
    EXPECT_EQ(home.player.commands(), (std::vector<HostCommand>{{"Launch", {"4", "Mail"}}}));
}

TEST(HomeScreen, FlicksAndLongDragsTurnPagesAndShortDragsDoNot)
{
    HomeScreen home(kHalfSize);
    const auto drag_slowly = [&](int from, int to) {
        home.press(from, 310);
        home.drag_to(to, 30);
        home.lift();
        home.wait();
    };
    drag_slowly(402, 250);
    EXPECT_TRUE(home.player.commands().empty());
    EXPECT_EQ(second_app(home), "달력");
    drag_slowly(402, 100);
    EXPECT_EQ(second_app(home), "책");

    home.flick(HomeScreen::left);
    EXPECT_EQ(second_app(home), "Wallet");
    home.flick(HomeScreen::left);
    home.reload_icons();
    home.turn_screen();
    EXPECT_EQ(second_app(home), "Wallet");
    home.turn_screen();
    home.flick(HomeScreen::right);
    EXPECT_EQ(second_app(home), "책");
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
    EXPECT_FALSE(is_near(samples()[0], flat[0], kAlike));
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
    EXPECT_LE(home.player.shown_frames() - frames, std::time(nullptr) - start + 2);
}

// The short form of bench/long_run.cpp.
TEST(HomeScreen, NothingGrowsWithUse)
{
    HomeScreen home({60, 100});
    home.use_for(400);
    const Holdings early = home.use_for(400).least_held;
    home.use_for(800);
    const Holdings late = home.use_for(400).least_held;
    EXPECT_EQ(what_has_grown(early, late), "") << describe(early) << "\n" << describe(late);
}
