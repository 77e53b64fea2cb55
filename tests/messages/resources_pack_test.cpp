/*
 * Checks that a pack gives back what was put into it, that cut or altered packs are refused or at
 * least read within their bytes, and that an export stays in its folder. NamedPack writes a pack
 * to test.pak and also returns its bytes, so the tests can load it from the file or from memory.
 * Text and TextOf turn strings into buffers and back, with the cursor marking the end of the text.
 */
#include "messages/resources_pack.h"

#include <gtest/gtest.h>

#include "engine/base/file.h"
#include "engine/base/folder.h"

namespace {

std::shared_ptr<DataBuffer> Text(std::string_view text) {
    auto buffer = std::make_shared<DataBuffer>(64);
    buffer->_writeString(text);
    return buffer;
}

std::string TextOf(const std::shared_ptr<DataBuffer>& buffer) {
    // A null buffer reads as "none", so a missing resource can be compared like a text.
    if (!buffer) return "none";
    return {buffer->getData().begin(), buffer->getData().begin() + buffer->tell()};
}

std::vector<uint8_t> NamedPack(std::initializer_list<std::pair<const char*, const char*>> files) {
    EasyGenerateResourcesPack writer(false, true);
    for (const auto& [name, text] : files) writer.AppendResourceData(name, Text(text));
    std::string error;
    std::shared_ptr<DataBuffer> pack;
    EXPECT_TRUE(writer.GeneratePack(testing::TempDir() + "test.pak", error, pack, false)) << error;
    return {pack->getData().begin(), pack->getData().begin() + pack->tell()};
}

TEST(ResourcesPackTest, GivesBackWhatWasPackedInTheOrderOfNames) {
    const std::vector<uint8_t> bytes =
        NamedPack({{"Cfg\\Item.txt", "items"}, {"b.lua", "2"}, {"A.lua", "1"}, {"none", ""}});
    EXPECT_EQ(*engine::ReadFile(testing::TempDir() + "test.pak"), std::string(bytes.begin(), bytes.end()));
    // Sorted without regard to case, the texts are "1", "2" and "items", which with the two bytes
    // before them makes 9. The literal is split because "\112" would be read as one octal
    // character, and the length is given because it begins with a zero byte.
    EXPECT_EQ(std::string(bytes.begin() + 8, bytes.begin() + 17), std::string("\0\1"
                                                                              "12items",
                                                                              9));
    ResourcesPack pack;
    ASSERT_TRUE(pack.load(testing::TempDir() + "test.pak"));
    EXPECT_TRUE(pack.mbEnrypt && !pack.mbZip);
    // Names are found in any case, but a slash doesn't match a backslash. The entry "none" is in
    // the pack with an empty text and still gives no buffer.
    const struct {
        const char *name, *text;
    } cases[] = {{"CFG\\ITEM.TXT", "items"}, {"cfg/item.txt", "none"}, {"a.lua", "1"}, {"none", "none"}};
    for (const auto& one : cases) EXPECT_EQ(TextOf(pack.loadResource(one.name)), one.text) << one.name;
    pack.close();
    EXPECT_FALSE(pack.loadResource("a.lua"));
    EXPECT_FALSE(pack.load(testing::TempDir() + "missing.pak"));
}

TEST(ResourcesPackTest, RefusesDamagedPacks) {
    const std::vector<uint8_t> sound = NamedPack({{"a", "1"}, {"b", "2"}});
    ResourcesPack pack;
    // Each cut, from 0 bytes up to one byte short of the whole, has to be refused.
    for (size_t size = 0; size < sound.size(); ++size) {
        EXPECT_FALSE(pack.load("cut", {sound.begin(), sound.begin() + static_cast<ptrdiff_t>(size)})) << size;
    }
    // Any byte may be wrong. What still loads must stay inside its bytes.
    for (size_t at = 0; at < sound.size(); ++at) {
        std::vector<uint8_t> damaged = sound;
        damaged[at] = 0xff;
        if (pack.load("damaged", damaged)) pack.loadResource("a");
    }
}

TEST(ResourcesPackTest, ExportsOnlyIntoTheFolder) {
    ResourcesPack pack;
    ASSERT_TRUE(pack.load("x", NamedPack({{"in/a", "1"}, {"../out", "2"}})));
    // The count is 1 because "../out" would land beside the folder and is skipped.
    EXPECT_EQ(pack.Export(testing::TempDir() + "exported/"), 1);
    EXPECT_EQ(engine::ReadFile(testing::TempDir() + "exported/in/a"), "1");
    EXPECT_FALSE(engine::FileExists(testing::TempDir() + "out"));
}

}  // namespace
