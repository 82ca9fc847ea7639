/*
 * Plays one movie file by itself or inside an outer movie written for the purpose, gives it a
 * fixed row of touches, keys and events, and notes its commands and pictures, so that the ways can
 * be compared. WidgetFile first opens the movie once to learn its size, colour and version, on
 * which the stage and the outer movie depend. Each way then begins the day anew, makes a Stage,
 * brings the movie to its starting point and calls Stage::record(). Time moves by the test clock
 * alone, so equal ticks mean equal times in all the ways.
 */
#include "movies/widgets/movie_ways.h"

#include <sstream>

#include "authoring/writers/movies/movie_writer.h"
#include "display/tree/actor.h"
#include "display/tree/actor_pool.h"
#include "host/device.h"
#include "kernel/player_handle.h"
#include "movies/widgets/test_clock.h"
#include "support/temporary_folder.h"

namespace fs = std::filesystem;

namespace {

// A record lasts 24 ticks of 40 milliseconds, which is 960 in all. It has seven pictures: one
// before the first tick, and one after each of the ticks 4, 8, 12, 16, 20 and 24.
constexpr int kTicks = 24, kTicksToPicture = 4;
constexpr int kTicksOfEarlierLife = 10;
constexpr int kMillisecondsOfTick = 40;

// Between two copies. The finger on the second one then meets nothing that the examples keep to the
// right of their stage.
constexpr int kGap = 56;

// Parts of the movie's size. The first one is the place of what small movies have pressed.
struct Point {
    double x = 0, y = 0;
};
constexpr Point kPressed = {0.16, 0.39}, kDragFrom = {0.8, 0.54}, kDragTo = {0.4, 0.54};
constexpr int kComposedLetter = 0xB0A1;

int distance_of_copies(const WidgetFile& movie) { return movie.size.width + kGap; }

ScreenSize stage_of(const WidgetFile& movie, int copies)
{
    // There is a gap between copies but none behind the last one. Two copies of a movie 100 wide
    // need 100 + (100 + 56) = 256 pixels.
    return {movie.size.width + (copies - 1) * distance_of_copies(movie), movie.size.height};
}

// A player that shows one or more copies of the movie.
class Stage {
public:
    // The file that is played may be the outer movie, while the size is that of the movie inside.
    // The stage keeps a reference to the WidgetFile, which must outlive it. The player is declared
    // before movie_ and so is made first, from the parameter and not from the member.
    Stage(const WidgetFile& movie, const std::string& played_file, int copies)
        : player(played_file, stage_of(movie, copies)), movie_(movie), records_(size_t(copies))
    {
    }

    void tick(int count = 1)
    {
        for (; count > 0; --count) {
            let_time_pass(kMillisecondsOfTick);
            player.tick();
        }
    }

    void forget_prints() { heard_ = player.commands().size(); }

    // May be called once for a stage, as it moves the records out and leaves none for hear() and
    // look() to write to. Input comes before the tick that is to deal with it, and lines are
    // collected after that tick under its number. Lines from before the first tick get the number
    // 0.
    std::vector<PlayRecord> record(int touched_copy)
    {
        hear(0);
        look();
        for (int time = 1; time <= kTicks; ++time) {
            act(time, touched_copy * distance_of_copies(movie_));
            tick();
            hear(time);
            if (time % kTicksToPicture == 0) look();
        }
        return std::move(records_);
    }

    MoviePlayer player;

private:
    void act(int time, int left)
    {
        // The point is a part of the movie's size, moved right by the touched copy. With a movie
        // of 200 by 200 and the second copy touched, left is 256, so kPressed becomes (288, 78).
        // The last argument is the time since the record began: 120 milliseconds in tick 3.
        const auto touch = [&](void (MoviePlayer::*kind)(int, int, int), Point point) {
            (player.*kind)(left + int(point.x * movie_.size.width),
                           int(point.y * movie_.size.height), time * kMillisecondsOfTick);
        };
        switch (time) {
            case 3:
                return touch(&MoviePlayer::touch_down, kPressed);
            case 5:
                return touch(&MoviePlayer::touch_up, kPressed);
            case 6:
                return player.key_down('A', 'a');
            case 7:
                return player.key_up('A', 'a');
            case 8:
                player.handlePlayerEvent(HostEventCode::text_input, kComposedLetter);
                return;
            case 9:
                return player.send_event({"Ping"});
            case 11:
                return touch(&MoviePlayer::touch_down, kDragFrom);
            case 13:
                return touch(&MoviePlayer::touch_move, kDragTo);
            case 15:
                return touch(&MoviePlayer::touch_up, kDragTo);
        }
    }

    void hear(int time)
    {
        const std::vector<HostCommand> commands = player.commands();
        for (; heard_ < commands.size(); ++heard_) {
            std::ostringstream line;
            line << time << ": " << commands[heard_];
            records_[0].prints.push_back(line.str());
        }
    }

    void look()
    {
        // The picture is one row of pixels after another for the whole stage, so a copy has to be
        // cut out line by line. With two copies 100 wide the screen is 256 wide, and the second
        // copy begins at column 156. The gap goes into no record.
        const std::vector<uint32_t>& screen = player.picture();
        const int screen_width = stage_of(movie_, int(records_.size())).width;
        auto left = screen.begin();
        for (PlayRecord& record : records_) {
            std::vector<uint32_t>& picture = record.pictures.emplace_back();
            for (int y = 0; y < movie_.size.height; ++y) {
                const auto row = left + y * screen_width;
                picture.insert(picture.end(), row, row + movie_.size.width);
            }
            left += distance_of_copies(movie_);
        }
    }

    const WidgetFile& movie_;
    std::vector<PlayRecord> records_;
    size_t heard_ = 0;
};

// ---- A movie that loads the other one when it hears of "Load"

constexpr char kOuterScript[] = R"(
    for (var i = 0; i < copies; i++) {
        var place = createEmptyMovieClip('place' + i, i);
        place._x = i * distance;
        if (copies > 1) place.scrollRect = new flash.geom.Rectangle(0, 0, width, height);
        place.createEmptyMovieClip('widget', 1);
    }
    function load() {
        for (var i = 0; i < copies; i++) _level0['place' + i].widget.loadMovie(address);
    }
    ExtendedEvents.Load.addListener({onEvent: load});)";

// It counts the case of names by the other rule, and finds the same files beside it.
std::string write_outer_movie(const fs::path& folder, const WidgetFile& movie, int copies)
{
    // The path is made absolute for two reasons: a bare file name has no parent folder to go
    // through, and a link with a relative target would be looked up from the temporary folder.
    for (const auto& entry : fs::directory_iterator(fs::absolute(movie.path).parent_path())) {
        fs::create_symlink(entry.path(), folder / entry.path().filename());
    }
    const auto [width, height] = stage_of(movie, copies);
    // From version 7 on, names that differ in case are different names. A movie of version 6 thus
    // gets an outer movie of version 8, and one of version 7 or later gets one of version 6.
    MovieWriter outer({.width = double(width),
                       .height = double(height),
                       .swf_version = movie.swf_version < 7 ? 8 : 6,
                       .background = movie.background});
    std::ostringstream numbers;
    // These variables must stand in front of kOuterScript, whose loop uses them at once. With a
    // variable the address looks like 'clock.swf?mode=1', without one like 'clock.swf'. File name
    // and variable stand between single quotes, so they must not contain one.
    numbers << "copies = " << copies << "; distance = " << distance_of_copies(movie)
            << "; width = " << movie.size.width << "; height = " << movie.size.height
            << "; address = '" << movie.path.filename().string()
            << (movie.variable.empty() ? "" : "?") << movie.variable << "';";
    outer.script(numbers.str() + kOuterScript);
    outer.show_frame();
    const std::string file = folder / "outer movie.swf";
    write_file(file, outer.finish());
    return file;
}

// Until it has played three frames, as after a launch.
void load(Stage& stage)
{
    // The player is ticked directly and not through Stage::tick(), so the clock stands still at
    // the beginning of the day. Lines up to the first tick are forgotten, among them those of an
    // earlier life; what the next three ticks print is recorded under 0.
    begin_day_anew();
    stage.player.send_event({"Load"});
    stage.player.tick();
    stage.forget_prints();
    stage.player.tick(3);
}

}  // namespace

WidgetFile::WidgetFile(const fs::path& path, const std::string& variable)
    : path(path), variable(variable)
{
    // This player lives until the end of the constructor, and the pool belongs to it, so the
    // values are copied out here. The frame is measured in parts of 32 to a pixel: a width of 7680
    // gives 240.
    const MoviePlayer player(path.string());
    const ActorPool& pool = *device().player->player->actor_pool;
    const vsrect& frame = pool.frame_rect;
    size = {(frame.x2 - frame.x1) / 32, (frame.y2 - frame.y1) / 32};
    background = pool.root->background_colour;
    swf_version = pool.swf_version;
}

PlayRecord play_launched(const WidgetFile& movie, int touched_copy)
{
    begin_day_anew();
    Stage stage(movie, movie.path, 1);
    // Only the first '=' divides, so "a=b=c" sets a to "b=c". Without any '=' nothing is set.
    if (const size_t end = movie.variable.find('='); end != std::string::npos) {
        stage.player.setFlashVar(movie.variable.substr(0, end), movie.variable.substr(end + 1));
    }
    return stage.record(touched_copy)[0];
}

PlayRecord play_loaded(const WidgetFile& movie, int times)
{
    const TemporaryFolder folder;
    Stage stage(movie, write_outer_movie(folder.path, movie, 1), 1);
    load(stage);
    // With times = 3 the movie is loaded, plays 10 ticks, is loaded again, plays 10 more and is
    // loaded a third time before the record begins. The folder is declared before the stage, so
    // its files outlast the player.
    for (; times > 1; --times) {
        stage.tick(kTicksOfEarlierLife);
        load(stage);
    }
    return stage.record(0)[0];
}

std::array<PlayRecord, 2> play_side_by_side(const WidgetFile& movie)
{
    const TemporaryFolder folder;
    Stage stage(movie, write_outer_movie(folder.path, movie, 2), 2);
    load(stage);
    const std::vector<PlayRecord> records = stage.record(1);
    return {records[0], records[1]};
}
