// What expressions give, by the SWF version of the movie.

#include <gtest/gtest.h>

#include "support/players/quiet_player.h"

namespace {

struct Expression {
    int swf_version;
    const char* source;
    const char* result;  // as text
};

void expect_results(std::initializer_list<Expression> expressions)
{
    for (const Expression& expression : expressions) {
        QuietPlayer player(expression.swf_version);
        player.run("r = String(" + std::string(expression.source) + ");");
        EXPECT_EQ(player.text("r"), expression.result)
            << expression.source << " in SWF " << expression.swf_version;
    }
}

}  // namespace

TEST(Arithmetic, Operators)
{
    expect_results({
        {8, "1 + 2 * 3 - 4 / 8", "6.5"},
        {8, "7 % 4", "3"},
        {8, "-7 % 4", "-3"},
        {8, "7 % 0", "NaN"},
        {8, "1 / 0", "Infinity"},
        {8, "-1 / 0", "-Infinity"},
        {8, "0 / 0", "NaN"},
        {8, "1 / (0 * -1)", "Infinity"},
        {8, "5 - 'x'", "NaN"},
        {8, "5 * 'x'", "0"},
        {8, "'3' * '4'", "12"},
        {6, "undefined + 1", "1"},
        {7, "undefined + 1", "NaN"},
        {7, "null * 2", "NaN"},
        {8, "5 + 'x'", "5x"},
        {8, "'a' + undefined", "aundefined"},
        {6, "'a' + undefined", "a"},
        {8, "int(-3.7)", "-3"},
        {8, "int(1 / 0)", "0"},
    });
}

TEST(Arithmetic, Bits)
{
    expect_results({
        {8, "12 & 10", "8"},
        {8, "12 | 10", "14"},
        {8, "12 ^ 10", "6"},
        {8, "~5", "-6"},
        {8, "1 << 33", "2"},
        {8, "-8 >> 1", "-4"},
        {8, "-1 >>> 0", "-1"},
        {8, "-1 >>> 28", "15"},
        {8, "4294967297 & 3", "1"},
        {8, "(0 / 0) | 4", "4"},
    });
}

TEST(Comparison, Operators)
{
    expect_results({
        {8, "1 == 1.0005", "true"},
        {8, "1 == 1.002", "false"},
        {8, "1e15 == 1e15", "true"},
        {8, "1 == '1.0005'", "false"},
        {8, "'12' == 12", "true"},
        {8, "'' == undefined", "true"},
        {8, "'' == 0", "false"},
        {8, "null == undefined", "true"},
        {8, "null === undefined", "false"},
        {8, "true == 1", "true"},
        {8, "false == '0'", "true"},
        {8, "false == 'abc'", "false"},
        {8, "(0 / 0) == (0 / 0)", "false"},
        {8, "1 === 1.0005", "false"},
        {8, "'a' === 'a'", "true"},
        {8, "'b' > 'a'", "true"},
        {8, "'10' < '9'", "true"},
        {8, "10 < '9'", "false"},
        {8, "2 <= 2", "true"},
        {8, "3 >= 4", "false"},
        {7, "undefined < 1", "undefined"},
        {6, "undefined < 1", "true"},
        {8, "'' || 'other'", "other"},
        {8, "1 && 0", "0"},
        {6, "!'0'", "true"},
        {7, "!'0'", "false"},
        {8, "1 ? 'yes' : 'no'", "yes"},
    });
}

TEST(Texts, Characters)
{
    expect_results({
        {8, "ord('\xC3\xA4')", "228"},
        {5, "ord('A')", "65"},
        {8, "chr(321)", "A"},
        {8, "'\xC3\xA4x'.length", "2"},
        {8, "'abc'.length", "3"},
    });
}

TEST(Types, Names)
{
    expect_results({
        {8, "typeof 1", "number"},
        {8, "typeof (0 / 0)", "number"},
        {8, "typeof 'a'", "string"},
        {8, "typeof true", "boolean"},
        {8, "typeof null", "null"},
        {8, "typeof undefined", "undefined"},
        {8, "typeof {}", "object"},
        {8, "typeof []", "object"},
        {8, "typeof _root", "movieclip"},
        {8, "typeof function () {}", "function"},
        {8, "targetPath(_root)", "_level0"},
    });
}

TEST(Literals, ArraysAndObjects)
{
    expect_results({
        {8, "[1, 'b', [3, 4]]", "1,b,3,4"},
        {8, "[1, 2, 3].length", "3"},
        {8, "[5, 6, 7][1]", "6"},
        {8, "{a: 1, b: {c: 7}}.b.c", "7"},
        {8, "{}.missing", "undefined"},
    });
}
