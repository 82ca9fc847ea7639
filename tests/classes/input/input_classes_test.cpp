#include <gtest/gtest.h>

#include "display/tree/player_settings.h"
#include "support/players/input_stage.h"
#include "support/script_results.h"

namespace {

TEST(InputClasses, KeepEachListenerOnce)
{
    expect_results(
        {6, 8}, {
                    {"o = {}; p = {}; Key.addListener(o); Key.addListener(p); Key.addListener(o);"
                     "Key.addListener(5); r = [Key._listeners.length, Key._listeners[1] == p];",
                     "2,true"},
                    {"o = {}; Mouse.addListener(o); r = '' + Key.removeListener(o) + "
                     "Mouse.removeListener(o) +"
                     "Mouse.removeListener(o) + Mouse.removeListener();",
                     "falsetruefalsefalse"},
                    {"r = typeof Stage.removeListener({}) + typeof Selection.removeListener({}) +"
                     "typeof System.IME.removeListener(1) + System.IME.removeListener({});",
                     "undefinedundefinedundefinedfalse"},
                });
}

TEST(InputClasses, AnswerWithoutInput)
{
    expect_results(
        {8},
        {
            {"r = [Key.getCode(), Key.isDown(), Key.isAccessible(), Key.isToggled()];",
             "0,false,true,undefined"},
            {"r = Selection.getBeginIndex() + Selection.getCaretIndex() + Selection.getFocus();",
             "-1-1null"},
            {"r = [System.useCodepage]; System.useCodepage = 0; r.push(System.useCodepage);",
             "false,true"},
            {"i = System.IME; r = [i.KOREAN, i.setConversionMode(i.KOREAN), "
             "i.setConversionMode('korean'),"
             "i.getConversionMode(), i.getEnabled(), i.setEnabled(1), "
             "i.setCompositionString('a')];",
             "KOREAN,true,undefined,undefined,true,undefined,true"},
        });
    expect_results({6}, {{"r = System.IME.korean;", "KOREAN"}});
    const char* const values =
        "r = typeof Key.isToggled + typeof Key.addListener + typeof System.setClipboard;";
    expect_results({5}, {{values, "functionundefinedundefined"}});
    expect_results({7}, {{values, "functionfunctionfunction"}});
}

TEST(InputClasses, StageLaysOutTheMovie)
{
    InputStage stage(MovieWithSquare().done(), 2);
    const std::string all =
        "[Stage.scaleMode, Stage.align, Stage.width, Stage.height, Stage.showMenu]";
    EXPECT_EQ(stage.value(all), "showAll,undefined,200,200,false");

    stage.run("Stage.scaleMode = 'NOSCALE'; Stage.align = 'rt'; Stage.showMenu = 1;");
    EXPECT_EQ(stage.value(all), "noScale,TR,400,400,true");
    stage.hover(210, 10);
    EXPECT_EQ(stage.value("[_xmouse, _ymouse]"), "10,10");

    stage.run(
        "Stage.scaleMode = Stage.own = 'sixteen letters.'; Stage.align = 'x'; Stage.align = 4;");
    EXPECT_EQ(stage.value(all), "noScale,TR,400,400,true");
    EXPECT_EQ(stage.value("typeof Stage.own"), "undefined");
    stage.run("Stage.scaleMode = 'other'; Stage.align = 'cc';");
    EXPECT_EQ(stage.value(all), "showAll,undefined,200,200,true");
}

TEST(InputClasses, MouseHidesAndShowsTheCursor)
{
    InputStage stage(MovieWithSquare().done());
    const uint32_t shown = stage.pool().mouse_state;
    stage.run("Mouse.hide();");
    EXPECT_EQ(stage.pool().mouse_state, shown - kMouseShown + kMouseHidden);
    stage.run("Mouse.show();");
    EXPECT_EQ(stage.pool().mouse_state, shown);
}

}  // namespace
