// A showroom of 3D scenes. On the left a globe turns under the finger, a figure sways by its bones
// and casts its shadow, and a fountain plays before a sign with a text and one with a clock, which
// is a 2D clip. On the right a page follows the finger. Shapes lie below and above both.
//
// The files that it loads are written into a folder beside the movie.

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "authoring/writers/movies/movie_writer.h"
#include "authoring/writers/pictures/picture_files.h"
#include "authoring/writers/scenes/scene_file_writer.h"

namespace {

// ---- Files

uint32_t with_alpha(uint32_t rgb, double alpha)
{
    // Gives RGBA with alpha in the lowest byte: 0xB0E4FF at 0.5 becomes 0xB0E4FF7F. The clamp lets
    // the painters pass a falloff that runs below 0 or above 1.
    return rgb << 8 | uint32_t(std::clamp(alpha, 0.0, 1.0) * 255);
}

uint32_t land_and_sea(uint32_t x, uint32_t y)
{
    // The picture of 256 by 128 spans 2 pi across and pi down. East enters the sines only in whole
    // multiples, 3 and 7, so the last column runs on into the first and the globe shows no seam.
    const double east = x * M_PI / 128, south = y * M_PI / 128;
    const double height = std::sin(3 * east + 2 * std::sin(4 * south)) * std::sin(3 * south + 1) +
                          0.4 * std::sin(7 * east) * std::cos(9 * south);
    // The caps go before the heights: rows 0 to 11 and 117 to 127 are white whatever height they
    // have.
    if (y < 12 || y > 116) return 0xF4F8FFFF;
    return height > 0.75 ? 0xD8C078FF : height > 0.2 ? 0x58B058FF : 0x2C70D0FF;
}

FileModel globe()
{
    FileMesh mesh = ball(42, 24, 48);
    // The texture path is relative and must agree with the folder and file name that write_files()
    // uses.
    mesh.material = {.shade_mode = 3,
                     .ambient = {1, 1, 1, 1},
                     .specular = {0.5, 0.5, 0.5, 1},
                     .glossiness = 30,
                     .textures = {{.path = "showroom_files/globe.tga"}}};
    return {.name = "globe", .root = {.name = "ball", .meshes = {mesh}}};
}

// A tube with a head, which rides on the last bone.
FileModel figure()
{
    FileFrame body = tube_with_bones({.radius = 11, .height = 90, .bones = 3, .segments = 20});
    FileMesh head = ball(17);
    head.material = body.meshes[0].material = {
        .shade_mode = 3, .ambient = {1, 0.5, 0.2, 1}, .diffuse = {1, 0.5, 0.2, 1}};
    // Goes three levels of children down, to match `bones = 3` above. Nothing checks the depth, so
    // a change to the number of bones has to change this path too.
    body.children[0].children[0].children[0].children.push_back(
        {.name = "head", .matrix = moved_by({0, 36, 0}), .meshes = {head}});
    return {.name = "figure", .root = body};
}

FileChannel sway()
{
    // Keys stand at 0, 200 and so on up to 2400, the end included: 13 for each bone.
    FileChannel channel = {.name = "sway", .frames_per_second = 25, .end_time = 2400};
    for (const char* const bone : {"bone1", "bone2"}) {
        // The names have to be those of frames in the figure. The offset of 30 equals its height
        // of 90 divided by its 3 bones, so the three numbers belong together.
        FileAnimation animation = {.frame = bone, .base_position = {0, 30, 0}};
        for (uint32_t time = 0; time <= channel.end_time; time += 200) {
            // One full sine over the channel: 0 at the start, 24 degrees at 600, -24 at 1800 and 0
            // again at 2400. Since the ends agree, a repeat does not jump.
            const double angle = 24 * std::sin(2 * M_PI * time / channel.end_time);
            animation.rotations.push_back({time, turned_about({0, 0, 1}, angle)});
        }
        channel.animations.push_back(animation);
    }
    return channel;
}

void write_files(const std::filesystem::path& folder)
{
    const auto drop = [](uint32_t x, uint32_t y) {
        // Around the middle of 32 by 32 pixels, at 15.5, the drop is opaque up to a distance of
        // 3.6, where 1.3 - 0.3 is 1, and has faded out at 15.6, just at the edge.
        return with_alpha(0xB0E4FF, 1.3 - std::hypot(x - 15.5, y - 15.5) / 12);
    };
    const auto tiles = [](uint32_t x, uint32_t y) -> uint32_t {
        // The parity of column plus row alternates the colours: 8 by 8 squares of 32 pixels each.
        return (x / 32 + y / 32) % 2 ? 0xF0E8DCFF : 0xC8BCACFF;
    };
    // Black that fades from half opaque in column 0 to clear in column 31.
    const auto shade = [](uint32_t x, uint32_t) { return with_alpha(0, 0.5 - 0.5 * x / 31); };

    // Has to come before the writes below; a folder that is already there is no error.
    std::filesystem::create_directories(folder);
    write_file(folder / "globe.tga", tga_file(paint_picture(256, 128, 3, land_and_sea)));
    write_file(folder / "tiles.tga", tga_file(paint_picture(256, 256, 3, tiles)));
    // The two pictures whose alpha varies pass 4 here, the opaque ones 3.
    write_file(folder / "drop.tga", tga_file(paint_picture(32, 32, 4, drop)));
    write_file(folder / "shade.tga", tga_file(paint_picture(32, 32, 4, shade)));

    const SceneFileWriter writer;
    write_file(folder / "globe.j3m", writer.model_file(globe()));
    write_file(folder / "figure.j3m", writer.model_file(figure()));
    write_file(folder / "sway.j3a", writer.animation_file(sway()));
}

// ---- Clips. Those that become textures stand beside the stage.

int define_clock(MovieWriter& movie)
{
    // Later areas cover earlier ones: the square, the dial on it, then the mark at twelve. The
    // side of 128 is the size at which the script draws this clip into its texture.
    const int face =
        movie.define_shape({{.fill = 0x20283C, .outlines = {rectangle(0, 0, 128, 128)}},
                            {.fill = 0xFFF8E8, .outlines = {circle(64, 64, 54)}},
                            {.fill = 0x20283C, .outlines = {rectangle(61, 14, 6, 12)}}});
    // The pivot is the origin of the shape, so that the rotation below turns the hand about it.
    // The tip reaches 48 up, inside the dial's radius of 54.
    const int hand =
        movie.define_shape({{.fill = 0xD04030, .outlines = {{{-6, 8}, {0, -48}, {6, 8}}}}});
    return movie.define_sprite([=](TimelineWriter& timeline) {
        timeline.place({.character = face, .depth = 1});
        // 120 frames of 3 degrees make one turn. The last stands at 357, so the step back to frame
        // 0 is as large as the others.
        for (int frame = 0; frame < 120; ++frame) {
            // Only the first frame names the hand. The later ones pass 0 at the same depth, which
            // turns the hand that is already there.
            timeline.place({.character = frame == 0 ? hand : 0,
                            .depth = 2,
                            .x = 64,
                            .y = 64,
                            .rotation = frame * 3.0});
            timeline.show_frame();
        }
    });
}

int define_letter(MovieWriter& movie)
{
    ShapeArea lines = {.fill = 0x8894A8, .outlines = {}};
    // Seven lines, from y = 104 to 188. The remainder makes their lengths uneven, as in a written
    // text: 94 at 104, 80 at 118 and at most 118 at 160, which ends at 134 on a sheet of 150.
    for (int y = 104; y < 190; y += 14) lines.outlines.push_back(rectangle(16, y, 118 - y % 40, 5));
    // The script draws this clip at 150 by 200 and makes its page in the same size, so these
    // numbers change together.
    const int sheet =
        movie.define_shape({{.fill = 0xFFFCF0, .outlines = {rectangle(0, 0, 150, 200)}},
                            {.fill = 0xF0A030, .outlines = {circle(75, 52, 34)}},
                            lines});
    return movie.define_sprite([=](TimelineWriter& timeline) {
        timeline.place({.character = sheet});
        timeline.show_frame();
    });
}

void place_clips(MovieWriter& movie)
{
    // The middle of the gradient is the middle of the wall. After the quarter turn the scale of
    // 160 runs along the height and that of 300 along the width, half of 320 and of 600.
    const FillLook evening = {
        .gradient = {{0, 0x1C2440}, {255, 0x6880B0}},
        .place = {.x = 300, .y = 160, .scale_x = 160, .scale_y = 300, .rotation = 90}};
    const int wall = movie.define_shape_parts({filled(evening, rectangle(0, 0, 600, 320))}, 3);
    // The inner rectangle lies just under the 3D page. The desk begins at x = 300 and its view is
    // 400 by 320, so its middle is at (500, 160); a page of 150 by 200 around it begins at (425,
    // 60). The script takes the pointer relative to the same middle.
    const int book =
        movie.define_shape({{.fill = 0x803830, .outlines = {rectangle(418, 52, 166, 216)}},
                            {.fill = 0xC8E0D0, .outlines = {rectangle(425, 60, 150, 200)}}});
    const int ribbons = movie.define_shape(
        {{.fill = 0xD04030,
          .outlines = {{{440, 44}, {456, 44}, {456, 104}, {448, 94}, {440, 104}}}},
         {.fill = 0x101828, .fill_alpha = 150, .outlines = {rectangle(0, 296, 600, 24)}}});
    // One blank frame, placed twice below: the scripts build their scenes in these two instances.
    const int empty = movie.define_sprite([](TimelineWriter& timeline) { timeline.show_frame(); });

    // The depths sandwich the scenes: wall and book below them at 1 and 2, ribbons above them at
    // 5. The instance names are the variables that the scripts use.
    movie.place({.character = wall, .depth = 1});
    movie.place({.character = book, .depth = 2});
    movie.place({.character = empty, .depth = 3, .name = "room"});
    movie.place({.character = empty, .depth = 4, .x = 300, .y = 0, .name = "desk"});
    movie.place({.character = ribbons, .depth = 5});
    // At x = 2000 the clips are outside the stage of 600, yet they are still placed, so the
    // scripts can find them by name and draw them into textures.
    movie.place({.character = define_clock(movie), .depth = 6, .x = 2000, .name = "clock"});
    movie.place({.character = define_letter(movie), .depth = 7, .x = 2000, .name = "letter"});
}

// ---- Scripts

constexpr char kRoom[] = R"(
    function picture(file) {
        var material = new Material3D();
        material.loadFile("showroom_files/" + file);
        return material;
    }
    function plane(scene, material, width, height, x, y, z) {
        var model = scene.addModel(new Model3D());
        model.makePlane(material, width, height);
        model.setPosX(x); model.setPosY(y); model.setPosZ(z);
        return model;
    }

    scene = new Scene3D(room);
    scene.setView(420, 320);
    scene.setState("DepthTest", 1);
    camera = scene.addCamera(new Camera3D("eye", 55));
    camera.setLocalPos(0, 150, 360);
    camera.setLookAt(0, 55, 0);
    lamp = scene.addLight(new Light3D("lamp", -150, 300, 190, 0xFF585860));
    lamp.setSpot(0, 0, 0, 0, 90);
    lamp.setShadowMap(false, 0x70000000, 120, 700, 1024, 0.02);

    tiles = picture("tiles.tga");
    tiles.setShadeMode(3); tiles.setAmbient(0xFFFFFFFF); tiles.setShadowOccluder(false);
    plane(scene, tiles, 270, 220, 0, 0, 0).setRotateX(-90);

    globe = scene.attachModelFile("showroom_files/globe.j3m");
    globe.setPosX(-80); globe.setPosY(46); globe.setPosZ(50); globe.setRotateZ(-15);
    globe.getMaterial().setShadowReceiver(false);
    scene.attachModelFile("showroom_files/figure.j3m").setPosZ(30);
    scene.attachChannelFile("showroom_files/sway.j3a").play(true);

    fountain = scene.addParticle(new Particle3D());
    fountain.setParticles(160, 3, 3);
    fountain.setMaterial(picture("drop.tga"));
    fountain.setPos(95, 0, 70); fountain.setRotation(-90); fountain.setParticleRotation(180);
    fountain.setSpeed(3); fountain.setVariation(1); fountain.setBillBoard(true);

    words = new TextMaterial3D("words", 256, 64, 0, 0, "Showroom", "sans", 40, 0xFFE8A0);
    words.setBold(true);
    plane(scene, words, 180, 45, -75, 165, -110);
    dial = new Material3D("dial", 0);
    plane(scene, dial, 80, 80, 105, 150, -100).setRotateY(-25);
)";

// Its camera sees one unit as one pixel, with the origin in the middle of the page.
constexpr char kDesk[] = R"(
    book = new Scene3D(desk);
    book.setView(400, 320);
    book.addCamera(new Camera3D("eye", 2 * Math.atan(200 / 600) * 180 / Math.PI)).setLocalPosZ(600);
    paper = new Material3D();
    paper.draw(150, 200, letter);
    paper.attachBacksideBitmap(new flash.display.BitmapData(1, 1, false, 0xFFE4DCC8));
    shade = picture("shade.tga");
    shade.setOneSide(false);
    page = book.addModel(new Model3D());
    page.makePage(paper, shade, 150, 200);
)";

// Left alone, the globe and the page move by themselves.
constexpr char kMotion[] = R"(
    held = null; turn = 0; time = 0;
    onMouseDown = function() {
        var hit = scene.hitTestPoint2D(_xmouse, _ymouse);
        held = _xmouse > 420 ? page : hit[0] == globe ? globe : null;
        grip = turn - _xmouse;
    };
    onMouseUp = function() { held = null; };
    onEnterFrame = function() {
        dial.draw(128, 128, clock);
        turn = held == globe ? (grip + _xmouse) % 360 : (turn + 1) % 360;
        globe.setRotateY(turn);

        var pull = 50 - 45 * Math.cos(++time / 20);
        if (held == page) page.flipPage(2, 75, -100, _xmouse - 500, 160 - _ymouse);
        else page.flipPage(2, 75, -100, 75 - pull, pull / 2 - 100);
    };
    stop();
)";

}  // namespace

int main(int, char** arguments)
{
    // Needs the path of the movie as its first argument. absolute() gives even a bare file name
    // its real folder. The folder's name is repeated in the scripts and in the globe's texture
    // path.
    write_files(std::filesystem::absolute(arguments[1]).parent_path() / "showroom_files");

    // CWS marks a movie whose body is compressed with zlib.
    MovieWriter movie({.width = 600, .height = 320, .background = 0x101828, .signature = "CWS"});
    place_clips(movie);
    // The order counts: kDesk calls picture() from kRoom, and kMotion uses the globe and dial of
    // the first and the page of the second. All three belong to the single frame that show_frame()
    // closes.
    for (const char* const script : {kRoom, kDesk, kMotion}) movie.script(script);
    movie.show_frame();
    write_file(arguments[1], movie.finish());
}
