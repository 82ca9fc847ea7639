#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>

#include "kernel/porting_layer.h"
#include "support/temporary_folder.h"

namespace {

struct Files : testing::Test {
    std::string path(const char* name) const { return folder.path / name; }

    const TemporaryFolder folder;
};

TEST_F(Files, WritingMakesFoldersAndReadingFindsWhatWasWritten)
{
    const std::string place = path("one/two/file");
    for (const char* text : {"a longer text", "short"}) {
        const int32_t written = q5wa_fileOpen(place.c_str(), FileMode::write);
        ASSERT_GT(written, 0);
        EXPECT_EQ(q5wa_fileWrite(written, text, strlen(text)), strlen(text));
        EXPECT_TRUE(q5wa_fileClose(written));
    }

    const int32_t file = q5wa_fileOpen(place.c_str(), FileMode::read);
    ASSERT_GT(file, 0);
    EXPECT_TRUE(q5wa_fileSeek(file, 0, SeekOrigin::end));
    EXPECT_EQ(q5wa_fileGetCurPos(file), 5);
    EXPECT_TRUE(q5wa_fileSeek(file, -3, SeekOrigin::current));
    char text[10] = "";
    EXPECT_EQ(q5wa_fileRead(file, text, sizeof text), 3u);
    EXPECT_STREQ(text, "ort");
    EXPECT_TRUE(q5wa_fileClose(file));

    EXPECT_EQ(q5wa_fileRead(file, text, sizeof text), 0u) << "the number is free again";
    EXPECT_FALSE(q5wa_fileClose(file));
    EXPECT_TRUE(q5wa_fileDelete(place.c_str()));
    EXPECT_EQ(q5wa_fileOpen(place.c_str(), FileMode::read), 0);
}

TEST_F(Files, OnlyRegularFilesOpen)
{
    // Nobody ever opens the other end of the pipe.
    ASSERT_EQ(mkfifo(path("pipe").c_str(), 0600), 0);
    for (const std::string& place :
         {folder.path.string(), path("pipe"), std::string("/dev/zero")}) {
        EXPECT_EQ(q5wa_fileOpen(place.c_str(), FileMode::read), 0) << place;
        EXPECT_EQ(q5wa_fileOpen(place.c_str(), FileMode::write), 0) << place;
    }
    EXPECT_EQ(q5wa_fileOpen(path("new").c_str(), FileMode(3)), 0);
    EXPECT_FALSE(std::filesystem::exists(path("new")));
    EXPECT_FALSE(q5wa_fileDelete(folder.path.c_str()));
}

}  // namespace
