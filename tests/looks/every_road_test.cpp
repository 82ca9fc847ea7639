// The same content looks the same by whatever road it reaches the screen.
//
// A page holds one of each subject, in a cell of its own. It is shown as it is, and then by each
// road. Laid on one another, the two pictures must have the same colours in the same places, but
// for half a pixel of either.

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numbers>

#include "authoring/writers/movies/picture_writer.h"
#include "authoring/writers/pictures/jpeg_writer.h"
#include "authoring/writers/pictures/png_writer.h"
#include "kernel/swf_player.h"
#include "support/players/picture_stage.h"
#include "support/temporary_folder.h"

namespace {

// Builds a page of eight subjects, plays it by each road and compares the picture with one taken
// plainly. page() writes the movie, picture_of() plays it and keeps the pixels together with the
// road, and count_strange_pixels() goes from a pixel of one picture to the page and on to the
// other. For that, the numbers in a Road must agree with its script. The counts are kept by cell,
// so a failure names both subject and road.
constexpr int kCell = 50, kColumns = 4, kRows = 2;  // pixels; subjects keep 5 off the edges
constexpr int kMargin = 10;                         // of the page on the stage
constexpr int kWidth = 320, kHeight = 180;
constexpr uint32_t kPaper = 0x90B0C8;  // neither light nor dark: stray light and shadows both show

// ---- Subjects

// A disc that fades away at its rim, with another colour on either side.
struct SoftDisc {
    static constexpr int side = 40;
    std::vector<uint32_t> colours;  // 0xAARRGGBB, not premultiplied; black where it is clear

    SoftDisc()
    {
        for (int i = 0; i < side * side; ++i) {
            const double from_middle = std::hypot(i % side - 19.5, i / side - 19.5);
            // Pixels 0 to 39 have their middle at 19.5. The disc is opaque within 17 pixels of it
            // and clear from 19 on; at 18 alpha is 0.5 * 255 = 127.
            const auto alpha = uint32_t(std::clamp((19 - from_middle) / 2, 0.0, 1.0) * 255);
            const uint32_t colour = i % side < 20 ? 0xFFF040 : 0xF02060;
            colours.push_back(alpha == 0 ? 0 : alpha << 24 | colour);
        }
    }

    // Takes each channel times alpha / 255, rounded down: 0xF0 at alpha 127 becomes 240 * 127 /
    // 255 = 119.
    PictureSource premultiplied() const
    {
        PictureSource picture = {side, side};
        for (const uint32_t colour : colours) {
            const uint32_t alpha = colour >> 24;
            uint32_t pixel = alpha << 24;
            for (const int shift : {0, 8, 16})
                pixel |= (colour >> shift & 0xFF) * alpha / 255 << shift;
            picture.pixels.push_back(pixel);
        }
        return picture;
    }

    // The colours go in unscaled, as PNG keeps alpha apart from them; the shifts put out red,
    // green, blue and then alpha.
    Bytes png() const
    {
        PngSource source = {side, side, 6};
        for (const uint32_t colour : colours) {
            for (const int shift : {16, 8, 0, 24})
                source.samples.push_back(uint8_t(colour >> shift));
        }
        return write_png(source);
    }
};

ShapePart line(double width, Outline points)
{
    return {.lines = {{width, 0x400000}}, .edges = {{std::move(points), 0, 0, 1}}};
}

// A shape, or what a script does in an empty clip.
struct Subject {
    const char* name;
    std::function<ShapePart(MovieWriter&)> shape;
    const char* script = "";
    double room = 0;  // pixels by which it may be elsewhere
};

// The place in the list is the place on the page: number 5 is in column 5 % 4 = 1 of row 5 / 4 =
// 1. Eight subjects fill the 4 x 2 cells; a ninth needs a larger kRows, as the test looks up its
// count by this index.
const Subject kSubjects[] = {
    {"gradient",
     [](MovieWriter&) {
         return filled({.gradient = {{0, 0xFF0000}, {255, 0x0000FF}}, .place = {25, 25, 20, 20}},
                       {{9, 5}, {45, 15}, {35, 45}, {5, 35}});
     }},
    {"thin line",
     [](MovieWriter&) {
         return line(1, {{7, 7}, {43, 7}, {35, 43}});
     }},
    {"wide line",
     [](MovieWriter&) {
         return line(1.5, {{8, 8}, {42, 8}, {42, 42}, {8, 42}, {8, 8}});
     }},
    {"picture",
     [](MovieWriter& movie) {
         return filled({.picture = define_picture(movie, SoftDisc().premultiplied()),
                        .is_clipped = true,
                        .place = {5, 5}},
                       rectangle(5, 5, 40, 40));
     }},
    {"PNG file", nullptr, "createEmptyMovieClip('p', 1).loadMovie('disc.png'); p._x = p._y = 5;"},
    {"script's bitmap", nullptr,
     R"(var bitmap = new flash.display.BitmapData(40, 40, true, 0);
        bitmap.fillRect(new flash.geom.Rectangle(4, 4, 30, 20), 0xFFFFFF00);
        bitmap.fillRect(new flash.geom.Rectangle(10, 10, 10, 30), 0x80FFFFFF);
        createEmptyMovieClip('p', 1).attachBitmap(bitmap, 1); p._x = p._y = 5;)"},
    {"device text", nullptr,
     R"(createTextField('t', 1, 5, 5, 40, 40); t.text = 'ab c';
        t.setTextFormat(new TextFormat(null, 16, 0xFFFF00));
        t.setTextFormat(0, 1, new TextFormat(null, 16, 0xFFFFFF));)",
     1},  // fonts of the host have whole pixels
    {"script's drawing", nullptr,
     R"(lineStyle(2, 0xFFFFFF); beginFill(0xFF8000); moveTo(7, 7); lineTo(43, 7); lineTo(43, 25);
        curveTo(43, 43, 25, 43); lineTo(7, 43); lineTo(7, 7); endFill();)"},
};

Bytes page()
{
    MovieWriter movie({.width = kWidth, .height = kHeight, .background = kPaper});
    std::vector<int> clips;
    for (const Subject& subject : kSubjects) {
        const int shape = subject.shape ? movie.define_shape_parts({subject.shape(movie)}, 3) : 0;
        // Each subject has a clip of its own, so scripts may use the same names, such as p, and
        // measure from the corner of their cell.
        clips.push_back(movie.define_sprite([&](TimelineWriter& frame) {
            if (shape) frame.place({.character = shape});
            frame.script(subject.script);
            frame.show_frame();
        }));
    }
    const int sheet = movie.define_sprite([&](TimelineWriter& frame) {
        for (int i = 0; i < int(clips.size()); ++i) {
            frame.place({.character = clips[size_t(i)],
                         .depth = i + 1,
                         .x = double(i % kColumns * kCell),
                         .y = double(i / kColumns * kCell)});
        }
        frame.show_frame();
    });
    // The scripts of the roads reach the sheet by this name.
    movie.place({.character = sheet, .x = kMargin, .y = kMargin, .name = "page"});
    movie.show_frame();
    return movie.finish();
}

// ---- Roads

struct Road {
    const char* name;
    const char* script;
    // Where it brings the page.
    double scale = 1, angle = 0;
    double x = kMargin, y = kMargin;

    // The stage is made larger or smaller by this, and the page with it: 0.5 needs a scale of 0.5
    // and turns the margin of 10 into 5.
    double screen = 1;  // its size, with 1 for that of the movie
    bool is_loaded = false;
};

// At a right angle the page reaches from 10 down to 210, past the 180 of the stage; has_near()
// lets that part pass. The inverse takes v to 255 - v, so using it twice, on the page and on the
// bitmap, brings the colours back.
const Road kRoads[] = {
    {"cached", "page.cacheAsBitmap = true;"},
    {"turned by a degree", "page._rotation = 1;", 1, 1},
    {"turned by a right angle", "page._rotation = 90; page._x = 150;", 1, 90, 150},
    {"at half its size", "page._xscale = page._yscale = 50;", 0.5},
    {"at one and a half times its size", "page._xscale = page._yscale = 150;", 1.5},
    {"on a small screen", "", 0.5, 0, 5, 5, 0.5},
    {"on a large screen", "", 1.5, 0, 15, 15, 1.5},
    {"nearly opaque", "page._alpha = 99;"},
    {"under a full mask", "page.setMask(disc(this, 'm', 0, 100, 100, 300));"},
    {"in a bitmap",
     R"(b = new flash.display.BitmapData(320, 180, true, 0); b.draw(this);
        page._visible = false; attachBitmap(b, 5);)"},
    {"inverted, in a bitmap that is inverted",
     R"(inverse = {ra: -100, rb: 255, ga: -100, gb: 255, ba: -100, bb: 255};
        new Color(page).setTransform(inverse);
        b = new flash.display.BitmapData(320, 180, true, 0); b.draw(this);
        page._visible = false; createEmptyMovieClip('c', 5).attachBitmap(b, 1);
        new Color(c).setTransform(inverse);)"},
    {"in a loaded movie", "", 1, 0, kMargin, kMargin, 1, true},
};

// ---- Comparison

struct Point {
    double x, y;
};

struct Picture {
    Road road;
    int width, height;
    std::vector<uint8_t> pixels;

    Pixel at(int x, int y) const
    {
        // The rows are stored from the bottom up, four bytes to a pixel, so y = 0 is the last row.
        const uint8_t* const pixel = &pixels[size_t((height - 1 - y) * width + x) * 4];
        return {pixel[0], pixel[1], pixel[2]};
    }
    // Turns, then scales, then moves. By the right angle, (10, 20) goes to (150 - 20, 10 + 10) =
    // (130, 20).
    Point from_page(Point p) const
    {
        const double turn = road.angle * std::numbers::pi / 180;
        return {road.x + road.scale * (p.x * std::cos(turn) - p.y * std::sin(turn)),
                road.y + road.scale * (p.x * std::sin(turn) + p.y * std::cos(turn))};
    }
    // Undoes the steps of from_page() in reverse order: (130, 20) becomes (-20, 10) and, turned
    // back, (10, 20) again.
    Point to_page(Point p) const
    {
        const double turn = road.angle * std::numbers::pi / 180;
        const double x = (p.x - road.x) / road.scale, y = (p.y - road.y) / road.scale;
        return {x * std::cos(turn) + y * std::sin(turn), y * std::cos(turn) - x * std::sin(turn)};
    }
};

Picture picture_of(const Road& road, const TemporaryFolder& folder)
{
    const int width = int(kWidth * road.screen), height = int(kHeight * road.screen);
    MovieWriter empty({.width = kWidth, .height = kHeight, .background = kPaper});
    empty.show_frame();
    PictureStage stage(road.is_loaded ? empty.finish() : page(), width, height);
    SwfPlayer& player = *stage.pool().kernel.player;
    player.state = PlayerState::playing;
    // loadMovie takes names relative to this, so that disc.png and page.swf are found in the
    // folder.
    player.location = (folder.path / "main.swf").c_str();

    if (road.is_loaded) stage.show("createEmptyMovieClip('outer', 1).loadMovie('page.swf');");
    for (int tick = 0; tick < 3; ++tick) stage.show();  // until all is loaded
    // The script waits for the loads, since b.draw copies the page as it is at that moment; a disc
    // that came later would be missing from the bitmap.
    stage.show(road.script);
    stage.show();
    return {road, width, height, stage.surface().pixels()};
}

// Whether the colour lies between those that the picture has around a place.
bool has_near(const Picture& picture, Point place, double reach, Pixel colour)
{
    constexpr int tolerance = 12;
    Pixel least = {255, 255, 255}, most = {0, 0, 0};
    // At a place of 10.5 with a reach of 1 this takes rows 9, 10 and 11.
    for (int y = int(std::floor(place.y - reach)); y <= place.y + reach; ++y) {
        for (int x = int(std::floor(place.x - reach)); x <= place.x + reach; ++x) {
            // What lies over the edge of the picture cannot be judged, so it counts as found.
            if (x < 0 || y < 0 || x >= picture.width || y >= picture.height) return true;
            const Pixel pixel = picture.at(x, y);
            for (const auto channel : {&Pixel::red, &Pixel::green, &Pixel::blue}) {
                least.*channel = std::min(least.*channel, pixel.*channel);
                most.*channel = std::max(most.*channel, pixel.*channel);
            }
        }
    }
    for (const auto channel : {&Pixel::red, &Pixel::green, &Pixel::blue}) {
        if (colour.*channel < least.*channel - tolerance ||
            colour.*channel > most.*channel + tolerance)
            return false;
    }
    return true;
}

// For each cell the number of pixels in `seen` whose colour the other picture does not have there.
std::vector<int> count_strange_pixels(const Picture& seen, const Picture& other)
{
    // Half a pixel of the other picture and half a pixel of the seen one, measured in pixels of
    // the other: from half size to full size 0.5 + 0.5 * 1 / 0.5 = 1.5, and the other way 0.75.
    const double reach = 0.5 + 0.5 * other.road.scale / seen.road.scale;
    std::vector<int> counts(kColumns * kRows);
    for (int y = 0; y < seen.height; ++y) {
        for (int x = 0; x < seen.width; ++x) {
            const Point place = seen.to_page({x + 0.5, y + 0.5});
            // A cast alone would turn -0.2 into 0 and count the margin into the first column,
            // hence the floor.
            const int column = int(std::floor(place.x / kCell));
            const int row = int(std::floor(place.y / kCell));
            if (column < 0 || column >= kColumns || row < 0 || row >= kRows) continue;
            const auto cell = size_t(row * kColumns + column);
            const double room = cell < std::size(kSubjects) ? kSubjects[cell].room : 0;
            if (!has_near(other, other.from_page(place), reach + room, seen.at(x, y)))
                ++counts[cell];
        }
    }
    return counts;
}

TEST(EveryRoad, ShowsTheSame)
{
    const TemporaryFolder folder;
    write_file(folder.path / "page.swf", page());
    write_file(folder.path / "disc.png", SoftDisc().png());
    const Picture plain = picture_of({"plain", ""}, folder);
    for (const Road& road : kRoads) {
        const Picture picture = picture_of(road, folder);
        // Both directions are needed. Where a thin line is lost, the paper left in its place is
        // also found next to the line in the plain picture, so just the count of missing pixels
        // shows the loss.
        const std::vector<int> added = count_strange_pixels(picture, plain);
        const std::vector<int> missing = count_strange_pixels(plain, picture);
        for (size_t i = 0; i < std::size(kSubjects); ++i) {
            EXPECT_TRUE(added[i] == 0 && missing[i] == 0)
                << kSubjects[i].name << ' ' << road.name << ": " << added[i]
                << " pixels have another colour, " << missing[i] << " are missing";
        }
    }
}

}  // namespace
