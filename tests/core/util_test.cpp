/*
 * Tests the helpers for objects, paths, texts, encodings, tables and files. The object searches
 * work on a small tree built by the fixture, while the tables and copies are real files in the
 * temporary folder of the test framework. Tables are first read from text, then saved in binary
 * form, and those files feed the remaining ways of loading.
 */
#include <gtest/gtest.h>
#include <sstream>

#include "core/game_util.h"
#include "core/vosk_file_util.h"
#include "engine/application.h"
#include "engine/base/file.h"
#include "engine/base/settings.h"
#include "engine/scene/world.h"
#include "messages/encoding_type.h"
#include "messages/game_common.h"
#include "messages/records/nice_table.h"

namespace {

using engine::SceneObject;

class UtilTest : public testing::Test {
  protected:
    ~UtilTest() override { engine::World::Get().Clear(); }

    // a(b(d, c), c(d))
    SceneObject* a = SceneObject::Create("a");
    // Members are initialised in the order of their declaration, so each parent exists before its
    // children, and b stands before c under the root.
    SceneObject* b = SceneObject::Create("b", a);
    SceneObject* deepD = SceneObject::Create("d", b);
    SceneObject* deepC = SceneObject::Create("c", b);
    SceneObject* c = SceneObject::Create("c", a);
    SceneObject* d = SceneObject::Create("d", c);
};

TEST_F(UtilTest, ObjectsAreFoundInTwoOrders) {
    // FindObject goes down into b before it looks at c, and so meets the deeper one first. It also
    // accepts the root itself.
    EXPECT_EQ(GameCommon::FindObject(a, "c"), deepC);
    // FindChildRecursive looks at the direct children before it goes deeper, and never returns the
    // root.
    EXPECT_EQ(GameUtil::FindChildRecursive(a, "c"), c);
    EXPECT_EQ(GameCommon::FindObject(a, "a"), a);
    EXPECT_EQ(GameUtil::FindChildRecursive(a, "a"), nullptr);
    EXPECT_EQ(GameUtil::FindByObjectPath(a, "a"), a);
    // The first name of a longer path stands for the root and isn't compared, so x does as well as
    // a. Alone it must match, and an empty last name finds nothing.
    EXPECT_EQ(GameUtil::FindByObjectPath(a, "x/c/d"), d);
    for (const char* path : {"", "x", "a/", "a/x"})
        EXPECT_EQ(GameUtil::FindByObjectPath(a, path), nullptr) << path;
}

TEST(Util, PathsAndTextsAreTakenApartAndPutTogether) {
    // Backslashes become slashes. One slash is put between the parts unless the first already ends
    // in one; a slash at the start of the second is kept, hence the double one.
    EXPECT_EQ(GameUtil::SafeCombinePath("x\\y", "/z\\w"), "x/y//z/w");
    EXPECT_EQ(GameUtil::SafeCombinePath("x\\", "z"), "x/z");
    std::vector<std::string> parts{"old"};
    // Old contents are removed even when there is nothing to split.
    EXPECT_EQ(GameCommon::SplitToString("", ',', parts), 0);
    EXPECT_TRUE(parts.empty());
    EXPECT_EQ(GameCommon::SplitToString("a,,b", ',', parts), 3);
    EXPECT_EQ(parts[1], "");
}

TEST(Util, TheEncodingOfAFileIsFound) {
    // The same two bytes mean something else in each encoding, which shows the one that was
    // chosen: D0D6 or D6D0 as UTF-16, a Chinese character as GBK, and unchanged bytes as UTF-8.
    // Without a mark the text decides: D6 must be followed by a continuation byte in UTF-8, and D0
    // is none, so that case falls to GBK.
    const struct {
        std::string bytes;
        std::string meaning;  // of the byte pair D6 D0 in that encoding
    } cases[] = {
        {"", "\xd6\xd0"},
        {"\xef\xbb\xbf\xd6\xd0", "\xd6\xd0"},
        {"text \xe4\xb8\xad", "\xd6\xd0"},
        {"text \xd6\xd0\xd0", "中"},
        {"\xff\xfe\x41", "탖"},
        {std::string("\xfe\xff\0a", 4), "훐"},
    };
    for (const auto& [bytes, meaning] : cases) {
        std::istringstream stream(bytes);
        EXPECT_EQ(EncodingType::GetEncoding(stream).Decode("\xd6\xd0"), meaning) << bytes;
    }
    // C3 begins a character of two bytes whose second is cut off. A buffer may end like that, so
    // it still counts as UTF-8.
    const uint8_t cutOff[] = {'a', 0xc3};
    EXPECT_TRUE(EncodingType::IsUTF8Bytes(cutOff));
}

TEST(Util, TablesLoadInEveryWay) {
    const std::string folder = testing::TempDir() + "tables";
    engine::Application::SetFolders(folder + "/content", folder);
    const std::string text = "INT,STRING\nINDEX,NAME\n7,Sword\n";
    // Code page 1200 is UTF-16 with the low byte first. Its mark is written before the text, as
    // the encoder is given only the text.
    const engine::TextEncoding utf16 = *engine::TextEncoding::OfCodePage(1200);
    engine::ReplaceFile(folder + "/text.csv", text);
    engine::ReplaceFile(folder + "/wide.csv", std::string(utf16.FileMark()) + utf16.Encode(text));
    auto table = GameCommon::LoadTable("text.csv", LOAD_MODE::ANIS);
    ASSERT_TRUE(table);
    EXPECT_EQ(table->mTableIndex, "text.csv");
    // The binary files are made from the table just read, one in the plain folder and one below
    // Resources, so the loop has something to find for each mode.
    ASSERT_TRUE(table->SaveBinary(folder + "/bytes"));
    ASSERT_TRUE(table->SaveBinary(folder + "/content/Resources/packed.txt"));

    using M = LOAD_MODE;
    for (const auto& [name, mode] : {std::pair("wide.csv", M::UNICODE),
                                     {"bytes", M::BYTES},
                                     {"Packed", M::BYTES_RES},
                                     {"Resources/packed.txt", M::BYTES_TRY_PATH},
                                     {"bytes", M::BYTES_TRY_RES}}) {
        // "Packed" finds packed.txt although case and ending differ. The last two modes reach a
        // file that lies in only one of the two folders.
        table = GameCommon::LoadTable(name, mode);
        ASSERT_TRUE(table) << name;
        EXPECT_EQ(table->GetRecord(7)->get("NAME").ToString(), "Sword");
    }
    EXPECT_FALSE(GameCommon::LoadTable("missing", M::BYTES_TRY_PATH));
    EXPECT_FALSE(GameCommon::LoadTable("text.csv", M::WWW));
}

TEST(Util, AWriteProtectedFileIsReplaced) {
    using TarnGame::VoskFileUtil;
    const std::string source = testing::TempDir() + "source", target = testing::TempDir() + "target";
    engine::ReplaceFile(source, "new");
    engine::ReplaceFile(target, "old");
    VoskFileUtil::ChangeFileAttributes(target, TarnGame::FileAttributes::owner_read);
    // Without force the protection holds and the copy is refused; with it the old contents are
    // replaced.
    EXPECT_FALSE(VoskFileUtil::ForceCopy(source, target, false));
    EXPECT_TRUE(VoskFileUtil::ForceCopy(source, target, true));
    EXPECT_EQ(engine::ReadFile(target), "new");
    // A folder is refused, even with the forced way of deleting.
    EXPECT_FALSE(VoskFileUtil::ForceDelete(testing::TempDir()));
    EXPECT_TRUE(VoskFileUtil::ForceDelete(target));
    EXPECT_TRUE(engine::ReadFile(source));
}

}  // namespace
