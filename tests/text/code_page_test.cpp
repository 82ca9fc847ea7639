/*
 * Tests the conversions between the two-byte Korean code page, UTF-8 and UTF-16 units. The first
 * test walks the whole table in both directions, and the next two fix what replaces missing
 * characters and where a text ends. The last one feeds in damaged text and makes allocations fail.
 */
#include "text/code_page.h"

#include <gtest/gtest.h>

#include "support/hostile/damaged_bytes.h"
#include "support/hostile/failing_memory.h"

namespace {

TEST(CodePage, EveryCharacterGoesToUnicodeAndBack)
{
    int mapped = 0;
    for (int code = 0x8080; code <= 0xFFFF; ++code) {
        const char16_t unit = q5_getUnicode(uint8_t(code >> 8), uint8_t(code));
        // A question mark stands for a code without a character.
        if (unit == '?') continue;
        ++mapped;
        ASSERT_EQ(q5_getKSC5601(unit), code);

        // The letters on both sides show whether a conversion takes too many bytes or too few.
        const char local[] = {'a', char(code >> 8), char(code), 'b', 0};
        const String utf8 = q5_ksc2utf8(local);
        ASSERT_EQ(q5_utf82ksc(utf8), local);
        ASSERT_EQ(q5_utf82unicode(utf8), (Ucs2String{'a', unit, 'b'}));
        ASSERT_EQ(q5_unicode2utf8(Ucs2String{'a', unit, 'b'}), utf8);
    }
    // Without the count, a table that gave only question marks would pass the loop.
    EXPECT_EQ(mapped, 3338);

    const struct {
        int code;
        char16_t unit;
    } known[] = {{0xB0A1, 0xAC00}, {0xC8FE, 0xD79D}, {0xA1A1, 0x3000},
                 {0xA2E6, 0x20AC}, {0xA4D4, 0x3164}, {0xA3DC, 0xFFE6}};
    // A round trip cannot notice two characters swapped in both directions, so some pairs are
    // fixed by value.
    for (const auto& [code, unit] : known) EXPECT_EQ(q5_getKSC5601(unit), code);
}

TEST(CodePage, MarksWhatTheOtherSideLacks)
{
    // A Hanja, two rows and two places without characters, and a byte that trails none.
    EXPECT_EQ(q5_ksc2utf8("\xCA\xA1\xC9\xA1\xA5\xAB\xA2\xE8\xB0\x41 x"), "????? x");

    // Letters and signs of western Europe, between characters of two bytes.
    EXPECT_EQ(q5_ksc2utf8("\xB0\xA1\xE9t\xB0\xA1 \x96 \xA9 2003 caf\xE9"), "가ét가 – © 2003 café");
    EXPECT_EQ(q5_ksc2utf8("Foo\x99"), "Foo™");

    // Towards the code page a missing character becomes two marks, so three of them and the x give
    // seven bytes. From UTF-16, below, é passes as the single byte E9.
    EXPECT_EQ(q5_utf82ksc("\uAC02\u00E9x\uFFE7"), "????x??");
    EXPECT_EQ(q5_unicode2ksc(u"\uAC02\u00E9x\uAC00"), "??\xE9x\xB0\xA1");
}

TEST(CodePage, EndsWhereTheTextDoes)
{
    // A sequence cut off at the end is dropped, and both a zero byte and C0 80 end the text. There
    // is no four-byte form: F0 90 80 gives one unit, where 0x10 << 6 makes 0x0400, and 80 41 gives
    // another.
    const struct {
        std::string_view utf8;
        std::u16string_view units;
    } cases[] = {
        {"", u""},
        {"ab\xE0\xA0", u"ab"},
        {"ab\xC3", u"ab"},
        {"a\xC0\x80z", u"a"},
        {"\u07FF\u0800", u"\u07FF\u0800"},
        {"\xF0\x90\x80\x80\x41", u"\u0400\xEFC1"},
        {std::string_view("a\0b", 3), u"a"},
    };
    for (const auto& c : cases) EXPECT_EQ(q5_utf82unicode(c.utf8), c.units) << c.utf8;

    EXPECT_EQ(q5_ksc2utf8("ab\xB0"), "ab");
    EXPECT_EQ(q5_utf82ksc("ab\xE0\xA0"), "ab");
    // The length is given because a plain literal would already end at the zero byte.
    EXPECT_EQ(q5_ksc2utf8(std::string_view("a\0b", 3)), "a");
}

TEST(CodePage, SurvivesAnyText)
{
    const auto read = [](std::string_view text) {
        EXPECT_LE(q5_utf82ksc(text).size(), text.size());
        // One byte can become three, as 0x99 does when it turns into ™.
        EXPECT_LE(q5_ksc2utf8(text).size(), text.size() * 3);
        q5_unicode2ksc(q5_utf82unicode(text));
    };
    read_damaged(std::string_view("a\uAC00\u00E9 \xB0\xA1 \u20AC"), read);
    // No result is compared here: the chain of conversions just has to get through each failure.
    with_each_allocation_failing([] {
        const Ucs2String units = q5_utf82unicode("a text that needs more than a few bytes");
        q5_ksc2utf8(q5_utf82ksc(q5_unicode2utf8(units)));
    });
}

}  // namespace
