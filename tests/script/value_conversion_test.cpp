#include "script/values/value_conversion.h"

#include <gtest/gtest.h>

#include <cmath>

#include "script/lookup/member_access.h"
#include "script/objects/array_access.h"
#include "script/objects/variables.h"
#include "support/players/quiet_player.h"

namespace {

TEST(ValueConversion, ToBooleanAndNumber)
{
    const struct {
        ScriptValue value;
        bool before_7, from_7;
        double number;
    } cases[] = {
        {true, true, true, 1},     {false, false, false, 0}, {nullptr, false, false, 0},
        {{}, false, false, 0},     {NAN, false, false, NAN}, {INFINITY, true, true, INFINITY},
        {-0.0, false, false, 0},   {0.5, true, true, 0.5},   {"", false, false, NAN},
        {"0", false, true, 0},     {" 12", true, true, 12},  {"0x1", true, true, 1},
        {"abc", false, true, NAN},
    };
    for (const auto& c : cases) {
        const int place = int(&c - cases);
        EXPECT_EQ(convert_variable_to_program_boolean(c.value, 6), c.before_7) << place;
        EXPECT_EQ(convert_variable_to_program_boolean(c.value, 7), c.from_7) << place;
        const ScriptValue number = convert_variable_to_number(c.value);
        EXPECT_EQ(number.tag(), ScriptValue(c.number).tag()) << place;
        const bool is_text = c.value.is_string();
        const double expected = is_text && std::isnan(c.number) ? 0 : c.number;
        if (std::isnan(expected)) {
            EXPECT_TRUE(std::isnan(convert_variable_to_double(c.value))) << place;
        } else {
            EXPECT_EQ(convert_variable_to_double(c.value), expected) << place;
        }
    }
}

TEST(ValueConversion, ToText)
{
    for (const int version : {6, 7}) {
        QuietPlayer player(version);
        ScriptEngine& engine = player.engine();
        const auto text = [&](const ScriptValue& value) {
            return std::string(convert_variable_to_string(engine, value).view());
        };
        EXPECT_EQ(text({}), version == 6 ? "" : "undefined");
        EXPECT_EQ(text(nullptr), "null");
        EXPECT_EQ(text(-INFINITY), "-Infinity");
        EXPECT_EQ(text(0.1 + 0.2), "0.3");
        EXPECT_EQ(text(make_new_script_object(engine, ObjectType::plain)), "[object Object]");

        const ScriptValue inner = make_array(engine);
        append_element(*inner.object(), 2);
        append_element(*inner.object(), 3);
        const ScriptValue outer = make_array(engine);
        for (const ScriptValue& element : {ScriptValue(1), inner, ScriptValue()}) {
            append_element(*outer.object(), element);
        }
        EXPECT_EQ(text(outer), version == 6 ? "1,2,3," : "1,2,3,undefined");

        append_element(*outer.object(), outer);
        EXPECT_EQ(text(outer), version == 6 ? "1,2,3,," : "1,2,3,undefined,");
    }
}

TEST(ValueConversion, ToTextWithARadix)
{
    QuietPlayer player(7);
    const struct {
        ScriptValue value, radix;
        const char* text;
    } cases[] = {
        {255, 16, "ff"}, {-255, 16, "-ff"}, {3.9, 10, "3"}, {NAN, 2, "0"}, {NAN, 10, "NaN"}};
    for (const auto& c : cases) {
        const ScriptValue text = q5_variabletoString(player.engine(), c.value, {&c.radix, 1});
        ASSERT_TRUE(text.is_string());
        EXPECT_EQ(text.string(), c.text);
    }
    const ScriptValue radix = 16;
    EXPECT_TRUE(q5_variabletoString(player.engine(), nullptr, {&radix, 1}).is_undefined());
}

TEST(ValueConversion, ToNames)
{
    QuietPlayer player(7);
    const auto name = [&](const ScriptValue& value) {
        return std::string(convert_variable_to_name(player.engine(), value).string().view());
    };
    EXPECT_EQ(name(3), "3");
    EXPECT_EQ(name(3.5), "3.5");
    EXPECT_EQ(name(-1), "-1");
    EXPECT_EQ(name(4294967295.0), "4294967295");
    EXPECT_EQ(name(true), "true");
    EXPECT_EQ(convert_variable_to_name(player.engine(), 3), ScriptName("3"));
}

TEST(ValueConversion, Rectangles)
{
    QuietPlayer player(8);
    const ScriptValue rectangle = make_new_script_object(player.engine(), ObjectType::rectangle);
    ASSERT_TRUE(q5_scriptRectangleSetVsRect(rectangle, {32, -32, 0, 16}));
    EXPECT_EQ(get_member(*rectangle.object(), "x").number(), 1);
    EXPECT_EQ(get_member(*rectangle.object(), "y").number(), -1);
    EXPECT_EQ(get_member(*rectangle.object(), "height").number(), 0.5);

    set_member(*rectangle.object(), "width", -20);
    PixelRectangle pixels;
    ASSERT_TRUE(q5_scriptRectangleGetRect(rectangle, pixels));
    EXPECT_EQ(pixels.y, -1);
    EXPECT_EQ(pixels.width, 0);
    EXPECT_FALSE(q5_scriptRectangleGetRect("no rectangle", pixels));
}

}  // namespace
