// A movie plays the same wherever it plays.
//
// KETU_MOVIES may name a folder, whose movies then play too:
//
//     KETU_MOVIES=../movies build/release/tests/movies_widgets_tests --gtest_filter='*Whole*'

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

#include "authoring/writers/movies/movie_writer.h"
#include "movies/widgets/movie_ways.h"
#include "movies/widgets/small_widgets.h"
#include "support/temporary_folder.h"

namespace {

namespace fs = std::filesystem;

using Lines = std::vector<std::string>;
using Picture = std::vector<uint32_t>;

struct Area {
    int x = 0, y = 0, width = 0, height = 0;
};

// One movie to compare, with the area of its pictures that may differ when several copies play
// together.
struct Movie {
    WidgetFile file;
    Area left_to_chance = {};  // all copies draw from one row of random numbers
};

// What two pictures may differ by. Elsewhere on the screen, colours round otherwise, and so do a
// few points on the edges of shapes.
struct Allowance {
    int levels = 0;
    int pixels = 0;
    Area left_out = {};
};

// Allows 2 levels in each colour channel and 8 points beyond that, apart from the area left to
// chance.
Allowance elsewhere(const Movie& movie) { return {2, 8, movie.left_to_chance}; }

// Compares the four bytes of a colour one by one, so a carry between channels cannot blur the
// result. With 2 levels, 0x10 and 0x12 are near, 0x10 and 0x13 are not.
bool is_near(uint32_t a, uint32_t b, int levels)
{
    for (int shift = 0; shift < 32; shift += 8) {
        if (std::abs(int(a >> shift & 255) - int(b >> shift & 255)) > levels) return false;
    }
    return true;
}

int count_differences(const Picture& a, const Picture& b, int width, const Allowance& allowance)
{
    const Area& out = allowance.left_out;
    int count = 0;
    for (size_t i = 0; i < a.size(); ++i) {
        if (a[i] == b[i] || is_near(a[i], b[i], allowance.levels)) continue;
        // Pictures are stored row by row: with a width of 240, index 500 is x 20, y 2. Both are
        // then taken relative to the area left out.
        const int x = int(i) % width - out.x, y = int(i) / width - out.y;
        // An area of no size leaves nothing out, because every x from 0 up is already past its
        // width.
        if (x < 0 || y < 0 || x >= out.width || y >= out.height) ++count;
    }
    return count;
}

// The record has to hold at least as many pictures as are wanted, as both are read by the same
// index. Differences are gathered first, so one failure names every picture concerned.
void expect_same_pictures(const PlayRecord& record, const PlayRecord& wanted, int width,
                          const Allowance& allowance = {})
{
    Lines differences;
    for (size_t i = 0; i < wanted.pictures.size(); ++i) {
        const int count =
            count_differences(record.pictures[i], wanted.pictures[i], width, allowance);
        if (count <= allowance.pixels) continue;
        differences.push_back(std::to_string(count) + " pixels of picture " + std::to_string(i));
    }
    EXPECT_EQ(differences, Lines());
}

Lines sorted(Lines lines)
{
    std::ranges::sort(lines);
    return lines;
}

// Takes the launched play as the measure. Loaded into another movie, once or twice, the movie has
// to give the same prints in the same order and exactly the same pictures.
void expect_same_everywhere(const Movie& movie, const PlayRecord& launched)
{
    const int width = movie.file.size.width;
    for (const int times : {1, 2}) {
        SCOPED_TRACE(times == 1 ? "loaded" : "loaded again");
        const PlayRecord loaded = play_loaded(movie.file, times);
        EXPECT_EQ(loaded.prints, launched.prints);
        expect_same_pictures(loaded, launched, width);
    }
    SCOPED_TRACE("side by side");
    // Side by side, the first copy is measured against this play and the second against the
    // launched one.
    const PlayRecord untouched = play_launched(movie.file, 1);
    Lines prints = launched.prints;
    prints.insert(prints.end(), untouched.prints.begin(), untouched.prints.end());
    const auto [first, second] = play_side_by_side(movie.file);
    // Both copies print into one record and their lines may mix, so order is ignored, but each
    // line still has to occur as often as in the two single plays together.
    EXPECT_EQ(sorted(first.prints), sorted(prints));
    expect_same_pictures(first, untouched, width, elsewhere(movie));
    expect_same_pictures(second, launched, width, elsewhere(movie));
}

TEST(Widgets, SmallMoviesPlayTheSameEverywhere)
{
    const TemporaryFolder folder;
    // Several widgets load this file by name, so it has to be there before the first of them
    // plays.
    write_file(folder.path / kPartFile, part_movie());
    for (const SmallWidget& widget : small_widgets()) {
        SCOPED_TRACE(widget.name);
        // Every widget is written under the same name, so all its plays have to end before the
        // next one is written.
        write_file(folder.path / "widget.swf", widget.file);
        const Movie movie = {WidgetFile(folder.path / "widget.swf", widget.variable)};
        const PlayRecord launched = play_launched(movie.file);
        // The wanted prints are checked as well, since a mistake common to all ways of playing
        // would not show when they are only compared with each other.
        EXPECT_EQ(launched.prints, widget.prints);
        expect_same_everywhere(movie, launched);
    }
}

TEST(Widgets, WholeMoviesPlayTheSameEverywhere)
{
    const fs::path examples = KETU_EXAMPLES;
    // Covers x from 295 up to 395 and y from 95 up to 250.
    constexpr Area fountain = {295, 95, 100, 155};
    std::vector<Movie> movies = {{WidgetFile(examples / "harbour.swf")},
                                 {WidgetFile(examples / "showroom.swf"), fountain},
                                 {WidgetFile(examples / "home_screen/home_screen.swf")}};
    // The variable is optional; getenv() gives null when it is not set, and then only the examples
    // play.
    if (const char* const folder = std::getenv("KETU_MOVIES")) {
        for (const auto& entry : fs::directory_iterator(folder)) {
            if (entry.path().extension() == ".swf") movies.push_back({WidgetFile(entry.path())});
        }
    }
    for (const Movie& movie : movies) {
        SCOPED_TRACE(movie.file.path);
        // These movies have no list of wanted prints, so only the ways of playing are compared.
        expect_same_everywhere(movie, play_launched(movie.file));
    }
}

}  // namespace
