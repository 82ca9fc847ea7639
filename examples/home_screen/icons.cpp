// The icons of the applications: a white sign on a coloured tile. A sign has some 44 pixels a side,
// around (0, 0).

#include "pictures.h"

namespace {

struct Tile {
    uint32_t top, bottom;
};

constexpr Tile kGreen = {0x5FE08A, 0x17A85B}, kTeal = {0x4FE0D0, 0x119DA8},
               kSky = {0x66D0FF, 0x1E8BF0}, kBlue = {0x6C9BFF, 0x3A56E0},
               kViolet = {0xB98CFF, 0x7445E6}, kPink = {0xFF86B8, 0xE83A7E},
               kRed = {0xFF7F70, 0xE5353F}, kOrange = {0xFFB454, 0xF7742A},
               kYellow = {0xFFD95A, 0xF5A315}, kSlate = {0x97A3BD, 0x56617E},
               kCoal = {0x4B5170, 0x23263B};

// The receiver is built lying level, a bowed handle with an end piece on either side, and only
// then turned as a whole.
Form phone()
{
    const Form receiver = arc({0, 22}, 28, -36, 36, 9) + turned(box({16, 3}, 13, 15, 4), 14) +
                          turned(box({-16, 3}, 13, 15, 4), -14);
    return turned(receiver, -135);
}

Form messages()
{
    const Form bubble = box({0, -2}, 44, 32, 12) + polygon({{-12, 10}, {0, 12}, {-13, 20}}, 1);
    return bubble - disc({-10, -2}, 3) - disc({0, -2}, 3) - disc({10, -2}, 3);
}

Form globe()
{
    // Two overlapping discs leave a lens that is 9.5 wide to either side. Its tips lie at about
    // 19.9 above and below the middle, so they meet the ring of radius 20.
    const Form meridians = outline(disc({16, 0}, 25.5) & disc({-16, 0}, 25.5), 2.5);
    const Form parallels = line({{-18, -7}, {18, -7}}, 2.5) + line({{-18, 7}, {18, 7}}, 2.5);
    return outline(disc({}, 20), 3) + meridians + parallels;
}

Form camera()
{
    const Form body = box({0, 2}, 46, 32, 7) + box({0, -14}, 18, 10, 4);
    // Cutting a ring, not a disc, leaves the middle of the lens white.
    return body - outline(disc({0, 2}, 9), 3.5) - disc({16, -7}, 2);
}

Form envelope() { return box({}, 44, 32, 5) - line({{-17, -10}, {0, 3}, {17, -10}}, 3); }

Form calendar()
{
    Form sheet = box({0, 2}, 40, 38, 6) + line({{-10, -20}, {-10, -14}}, 4) +
                 line({{10, -20}, {10, -14}}, 4);
    for (const double y : {3, 12}) {
        for (const double x : {-10, 0, 10}) sheet = sheet - box({x, y}, 6, 5, 1.5);
    }
    // The slot is wider than the sheet, 44 against 40, so it cuts through from side to side.
    return sheet - box({0, -6}, 44, 2.5, 0);
}

Form flower()
{
    // A petal is the lens common to two discs, moved up by 14. The hole comes last, so it trims
    // the inner tips of all eight.
    return repeated_around(moved(disc({6, 0}, 11.5) & disc({-6, 0}, 11.5), {0, -14}), 8) -
           disc({}, 6);
}

Form notes()
{
    return disc({-12, 13}, 6.5) + disc({10, 9}, 6.5) + line({{-7, 13}, {-7, -13}}, 3) +
           line({{15, 9}, {15, -17}}, 3) +
           polygon({{-7, -14}, {15, -19}, {15, -13}, {-7, -8}}, 1.5);
}

Form pin()
{
    return disc({0, -6}, 15) + polygon({{-11, 2}, {11, 2}, {0, 20}}, 1.5) - disc({0, -6}, 6);
}

Form weather()
{
    const Form cloud = box({-2, 10}, 42, 16, 8) + disc({-5, 1}, 11) + disc({7, 5}, 8);
    const Form sun = disc({}, 7) + repeated_around(line({{0, -11}, {0, -13}}, 2.5), 8);
    // The band around the cloud's edge is taken from the sun alone. It leaves a gap of 2.5 outside
    // the cloud, without which the two white forms would run together.
    return cloud + (moved(sun, {11, -8}) - outline(cloud, 5));
}

// The box cuts the big disc off at y = 20, so that only its top remains as shoulders.
Form person() { return disc({0, -10}, 10) + (disc({0, 22}, 19) & box({0, 10}, 38, 20, 4)); }

Form sheet()
{
    return box({}, 34, 42, 5) - line({{-9, -10}, {9, -10}}, 3) - line({{-9, -1}, {9, -1}}, 3) -
           line({{-9, 8}, {1, 8}}, 3);
}

Form screen() { return box({}, 46, 34, 9) - polygon({{-4, -7}, {8, 0}, {-4, 7}}, 1); }

// The size is half the length of a stroke, as the line runs to both sides of the middle.
Form plus(double size) { return repeated_around(line({{-size, 0}, {size, 0}}, 3.5), 4); }

Form sums()
{
    // The four signs are plus, minus, times and equals; the times sign is a plus turned by 45
    // degrees.
    return moved(plus(7), {-11, -11}) + line({{4, -11}, {18, -11}}, 3.5) +
           moved(turned(plus(7), 45), {-11, 11}) + line({{4, 7}, {18, 7}}, 3.5) +
           line({{4, 15}, {18, 15}}, 3.5);
}

Form bag()
{
    // The brackets matter: the lower arc is cut from the box before the handle is added.
    return (box({0, 6}, 38, 30, 6) - arc({0, 0}, 9, 110, 250, 3)) + arc({0, -11}, 9, -100, 100, 3);
}

Form gear() { return disc({}, 16) + repeated_around(box({0, -16}, 9, 12, 2.5), 8) - disc({}, 7); }

Form alarm()
{
    // The bells are arcs of radius 23. They begin at 21, while the ring ends at 17.75, so they
    // stand clear of it.
    return outline(disc({0, 2}, 16), 3.5) + line({{0, -7}, {0, 3}, {6, 7}}, 3) +
           arc({0, 2}, 23, 28, 52, 4) + arc({0, 2}, 23, -52, -28, 4);
}

Form book()
{
    return polygon({{-20, -15}, {-4, -11}, {-4, 16}, {-20, 12}}, 2) +
           polygon({{20, -15}, {4, -11}, {4, 16}, {20, 12}}, 2);
}

Form heart()
{
    // A square with a disc on its upper side and one on its right side. Turned by -45 degrees, the
    // discs become the two lobes and the lower left corner the point.
    return turned(box({-2, 2}, 25, 25, 2) + disc({-2, -10}, 12.5) + disc({10, 2}, 12.5), -45);
}

Form game_pad()
{
    return box({}, 48, 28, 13) - moved(plus(5), {-11, 0}) - disc({8, 3}, 3) - disc({15, -3}, 3);
}

Form folder()
{
    return box({0, 3}, 44, 28, 5) + box({-12, -11}, 20, 12, 4) - line({{-16, -4}, {16, -4}}, 2);
}

Form microphone()
{
    // From 90 to 270 degrees the arc passes through straight down, so it cradles the box from
    // below.
    return box({0, -8}, 14, 26, 7) + arc({0, -1}, 13, 90, 270, 3) + line({{0, 12}, {0, 20}}, 3);
}

Form compass()
{
    return outline(disc({}, 20), 3) +
           (polygon({{11, -11}, {4, 4}, {-11, 11}, {-4, -4}}, 0.5) - disc({}, 2));
}

// The middles differ so that all three bars stand on y = 18: 9 + 9, 4 + 14 and -1 + 19.
Form chart() { return box({-13, 9}, 9, 18, 3) + box({0, 4}, 9, 28, 3) + box({13, -1}, 9, 38, 3); }

Form radio()
{
    // Around 90 degrees, so to the right; the second copy, half a turn on, gives the left side.
    const Form waves = arc({}, 12, 50, 130, 3.5) + arc({}, 20, 48, 132, 3.5);
    return disc({}, 5) + repeated_around(waves, 2);
}

Form card() { return box({}, 44, 32, 6) - box({0, -6}, 48, 5, 0) - line({{-14, 8}, {-5, 8}}, 3); }

Form magnifier() { return outline(disc({-4, -4}, 13), 4) + line({{7, 7}, {17, 17}}, 5.5); }

Form tick() { return line({{-16, 1}, {-5, 12}, {16, -12}}, 6.5); }

Form moon() { return disc({}, 19) - disc({11, -8}, 15); }

Form cup()
{
    // The second box cuts the first off at y = -12, which gives a nearly square rim above and a
    // round bottom.
    return (box({-4, -7}, 30, 36, 11) & box({-4, 3}, 30, 30, 2)) + outline(disc({13, -3}, 6), 3) +
           line({{-19, 17}, {13, 17}}, 3);
}

Canvas paint_icon(Tile colours, const Form& sign)
{
    // The tile leaves 9 pixels on each side. The shadow needs 8.5 of them at the bottom: half its
    // softness of 13, and 2 for the shift.
    Canvas canvas(88, 88);
    const Form tile = box({}, 70, 70, 19);
    canvas.fill(moved(tile, {0, 2}), rgb(0x100828, 0.4), 13);
    canvas.fill(tile, {{-35, rgb(colours.top)}, {35, rgb(colours.bottom)}});
    // The tile without a copy of itself 1.2 lower is a thin strip of light along the upper edge.
    canvas.fill(tile - moved(tile, {0, 1.2}), rgb(0xFFFFFF, 0.35));
    canvas.fill(moved(sign, {0, 1.5}), rgb(0x100828, 0.16), 4);
    canvas.fill(sign, rgb(0xFFFFFF));
    return canvas;
}

}  // namespace

std::vector<Canvas> paint_icons()
{
    // The order is part of the result: main numbers the files by it, so phone() becomes
    // icon-0.png. A new sign in the middle renames all that follow.
    const std::pair<Tile, Form> icons[] = {
        {kGreen, phone()},   {kSky, messages()},   {kViolet, globe()},  {kSlate, camera()},
        {kBlue, envelope()}, {kRed, calendar()},   {kYellow, flower()}, {kPink, notes()},
        {kGreen, pin()},     {kSky, weather()},    {kOrange, person()}, {kTeal, sheet()},
        {kRed, screen()},    {kCoal, sums()},      {kViolet, bag()},    {kSlate, gear()},
        {kCoal, alarm()},    {kOrange, book()},    {kPink, heart()},    {kViolet, game_pad()},
        {kSky, folder()},    {kRed, microphone()}, {kTeal, compass()},  {kGreen, chart()},
        {kYellow, radio()},  {kBlue, card()},      {kSky, magnifier()}, {kGreen, tick()},
        {kViolet, moon()},   {kOrange, cup()},
    };
    std::vector<Canvas> pictures;
    for (const auto& [tile, sign] : icons) pictures.push_back(paint_icon(tile, sign));
    return pictures;
}
