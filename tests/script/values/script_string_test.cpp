#include "script/values/script_string.h"

#include <gtest/gtest.h>

#include <string>

namespace {

TEST(ScriptName, EqualTextsAreOneName)
{
    const ScriptString text("gotoAndStop");
    const ScriptName name = text;
    EXPECT_EQ(&name.string().record(), &text.record()) << "a text becomes a name without a copy";
    EXPECT_EQ(name, ScriptName("gotoAndStop"));
    EXPECT_EQ(ScriptName(ScriptString("gotoAndStop")), name);
    EXPECT_NE(name, ScriptName("gotoAndstop"));
    EXPECT_NE(name, ScriptName::none());
    EXPECT_EQ(ScriptName(""), ScriptName());
}

TEST(ScriptName, KnowsOtherSpellingsWhileTheyExist)
{
    const ScriptName name("wheelSpin");
    EXPECT_FALSE(name.has_other_spellings());
    {
        const ScriptName capitals("WHEELSPIN");
        const ScriptName lower("wheelspin");
        EXPECT_TRUE(is_same_in_any_case(name, capitals));
        EXPECT_TRUE(is_same_in_any_case(lower, capitals));
        EXPECT_FALSE(is_same_in_any_case(name, "wheelspins"));
        EXPECT_FALSE(is_same_in_any_case(name, "wheel\x13pin")) << "only letters have a case";
    }
    EXPECT_FALSE(name.has_other_spellings());
}

TEST(ScriptName, DecimalNumbersAreIndexes)
{
    const struct {
        const char* text;
        bool is_index;
    } cases[] = {{"0", true},   {"7", true},           {"999999999", true}, {"1000000000", false},
                 {"07", false}, {"4294967295", false}, {"-1", false},       {"1a", false}};
    for (const auto& c : cases) {
        const ScriptName name(c.text);
        EXPECT_EQ(name.is_index(), c.is_index) << c.text;
        EXPECT_EQ(name.string(), c.text);
        EXPECT_EQ(ScriptName(ScriptString(c.text)), name);
    }
    EXPECT_EQ(ScriptName::of_index(42), ScriptName("42"));
    EXPECT_EQ(ScriptName::of_index(4294967295), ScriptName("4294967295"));
}

TEST(ScriptName, SeesPaths)
{
    for (const char* path : {"a.b", "/a", "a:b", "..", "_root.x"}) {
        EXPECT_TRUE(ScriptName(path).has_path_characters()) << path;
    }
    EXPECT_FALSE(ScriptName("_root").has_path_characters());
}

TEST(ScriptString, LeavesNoMemoryBehind)
{
    const size_t blocks = live_block_count();
    {
        ScriptString joined(std::string_view("ab\0c", 4), "d");
        EXPECT_EQ(joined.view(), std::string_view("ab\0cd", 5));
        const ScriptString copy = joined;
        joined = ScriptString("other");
        EXPECT_EQ(copy.size(), 5u);

        Vector<ScriptName> names;
        for (int i = 0; i < 20000; ++i) names.push_back("name" + std::to_string(i));
        for (int i = 0; i < 20000; ++i) EXPECT_EQ(names[i], ScriptName("name" + std::to_string(i)));
    }
    EXPECT_EQ(live_block_count(), blocks);
}

}  // namespace
