/*
 * Checks that the folder of a path reaches through its last separator, has backslashes only, and
 * is empty for a file at the root.
 */
#include "j3/j3_context.h"

#include <gtest/gtest.h>

namespace {

TEST(J3Context, FindsTheFolderOfAFile)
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

}  // namespace
