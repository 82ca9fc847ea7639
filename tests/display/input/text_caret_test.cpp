// Selecting in text fields, whose characters are 6 pixels wide and 14 high behind a gutter of 2.

#include <gtest/gtest.h>

#include "classes/input/input_classes.h"
#include "display/input/focus.h"
#include "support/players/input_stage.h"

namespace {

class TextCaret : public testing::Test {
protected:
    TextCaret()
    {
        stage.run(
            "createTextField('f', 1, 50, 50, 104, 74); f.type = 'input'; f.text = '0123456789';");
        stage.tick();
    }

    // Begin, end and caret.
    std::string selection()
    {
        return stage.value(
            "[Selection.getBeginIndex(), Selection.getEndIndex(), Selection.getCaretIndex()]");
    }

    InputStage stage{MovieWithSquare().done()};
};

TEST_F(TextCaret, FollowsTheFinger)
{
    stage.press(52 + 5 * 6 + 1, 58);
    EXPECT_EQ(stage.value("Selection.getFocus()"), "_level0.f");
    EXPECT_EQ(selection(), "5,5,5");
    stage.move(52 + 2 * 6 - 1, 58);
    EXPECT_EQ(selection(), "2,5,2");
    stage.release(52 + 2 * 6, 58);
    stage.run("f.replaceSel('x');");
    EXPECT_EQ(selection(), "3,3,3");
    stage.run("f.replaceSel('가나');");
    EXPECT_EQ(stage.value("f.text"), "01x가나23456789");
    EXPECT_EQ(selection(), "5,5,5");

    stage.run("Selection.setFocus(null); f.selectable = false;");
    stage.press(60, 58);
    EXPECT_EQ(stage.value("Selection.getFocus()"), "null");
}

TEST_F(TextCaret, FollowsTheFingerInATurnedField)
{
    stage.run("f._rotation = 90;");
    stage.press(50 - 8, 52 + 5 * 6 + 1);
    EXPECT_EQ(selection(), "5,5,5");
}

TEST_F(TextCaret, AFingerThatComesBackIntoTheFieldRaisesOnScroller)
{
    stage.run("f.onScroller = function() { note('scrolled'); };");
    stage.press(60, 58);
    EXPECT_EQ(stage.move(70, 58), "");
    stage.move(70, 150);
    EXPECT_EQ(stage.move(80, 58), "scrolled");
}

TEST_F(TextCaret, ScriptsAndTheTabOrderSelect)
{
    const struct {
        const char* script;
        const char* selection;
    } steps[] = {
        {"Selection.setSelection(1, 2);", "-1,-1,-1"},
        {"Selection.setFocus(f);", "0,10,10"},
        {"Selection.setSelection('7', 2.9);", "2,7,2"},
        {"Selection.setSelection(1); Selection.setSelection(true, 3);", "2,7,2"},
        {"Selection.setSelection(-3, 1e9);", "0,10,10"},
        {"f.text = 'abc'; f.textWidth;", "0,3,3"},
        {"f.html = true; f.htmlText = '<b>a가</b>c'; Selection.setFocus('f');", "0,3,3"},
        {"Selection.setFocus(7);", "-1,-1,-1"},
        {"v = 'four'; f.variable = 'v'; Selection.setFocus('_root.v');", "0,4,4"},
    };
    for (const auto& step : steps) {
        stage.run(step.script);
        EXPECT_EQ(selection(), step.selection) << step.script;
    }

    stage.run("Selection.setFocus(null);");
    stage.send({.type = PlayerEventType::focus_next});
    EXPECT_EQ(selection(), "0,4,4");
    stage.run("f.type = 'dynamic';");
    EXPECT_TRUE(q5_actorPoolGetFocusActorList(stage.pool()).empty());
    stage.run("f.removeTextField();");
    EXPECT_EQ(selection(), "-1,-1,-1");
}

TEST_F(TextCaret, TheFieldScrollsToIt)
{
    stage.run("f.text += f.text + f.text + f.text; Selection.setFocus(f);");
    stage.run("Selection.setSelection(0, 0); Selection.setSelection(25, 25);");
    EXPECT_EQ(stage.value("f.hscroll"), "71");  // the caret at 152 stands 20 before the edge at 101
    stage.run("Selection.setSelection(0, 0);");
    EXPECT_EQ(stage.value("f.hscroll"), "0");
    stage.run(
        "f.replaceSel('0123456789012345678901234'); t = f.hscroll; Selection.setSelection(0, 0);");
    EXPECT_EQ(stage.value("t"), "71");

    // Five of its lines are seen.
    stage.run(
        "f.multiline = f.wordWrap = true; t = ''; while (t.length < 40) t += 'a\\n'; f.text = t;");
    stage.run("Selection.setSelection(22, 22);");
    EXPECT_EQ(stage.value("f.scroll"), "8");
    stage.run("Selection.setSelection(4, 4);");
    EXPECT_EQ(stage.value("f.scroll"), "3");
}

TEST_F(TextCaret, ListenersHearOfEditsAfterTheField)
{
    stage.run(
        "f.onChanged = function() { note('field'); };"
        "f.addListener({n: 'listener:', onChanged: function(field) { note(this.n + field._name); "
        "}});");
    stage.run("f.text = 'a'; f.html = true; f.htmlText = 'b';");
    EXPECT_EQ(stage.tick(), "") << "nobody has edited it";
    EXPECT_EQ(stage.run("f.replaceSel('a'); f.replaceText(0, 1, 'b');"), "");
    EXPECT_EQ(stage.tick(), "field listener:f");
    EXPECT_EQ(stage.tick(), "");
}

TEST_F(TextCaret, FindsTheWordAroundAPosition)
{
    stage.run("f.text = 'a가 cd';");
    const struct {
        int32_t position, begin, end;
    } cases[] = {{0, 0, 2}, {2, 2, 2}, {4, 3, 5}};
    for (const auto& c : cases) {
        const WordRange word = q5_callStaticSelectionMethodDoubleClick(
            stage.pool(), *stage.player().main_movie().first_child, c.position);
        EXPECT_EQ(std::pair(word.begin, word.end), std::pair(c.begin, c.end)) << c.position;
    }
}

}  // namespace
