#include "script/values/number_text.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "base/fixed_point.h"
#include "support/hostile/damaged_bytes.h"
#include "support/hostile/failing_memory.h"

namespace {

constexpr double kInfinity = std::numeric_limits<double>::infinity();

TEST(NumberText, WritesNumbers)
{
    const struct {
        double value;
        const char* text;
    } cases[] = {
        {0, "0"},
        {-0.0, "-0"},
        {1234567, "1234567"},
        {-1234567, "-1234567"},
        {1e6, "1000000"},
        {123456789012345, "123456789012345"},
        {0.1 + 0.2, "0.3"},
        {1.0 / 3, "0.333333333333333"},
        {-2.5, "-2.5"},
        {1234567.25, "1234567.25"},
        {9999999.99999999999, "10000000"},
        // The engine's own digits differ from the nearest ones in the last place.
        {100000000000000.5, "100000000000001"},
        {123456789012345.5, "123456789012345"},
        {-100000000000000.5, "-100000000000000"},
        {999999999999999.9, "1000000000000000"},
        {1e15, "1e+15"},
        {1e21, "1e+21"},
        {1e-7, "1e-07"},
        {1.5e300, "1.5e+300"},
        {NAN, "NaN"},
        {kInfinity, "Infinity"},
        {-kInfinity, "-Infinity"},
    };
    for (const auto& c : cases) EXPECT_EQ(convert_double_to_string(c.value), c.text);

    EXPECT_EQ(convert_integer_to_string(INT32_MIN), "-2147483648");
    EXPECT_EQ(convert_vshift_to_string(-1), "-1");
    EXPECT_EQ(convert_vshift_to_string(95), "2");
}

TEST(NumberText, WritesInAnyRadix)
{
    const struct {
        double value;
        int32_t radix;
        const char* text;
    } cases[] = {
        {255, 16, "ff"}, {-255, 16, "-ff"}, {35, 36, "z"},           {-0.5, 2, "-0"},
        {0, 2, "0"},     {NAN, 10, "0"},    {1e300, 16, "7fffffff"}, {-1e300, 16, "-80000000"},
        {12, 1, "12"},   {12, 37, "12"},    {12, 0, "12"},
    };
    for (const auto& c : cases) EXPECT_EQ(convert_double_to_radix_string(c.value, c.radix), c.text);
}

TEST(NumberText, ReadsNumbers)
{
    constexpr auto none = std::nullopt;
    const struct {
        const char* text;
        std::optional<double> strict, loose;
    } cases[] = {
        {"0.3", 0.30000000000000004, 0.30000000000000004},
        {"-12", -12, -12},
        {"+12", 12, 12},
        {"- 12", -12, -12},
        {" -12", -12, -12},
        {"\t 12", 12, 12},
        {"", none, none},
        {"-", none, none},
        {"abc", none, none},
        {"12abc", none, 12},
        {"12 ", 12, 12},
        {"5.", 5, 5},
        {" -5. ", -5, -5},
        {"5..", none, 5},
        {".", none, 0},
        {"-.", none, -0.0},
        {".5", 0.5, 0.5},
        {"1e5x", 100000, 100000},
        {"1e+21", 1e21, 1e21},
        {"1e", none, none},
        {"1e010", 1e8, 1e8},
        {"1e08", none, none},
        {"0x1G", 1, 1},
        {" 0x1F\n", 31, 31},
        {"0xffffffff", -1, -1},
        {"0x", none, none},
        {"-0x10", none, -0.0},
        // Where the powers of ten leave the range of a double.
        {"0e400", 0, 0},
        {"1e400", kInfinity, kInfinity},
        {"-1e-400", -0.0, -0.0},
        {"1e99999999999999999999", kInfinity, kInfinity},
        {"4.94065645841247e-324", 4.94065645841247e-324, 4.94065645841247e-324},
        {"1.23456789012345e-308", 1.23456789012345e-308, 1.23456789012345e-308},
    };
    for (const auto& c : cases) {
        const auto strict = convert_string_to_double_strict(c.text);
        const auto loose = convert_string_to_double(c.text);
        EXPECT_EQ(strict, c.strict) << c.text;
        EXPECT_EQ(loose, c.loose) << c.text;
        EXPECT_EQ(std::signbit(loose.value_or(0)), std::signbit(c.loose.value_or(0))) << c.text;
    }

    const String long_fraction = "0." + String(400, '0') + "25e+401";
    EXPECT_EQ(convert_string_to_double(long_fraction), 2.5);
    const String long_number = String(400, '7') + "e-400";
    EXPECT_EQ(convert_string_to_double(long_number), 0.7777777777777778);
}

TEST(NumberText, ReadsIntegers)
{
    constexpr auto none = std::nullopt;
    const struct {
        std::optional<int32_t> (*read)(std::string_view);
        const char* text;
        std::optional<int32_t> value;
    } cases[] = {
        {convert_string_to_integer, "99999999999", 1215752191},
        {convert_string_to_integer, "-7px", -7},
        {convert_string_to_integer, "0", 0},
        {convert_string_to_integer, "012", 10},
        {convert_string_to_integer, "09", none},
        {convert_string_to_integer, "0XfF", 255},
        {convert_string_to_integer, "", none},
        {convert_string_to_integer_10, "+", none},
        {convert_string_to_integer_10, "010", 10},
        {convert_string_to_integer_16, "-1g", -1},
        {convert_string_to_integer_8, "178", 15},
        {convert_string_to_integer_2, "1012", 5},
        {convert_string_to_integer_2, "2", none},
    };
    for (const auto& c : cases) EXPECT_EQ(c.read(c.text), c.value) << c.text;

    EXPECT_EQ(convert_string_to_positive_integer("12"), 12u);
    for (const char* text : {"", "+1", "-1", "1.", "1 "}) {
        EXPECT_EQ(convert_string_to_positive_integer(text), none) << text;
    }
}

TEST(NumberText, TellsHowFarTheLibraryReads)
{
    const struct {
        const char* text;
        double value;
        size_t length;
    } cases[] = {
        {"abc", 0, 0}, {"", 0, 0}, {" 0.5x", 0.5, 4}, {"0x10", 16, 4}, {"1e400", kInfinity, 5}};
    for (const auto& c : cases) {
        const CNumber number = read_c_number(c.text);
        EXPECT_EQ(number.value, c.value) << c.text;
        EXPECT_EQ(number.length, c.length) << c.text;
    }
}

TEST(NumberText, RoundsAndConvertsFixedPoint)
{
    const struct {
        double value, rounded;
    } cases[] = {
        {2.5, 3},
        {-2.5, -2},
        {-2.6, -3},
        {-0.3, 0},
        {0.49999999999999994, 1},
        {1e300, 1e300},
        {-kInfinity, -kInfinity},
        {9223372036854774784.0, 9223372036854774784.0},
    };
    for (const auto& c : cases) EXPECT_EQ(roundas(c.value), c.rounded) << c.value;
    EXPECT_TRUE(std::isnan(roundas(NAN)));

    EXPECT_EQ(convert_double_to_fixed(-1.5), -98304);
    EXPECT_EQ(convert_fixed_to_double(-98304), -1.5);
    for (const double value : {double(NAN), kInfinity, -1e300}) convert_double_to_fixed(value);
}

TEST(NumberText, SurvivesAnyText)
{
    const auto read = [](std::string_view text) {
        convert_string_to_double_strict(text);
        convert_string_to_double(text);
        convert_string_to_integer(text);
        convert_string_to_positive_integer(text);
        read_c_number(text);
    };
    read_damaged(std::string_view("-123.4567e+0012"), read);
    with_each_allocation_failing([] {
        convert_string_to_double("0.000000000000000000001e-400");
        convert_double_to_radix_string(-2147483648.0, 2);
    });
}

}  // namespace
