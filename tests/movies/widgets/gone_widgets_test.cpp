// When a movie has gone, nothing of it runs, and nothing of it is kept.

#include <gtest/gtest.h>

#include <sstream>

#include "authoring/writers/movies/asset_writer.h"
#include "authoring/writers/movies/movie_writer.h"
#include "authoring/writers/movies/sound_writer.h"
#include "host/device.h"
#include "kernel/player_handle.h"
#include "movies/widgets/test_clock.h"
#include "script/objects/ring_search.h"
#include "support/holdings.h"
#include "support/loopback_server.h"
#include "support/players/movie_player.h"
#include "support/temporary_folder.h"

namespace {

// Sets up all that goes on by itself, and all that takes memory.
constexpr char kBusyScript[] = R"(
    // What hears or runs tells so.
    function teller(what) { return function () { fscommand2(what); }; }
    Key.addListener({onKeyDown: teller('key')});
    Mouse.addListener({onMouseDown: teller('mouse')});
    Stage.addListener({onResize: teller('stage')});
    System.IME.addListener({onIMEComposition: teller('IME')});
    ExtendedEvents.Ping.addListener({onEvent: teller('event')});
    Selection.addListener({onSetFocus: teller('focus')});
    flash.external.ExternalInterface.addCallback('iconplay', this, teller('host'));

    onEnterFrame = function () { if (Key.isDown(65)) fscommand2('frame'); };
    onMouseDown = teller('mouse of the movie');
    setInterval(teller('timer'), 250);
    setTimeout(teller('delay'), 250);
    tick = teller('timer of an object');
    setInterval(this, 'tick', 250);

    _global.Hand = function () { this.timer = setInterval(this, 'tick', 250); Key.addListener(this); };
    Hand.prototype = new MovieClip();
    Hand.prototype.tick = teller('timer of a class');
    Hand.prototype.onKeyDown = teller('key of a class');
    Hand.prototype.onPress = function () { Selection.setFocus(this); };
    Object.registerClass('hand', Hand);
    hand = attachMovie('hand', 'hand', 1);
    hand.focusEnabled = true;

    // Pictures.
    var room = createEmptyMovieClip('room', 2);
    room._x = 30;
    scene = new Scene3D(room);
    scene.setView(20, 20);
    scene.addCamera(new Camera3D('eye', 60)).setLocalPosZ(40);
    var paint = new Material3D(), box = new Model3D();
    paint.draw(16, 16, hand);
    box.makeBox(paint, 20, 20, 20);
    scene.addModel(box);
    scene.addParticle(new Particle3D()).setMaterial(paint);
    bitmap = new flash.display.BitmapData(20, 20, true, 0x80FF0000);
    bitmap.draw(hand);
    createEmptyMovieClip('board', 3).attachBitmap(bitmap, 1);
    board.lineStyle(2, 0x0000FF);
    board.beginBitmapFill(bitmap);
    board.lineTo(20, 0); board.lineTo(0, 20);
    board.cacheAsBitmap = true;
    hand.setMask(board);
    createTextField('label', 4, 0, 30, 60, 20);
    label.text = 'label';
    label.addListener({onChanged: teller('text')});

    sound = new Sound(this);
    sound.attachSound('beep');
    sound.start(0, 99);

    // The last thing that it does is to ask for more.
    createEmptyMovieClip('slot', 5);
    function load() {
        slot.loadMovie('plain.swf');
        loader = new MovieClipLoader();
        loader.onLoadInit = teller('clip');
        loader.loadClip('plain.swf', room);
        text = new XML();
        text.onLoad = teller('XML');
        text.load('plain.swf');
        socket = new XMLSocket();
        socket.onConnect = teller('socket');
        socket.connect('127.0.0.1', _level0.port);
    }

    // A ring, and a function that others keep.
    friends = [this, hand, scene];
    friends.push(friends);
    _global.kept = function () { return friends; };
)";

// Of one such movie.
constexpr char kToldOnce[] =
    "key, key of a class, frame, mouse of the movie, mouse, focus, host, IME, event, timer, delay, "
    "timer of an object, timer of a class, ";

// The sprite and the sound are exported under the names by which kBusyScript asks for them:
// attachMovie and registerClass need 'hand', attachSound needs 'beep'. Without 'hand' there would
// be no clip to press, and the lines of its class would be missing from what is told. The sound
// plays twice over, once started by the timeline and once by the script, each time with 99 loops,
// so that it is still going on when the movie ends.
std::vector<uint8_t> busy_widget()
{
    MovieWriter movie({.width = 60, .height = 60});
    const int square =
        movie.define_shape({{.fill = 0xD04030, .outlines = {rectangle(0, 0, 20, 20)}}});
    const int hand = movie.define_sprite([=](TimelineWriter& frames) {
        frames.place({.character = square});
        frames.show_frame();
    });
    const int beep = define_sound(movie, {.sample_count = 22050, .data = {1, 2}});
    export_assets(movie, {{hand, "hand"}, {beep, "beep"}});
    start_sound(movie, {.sound = beep, .loops = 99});
    movie.script(kBusyScript);
    movie.show_frame();
    return movie.finish();
}

// Each ending is the name of an event.
constexpr const char* kEndings[] = {"Unload", "Replace", "Fail", "Remove"};

// The handlers act on the clip 'place' inside 'holder'. 'Remove' takes away the holder with all
// that is in it, so 'Load' makes both clips anew if the holder is missing; after the other endings
// it loads into the clip that is still there. Each ending goes through place(), which first calls
// the widget's own load(), so the movie goes while its requests for a clip, an XML file and a
// socket are still open.
constexpr char kOuterScript[] = R"(
    function on(event, work) { ExtendedEvents[event].addListener({onEvent: work}); }
    on('Load', function () {
        if (!_root.holder) _root.createEmptyMovieClip('holder', 1).createEmptyMovieClip('place', 1);
        _root.holder.place.loadMovie('busy.swf');
    });
    function place() {
        var clip = _root.holder.place;
        clip.load();
        return clip;
    }
    on('Unload', function () { place().unloadMovie(); });
    on('Replace', function () { place().loadMovie('plain.swf'); });
    on('Fail', function () { place().loadMovie('nothing.swf'); });
    on('Remove', function () { place()._parent.removeMovieClip(); });
)";

// Each test gets its own player, files and server. A test first calls bring(), which sends one
// event to the outer movie, and then told(), which returns the lines that are new since then. The
// two share told_, the index of the first command that nobody has looked at yet.
class GoneWidgets : public testing::Test {
protected:
    GoneWidgets()
    {
        // The port is known here because server_ is a member and so exists before this body runs.
        // It goes in front of the script as a variable of the outer movie, where the widget reads
        // it as _level0.port. The three files have to be written before the player is made from
        // outer.swf, which is why the player is an optional. There is no nothing.swf among them,
        // so 'Fail' asks for a file that does not exist.
        MovieWriter plain, outer({.width = 60, .height = 60});
        plain.show_frame();
        outer.script("port = " + std::to_string(server_.port()) + ";" + kOuterScript);
        outer.show_frame();
        write_file(folder_.path / "plain.swf", plain.finish());
        write_file(folder_.path / "busy.swf", busy_widget());
        write_file(folder_.path / "outer.swf", outer.finish());
        player.emplace((folder_.path / "outer.swf").string(), ScreenSize{60, 60});
    }

    // The movie acts in the first tick, and its loads end in the second one.
    void bring(const char* event)
    {
        player->send_event({event});
        player->tick();
        // Lines of the first tick are passed over, as the old movie may still speak in it. Those
        // of the second tick count, so a late 'clip', 'XML' or 'socket' from the open requests
        // would show up in told().
        told_ = player->commands().size();
        player->tick();
    }

    // What the widget has told since then, with all that a user and a host can do, and in 300
    // milliseconds.
    std::string told()
    {
        // 'A' is the key 65 that onEnterFrame asks for. It is down for exactly one tick, so
        // 'frame' is told once. The touch at (10, 10) lies on the square of 20 by 20, whose
        // onPress sets the focus, and that gives 'focus' after the two lines of the mouse.
        player->key_down('A', 'a');
        player->tick();
        player->key_up('A', 'a');
        player->touch_down(10, 10);
        player->tick();
        player->touch_up(10, 10);
        player->handlePlayerEvent(HostEventCode::text_input, 0xB0A1);
        player->send_event({"Ping"});
        player->externalInterface();
        // Timers and the delay are set to 250 milliseconds, so they are not yet due after 100 and
        // 200, are due at 300, and would be due again only after this loop. Each is told once.
        for (int i = 0; i < 3; ++i) {
            let_time_pass(100);
            player->tick();
        }
        std::ostringstream text;
        const std::vector<HostCommand> commands = player->commands();
        for (; told_ < commands.size(); ++told_) text << commands[told_].name << ", ";
        return text.str();
    }

    std::optional<MoviePlayer> player;

private:
    const TemporaryFolder folder_;
    const LoopbackServer server_;  // refuses all connections
    size_t told_ = 0;
};

// One player goes through all the endings in turn. A listener or timer left over from an earlier
// round would therefore show twice: as a line after the ending, where nothing is expected, and as
// a doubled line after the next 'Load', where kToldOnce is expected again.
TEST_F(GoneWidgets, AreSilentHoweverTheyEnd)
{
    for (const char* const ending : kEndings) {
        SCOPED_TRACE(ending);
        bring("Load");
        EXPECT_EQ(told(), kToldOnce);
        bring(ending);
        EXPECT_EQ(told(), "");
    }
}

TEST_F(GoneWidgets, LeaveNothingBehind)
{
    // The remainder picks the endings in turn, so 40 rounds use each of the four 10 times and 960
    // rounds 240 times. Two ticks follow each event, one for the movie to act and one for its
    // loads to end.
    const auto play = [&](int rounds) {
        for (int round = 0; round < rounds; ++round) {
            for (const char* const event : {"Load", kEndings[round % std::size(kEndings)]}) {
                player->send_event({event});
                player->tick(2);
            }
        }
        // The script makes rings on purpose, such as a list that holds itself. They are freed
        // before the count, or those that still wait for it would look like growth.
        for (int i = 0; i < 2; ++i) free_rings(*device().player->player->script_engine);
        player->tick();
        return present_holdings();
    };
    // The first 40 rounds also bring what the player sets up once and keeps, so that is in both
    // counts. Something left by every round would be there 960 times more in the second one.
    const Holdings early = play(40), late = play(960);
    EXPECT_EQ(what_has_grown(early, late), "") << describe(early) << "\n" << describe(late);
}

}  // namespace
