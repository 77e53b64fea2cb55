#include "engine/base/file.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <zip.h>

namespace {

using namespace engine;
namespace fs = std::filesystem;

TEST(File, ReplacesWholeFilesAndReadsThem) {
    const std::string folder = testing::TempDir() + "files", path = folder + "/deep/a.txt";
    ASSERT_TRUE(ReplaceFile(path, "first"));
    std::string error;
    const auto view = FileView::Open("file://" + path, error);
    ASSERT_TRUE(ReplaceFile(path, "2"));
    EXPECT_EQ(view->Text(), "first") << "who reads the old file isn't disturbed";
    EXPECT_EQ(ReadFile(path), "2");
    EXPECT_EQ(std::distance(fs::directory_iterator(folder + "/deep"), {}), 1);
    EXPECT_FALSE(ReplaceFile(folder + "/deep", "a folder is there"));
    EXPECT_FALSE(ReadFile(folder));
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1);

    const std::string package = folder + "/app.apk";
    zip_t* archive = zip_open(package.c_str(), ZIP_CREATE, nullptr);
    zip_file_add(archive, "assets/x.txt", zip_source_buffer(archive, "packed", 6, 0), 0);
    ASSERT_EQ(zip_close(archive), 0);
    EXPECT_EQ(ReadFile("jar:file://" + package + "!assets/x.txt"), "packed");
    EXPECT_FALSE(ReadFile("jar:file://" + package + "!assets/y.txt"));
    EXPECT_FALSE(ReadFile("jar:file://" + path + "!assets/x.txt"));
    fs::remove_all(folder);
}

TEST(File, NamesFromOutsideStayInsideTheirFolder) {
    EXPECT_EQ(JoinInside("/data", "a/b.txt"), "/data/a/b.txt");
    EXPECT_EQ(JoinInside("/data/", "a..b"), "/data/a..b");
    for (const std::string_view name : {"", "/etc", "..", "a/../../b", "a\\..\\b", "c:/x", "..\\x"}) {
        EXPECT_FALSE(JoinInside("/data", name)) << name;
    }
}

TEST(File, Md5) {
    EXPECT_EQ(Md5Hex("assets_gameroot_effect_fire"), "26412ba2268a80d4bdf827f586feb536");
}

}  // namespace
