/*
 * Packs small zip archives, unpacks them and compares what is on disk with what should be there.
 * The fixture puts an old a.txt into the target before each test and deletes the whole folder
 * afterwards. One test follows a good archive to its files, the other feeds archives that must be
 * refused and expects the target as it was. Unpack answers with an empty string on success and
 * with some other text on failure.
 */
#include "engine/base/archive.h"

#include <gtest/gtest.h>
#include <random>

#include "../zip_archive.h"

namespace {

using namespace engine;

class ArchiveTest : public testing::Test {
  protected:
    const std::string folder = testing::TempDir() + "archive", target = folder + "/out";
    const std::string archive = folder + "/pack.zip";

    ArchiveTest() { ReplaceFile(target + "/a.txt", std::string("old")); }
    ~ArchiveTest() override { DeletePath(folder); }

    std::vector<std::string> Names() const {
        std::vector<std::string> names = ListFiles(folder);
        // The + 1 drops the slash too, so folder + "/out/a.txt" becomes "out/a.txt".
        for (std::string& name : names) name = name.substr(folder.size() + 1);
        return names;
    }
};

TEST_F(ArchiveTest, BringsFilesAndFolders) {
    const std::string longText(300000, 'x');
    WriteZip(archive, {{"a.txt", "new"}, {"empty/", ""}, {"deep/er/b.txt", longText}, {"none.txt", ""}});
    ReplaceFile(target + "/pack.zip.unpacking/a.txt", std::string("left by a run that was killed"));
    std::vector<uint64_t> steps;
    EXPECT_EQ(Unpack({.archive = archive,
                      .folder = target,
                      .onStep =
                          [&](uint64_t reached, uint64_t all) {
                              EXPECT_EQ(all, 4u);
                              steps.push_back(reached);
                          }}),
              "");
    // Four entries give five calls: one with 0, then one for each entry, the bare folder included.
    EXPECT_EQ(steps, (std::vector<uint64_t>{0, 1, 2, 3, 4}));
    EXPECT_EQ(ReadFile(target + "/a.txt"), "new");
    EXPECT_EQ(ReadFile(target + "/deep/er/b.txt"), longText);
    EXPECT_EQ(ReadFile(target + "/none.txt"), "");
    EXPECT_TRUE(FolderExists(target + "/empty"));
    EXPECT_FALSE(FolderExists(target + "/pack.zip.unpacking"));
}

TEST_F(ArchiveTest, ABadOneChangesNothing) {
    // "deep/../../b.txt" goes down one level and up two, so it would land beside out. Names lists
    // from the folder above the target, which is why such a file would show.
    const std::vector<std::pair<std::string, std::string>> outside[] = {
        {{"a.txt", "new"}, {"../b.txt", "x"}},
        {{"a.txt", "new"}, {"deep/../../b.txt", "x"}},
        {{"a.txt", "new"}, {"/tmp/b.txt", "x"}},
        {{"a.txt", "new"}, {"..\\b.txt", "x"}},
        {{"a.txt", "new"}, {"a.txt/b.txt", "a file in the way"}},
        {{"a.txt/", ""}, {"b.txt", "likewise"}},
        {{"b.txt", "new"}, {"folder", "a folder in the way"}},
        {{"a.txt", "new"}, {"zeros", std::string(64 << 20, '\0')}}};
    MakeFolder(target + "/folder");
    const auto expectNothing = [&] {
        EXPECT_NE(Unpack({.archive = archive, .folder = target}), "");
        EXPECT_EQ(Names(), (std::vector<std::string>{"pack.zip", "out/a.txt"}));
        EXPECT_EQ(ReadFile(target + "/a.txt"), "old");
    };
    for (const auto& files : outside) {
        SCOPED_TRACE(files[1].first);
        WriteZip(archive, files);
        expectNothing();
    }

    std::string noise;  // isn't made smaller, so it stands in the archive as it is
    std::mt19937 random(1);
    for (int i = 0; i < 100000; ++i) noise += static_cast<char>(random());
    WriteZip(archive, {{"a.txt", "new"}, {"noise", noise}});
    const std::string whole = ReadFile(archive).value();
    std::string altered = whole, liar = whole;
    // The noise fills 100000 bytes, so byte 50000 lies within it: the content changes while the
    // sizes and the index stay as they were.
    altered[50000] ^= 1;
    const size_t size = liar.rfind("PK\1\2") + 24;  // of the last file, as the index has it
    // The length is given because a plain literal would end at its first zero byte. The four bytes
    // read as 1, lowest byte first.
    liar.replace(size, 4, std::string("\1\0\0\0", 4));
    // A zip has its index at the end, so the first 60000 bytes come without one.
    for (const std::string& text : {altered, liar, whole.substr(0, 60000), std::string("no archive")}) {
        SCOPED_TRACE(text.size());
        ReplaceFile(archive, text);
        expectNothing();
    }
}

}  // namespace
