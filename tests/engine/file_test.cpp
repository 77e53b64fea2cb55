/*
 * Exercises reading, replacing, listing, moving and locking on a real disk, so each test works
 * below the test run's temporary folder. Most tests bring the disk into an awkward state first and
 * then call one function on it. Two things are checked again and again: a failed call leaves the
 * old contents, and nothing half-made stays beside them. The file size limit is changed for the
 * whole process and has to be put back.
 */
#include "engine/base/file.h"

#include <csignal>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <thread>
#include <zip.h>

#include "engine/base/folder.h"
#include "engine/base/path_text.h"

namespace {

using namespace engine;
using namespace std::string_view_literals;
namespace fs = std::filesystem;

TEST(File, ReplacesWholeFilesAndReadsThem) {
    const std::string folder = testing::TempDir() + "files", path = folder + "/deep/a.txt";
    ASSERT_TRUE(ReplaceFile(path, "first"));
    std::string error;
    // The view is opened before the second replacement, so the new contents must become another
    // file instead of being written into this one.
    const auto view = FileView::Open("file://" + path, error);
    ASSERT_TRUE(ReplaceFile(path, "2"));
    EXPECT_EQ(view->Text(), "first") << "who reads the old file isn't disturbed";
    EXPECT_EQ(ReadFile(path), "2");
    // One entry means that no temporary file was left beside a.txt.
    EXPECT_EQ(std::distance(fs::directory_iterator(folder + "/deep"), {}), 1);
    EXPECT_FALSE(ReplaceFile(folder + "/deep", "a folder is there"));
    EXPECT_FALSE(ReadFile(folder));
    // The size becomes 1 TiB, more than can be held in memory, and reading has to report that as a
    // failure.
    fs::resize_file(path, uintmax_t{1} << 40);  // without taking room on the disk
    EXPECT_FALSE(ReadFile(path));
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1);

    const std::string package = folder + "/app.apk";
    zip_t* archive = zip_open(package.c_str(), ZIP_CREATE, nullptr);
    // 6 is the length of "packed", and the last 0 of the source tells libzip not to free the
    // literal. The bytes are written only by zip_close.
    zip_file_add(archive, "assets/x.txt", zip_source_buffer(archive, "packed", 6, 0), 0);
    ASSERT_EQ(zip_close(archive), 0);
    EXPECT_EQ(ReadFile("jar:file://" + package + "!assets/x.txt"), "packed");
    EXPECT_FALSE(ReadFile("jar:file://" + package + "!assets/y.txt"));
    EXPECT_FALSE(ReadFile("jar:file://" + path + "!assets/x.txt"));
    fs::remove_all(folder);
}

TEST(File, ThePartsOfAPathAreItsLastOnes) {
    const struct {
        std::string_view path, folder, file, stem, ending;
    } cases[] = {{"a/b.c/sword.old.png", "a/b.c", "sword.old.png", "sword.old", ".png"},
                 {"a/b.c/sword", "a/b.c", "sword", "sword", ""},
                 {"sword.png", "", "sword.png", "sword", ".png"},
                 {"a/", "a", "", "", ""}};
    for (const auto& [path, folder, file, stem, ending] : cases) {
        EXPECT_EQ(std::tuple(FolderOf(path), FileOf(path), StemOf(path), EndingOf(path)),
                  std::tuple(folder, file, stem, ending));
        // Stem and ending must add up to the path again. In "a/b.c/sword" the dot belongs to the
        // folder, so there is no ending to cut.
        EXPECT_EQ(std::string(WithoutEnding(path)).append(ending), path);
    }
}

TEST(File, WhatIsWrittenOverMeanwhileCanBeRead) {
    const std::string path = testing::TempDir() + "busy.txt", text(1 << 20, 'x');
    std::ofstream(path) << text;
    // Leaving the test stops and joins the thread before path and text go, since it was declared
    // after them.
    const std::jthread writer([&](const std::stop_token& stop) {
        while (!stop.stop_requested()) std::ofstream(path) << text;  // cuts it first
    });
    // The file may shrink between asking for its size and reading it, so only success is expected,
    // not a length.
    for (int i = 0; i < 1000; ++i) ASSERT_TRUE(ReadFile(path));
}

TEST(File, AFullDiskLeavesTheOldFile) {
    const std::string folder = testing::TempDir() + "full", path = folder + "/a.txt";
    ASSERT_TRUE(ReplaceFile(path, "old"));
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit is lowered. Without privileges a lowered hard limit could not be raised
    // again.
    const rlimit little{1000, before.rlim_max};
    // By default this signal ends the process; ignored, it lets the write fail with an error.
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &little);
    std::string error;
    EXPECT_FALSE(ReplaceFile(path, std::vector<uint8_t>(5000), error));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_NE(error, "");
    EXPECT_EQ(ReadFile(path), "old");
    EXPECT_EQ(ListFiles(folder).size(), 1u);
}

TEST(File, NamesFromOutsideStayInsideTheirFolder) {
    EXPECT_EQ(JoinInside("/data", "a/b.txt"), "/data/a/b.txt");
    EXPECT_EQ(JoinInside("/data/", "a..b"), "/data/a..b");
    EXPECT_EQ(JoinInside("/data", "a\\b"), "/data/a/b");
    // Only a whole part ".." is refused, so "a..b" passes above. The suffix sv keeps the zero byte
    // inside the last name, where a plain literal would end.
    const std::string_view bad[] = {"",     "/etc", "..",    "a/..", "a/../../b", "a\\..\\b",
                                    "c:/x", "C:x",  "..\\x", "\\x",  "a\0b"sv};
    for (const std::string_view name : bad) {
        EXPECT_FALSE(JoinInside("/data", name)) << name;
    }
}

TEST(File, FoldersAreListedCopiedAndDeleted) {
    const std::string folder = testing::TempDir() + "folder";
    DeletePath(folder);
    for (const char* name : {"/b/2.txt", "/b/a/3.txt", "/z.txt", "/a/1.txt"})
        ReplaceFile(folder + name, name);
    // The link leads back to the top, so a listing that followed it would go round in circles.
    fs::create_directory_symlink(folder, folder + "/b/loop");
    std::vector<std::string> names = ListFiles(folder);
    for (std::string& name : names) name.erase(0, folder.size());
    // A folder's own files come before those of its subfolders, both sorted by name, and the link
    // counts as a file.
    EXPECT_EQ(names, (std::vector<std::string>{"/z.txt", "/a/1.txt", "/b/2.txt", "/b/loop", "/b/a/3.txt"}));

    fs::permissions(folder + "/z.txt", fs::perms::owner_read);
    EXPECT_TRUE(CopyFileTo("file://" + folder + "/a/1.txt", folder + "/z.txt"));
    EXPECT_EQ(ReadFile(folder + "/z.txt"), "/a/1.txt");
    EXPECT_TRUE(MoveFileTo(folder + "/z.txt", folder + "/new/y.txt"));
    EXPECT_FALSE(MoveFileTo(folder + "/z.txt", folder + "/new/y.txt"));
    EXPECT_EQ(FileSize(folder + "/new/y.txt"), 8u);
    EXPECT_EQ(FileSize(folder), std::nullopt);
    EXPECT_TRUE(DeletePath(folder));
    EXPECT_TRUE(DeletePath(folder)) << "nothing is there, as asked for";
    EXPECT_TRUE(ListFiles(folder).empty());
}

TEST(File, AFolderHasOneUser) {
    const std::string folder = testing::TempDir() + "locked";
    std::string error;
    // Makes ".lock" a folder with contents, and taking the lock must succeed all the same.
    ReplaceFile(folder + "/.lock/in/the/way", "");
    FolderLock first, second;
    ASSERT_TRUE(first.Take(folder, error)) << error;
    EXPECT_FALSE(second.Take(folder, error));
    EXPECT_EQ(error, "another copy of the game uses it");
    // Assigning an empty lock releases the held one, which lets the second in.
    first = FolderLock();
    EXPECT_TRUE(second.Take(folder, error)) << error;
    EXPECT_FALSE(first.Take("/proc/none", error));
}

}  // namespace
