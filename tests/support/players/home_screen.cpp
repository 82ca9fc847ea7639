/*
 * Uses the home screen movie the way a finger would. A gesture turns the finger's movie point into
 * a screen pixel, sends it to the player with a time worked out from ticks_, and then ticks. The
 * ticks made here go through one method, which keeps that count and throws once the movie has
 * stopped. Measuring repeats a fixed round of gestures until enough ticks have passed.
 */
#include "support/players/home_screen.h"

#include <algorithm>
#include <ctime>
#include <limits>
#include <optional>
#include <stdexcept>

namespace {

constexpr int kWidth = 480, kHeight = 800;
constexpr int kTickMilliseconds = 33;
constexpr int kTicksToLoad = 3, kTicksToRest = 22;
constexpr int kTicksOfCounting = 2000;  // the last ones of a use; counting is slow

}  // namespace

HomeScreen::HomeScreen(ScreenSize screen)
    : player(std::string(KETU_HOME_SCREEN), screen), screen_(screen)
{
    tick(kTicksToLoad);
}

HomeScreen::Point HomeScreen::on_screen(Point point) const
{
    // The smaller ratio lets the whole movie fit, centred. On a screen of 800 x 480 the scale is
    // min(1.67, 0.6) = 0.6, so (78, 310) lands on (302, 186).
    const double scale = std::min(double(screen_.width) / kWidth, double(screen_.height) / kHeight);
    return {int(screen_.width / 2 + (point.x - kWidth / 2) * scale),
            int(screen_.height / 2 + (point.y - kHeight / 2) * scale)};
}

void HomeScreen::tick(int count)
{
    player.tick(count);
    ticks_ += count;
    if (!player.is_playing()) throw std::runtime_error("The home screen has ended");
}

void HomeScreen::press(int x, int y)
{
    finger_ = {x, y};
    const Point point = on_screen(finger_);
    player.touch_down(point.x, point.y, ticks_ * kTickMilliseconds);
    tick();
}

void HomeScreen::drag_to(int x, int ticks)
{
    for (; ticks > 0; --ticks) {
        // Dividing what is left by the ticks that are left makes the last step land exactly on x,
        // whatever earlier divisions cut off.
        finger_.x += (x - finger_.x) / ticks;
        const Point point = on_screen(finger_);
        player.touch_move(point.x, point.y, ticks_ * kTickMilliseconds);
        tick();
    }
}

void HomeScreen::lift()
{
    const Point point = on_screen(finger_);
    player.touch_up(point.x, point.y, ticks_ * kTickMilliseconds);
    tick();
}

void HomeScreen::wait() { tick(kTicksToRest); }

void HomeScreen::tap(int x, int y)
{
    press(x, y);
    lift();
}

// Less than half a page, so that only its speed turns it.
void HomeScreen::flick(Direction direction)
{
    press(kWidth / 2, 430);
    drag_to(kWidth / 2 + direction * 200, 1);
    lift();
    wait();
}

void HomeScreen::turn_screen()
{
    std::swap(screen_.width, screen_.height);
    player.resize(screen_);
    tick();
}

void HomeScreen::reload_icons()
{
    player.send_event({"AppsChanged"});
    tick(1 + kTicksToLoad);
}

void HomeScreen::use_one_round()
{
    // Two flicks to the left are undone by the long drag to the right and the first flick back.
    // The second turn restores the screen's size.
    tap(78, 310);
    flick(left);
    flick(left);
    turn_screen();
    tap(186, 732);
    reload_icons();
    press(40, 430);
    drag_to(440, 20);
    lift();
    wait();
    turn_screen();
    flick(right);
    flick(right);  // against the end
    wait();
}

UseFigures HomeScreen::use_for(int ticks)
{
    double quickest = std::numeric_limits<double>::infinity();
    std::optional<Holdings> least;
    for (const int end = ticks_ + ticks; ticks_ < end;) {
        const int first_tick = ticks_;
        const std::clock_t start = std::clock();
        use_one_round();
        const double seconds = double(std::clock() - start) / CLOCKS_PER_SEC;
        quickest = std::min(quickest, seconds / (ticks_ - first_tick));

        // The last round ends at or past the end, so it is counted for certain. This needs a
        // positive number of ticks: without a round, least.value() throws.
        if (end - ticks_ > kTicksOfCounting) continue;
        const Holdings held = present_holdings();
        least = least_of(least.value_or(held), held);
    }
    return {least.value(), quickest};
}

Pixel HomeScreen::pixel(int x, int y)
{
    const Point point = on_screen({x, y});
    return player.pixel(point.x, point.y);
}
