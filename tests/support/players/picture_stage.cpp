/*
 * Runs scripts in a movie and draws the result on a canvas whose pixels can be read back. The
 * constructor sets the screen, a white background and the drawing helpers, and has to finish this
 * before any source is shown. Showing runs the source, ticks, makes the rendering objects and
 * draws only if something is marked dirty. Rows of pixels can then be compared as short texts.
 */
#include "support/players/picture_stage.h"

#include <stdexcept>

#include "authoring/writers/movies/movie_writer.h"
#include "content/library/resource_cache.h"
#include "display/render/draw_walk.h"
#include "display/render/update_walk.h"
#include "script/objects/script_object.h"
#include "script/script_engine.h"

namespace {

// new_clip leaves a fill open with the pen at the clip's origin, which box uses as its first
// corner. A disc is four quadratic curves, slightly wider than a circle on the diagonals: a radius
// of 20 reaches about 21.2 there.
constexpr char kHelpers[] = R"(
    _global.new_clip = function(parent, name, colour, x, y) {
        var clip = parent.createEmptyMovieClip(name, parent.getNextHighestDepth());
        clip._x = x; clip._y = y;
        clip.beginFill(colour);
        return clip;
    };
    _global.box = function(parent, name, colour, x, y, width, height) {
        var clip = new_clip(parent, name, colour, x, y);
        clip.lineTo(width, 0); clip.lineTo(width, height); clip.lineTo(0, height);
        clip.endFill();
        return clip;
    };
    _global.disc = function(parent, name, colour, x, y, r) {
        var clip = new_clip(parent, name, colour, x, y);
        clip.moveTo(r, 0);
        clip.curveTo(r, r, 0, r); clip.curveTo(-r, r, -r, 0);
        clip.curveTo(-r, -r, 0, -r); clip.curveTo(r, -r, r, 0);
        clip.endFill();
        return clip;
    };
    _global.RED = 0xFF0000; _global.GREEN = 0x00FF00; _global.BLUE = 0x0000FF;
)";

void check(int32_t result)
{
    if (result < 0) throw std::runtime_error("the tick failed with " + std::to_string(result));
}

std::vector<uint8_t> empty_movie(double width, double height)
{
    MovieWriter movie({.width = width, .height = height});
    movie.show_frame();
    return movie.finish();
}

char letter_of(Pixel pixel)
{
    // Colours match within the default tolerance of is_near; one that is near none of these
    // becomes a question mark.
    const std::pair<Pixel, char> letters[] = {
        {kWhite, '.'}, {kBlack, 'k'}, {kRed, 'r'}, {kGreen, 'g'}, {kBlue, 'b'}};
    for (const auto& [colour, letter] : letters) {
        if (is_near(pixel, colour)) return letter;
    }
    return '?';
}

}  // namespace

PictureStage::PictureStage(int width, int height, int samples)
    : PictureStage(empty_movie(width, height), width, height, samples)
{
}

PictureStage::PictureStage(std::vector<uint8_t> movie, int width, int height, int samples)
    : canvas_(width, height, samples),
      screen_{0, 0, width * kUnitsPerPixel, height * kUnitsPerPixel},
      player_(std::move(movie)),
      vgi_(bridge_of(player_.engine()))
{
    vgi_.cache->parser = vgi_.parser;
    // Lets the pool track changes, on which the early return in show depends.
    pool().kernel.player->update_mode = UpdateMode::partial;
    pool().screen_rect = &screen_;
    pool().renderer.width = width;
    pool().renderer.height = height;
    pool().root->background_colour = 0xFFFFFF;
    pool().root->background_alpha = 255;
    q5_actorPoolFitScreen(pool());
    check(player_.run(kHelpers));
    // Puts the view over the middle: 100 x 100 gives x 50, y 50 and z 200. Odd sizes round down,
    // 75 to 37.
    check(player_.run("View._x = " + std::to_string(width / 2) + "; View._y = " +
                      std::to_string(height / 2) + "; View._z = " + std::to_string(height * 2)));
}

// The variable must hold a clip, as the result is dereferenced at once.
Actor& PictureStage::clip(const char* variable) { return *actor_of(player_.value(variable)); }

bool PictureStage::show(const std::string& source)
{
    if (!source.empty()) check(player_.run(source));
    check(player_.tick());
    check(q5_actorPoolMakeAllRenderingObject(pool(), *pool().root));
    if (!pool().dirty.needs_draw()) return false;
    check(q5_actorPoolDraw(pool(), true));
    // Cleared only after a draw that succeeded; otherwise the next call would draw the same
    // changes again.
    pool().dirty.clear();
    return true;
}

std::string PictureStage::row(int y, int step) const
{
    // Samples the middle of each step: a width of 100 and a step of 10 read x = 5, 15 and so on to
    // 95, ten letters. The step must be positive, or the loop would not end.
    std::string letters;
    for (int x = step / 2; x < screen_.w / kUnitsPerPixel; x += step)
        letters += letter_of(at(x, y));
    return letters;
}
