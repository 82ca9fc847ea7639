/*
 * Calls the entries through Java's side as a host would, with arguments that a host should not
 * send as well as with usual ones. The first test throws odd numbers, null texts and a null array
 * at them, once while a movie plays and once after it has been destroyed. The second follows
 * Korean texts from the host into scripts of two SWF versions and back out through fscommand2. The
 * third checks that file calls move only as many bytes as the Java array holds, whatever count
 * they are given.
 */
#include <gtest/gtest.h>

#include <climits>
#include <cmath>

#include "authoring/writers/movies/movie_writer.h"
#include "host/device.h"
#include "kernel/swf_player.h"
#include "support/players/movie_player.h"
#include "support/temporary_folder.h"

namespace {

// Calls the entry with every pair of odd numbers.
void call_with_odd_numbers(MoviePlayer& player, const char* entry, const char* signature)
{
    // Twelve first numbers with five second ones make 60 calls per entry.
    for (const int first : {INT_MIN, -1, 0, 1, 2, 3, 4, 60, 81, 200, 8000, INT_MAX}) {
        // 0x10005 has 1 in its upper sixteen bits and 5 in its lower ones, so an entry that cuts
        // its argument to sixteen bits sees another number.
        for (const int second : {INT_MIN, -1, 1, 0x10005, INT_MAX}) {
            // Five numbers are always passed, as many as the longest signature takes. Entries with
            // shorter signatures read only the first ones.
            player.call(entry, signature, first, second, second, second, second);
        }
    }
}

TEST(Entries, TakeAnyNumberWithAndWithoutPlayer)
{
    MovieWriter movie;
    movie.script("text = \"a\"");
    movie.place({.character = movie.define_shape({{.fill = 0xFF, .outlines = {circle(9, 9, 9)}}})});
    movie.show_frame(2);
    MoviePlayer player(movie.finish());
    // The second round runs after the destroy at the end of the first, so each entry is called
    // without a player as well, and destroy itself a second time.
    for (const bool is_playing : {true, false}) {
        for (const char* entry :
             {"setFullupdateMode", "support3DView", "setBackgroundColorAlpha"}) {
            call_with_odd_numbers(player, entry, "(I)I");
        }
        call_with_odd_numbers(player, "resizeFrame", "(II)I");
        call_with_odd_numbers(player, "setBackgroundColor", "(IIII)I");
        call_with_odd_numbers(player, "handlePlayerEvent", "(IIII)I");
        call_with_odd_numbers(player, "handlePlayerEventTime", "(IIIII)I");
        // 1e300 is beyond the range of a float, so the entry gets a number that its own type
        // cannot hold.
        for (const double angle : {0.0, 1e300, -1e300, double(NAN)}) {
            player.call("set3DEyeAngle", "(F)I", angle);
        }
        player.externalInterface();
        player.eventQueueDeleteAll();
        player.setFlashVar("text", "b");
        player.call("setFlashVar", "(Ljava/lang/String;Ljava/lang/String;)I", player.text(""),
                    nullptr);
        // Claims three texts but hands over no array, so the count must not be believed.
        player.call("sendExtendedEvent", "([Ljava/lang/String;I)I", nullptr, 3);
        player.tick(3);
        // None of these calls may end a movie that plays or start one where there is none.
        EXPECT_EQ(player.is_playing(), is_playing);
        player.destroy();
        player.tick();
    }
}

TEST(Entries, BringTextsToScriptsOfEveryVersion)
{
    for (const uint8_t version : {5, 8}) {
        MovieWriter movie({.swf_version = version});
        movie.script(R"(
            ExtendedEvents.Wake.addListener({onEvent: function (who) {
                fscommand2("heard", who, title, apps.length, apps.join("/"));
            }});
            System.IME.addListener({onIMEComposition: function (letter) {
                fscommand2("typed", letter);
            }}))");
        movie.show_frame();
        MoviePlayer player(movie.finish());
        player.setFlashVar("title", "\uC11C\uC6B8 A");
        // The last argument is the separator, which makes the variable an array. The second call
        // must replace the first array as a whole: length 2 and "mail/지도" show that "music" is
        // gone.
        player.setFlashVarEx("apps", "mail,\uC9C0\uB3C4,music", ',');
        player.setFlashVarEx("apps", "mail,\uC9C0\uB3C4", ',');
        // The first text names the event and so picks the listener; the second becomes the
        // argument of onEvent.
        player.send_event({"Wake", "\uB098"});
        // The host sends the letter as two bytes of the Korean code page, and the script must get
        // U+AC00 in either version.
        player.handlePlayerEvent(HostEventCode::text_input, 0xB0A1);
        player.tick(2);
        EXPECT_EQ(player.commands(),
                  (std::vector<HostCommand>{
                      {"heard", {"\uB098", "\uC11C\uC6B8 A", "2", "mail/\uC9C0\uB3C4"}},
                      {"typed", {"\uAC00"}}}))
            << "in SWF " << int(version);
    }
}

TEST(Entries, FilesMoveNoMoreBytesThanTheArrayHas)
{
    MoviePlayer host{std::string("no movie")};
    JNIEnv* const java = device().environment;
    const TemporaryFolder folder;
    const std::string path = folder.path / "file";
    const auto open = [&](int mode) {
        // Mode 2 opens the file for writing and mode 1 for reading. The result is the handle that
        // the other calls take.
        return host.call("fileOpen", "(Ljava/lang/String;I)I", host.text(path), mode);
    };
    const jbyteArray array = java->NewByteArray(4);
    const jbyte bytes[] = {1, 2, 3, 4};
    java->SetByteArrayRegion(array, 0, 4, bytes);

    const int written = open(2);
    ASSERT_GT(written, 0);
    // Asks for a million bytes from an array of four and gets four. The next call adds two more,
    // so the file holds the six bytes 1, 2, 3, 4, 1, 2.
    EXPECT_EQ(host.call("fileWrite", "(I[BI)I", written, array, 1000000), 4);
    EXPECT_EQ(host.call("fileWrite", "(I[BI)I", written, array, 2), 2);
    // A negative count moves nothing and leaves the file usable.
    EXPECT_EQ(host.call("fileWrite", "(I[BI)I", written, array, -1), 0);
    EXPECT_EQ(host.call("fileClose", "(I)I", written), 1);

    const int file = open(1);
    EXPECT_EQ(host.call("fileRead", "(I[BI)I", file, array, 1000000), 4);
    // Only two of the six bytes are left. They go into the first two elements and the others keep
    // what the read before put there, which gives 1, 2, 3, 4 again.
    EXPECT_EQ(host.call("fileRead", "(I[BI)I", file, array, 1000000), 2);
    EXPECT_EQ(host.call("fileRead", "(I[BI)I", file, nullptr, 5), 0);
    EXPECT_EQ(host.call("fileClose", "(I)I", file), 1);
    jbyte read[4];
    java->GetByteArrayRegion(array, 0, 4, read);
    EXPECT_EQ((std::vector<int>{read, read + 4}), (std::vector{1, 2, 3, 4}));
}

}  // namespace
