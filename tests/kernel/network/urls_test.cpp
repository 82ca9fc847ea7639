/*
 * Checks how addresses become full addresses, local paths and names of download files. The first
 * test resolves a name against the movie's address; the others turn download addresses into paths
 * below a folder "d", which must not be left and must not give two addresses the same file.
 */
#include "kernel/network/urls.h"

#include <gtest/gtest.h>

#include <fstream>

#include "support/temporary_folder.h"

namespace {

TEST(Urls, AddressesAreReadFromTheMovie)
{
    const struct {
        const char *base, *url, *resolved;
    } cases[] = {
        {"/sdcard/app/main.swf", "img/a b.jpg  ", "/sdcard/app/img/a b.jpg"},
        {"/a/m.swf", "b.jpg", "/a/b.jpg"},
        {"m.swf", "b.jpg", "b.jpg"},
        {"/sdcard/app/main.swf", "/b.jpg", "/b.jpg"},
        {"/a/m.swf", "HTTP://h/a b ", "HTTP://h/a b"},
        {"/a/m.swf", "MemMovie://Picture_1_", "MemMovie://Picture_1_"},
        {"/a/m.swf", "memmovie:/x", "/a/memmovie:/x"},
        {"/a/m.swf", "file:///x", "file:///x"},
        {"http://h/a/b.swf", "/c.swf", "http://h/c.swf"},
        {"http://h/a/b.swf", "c d%\n\xE9?x=1", "http://h/a/c%20d%25%0a%e9?x=1"},
        {"https://h/a/b.swf", "/c", "https://h/c"},
        {"https://h", "c", "https://h/c"},
    };
    for (const auto& c : cases) EXPECT_EQ(q5_vgConcatUrlString(c.base, c.url), c.resolved);
    // With true the name is taken from the root of the host, so the folder a is dropped.
    EXPECT_EQ(q5_vgConcatUrlString("http://h/a/b.swf", "c", true), "http://h/c");

    EXPECT_EQ(q5_vgFileUrl2FilePath("FILE:///a/b"), "/a/b");
    EXPECT_EQ(q5_vgFileUrl2FilePath("file:///C|/x"), "C:/x");
    EXPECT_EQ(q5_vgFileUrl2FilePath("a|b"), "a|b");
}

TEST(Urls, DownloadsStayInTheirFolder)
{
    const WorkingFolder folder;
    // Steps upwards cannot climb above "d" or the host's folder. Bytes that are not valid UTF-8,
    // such as 0xFF or halves of surrogate pairs, become %xx, while valid characters stay.
    const struct {
        const char *url, *file;
    } cases[] = {
        {"http://h:8080/dir/f.swf?x=1", "d/h/dir/f.swf?x=1"},
        {"https://h/f", "d//h/f"},
        {"http://../../f", "d/f"},
        {"http://h/a\\..\\./b//...?/../c", "d/h/a/b//...?/c"},
        {"http://h/..\xFF/\xE0\x80\xAE", "d/h/..%ff/%e0%80%ae"},
        {"http://h/?\xBC\xAD=\uC11C\U0001F600", "d/h/?%bc%ad=\uC11C\U0001F600"},
        {"http://h/\xED\xA0\xBD\xED\xB8\x80", "d/h/%ed%a0%bd%ed%b8%80"},
    };
    for (const auto& c : cases) EXPECT_EQ(q5_actorPoolMakeTempFileName("d", c.url), c.file);
}

TEST(Urls, EveryAddressHasAFileOfItsOwn)
{
    const WorkingFolder folder;
    // The query grows to 252 characters and the path to 5005, beyond the 4096 that Linux allows a
    // path.
    std::string query, path;
    while (query.size() < 250) query += "%ea%b0%80";
    while (path.size() < 5000) path += "/folder";
    const std::string urls[] = {
        "http://h/items",
        "http://h/items/5",
        "http://h/items/5/a",
        "http://h/users/5",
        "http://h/users",
        "http://h/api/",
        "http://h/api",
        "http://h?q=" + query,
        "http://h" + path,
        "http://h",
        "http://",
        "http://../..",
    };
    // Everything is written before anything is read, so two addresses sharing a file would show as
    // overwritten content. "items" must work both as a file and as the folder of "items/5".
    for (const std::string& url : urls) {
        const String file = q5_actorPoolMakeTempFileName("d", url);
        std::filesystem::create_directories(std::filesystem::path(file).parent_path());
        std::ofstream(file.c_str()) << url;
    }
    for (const std::string& url : urls) {
        std::string content;
        std::getline(std::ifstream(q5_actorPoolMakeTempFileName("d", url).c_str()), content);
        EXPECT_EQ(content, url);
    }
}

}  // namespace
