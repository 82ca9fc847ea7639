#include "script/values/text_encoding.h"

#include <gtest/gtest.h>

#include "script/values/random_numbers.h"
#include "support/hostile/damaged_bytes.h"
#include "support/hostile/failing_memory.h"

namespace {

TEST(TextEncoding, WalksOverCharacters)
{
    const std::string_view text = "a\u00E9\uAC00z\xE0";  // 1, 2, 3 and 1 bytes, and a cut character
    const struct {
        size_t index;
        std::optional<size_t> utf8, local;
    } cases[] = {{0, 0, 0}, {2, 3, 3}, {3, 6, 5}, {4, 7, 7}, {5, {}, {}}, {99, {}, {}}};
    for (const auto& c : cases) {
        EXPECT_EQ(vis_char_at_kor(text, c.index, true), c.utf8) << c.index;
        EXPECT_EQ(vis_char_at_kor(text, c.index, false), c.local) << c.index;
    }
    EXPECT_EQ(vis_char_at_kor("", 0, true), std::nullopt);
    EXPECT_EQ(vis_char_forward_kor(text, 1, 2, true), 6u);
    EXPECT_EQ(vis_char_forward_kor(text, 6, 9, true), text.size());
    EXPECT_EQ(vis_char_count_kor(text, 1, 7), 3u);
    EXPECT_EQ(vis_char_count_kor(text, 7, 1), 0u);
}

TEST(TextEncoding, ExtractsBytes)
{
    const struct {
        int32_t start, count;
        const char* part;
    } cases[] = {{1, 2, "bc"}, {-5, 2, "ab"}, {2, -1, "cd"}, {3, 99, "d"}, {99, 1, ""}, {0, 0, ""}};
    for (const auto& c : cases) EXPECT_EQ(string_extract("abcd", c.start, c.count), c.part);
}

TEST(TextEncoding, ComparesWithoutCase)
{
    const struct {
        const char *a, *b;
        int order;
    } cases[] = {
        {"abc", "ABD", -1}, {"abc", "ABC", 0}, {"ab", "abc", -1},
        {"b", "", 1},       {"\x80", "A", -1}, {"[", "a", -1},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(vis_striCompare(c.a, c.b), c.order) << c.a;
        EXPECT_EQ(vis_striCompare(c.b, c.a), -c.order) << c.a;
    }
    EXPECT_EQ(vis_strniCompare("abc", "ABD", 2), 0);
    EXPECT_EQ(vis_toLowerCase("aBZ[\xC3\x89"), "abz[\xC3\x89");
}

TEST(TextEncoding, Escapes)
{
    EXPECT_EQ(escape_text("a b/\xC3"), "a%20b%2F%C3");
    const struct {
        const char *escaped, *plain;
    } cases[] = {
        {"a%20b+c", "a b c"}, {"%4z1", "@1"},         {"%zz1", "z1"}, {"a%4", "a"},
        {"a%", "a"},          {"%c3%A9", "\xC3\xA9"}, {"a%00b", "a"},
    };
    for (const auto& c : cases) EXPECT_EQ(unescape_text(c.escaped), c.plain) << c.escaped;
}

TEST(TextEncoding, TakesInLoadedText)
{
    using namespace std::string_view_literals;
    const struct {
        std::string_view bytes;
        int swf_version;
        bool use_codepage;
        std::optional<const char*> text;
    } cases[] = {
        {"\xB0\xA1 x"sv, 5, true, "\xB0\xA1 x"},
        {"\xB0\xA1 x"sv, 6, true, "\uAC00 x"},
        {"\xB0\xA1 x"sv, 6, false, "\xB0\xA1 x"},
        {"\xB0\xA1"sv, 6, true, "\xB0\xA1"},
        {"\xFF\xFE\x41\0\0\xAC\0\0\x42\0"sv, 6, true, "A\uAC00"},
        {"\xFF\xFE\x41\0\x42"sv, 6, false, "A"},
        {"\xEF\xBB\xBF\x41"sv, 6, true, "A"},
        {"\xEF\xBB\xBF\x41"sv, 5, true, "\xEF\xBB\xBF\x41"},
        {"abc\0def"sv, 7, true, "abc"},
        {"\0abc"sv, 7, true, {}},
        {""sv, 7, true, ""},
    };
    for (const auto& c : cases) {
        const auto text =
            apply_useCodepage_to_loaded_data(c.bytes, uint8_t(c.swf_version), c.use_codepage);
        EXPECT_EQ(text.value_or("none"), c.text.value_or("none")) << c.bytes;
    }
}

TEST(TextEncoding, SurvivesAnyText)
{
    read_damaged(std::string_view("a%41+\uAC00\xB0\xA1%"), [](std::string_view text) {
        EXPECT_EQ(unescape_text(escape_text(text)), text.substr(0, text.find('\0')));
        unescape_text(text);
        vis_char_at_kor(text, 100, true);
        for (const int version : {5, 6})
            apply_useCodepage_to_loaded_data(text, uint8_t(version), true);
    });
    with_each_allocation_failing([] {
        const String escaped = escape_text("a text / that / needs more than a few bytes");
        unescape_text(vis_toLowerCase(escaped));
        apply_useCodepage_to_loaded_data("\xFF\xFE 1 2 3 4 5 6 7 8 9 1 2 3 4 5 6 7 8 9", 6, true);
    });
}

TEST(RandomNumbers, FollowTheSeed)
{
    RandomState state;
    seed_rand_kiss(state, 12345);
    EXPECT_EQ(rand_kiss(state), 4190128013u);
    EXPECT_EQ(rand_kiss(state), 1392960563u);
    for (int i = 2; i < 999; ++i) rand_kiss(state);
    EXPECT_EQ(rand_kiss(state), 1325071583u);
}

}  // namespace
