/*
 * Paints the larger pictures of the home screen: the wallpaper, panes of glass, and the parts of
 * the clock. Each function makes a canvas of its own and fills it from the back to the front, so
 * the order of the calls decides what covers what. Sizes leave room around a form for its soft
 * edge, since a canvas cuts off whatever lies beyond it. The hands have their pivot at (0, 0), the
 * middle of their canvas, which is the point they can turn about.
 */
#include "pictures.h"

#include <cmath>

namespace {

constexpr uint32_t kWhite = 0xFFFFFF, kNight = 0x0B0D2A, kAmber = 0xFFB86B;

struct Ridge {
    double y, height;
    uint32_t crest, mist;
};

// All below a line of peaks: waves that get shorter and lower, with sharp tops.
Form mountains(const Ridge& ridge)
{
    const auto crest = [=](double x) {
        double y = ridge.y;
        // Five waves, from 1 to about 19.4. Where a sine passes zero the sum is smallest, which is
        // a peak, as y grows downwards; the 0.06 takes the last sharpness off. The ridge's own y
        // shifts the waves, so no two ridges look alike.
        for (double wave = 1; wave < 20; wave *= 2.1) {
            const double sine = std::sin(x * wave / 105 + ridge.y * wave * 0.83);
            y += (std::hypot(sine, 0.06) - 0.6) * ridge.height / std::pow(wave, 1.15);
        }
        return y;
    };
    return [=](Point p) {
        const double y = crest(p.x);
        // Dividing by the length of the slope turns the height above the crest into roughly the
        // distance from it, so steep sides get no wider blur than flat ones.
        return (y - p.y) / std::hypot(1, crest(p.x + 1) - y);
    };
}

// One in each square of a grid, so that a pixel asks only its own.
Form stars()
{
    return [](Point p) {
        constexpr double side = 52;
        const double column = std::floor(p.x / side), row = std::floor(p.y / side);
        // Gives the same number from 0 to 1 for the same square, so all pixels of a square agree
        // on its star.
        const auto dice = [&](double which) {
            return std::fmod(std::abs(std::sin(column * 12.9 + row * 78.2 + which)) * 4375.8, 1);
        };
        // Keeps 2.6 pixels from the sides of the square; with a radius of at most 1.1, no star is
        // cut off there.
        const double x = (column + 0.05 + 0.9 * dice(1)) * side;
        const double y = (row + 0.05 + 0.9 * dice(2)) * side;
        return std::hypot(p.x - x, p.y - y) - 0.3 - 0.8 * dice(3);
    };
}

}  // namespace

Canvas paint_wallpaper()
{
    Canvas canvas(560, 800);
    canvas.fill(everywhere(), {{-400, rgb(0x10143C)},
                               {-220, rgb(0x2C2A6B)},
                               {-60, rgb(0x6A3D8A)},
                               {60, rgb(0xC2588A)},
                               {170, rgb(0xFF9E74)}});
    canvas.fill(stars(), {{-400, rgb(kWhite, 0.8)}, {-80, rgb(kWhite, 0)}});

    canvas.fill(disc({-40, 130}, 90), rgb(0xFFC890, 0.7), 280);  // where the sun has set

    constexpr Ridge ridges[] = {
        {104, 62, 0x96508F, 0xD9738A},
        {152, 56, 0x633A80, 0xA0558A},
        {208, 50, 0x3B2A68, 0x653C7C},
        {272, 44, 0x1E1B4B, 0x141438},
    };
    // From the farthest to the nearest, each covering the foot of the one before.
    for (const Ridge& ridge : ridges) {
        canvas.fill(mountains(ridge),
                    {{ridge.y - 30, rgb(ridge.crest)}, {ridge.y + 100, rgb(ridge.mist)}});
    }
    return canvas;
}

Canvas paint_glass(int width, int height, Colour tint)
{
    Canvas canvas(width, height);
    const Form pane = box({}, width - 3, height - 3, 26);
    const double top = -height / 2.0, bottom = height / 2.0;
    canvas.fill(pane, tint);
    canvas.fill(outline(pane, 1), {{top, rgb(kWhite, 0.28)}, {bottom, rgb(kWhite, 0.1)}});
    return canvas;
}

Canvas paint_dot()
{
    Canvas canvas(12, 12);
    canvas.fill(disc({}, 4), rgb(kWhite));
    return canvas;
}

Canvas paint_clock_face()
{
    Canvas canvas(184, 184);
    const Form face = disc({}, 80);
    // The face is translucent, so the shadow beneath it is cut away; otherwise it would darken the
    // glass.
    canvas.fill(disc({0, 3}, 80) - face, rgb(kNight, 0.3), 16);
    canvas.fill(face, {{-80, rgb(kWhite, 0.17)}, {80, rgb(kWhite, 0.05)}});
    canvas.fill(outline(face, 1.5), {{-80, rgb(kWhite, 0.55)}, {80, rgb(kWhite, 0.15)}});
    canvas.fill(repeated_around(line({{0, -72}, {0, -69}}, 1), 60), rgb(kWhite, 0.45));
    canvas.fill(repeated_around(line({{0, -71}, {0, -63}}, 3), 12), rgb(kWhite, 0.95));
    return canvas;
}

Canvas paint_hand(double length, double width)
{
    // Equal room above and below keeps the pivot in the middle: a length of 40 gives a height of
    // 100.
    Canvas canvas(20, int(length + 10) * 2);
    const Form hand = line({{0, 0}, {0, -14}}, 2.5) + line({{0, -14}, {0, -length}}, width);
    canvas.fill(hand, rgb(kNight, 0.25), 10);
    canvas.fill(hand + disc({}, 5.5), rgb(kWhite));
    return canvas;
}

Canvas paint_second_hand()
{
    Canvas canvas(12, 148);
    canvas.fill(line({{0, 14}, {0, -70}}, 2) + disc({}, 4), rgb(kAmber));
    canvas.fill(disc({}, 1.5), rgb(kNight));
    return canvas;
}
