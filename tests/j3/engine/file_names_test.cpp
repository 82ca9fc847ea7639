#include "j3/engine/file_names.h"

#include <gtest/gtest.h>

namespace {

TEST(FileNames, FindsTheFolderOfAFile)
{
    const struct {
        const char* path;
        const char* folder;
    } cases[] = {{"media/scene.bin", "media\\"},
                 {"a\\b/c", "a\\b\\"},
                 {"scene", ""},
                 {"./scene", ""},
                 {"/scene", ""},
                 {"", ""}};
    for (const auto& c : cases) EXPECT_EQ(j3_GetFilePath(c.path), c.folder) << c.path;
}

TEST(FileNames, ResolvesANameAgainstAFolder)
{
    const struct {
        const char *base, *relative, *full;
    } cases[] = {{"a\\b\\", "../x/./y.png", "a\\x\\y.png"},
                 {"dir\\", "../x/./y.png", "x\\y.png"},
                 {"dir\\", "../../y.png", "../../y.png"},
                 {"", "x/y.png", "x/y.png"},
                 {"/top/dir\\", "/y.png", "\\top\\dir\\y.png"}};
    for (const auto& c : cases) EXPECT_EQ(j3_MakeFileFullPath(c.base, c.relative), c.full);
}

TEST(FileNames, HashAndComparisonReadSignedBytes)
{
    EXPECT_EQ(j3_GetHashCode(""), 0);
    EXPECT_EQ(j3_GetHashCode("ab"), 97 * 33 + 98);
    EXPECT_EQ(j3_GetHashCode("\xFF"), INT32_MAX);

    EXPECT_EQ(J3_fieldcmp("Light", "LIGHT"), 0);
    EXPECT_EQ(J3_fieldcmp("a", "ab"), -98);
    EXPECT_EQ(J3_fieldcmp("[", "{"), -32);
    EXPECT_EQ(J3_fieldcmp("\xFF", ""), -1);
}

}  // namespace
