#include "script/events/listeners.h"

#include <gtest/gtest.h>

#include <functional>

#include "classes/host/extended_events.h"
#include "classes/transfers/load_reports.h"
#include "support/players/input_stage.h"

namespace {

// A clip and an object whose class has the handlers listen to each list. The field hears of its
// scrolling, too.
TEST(Listeners, HearAsThemselvesUntilTheirClipIsRemoved)
{
    InputStage stage(MovieWithSquare().done());
    ScriptEngine& engine = stage.player().engine();
    const struct {
        const char* list;
        const char* handler;
        std::function<std::string()> tell;
        const char* heard;  // while the clip is there
        const char* heard_without_clip;
    } cases[] = {
        {"Key", "onKeyDown", [&] { return stage.key_down('A'); }, "clip ear", "ear"},
        {"Mouse", "onMouseUp", [&] { return stage.release(9, 9); }, "clip clip ear", "ear"},
        {"Selection", "onSetFocus",
         [&] {
             return stage.run("Selection.setFocus(Selection.getFocus() == 'null' ? f : null);");
         },
         "clip ear", "ear"},
        {"System.IME", "onIMEComposition",
         [&] { return stage.send({.type = PlayerEventType::ime, .value = 0xB0A1}); }, "clip ear",
         "ear"},
        {"f", "onScroller", [&] { return stage.run("f.scroll = 3 - f.scroll;"); },
         "field:true clip ear", "field:true ear"},
        {"ExtendedEvents.Icon", "onEvent",
         [&] {
             q5_scriptSendExtendedEvent(engine, Vector<String>{"Icon"});
             return stage.tick();
         },
         "clip ear", "ear"},
        {"loader", "onLoadStart",
         [&] {
             q5_scriptMovieClipLoaderLoadStart(engine, *stage.player().value("loader").object(),
                                               stage.player().main_movie());
             return stage.tick();
         },
         "clip", "ear"},
    };
    stage.run(
        "loader = new MovieClipLoader(); createTextField('f', 1, 0, 0, 100, 20);"
        "f.text = '1\\n2\\n3'; f.onScroller = function (field) { note('field:' + (this == field)); "
        "};"
        "function Ear() { this.n = 'ear'; } ear = new Ear();"
        "createEmptyMovieClip('clip', 2).n = 'clip';");
    stage.tick();
    for (const auto& c : cases) {
        const std::string list = c.list, handler = c.handler;
        stage.run("clip." + handler + " = Ear.prototype." + handler +
                  " = function () { note(this.n); };" + list + ".addListener(clip); " + list +
                  ".addListener(ear);");
        EXPECT_EQ(c.tell(), c.heard) << list;
    }
    stage.run("clip.removeMovieClip();");
    stage.tick();
    for (const auto& c : cases) EXPECT_EQ(c.tell(), c.heard_without_clip) << c.list;
}

}  // namespace
