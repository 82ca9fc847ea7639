#include "vg/paint/color_ramp.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

constexpr ZVGByteStop stop(float offset, uint8_t red, uint8_t green, uint8_t blue)
{
    return {offset, red, green, blue, 255};
}

TEST(ColorRamp, ChannelsAreRoundedDownBetweenStops)
{
    const ZVGByteStop black = stop(0, 0, 0, 0), white = stop(0, 255, 255, 255);
    const auto reds = [](ZVGByteStop from, ZVGByteStop to) {
        to.offset = 1;
        const ColorRamp ramp = make_color_ramp(std::vector{from, to});
        return std::vector<int>{ramp[0][0],  ramp[1][0],  ramp[2][0], ramp[31][0],
                                ramp[32][0], ramp[62][0], ramp[63][0]};
    };
    EXPECT_EQ(reds(black, white), (std::vector{0, 4, 8, 125, 129, 250, 255}));
    EXPECT_EQ(reds(white, black), (std::vector{255, 250, 246, 129, 125, 4, 0}));
}

TEST(ColorRamp, StopsAreCompletedOrReplaced)
{
    const ZVGByteStop red = stop(0.3f, 255, 0, 0), blue = stop(0.5f, 0, 0, 255);
    const auto at = [](ZVGByteStop moved, float offset) {
        moved.offset = offset;
        return moved;
    };
    const std::vector<ZVGByteStop> black_to_white = {stop(0, 0, 0, 0), stop(1, 255, 255, 255)};
    const struct {
        const char* name;
        std::vector<ZVGByteStop> given, used;
    } cases[] = {
        {"one stop", {red}, {at(red, 0), red, at(red, 1)}},
        {"outside", {at(red, -0.5f), blue, at(red, 2)}, {at(blue, 0), blue, at(blue, 1)}},
        {"hard step",
         {at(red, 0), at(red, 0.5f), blue, at(blue, 1)},
         {at(red, 0), at(red, 0.5f), blue, at(blue, 1)}},
        {"out of order", {at(red, 0.6f), at(blue, 0.4f)}, black_to_white},
        {"none", {}, black_to_white},
    };
    for (const auto& c : cases) {
        ZVGPaint paint;
        paint.input_stops.assign(c.given.begin(), c.given.end());
        zvgValidateInputStops(paint);
        EXPECT_EQ(std::vector<ZVGByteStop>(paint.stops_in_use.begin(), paint.stops_in_use.end()),
                  c.used)
            << c.name;
    }
}

TEST(ColorRamp, StopsContinueByTheSpreadMode)
{
    const auto red = [](float offset, uint8_t amount) { return stop(offset, amount, 0, 0); };
    const struct {
        int32_t mode;
        Vector<ZVGByteStop> stops;
    } cases[] = {
        {VG_COLOR_RAMP_SPREAD_PAD,
         {red(-0.5, 1), red(0, 1), red(0.25, 2), red(1, 3), red(1.125, 3)}},
        {VG_COLOR_RAMP_SPREAD_REPEAT,
         {red(-1, 1), red(-0.75, 2), red(0, 3), red(0, 1), red(0.25, 2), red(1, 3), red(1, 1),
          red(1.25, 2)}},
        {VG_COLOR_RAMP_SPREAD_REFLECT,
         {red(-1, 3), red(-0.25, 2), red(0, 1), red(0, 1), red(0.25, 2), red(1, 3), red(1, 3),
          red(1.75, 2)}},
    };
    for (const auto& c : cases) {
        ZVGPaint paint;
        paint.stops_in_use = {red(0, 1), red(0.25, 2), red(1, 3)};
        paint.spread_mode = c.mode;
        Vector<ZVGByteStop> stops;
        zvgGenerateStops(paint, -0.5, 1.125, stops);
        EXPECT_EQ(stops, c.stops) << std::hex << c.mode;
    }
}

}  // namespace
