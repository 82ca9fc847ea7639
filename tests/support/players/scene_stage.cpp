/*
 * Puts an empty movie on a PictureStage and gives its scripts global helper functions for building
 * small scenes. Files written to the temporary folder can be loaded by plain name, because the 3D
 * engine's base directory points there. A test runs a script with result_of, or looks at the
 * screen with quarters and covered_area, which both work on the letters that row() returns for the
 * pixels.
 */
#include "support/players/scene_stage.h"

#include "authoring/writers/movies/movie_writer.h"
#include "authoring/writers/pictures/picture_files.h"
#include "j3/engine/context.h"
#include "j3/engine/file_names.h"
#include "script/script_engine.h"

namespace {

// The camera gets half the width as its orthographic size, so a width of 100 shows x from -50 to
// 50. In flag_scene the tiles are placed by their middles: at 100 by 100 the red one is 50 by 50
// around (-25, 25) and fills the top left quarter, while the blue one is 100 by 50 around (0,
// -25).
constexpr char kHelpers[] = R"(
    _global.flat_scene = function(clip, width, height) {
        var scene = new Scene3D(clip);
        scene.setView(width, height);
        var camera = new Camera3D("eye");
        camera.setLocalPos(0, 0, 100);
        camera.setOrtho(true, width / 2);
        scene.addCamera(camera);
        return scene;
    };
    _global.paint = function(colour) {
        var material = new Material3D();
        material.attachColor(colour);
        return material;
    };
    _global.tile = function(scene, material, x, y, width, height) {
        var model = new Model3D();
        model.makePlane(material, width, height);
        model.setLocalPos(x, y, 0);
        return scene.addModel(model);
    };
    _global.flag_scene = function(clip, w, h) {
        var scene = flat_scene(clip, w, h);
        tile(scene, paint(RED), -w / 4, h / 4, w / 2, h / 2);
        tile(scene, paint(GREEN), w / 4, h / 4, w / 2, h / 2);
        tile(scene, paint(BLUE), 0, -h / 4, w, h / 2);
        return scene;
    };
    _global.clip_at = function(parent, name, x, y) {
        var clip = parent.createEmptyMovieClip(name, parent.getNextHighestDepth());
        clip._x = x; clip._y = y;
        return clip;
    };
)";

std::vector<uint8_t> empty_movie(int swf_version)
{
    MovieWriter movie({.width = 100, .height = 100, .swf_version = swf_version});
    movie.show_frame();
    return movie.finish();
}

// The frame name "hand" is what wave() refers to, so the two have to change together.
FileModel arm()
{
    FileMesh hand = ball(5, 4, 8);
    hand.material->colour = {1, 0, 0, 1};
    return {.name = "arm",
            .root = {
                .name = "root",
                .children = {{.name = "hand", .matrix = moved_by({-40, 0, 0}), .meshes = {hand}}}}};
}

FileChannel wave()
{
    // 800 ms at 10 frames a second are 8 frames, and the 80 units from -40 to 40 make 10 for each.
    // The first key equals the place of the hand in arm(), so the movement starts without a jump.
    return {.name = "wave",
            .frames_per_second = 10,
            .end_time = 800,
            .animations = {{.frame = "hand", .positions = {{0, {-40, 0, 0}}, {800, {40, 0, 0}}}}}};
}

}  // namespace

SceneStage::SceneStage(int screen_width, int screen_height, int swf_version)
    : PictureStage(empty_movie(swf_version), screen_width, screen_height),
      width_(screen_width),
      height_(screen_height)
{
    // "movie" only fills the place of a file name, which j3_GetFilePath takes off again to leave
    // the folder.
    j3_context_of(player().engine()).base_directory =
        j3_GetFilePath((folder_.path / "movie").string());
    player().run(kHelpers);
}

void SceneStage::add_file(const std::string& name, const FileBytes& bytes) const
{
    write_file(folder_.path / name, bytes);
}

void SceneStage::add_sample_files() const
{
    // The colours change at 4 pixels, whatever the size of the picture. The 8 by 8 picture shows
    // all three, while in the 4 by 4 one x and y end at 3 and every pixel is red.
    const auto flag = [](uint32_t x, uint32_t y) -> uint32_t {
        return y >= 4 ? 0x0000FFFF : x < 4 ? 0xFF0000FF : 0x00FF00FF;
    };
    add_file("red.tga", tga_file(paint_picture(4, 4, 3, flag)));
    add_file("flag.tga", tga_file(paint_picture(8, 8, 3, flag)));

    const SceneFileWriter writer;
    add_file("arm.j3m", writer.model_file(arm()));
    add_file("wave.j3a", writer.animation_file(wave()));
    // A model without meshes, there for its frame "lens": the camera of the scene finds its eye by
    // that name.
    const FileModel stand = {.name = "stand",
                             .root = {.name = "lens", .matrix = moved_by({0, 0, 100})}};
    add_file("room.j3s", writer.scene_file({.models = {arm(), stand},
                                            .cameras = {{.name = "eye", .eye_frame = "lens"}},
                                            .channels = {wave()}}));
}

std::string SceneStage::result_of(const std::string& source)
{
    // Setting r first keeps the value of an earlier script from passing as the result of one that
    // never sets it.
    return player().run("r = 'unset'; " + source) == 1 ? player().text("r") : "failed";
}

std::string SceneStage::quarters(int x, int y, int width, int height) const
{
    std::string letters;
    // For an area of 100 by 100 at 0, 0 this reads rows 25 and 75 at columns 25 and 75. The area
    // has to lie on the screen, as the index into the row is not checked.
    for (const int down : {height / 4, height * 3 / 4}) {
        const std::string pixels = row(y + down, 1);
        for (const int across : {width / 4, width * 3 / 4}) letters += pixels[size_t(x + across)];
    }
    return letters;
}

std::string SceneStage::covered_area() const
{
    // The box starts inside out, so the first row with a colour sets all four sides, and right
    // stays at -1 when there is none.
    int left = width_, right = -1, top = height_, bottom = -1;
    for (int y = 0; y < height_; ++y) {
        const std::string pixels = row(y, 1);
        if (pixels.find_first_not_of('.') == std::string::npos) continue;
        left = std::min(left, int(pixels.find_first_not_of('.')));
        right = std::max(right, int(pixels.find_last_not_of('.')));
        top = std::min(top, y);
        bottom = y;
    }
    if (right < 0) return "nothing";
    // Both ends belong to the area, hence the 1: columns 10 to 19 in row 5 alone give "10, 5, 10,
    // 1".
    return std::to_string(left) + ", " + std::to_string(top) + ", " +
           std::to_string(right - left + 1) + ", " + std::to_string(bottom - top + 1);
}
