// The host calls the engine while the engine calls the host.

#include <dlfcn.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "authoring/writers/movies/button_writer.h"
#include "authoring/writers/movies/movie_writer.h"
#include "authoring/writers/movies/text_writer.h"
#include "host/device.h"
#include "player/player_wrapper.h"
#include "support/loopback_server.h"
#include "support/open_files.h"
#include "support/players/movie_player.h"
#include "support/temporary_folder.h"

namespace {

// Makes the engine use every callback within a few ticks, and again when it ends.
constexpr const char* kBusyScript = R"(
    createTextField('field', 1, 0, 0, 90, 30); field.variable = 'text'; field.type = 'input';
    text = 'start';
    flash.external.ExternalInterface.addCallback('iconplay', null, function () { fscommand2('icon'); });
    createEmptyMovieClip('picture', 2).loadMovie('memmovie://Picture_1_a');
    createEmptyMovieClip('icon', 3).loadMovie('memmovie://Allprograms_icon_1_0');
    new LoadVars().load('http://host.invalid/variables');
    onEnterFrame = function () { text = 'n' + count++; new Date().getTimezoneOffset(); fscommand2('frame'); };
    onUnload = function () { fscommand2('end'); };
    count = 0;
)";

// The working directory is a folder of its own, with the file "movie".
class Callbacks : public testing::Test {
protected:
    // The file keeps the same name, so a second call replaces the movie for the next launch and
    // leaves one that already plays as it is.
    static void write_movie(const std::string& script)
    {
        MovieWriter movie({.width = 100, .height = 100});
        movie.script(script);
        movie.show_frame();
        write_file("movie", movie.finish());
    }

    // From now on the host does that in the callback: see TestHost.
    void react(const char* callback, const char* reaction)
    {
        // One reaction is named per call, and it outlives the player: tests set it before a launch
        // or in the middle of a movie, and clear it with two empty texts.
        player_.call("react", "(Ljava/lang/String;Ljava/lang/String;)I", player_.text(callback),
                     player_.text(reaction));
    }

    void launch() { player_.launch("movie", 100, 100); }

    // Touches only wait in the queue, so the four ticks after them are what brings them to the
    // movie and lets its loads and frames go on.
    void play_a_little()
    {
        launch();
        player_.touch_down(5, 5);
        player_.touch_up(5, 5);
        player_.tick(4);
    }

    // Name and arguments must both match, so a command with other arguments is not counted.
    size_t count_of(const HostCommand& command)
    {
        return size_t(std::ranges::count(player_.commands(), command));
    }

    // Declared before the player, so the folder is entered before the player is made and left only
    // after the player is gone.
    const WorkingFolder folder_;
    // Nothing has this name in the folder, so no movie plays until a test launches one.
    MoviePlayer player_{std::string("no movie"), {100, 100}};
};

// Runs the busy movie twice for each callback. In the first round the host calls the entries from
// inside the callback and the movie must live on; in the second it destroys the player there, and
// the engine has to return through its own frames without it.
TEST_F(Callbacks, MayCallEveryEntry)
{
    write_movie(kBusyScript);
    for (const char* callback : {"knlSetTimer", "GetTimezone", "getMouseEventReturn", "fscommand2",
                                 "PictureBitmap", "makeIconRawdraw", "GetFont", "FontMeasureText",
                                 "FontDraw", "downloadHttpContents", "swapbuffer"}) {
        SCOPED_TRACE(callback);
        react(callback, "all");
        play_a_little();
        ASSERT_TRUE(device().player);
        // The launch asked for a width of 100. That the stage is 80 wide shows that a call made
        // inside the callback took effect.
        EXPECT_EQ(device().player->display.stage.w, 80 * kUnitsPerPixel);
        // The reaction reports under the callback's name what the entries answered: 0 for the tick
        // and for the call into the script, 1 for the others.
        EXPECT_GT(count_of({callback, {"tick 0, call 0, others 1"}}), 0u);
        player_.destroy();

        react(callback, "destroy");
        play_a_little();
        EXPECT_FALSE(device().player);
    }
    // The script sends "icon" only when its function 'iconplay' runs, so zero here means that no
    // call from inside a callback reached it. The same call from outside does so below and raises
    // the count to 1.
    EXPECT_EQ(count_of({"icon", {}}), 0u);
    // Eleven callbacks with two movies each make 22, so onUnload ran both for movies ended from
    // outside and for those ended in the middle of a callback.
    EXPECT_EQ(count_of({"end", {}}), 22u) << "each movie has ended in order";

    react("", "");
    play_a_little();
    EXPECT_EQ(player_.externalInterface(), 1);
    EXPECT_EQ(count_of({"icon", {}}), 1u);
}

TEST_F(Callbacks, WhatTheyChangeShowsWithTheNextTick)
{
    write_movie("");
    launch();
    for (const auto& [reaction, shown] : {std::pair{"alpha", Pixel{255, 255, 255, 100}},
                                          std::pair{"blue", Pixel{0, 0, 255, 255}}}) {
        react("swapbuffer", reaction);
        // Brings about a swapbuffer while the reaction is set. The reaction is cleared right after
        // it, so the tick that follows shows what that one callback changed.
        q5wi_updateFullFrameBuffer(device().player);
        react("", "");
        player_.tick();
        EXPECT_EQ(player_.pixel(50, 50).alpha, shown.alpha) << reaction;
        // Asks only whether there is any red, which is enough to tell white from blue. Alpha alone
        // is compared exactly.
        EXPECT_EQ(player_.pixel(50, 50).red == 0, shown.red == 0) << reaction;
    }
}

// With the focus the button gives up the very text that the host is asked about.
TEST_F(Callbacks, MayMoveTheFocusWhileTheyServeAText)
{
    MovieWriter movie({.width = 100, .height = 100});
    const int text = define_edit_text(movie, {.bounds = {0, 0, 90, 60}, .text = "label"});
    const int red = movie.define_shape({{.fill = 0xFF0000, .outlines = {rectangle(0, 0, 90, 90)}}});
    // The look shows what happened: the text while the button is up, the red square once it has
    // the focus. Point (45, 45) lies within both, so it turns red only if the look has changed.
    const ButtonDefinition button = {.looks = {{.character = text, .states = ButtonLook::up},
                                               {.character = red, .states = ButtonLook::over}}};
    movie.place({.character = define_button(movie, button)});
    movie.script("stop();");
    movie.show_frame();
    write_file("movie", movie.finish());
    for (const char* callback : {"GetFont", "FontMeasureText", "FontDraw"}) {
        react(callback, "focus");
        launch();
        player_.tick(2);
        EXPECT_TRUE(is_near(player_.pixel(45, 45), {255, 0, 0})) << callback;
        player_.destroy();
    }
}

TEST_F(Callbacks, MayChangeTheTextThatTheyServe)
{
    write_movie(R"(
        createTextField('field', 1, 0, 0, 90, 90); field.wordWrap = field.multiline = true;
        field.text = 'a text of so many words that it needs several lines';)");
    for (const char* callback : {"GetFont", "FontMeasureText", "FontDraw"}) {
        react(callback, "text");
        launch();
        player_.tick(2);
        // The last text drawn must be the new one. A layout that went on with the old text after
        // the callback would end with that.
        EXPECT_EQ(player_.commands().back(), (HostCommand{"drawn", {"new"}})) << callback;
        player_.destroy();
    }
}

// While fscommand2('ask') runs, the host sets field.text and moves the focus. Both must be done
// before the script goes on, and the command itself gives 1: 'a' + 1 + 'b' is "a1b", the setter
// has stored "new", and the focus is "_level0.input", which together make the text expected below.
TEST_F(Callbacks, AnswerAScriptBeforeItGoesOn)
{
    write_movie(R"(
        function ask() { return 'a' + fscommand2('ask') + 'b'; }
        createTextField('input', 1, 0, 0, 90, 30); input.type = 'input';
        field = {}; field.addProperty('text', function () {}, function (text) { answer = text; });
        sum = ask(); fscommand2('got', sum + answer + Selection.getFocus());)");
    react("fscommand2", "answer");
    launch();
    EXPECT_EQ(player_.commands().back(), (HostCommand{"got", {"a1bnew_level0.input"}}));
}

TEST_F(Callbacks, StillReachTheMainMovieWhenAnotherHasReplacedIt)
{
    write_movie("onEnterFrame = function () { if (title) fscommand2(title); };");
    // The first movie becomes 'second' and a new "movie" loads it into _root, so the one that
    // waits for a title is not the one that was launched.
    std::filesystem::rename("movie", "second");
    write_movie("_root.loadMovie('second');");
    play_a_little();
    // The variable has to arrive where the replacing movie looks for it. Its onEnterFrame sends
    // the title once per frame, so the single tick gives exactly one "set".
    player_.setFlashVar("title", "set");
    player_.tick();
    EXPECT_EQ(count_of({"set", {}}), 1u);

    vrect size;
    EXPECT_EQ(q5wi_getPreferredSize(device().player, &size), 0);
    EXPECT_EQ(player_.resizeFrame(80, 80), 1);
    q5wi_stop(device().player);
    EXPECT_EQ(q5wi_initialize(device().player, "", ""), 0);
}

// A touch that goes down makes two events, 4 and then 1; the move is 3 and the release 2. The host
// hears of all four before the script's "up". The key leaves no entry, because this callback tells
// of the pointer alone, and (-30, 140) comes through unclipped although it lies outside the stage.
TEST_F(Callbacks, TellOfEachPointerEventBeforeScriptsHearOfIt)
{
    write_movie("onMouseUp = function () { fscommand2('up'); };");
    launch();
    react("getMouseEventReturn", "pointer");
    player_.touch_down(10, 20);
    player_.touch_move(-30, 140, 10);
    player_.touch_up(-30, 140, 20);
    player_.key_down('A', 'a');
    EXPECT_TRUE(player_.commands().empty()) << "input waits for the tick";
    player_.tick(2);
    const std::vector<HostCommand> told = {
        {"4 10,20", {}}, {"1 10,20", {}}, {"3 -30,140", {}}, {"2 -30,140", {}}, {"up", {}}};
    EXPECT_EQ(player_.commands(), told);
}

TEST_F(Callbacks, FlushedTextsAreDrawnAnew)
{
    write_movie("createTextField('field', 1, 0, 0, 90, 30); field.text = 'still';");
    play_a_little();
    // Set only after the text has been drawn, so the count starts with a field that has nothing
    // new to draw.
    react("FontDraw", "tell");
    player_.tick(2);
    EXPECT_EQ(count_of({"FontDraw", {}}), 0u);
    q5wi_flushEditTextBuffer(device().player);
    player_.tick(2);
    // One draw in two ticks: the first draws the flushed text anew and the second uses what was
    // kept.
    EXPECT_EQ(count_of({"FontDraw", {}}), 1u);
}

// Counts the global and weak references that the engine makes and does not give back. Java's own
// libraries make some too.
class JavaReferences {
public:
    using Functions = JNINativeInterface_;

    // Copies the whole table of JNI functions, replaces four entries of the copy and points the
    // environment at it. An environment belongs to one thread, so calls on other threads are not
    // counted.
    explicit JavaReferences(JNIEnv& java) : java_(java), counting_(*java.functions)
    {
        usual = std::exchange(java.functions, &counting_);
        counting_.NewGlobalRef = counted<&Functions::NewGlobalRef, 1>;
        counting_.NewWeakGlobalRef = counted<&Functions::NewWeakGlobalRef, 1>;
        counting_.DeleteGlobalRef = counted<&Functions::DeleteGlobalRef, -1>;
        counting_.DeleteWeakGlobalRef = counted<&Functions::DeleteWeakGlobalRef, -1>;
    }
    // The table in use is a member of this object, so the usual one must be back before the object
    // goes.
    ~JavaReferences() { java_.functions = usual; }

    // Static, because the functions in the table are plain pointers that know no object. There
    // must be no second JavaReferences while one lives.
    static inline size_t count = 0;

private:
    // Gives the address at which the library or program that holds this address was loaded, or
    // null if there is none.
    static void* program_of(const void* address)
    {
        Dl_info found{};
        dladdr(address, &found);
        return found.dli_fbase;
    }

    // Makes a function with the signature of the entry it replaces. The return type is taken from
    // that entry, because the New functions return a reference and the Delete functions nothing.
    template <auto function, int change>
    static auto counted(JNIEnv* java, jobject object)
        -> decltype((std::declval<Functions>().*function)(java, object))
    {
        // Counts only if the caller sits in the same binary as `count`, which leaves out Java's
        // own libraries. Adding -1 to the unsigned count wraps round and so takes one away.
        if (program_of(__builtin_return_address(0)) == program_of(&count)) count += change;
        return (usual->*function)(java, object);
    }

    // The table from before the exchange. The counting functions pass each call on to it.
    static inline const Functions* usual = nullptr;
    JNIEnv& java_;
    Functions counting_;
};

TEST_F(Callbacks, ManyToursLeaveNothingBehind)
{
    LoopbackServer server;
    server.start();
    write_file("part", MovieWriter().finish());
    write_movie(std::string(kBusyScript) +
                "createEmptyMovieClip('part', 4).loadMovie('part'); socket = new XMLSocket();"
                "socket.onConnect = function () { fscommand2('connected'); };"
                "socket.connect('localhost', " +
                std::to_string(server.port()) + ");");
    // One life of a player, from launch to destroy, with every loader at work. It ticks until this
    // tour's own socket has connected, which the count from before the launch tells apart from
    // earlier tours.
    const auto tour = [&] {
        const size_t connections = count_of({"connected", {}});
        react("downloadHttpContents", "tell");
        play_a_little();
        while (player_.is_playing() && count_of({"connected", {}}) == connections) player_.tick();
        server.accept_peer();
        player_.destroy();
    };
    // Blocks of memory, open files and Java references, compared as a whole.
    const auto in_use = [&] {
        return std::vector<size_t>{live_block_count(), size_t(count_open_files()),
                                   JavaReferences::count};
    };
    const JavaReferences references(*device().environment);
    // The first tour makes what is made once and then kept, so the measure is taken only after it.
    tour();
    const std::vector<size_t> before = in_use();
    const auto count_threads = [] {
        return std::ranges::distance(std::filesystem::directory_iterator("/proc/self/task"));
    };
    const auto threads = count_threads();
    for (int i = 0; i < 25; ++i) tour();
    EXPECT_EQ(in_use(), before);
    // One thread left behind by each tour would add 25, well above this limit, while the few that
    // Java starts for itself stay below it.
    EXPECT_LT(count_threads(), threads + 12) << "Java starts some of its own";
}

}  // namespace
