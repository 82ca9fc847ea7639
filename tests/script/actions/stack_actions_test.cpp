#include <gtest/gtest.h>

#include "authoring/compiler/script_code.h"
#include "support/players/quiet_player.h"

TEST(StackActions, PushedValues)
{
    const struct {
        ActionBytes data;  // of a push
        const char* value;
    } cases[] = {
        {{0, 'a', 'b', 0}, "ab"},
        {{0, 0}, ""},
        {{0, 'c', 'u', 't'}, "cut"},
        {{1, 0x00, 0x00, 0x80, 0x3F}, "1"},
        {{2}, "null"},
        {{3}, "undefined"},
        {{4, 200}, "undefined"},
        {{5, 7}, "true"},
        {{6, 0x00, 0x00, 0xF8, 0x3F, 0, 0, 0, 0}, "1.5"},
        {{6, 0x00, 0x00, 0xF8, 0x7F, 0, 0, 0, 0}, "NaN"},
        {{6, 0x00, 0x00, 0xF0, 0xFF, 0, 0, 0, 0}, "-Infinity"},
        {{7, 0xFE, 0xFF, 0xFF, 0xFF}, "-2"},
        {{7, 5}, "0"},
        {{8, 0}, "constant_pool bad!!!"},
        {{99}, "undefined"},
    };
    for (const auto& c : cases) {
        ConstantTexts no_constants;
        ScriptCode code(no_constants);
        code.action(0x96, {0, 'r', 0});
        code.action(0x96, c.data);
        code.action(kSetVariable);
        QuietPlayer player(8);
        player.run_actions(code.bytes);
        EXPECT_EQ(player.text("r"), c.value) << "type " << int(c.data[0]);
    }
}

TEST(StackActions, SwapAndDuplicate)
{
    ConstantTexts no_constants;
    ScriptCode code(no_constants);
    code.push_plain_text("r");
    code.push_number(3);
    code.push_number(5);
    code.action(kStackSwap);
    code.action(kPushDuplicate);
    code.action(kMultiply);
    code.action(kSubtract);
    code.action(kSetVariable);
    QuietPlayer player(8);
    player.run_actions(code.bytes);
    EXPECT_EQ(player.text("r"), "-4");  // 5 - 3 * 3
}

// A function keeps the pool that was in force where it was defined.
TEST(StackActions, ConstantPoolsBelongToTheCodeBehindThem)
{
    const auto pool = [](const std::string& text) {
        ActionBytes data = {1, 0};
        append_text(data, text);
        return data;
    };
    ConstantTexts no_constants;
    ScriptCode code(no_constants);
    code.action(kConstantPool, pool("old"));
    const ActionBytes body = {0x96, 2, 0, 8, 0, kReturn};
    code.action(kDefineFunction, {'f', 0, 0, 0, uint8_t(body.size()), 0});
    code.append(body);
    code.action(kConstantPool, pool("new"));
    code.action(0x96, {0, 'r', 0, 7, 0, 0, 0, 0, 0, 'f', 0});
    code.action(kCallFunction);
    code.action(0x96, {8, 0, 8, 1});
    code.action(kPop);
    code.action(kAdd2);
    code.action(kSetVariable);

    QuietPlayer player(8);
    player.run_actions(code.bytes);
    EXPECT_EQ(player.text("r"), "oldnew");
}
