// The desktop host as a user meets it: a process with arguments, output and an exit code.

#include <gtest/gtest.h>
#include <sys/wait.h>

#include <algorithm>
#include <array>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <regex>

#include "authoring/writers/movies/movie_writer.h"
#include "support/temporary_folder.h"

namespace {

namespace fs = std::filesystem;

// Carries what a shell would see of one run. Errors are mixed into the output, so a test can also
// check where they stand among the other lines.
struct Outcome {
    int exit_code = 0;
    std::string output;  // with the errors
};

class Play : public testing::Test {
protected:
    // A skip in SetUp keeps the test body from running at all, so the tests need no such check of
    // their own.
    void SetUp() override
    {
#ifdef __SANITIZE_ADDRESS__
        GTEST_SKIP() << "Java cannot load a library that brings the checkers along";
#endif
    }

    // The name may hold a folder, as "folder/movie" does, and that folder is made first because
    // writing the file needs it. The script is added before the frame is shown, so it belongs to
    // the movie's one frame. At 100 frames a second a tick lasts 10 ms, which the timing test
    // below counts on.
    void write_movie(const std::string& name, const std::string& script)
    {
        MovieWriter movie({.width = 120, .height = 70, .frame_rate = 100, .signature = "CWS"});
        movie.script(script);
        movie.show_frame();
        fs::create_directories((folder_.path / name).parent_path());
        write_file(folder_.path / name, movie.finish());
    }

    // The arguments go into a shell command as they are, so a test puts quotes around those with
    // blanks. Relative names start at the temporary folder because of the cd. DISPLAY is taken
    // away so that a run without --frames fails the same way on every machine, and input comes
    // from /dev/null so that nothing waits for a keyboard.
    Outcome play(const std::string& arguments)
    {
        const std::string command = "cd " + folder_.path.string() +
                                    " && env -u DISPLAY java -Xcheck:jni -XX:TieredStopAtLevel=1"
                                    " '-Djava.library.path=" KETU_DESKTOP "' -jar '" KETU_DESKTOP
                                    "/ketu.jar' " +
                                    arguments + " 2>&1 </dev/null";
        FILE* const process = popen(command.c_str(), "r");
        Outcome outcome;
        // The byte is kept as an int, since a char could not tell a byte of 255 from EOF. Reading
        // goes on to the end before pclose waits, or a talkative process could block on a full
        // pipe.
        for (int byte; (byte = fgetc(process)) != EOF;) outcome.output += char(byte);
        outcome.exit_code = WEXITSTATUS(pclose(process));
        // Java's own fonts do not pass its checks, and debug builds of the engine say more.
        const std::regex noise("WARNING.*\n\tat sun\\..*\n(\t.*\n)*|Ketu\\w*: debug: .*\n");
        // A warning goes only if the next line is a stack frame in a sun package, and then the
        // indented lines after it go too. Other warnings stay in the output and make a comparison
        // fail.
        outcome.output = std::regex_replace(outcome.output, noise, "");
        return outcome;
    }

    // Width is in bytes 16 to 19 and height in 20 to 23, highest byte first. Only the lower two of
    // each are read, enough for sides up to 65535: 120 is stored as 0, 0, 0, 120 and gives 0 << 8
    // | 120. A missing file leaves the zeros and gives 0 x 0, which matches no expected size.
    std::pair<int, int> size_of_picture(const std::string& name)
    {
        std::ifstream file(folder_.path / name, std::ios::binary);
        std::array<uint8_t, 24> start{};  // a PNG has both sides there, as 32 bits
        file.read(reinterpret_cast<char*>(start.data()), start.size());
        return {start[18] << 8 | start[19], start[22] << 8 | start[23]};
    }

    const TemporaryFolder folder_;
};

TEST_F(Play, MistakesAreToldInOneLineAndLeaveNothingBehind)
{
    write_movie("movie", "");
    // Code 2 goes with arguments that make no sense in themselves, code 1 with a run that fails on
    // what it finds: no display, no usable file, or an output folder that would have to lie inside
    // the file "movie".
    const struct {
        const char* arguments;
        int exit_code;
        const char* named;
    } cases[] = {
        {"movie --frame out", 2, "--frame:"},
        {"movie other", 2, "other"},
        {"movie --size 100000x10", 2, "100000"},
        {"movie --do '@2 press 1'", 2, "press X Y"},
        {"movie", 1, "no display"},
        {"missing", 1, "no file"},
        {"/dev/null", 1, "no movie"},
        {"movie --frames movie/out", 1, "movie/out"},
    };
    for (const auto& c : cases) {
        const Outcome outcome = play(c.arguments);
        EXPECT_EQ(outcome.exit_code, c.exit_code) << c.arguments;
        EXPECT_EQ(std::ranges::count(outcome.output, '\n'), 1) << outcome.output;
        EXPECT_NE(outcome.output.find(c.named), std::string::npos) << outcome.output;
    }
    // The one entry left is the movie itself, so no failed run has made an "out" folder.
    EXPECT_EQ(std::ranges::distance(fs::directory_iterator(folder_.path)), 1);
}

// The frames of one movie are the pictures of the next.
TEST_F(Play, ServesPicturesAndCommands)
{
    // An empty movie still gives a picture of 120 x 70, and its width is what the second movie
    // reports back.
    write_movie("empty", "");
    ASSERT_EQ(play("empty --frames pictures --ticks 1").exit_code, 0);
    // The numbers in these names answer to the 7 in the two memmovie addresses of the script
    // below.
    fs::copy(folder_.path / "pictures/0001.png", folder_.path / "pictures/7.png");
    fs::copy(folder_.path / "pictures/0001.png", folder_.path / "pictures/icon-7.png");

    // The script asks for 'beside' while the process runs one folder higher, so the name must be
    // resolved from the folder of the movie.
    write_movie("folder/beside", "fscommand2('beside');");
    write_movie("folder/movie", R"(
        loader = new MovieClipLoader();
        loader.onLoadInit = function (clip) { sizes[clip._name] = Math.round(clip._width); };
        sizes = {};
        loader.loadClip('memmovie://Picture_7_a', createEmptyMovieClip('picture', 1));
        loader.loadClip('memmovie://Allprograms_icon_7_1', createEmptyMovieClip('icon', 2));
        createEmptyMovieClip('part', 3).loadMovie('beside');
        createTextField('field', 4, 0, 0, 90, 30); field.text = 'text';
        ExtendedEvents.TouchEvent.addListener({onEvent: function (gesture, direction, x) {
            fscommand2('touch', gesture + direction + x); }});
        ExtendedEvents.Hello.addListener({onEvent: function (text) { fscommand2('hello', text); }});
        flash.external.ExternalInterface.addCallback('iconplay', null, function () {
            fscommand2('all', [title, list[1], sizes.picture, sizes.icon].join('/')); });)");
    // Commands run by their tick and not by their place in the line: '@8 call' comes first here,
    // yet its output is last. By then the pictures are loaded and the variables set, which the
    // callback needs.
    const Outcome outcome = play(
        "folder/movie --type 1 --pictures pictures --frames out --ticks 8"
        " --do '@8 call' --do 'var title \"Good morning\"' --do 'array list a,b'"
        " --do '@2 event Hello you' --do '@3 press 90 9' --do '@4 move 20 9' --do '@5 release 20 "
        "9' --do '@8 resize 70 120'");
    EXPECT_EQ(outcome.exit_code, 0);
    // The 120 and 180 are the widths of the same picture loaded as a picture and as an icon. The
    // touch ends in 20, the x where the finger was lifted, not the 90 where it came down. The
    // callback's own line stands before the result of the call.
    EXPECT_EQ(outcome.output,
              "fscommand2 beside []\nfscommand2 hello [you]\nfscommand2 touch [3120]\n"
              "fscommand2 all [Good morning/b/120/180]\nexternalInterface 1\n8 pictures in " +
                  (folder_.path / "out").string() + "\n");
    // The resize at tick 8 shows in the picture of that same tick, while the one before has the
    // old sides.
    EXPECT_EQ(size_of_picture("out/0007.png"), std::pair(120, 70));
    EXPECT_EQ(size_of_picture("out/0008.png"), std::pair(70, 120));
}

// After 200 quiet ticks the engine asks for one in 100 ms, so that 35 would take 3500. And 15 taps
// fill its queue.
TEST_F(Play, HearsTouchesOfAQuietMovieAtOnceAndLosesNone)
{
    // Only the first press sets the start, as downs is 0 just once. The call comes 35 ticks later:
    // about 350 ms at the movie's own pace, but 3500 at the slow one, which the limit of 3400
    // tells apart.
    write_movie("movie", R"(
        downs = ups = 0;
        onMouseDown = function () { if (!downs++) start = getTimer(); };
        onMouseUp = function () { ++ups; };
        flash.external.ExternalInterface.addCallback('iconplay', null, function () {
            fscommand2(downs, ups, getTimer() - start < 3400); });)");
    std::string arguments = "movie --frames out --ticks 245 --do '@245 call'";
    const auto tap = [&](int tick) {
        for (const char* command : {" press 5 5'", " release 5 5'"}) {
            arguments += " --do '@" + std::to_string(tick) + command;
        }
    };
    // One tap in each of 30 ticks, then 20 in a single tick, which is more than the queue holds.
    // That makes the 50 expected below, and five ticks remain for the surplus to arrive before the
    // call.
    for (int tick = 210; tick < 240; ++tick) tap(tick);
    for (int i = 0; i < 20; ++i) tap(240);
    const std::string first_line = "fscommand2 50 [50, true]\n";
    // Just the start is compared, because the lines on the call and the pictures follow.
    EXPECT_EQ(play(arguments).output.substr(0, first_line.size()), first_line);
}

// Other classes of an application have native functions too.
TEST_F(Play, TellsOfItsMachine)
{
    write_movie("movie", "");
    const auto local_time = [] {
        const std::time_t now = std::time(nullptr);
        // Twelve digits, from year to minute, and the closing zero.
        char text[13] = "";
        std::strftime(text, sizeof text, "%Y%m%d%H%M", std::localtime(&now));
        return std::string(text);
    };
    std::string word;
    int64_t kilobytes = 0;
    // The first line of this file gives the total memory as a word, a number and kB, so two reads
    // are enough.
    std::ifstream("/proc/meminfo") >> word >> kilobytes;

    const std::string before = local_time();
    const Outcome outcome = play("movie --frames out --ticks 1 --do info");
    // "time " has 5 characters and the digits are 12. The minute may turn during the run, so the
    // time before it and the time after it are both accepted.
    const std::string time = outcome.output.substr(0, 17);
    EXPECT_TRUE(time == "time " + before || time == "time " + local_time()) << time;
    // The host tells bytes where the system file has kilobytes, hence the factor of 1024.
    EXPECT_TRUE(std::regex_search(outcome.output,
                                  std::regex("\nmemory " + std::to_string(kilobytes * 1024) +
                                             "\nrenderer .*[A-Za-z].*\nsession found\n")))
        << outcome.output;
}

}  // namespace
