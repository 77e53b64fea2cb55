/*
 * Checks how ResourceManager finds data by name: among packaged files, in packs and bundles that
 * an update left in the data folder, and in bundles that need others. Helpers build tables and
 * bundle bytes in memory; the tests write them under the fixture's folders and ask ResourceManager
 * for them through its static calls. What it has loaded isn't tied to one fixture, so the tests
 * unload packs and bundles by name, and the fixture deletes the files.
 */
#include "messages/resource_manager.h"

#include <gtest/gtest.h>

#include "core/client_types.h"
#include "engine/application.h"
#include "engine/asset/asset_bundle.h"
#include "engine/asset/object_compiler.h"
#include "engine/base/folder.h"
#include "engine/gfx/material.h"
#include "messages/game_common.h"
#include "messages/records/nice_table.h"
#include "messages/resources_pack.h"

namespace {

using Core::ResourceManager;

// The first cell of a row becomes the key of its record, so a row needs at least one cell, and no
// more cells than there are columns.
std::shared_ptr<NiceTable> TableOf(const std::vector<std::string>& columns,
                                   const std::vector<std::vector<std::string>>& rows) {
    const auto table = std::make_shared<NiceTable>();
    for (size_t i = 0; i < columns.size(); ++i)
        table->SetField(columns[i], FIELD_STRING, static_cast<int>(i));
    for (const auto& row : rows) {
        const auto record = table->CreateRecord(row[0]);
        for (size_t i = 1; i < row.size(); ++i) record->set(columns[i], row[i]);
    }
    return table;
}

// A bundle with one material, which needs others.
std::vector<uint8_t> BundleWithFooter(const std::string& asset, const std::vector<std::string>& needed) {
    // The layout is the bundle, then the count of needed bundles, their names, a table of material
    // and shader, and last the 64-bit size of the bundle. A reader starts from those last 8 bytes
    // to find where the footer begins.
    std::vector<uint8_t> bytes = engine::WriteBundle(
        {{asset, "Data", engine::CompileObjects(R"({ "class": "Material" })", asset, false).bytes}});
    DataBuffer footer(1);
    footer.write(static_cast<int32_t>(needed.size()));
    for (const std::string& name : needed) footer.writeString(name);
    // The row "nothing" names a material that the bundle doesn't hold.
    TableOf({"MATERIAL", "SHADER"}, {{asset, "Unlit"}, {"nothing", "Unlit"}})->serialize(footer);
    footer.write(static_cast<uint64_t>(bytes.size()));
    // The buffer may be larger than what was written, so only the bytes before the cursor are
    // taken.
    const auto end = std::as_const(footer).getData().first(static_cast<size_t>(footer.tell()));
    bytes.insert(bytes.end(), end.begin(), end.end());
    return bytes;
}

class ResourceManagerTest : public testing::Test {
  protected:
    // Member initializers run before the constructor's body, so the folder is known when
    // SetFolders is called.
    const std::string folder = testing::TempDir() + "resource_manager";

    ResourceManagerTest() {
        RegisterClientTypes();
        engine::Application::SetFolders(folder + "/content", folder + "/data");
    }
    ~ResourceManagerTest() override { engine::DeletePath(folder); }
    static std::string Path(const std::string& name) { return GameCommon::MakeGamePathFileName(name); }
};

TEST_F(ResourceManagerTest, ReadsAndWritesDataByName) {
    engine::ReplaceFile(folder + "/content/Resources/Config/Item.txt", std::string("packaged"));
    const auto read = [](const char* name, const char* type) {
        const auto resource = ResourceManager::Self()->GetResource(name, type);
        const auto data = resource ? resource->ReadData() : nullptr;
        return data ? std::string(data->getData().begin(), data->getData().end()) : "none";
    };
    // The Resources prefix, its case and the extension don't matter: all three names lead to the
    // one Item.txt.
    for (const char* name : {"Resources/Config/Item.txt", "resources/Config/Item", "Config/Item.png"}) {
        EXPECT_EQ(read(name, "ENGINE"), "packaged") << name;
    }
    EXPECT_EQ(read("Config/Item", "Files"), "none");

    const auto file = ResourceManager::Self()->GetResource("a.txt", "File");
    const std::string text = "0123456789";
    // Offset 2 and length 3 write "234". Offset 8 and length 3 would end at 11, behind the 10
    // bytes, so that call fails and the file keeps "234".
    EXPECT_TRUE(file->WriteData(engine::AsBytes(text), 2, 3));
    EXPECT_FALSE(file->WriteData(engine::AsBytes(text), 8, 3));
    EXPECT_EQ(read("a.txt", "file"), "234");
    const auto packaged = ResourceManager::Self()->GetResource("Config/Item", "engine");
    // Writing to a packaged resource throws, while a bad range above only returns false.
    EXPECT_THROW(packaged->WriteData(engine::AsBytes(text), 0, 1), std::logic_error);
}

TEST_F(ResourceManagerTest, FindsWhatAnUpdateHasBrought) {
    // No _result.list has been saved yet. Once there is one, its mTableIndex is returned instead.
    EXPECT_EQ(ResourceManager::GetResourcesMD5(), "d41d8cd98f00b204e9800998ecf8427e");
    EasyGenerateResourcesPack writer;
    const auto text = std::make_shared<DataBuffer>(1);
    text->_writeString("inside");
    writer.AppendResourceData("Lua/Main.lua", text);
    std::string error;
    std::shared_ptr<DataBuffer> pack;
    ASSERT_TRUE(writer.GeneratePack(Path("path_lua.pak"), error, pack, false));
    // The two bundles need each other, and one also needs "gone", which has no file. Loading has
    // to end all the same. Needed names come with or without the extension, and without the "and_"
    // of the file name.
    engine::ReplaceFile(Path("and_ui.bundle"),
                        BundleWithFooter("Assets/Resources/ui/red.mat", {"common.bundle"}));
    engine::ReplaceFile(Path("and_common.bundle"),
                        BundleWithFooter("Assets/Resources/common.mat", {"ui", "gone"}));
    const auto list = TableOf({"INDEX"}, {{"path_lua.pak"}, {"missing.pak"}});
    list->mTableIndex = "the list's digest";
    list->SaveBinary(Path("_result.list"));
    TableOf({"INDEX", "BUNDLE", "TYPE"}, {{"lua/main.lua", "path_lua.pak", "PAK"},
                                          {"lua/out.lua", "../path_lua.pak", "PAK"},
                                          {"ui/red", "and_ui.bundle", "BUNDLE"}})
        ->SaveBinary(Path("_resourceindex.list"));

    EXPECT_EQ(ResourceManager::GetResourcesMD5(), "the list's digest");
    EXPECT_TRUE(ResourceManager::HasUpdateResourcesFile("Path_lua.pak"));
    // The list names missing.pak, but being listed isn't enough without the file.
    EXPECT_FALSE(ResourceManager::HasUpdateResourcesFile("missing.pak"));
    const auto found = ResourceManager::LoadResourceFromPack("LUA/Main.lua");
    ASSERT_TRUE(found);
    // The cursor stands behind the 6 characters of "inside", so tell() gives the length.
    EXPECT_EQ(found->tell(), 6);
    // The index has this entry, but its pack path leads out of the folder, so nothing is loaded.
    EXPECT_FALSE(ResourceManager::LoadResourceFromPack("lua/out.lua"));
    EXPECT_TRUE(ResourceManager::DestoryPack("path_lua.pak"));
    EXPECT_FALSE(ResourceManager::DestoryPack("path_lua.pak"));

    const auto material = ResourceManager::LoadResFromBundleOrLocal<engine::Material>("UI/red", "mat");
    ASSERT_TRUE(material);
    ASSERT_TRUE(material->GetShader());
    // The compiled material names no shader; "Unlit" comes from the table in the footer.
    EXPECT_EQ(material->GetShader()->name, "Unlit");
    // Asking the bundle directly gives the same object, not a second copy.
    EXPECT_EQ(ResourceManager::LoadResFromBundle<engine::Material>("ui/red.mat", "ui"), material);
    EXPECT_TRUE(ResourceManager::DestoryBundle("common")) << "the two need each other";
    EXPECT_TRUE(ResourceManager::DestoryBundle("ui"));
    EXPECT_FALSE(ResourceManager::LoadBundle("../and_ui", false, false));
}

TEST_F(ResourceManagerTest, DamagedFootersAreNoticed) {
    const std::vector<uint8_t> sound = BundleWithFooter("Assets/Resources/a.mat", {"b"});
    // One of the last 59 bytes is inverted in each round. The result isn't checked, since some
    // damage may still leave a bundle that loads; the calls just have to return.
    for (size_t left = 1; left < 60; ++left) {
        std::vector<uint8_t> damaged = sound;
        damaged[damaged.size() - left] ^= 0xff;
        engine::ReplaceFile(Path("and_a.bundle"), damaged);
        ResourceManager::LoadBundle("a", false, true);
        // Unloading lets the next round read the new file instead of meeting the bundle of this
        // one.
        ResourceManager::DestoryBundle("a");
    }
    // Five bytes can't even hold the 8-byte size at the end.
    engine::ReplaceFile(Path("and_a.bundle"), std::string("short"));
    EXPECT_FALSE(ResourceManager::LoadBundle("a", false, true));
}

}  // namespace
