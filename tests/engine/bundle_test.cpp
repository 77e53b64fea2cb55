/*
 * Packs small assets into bundles in memory, opens them from files, zip packages or plain bytes,
 * and checks what loading gives back. WriteBundle turns a list of contents into bytes, and
 * AssetBundle makes assets of them again, either at once or through requests that are answered in
 * a later frame. Open bundles know of each other, so an asset in one can refer to an asset in
 * another and scenes are found without naming a bundle. The manifest at the end is itself loaded
 * from a bundle and then used without it.
 */
#include <filesystem>
#include <gtest/gtest.h>
#include <zip.h>

#include "engine/asset/asset_bundle.h"
#include "engine/asset/asset_bundle_manifest.h"
#include "engine/asset/object_compiler.h"
#include "engine/base/worker.h"
#include "engine/engine_types.h"
#include "engine/frame.h"
#include "engine/reflect/json.h"
#include "engine/scene/template.h"

namespace {

using namespace engine;
namespace fs = std::filesystem;

std::vector<uint8_t> Bytes(std::string_view text) {
    return {text.begin(), text.end()};
}

// Holds nothing but a reference, so loading one makes the loader look for a second asset.
class Pointer : public Asset {
    TARN_TYPE(Pointer, Asset, "Test.Pointer")
  public:
    static void Describe(TypeBuilder<Pointer>& type) { type.Field("target", &Pointer::target); }
    std::shared_ptr<Asset> target;
};

class BundleTest : public testing::Test {
  protected:
    BundleTest() {
        RegisterEngineTypes();
        fs::create_directories(folder);
    }
    ~BundleTest() override { fs::remove_all(folder); }

    std::string Write(const std::string& name, const std::vector<uint8_t>& bytes) const {
        EXPECT_TRUE(ReplaceFile(folder + "/" + name, bytes));
        return folder + "/" + name;
    }

    const std::string folder = testing::TempDir() + "bundles";
    // One short entry, one of 5000 equal bytes that is worth compressing, and one without any
    // bytes.
    const std::vector<uint8_t> texts =
        WriteBundle({{"Assets/Lua/Main.lua.bytes", "Text", Bytes("return 1")},
                     {"Assets/Lua/Big.txt", "Text", Bytes(std::string(5000, 'x'))},
                     {"Assets/Lua/Empty.txt", "Text", {}}});
};

// A name stands in front of its data in a zip, so names of one, two and three letters make the
// stored copies begin at different offsets.
TEST_F(BundleTest, IsReadInPlaceWhereverItBeginsInThePackage) {
    const std::string package = folder + "/app.apk";
    // libzip reads the buffers only in zip_close, and the last argument of zip_source_buffer
    // leaves them with the caller, so the bytes must live until then.
    zip_t* archive = zip_open(package.c_str(), ZIP_CREATE, nullptr);
    for (const std::string name : {"a", "ab", "abc", "packed"}) {
        const auto at =
            zip_file_add(archive, name.c_str(), zip_source_buffer(archive, texts.data(), texts.size(), 0), 0);
        const auto method = name == "packed" ? ZIP_CM_DEFLATE : ZIP_CM_STORE;
        zip_set_file_compression(archive, static_cast<zip_uint64_t>(at), method, 0);
    }
    ASSERT_EQ(zip_close(archive), 0);
    for (const std::string name : {"a", "ab", "abc", "packed"}) {
        const std::string address = "jar:file://" + package + "!" + name;
        std::string error;
        const auto first = FileView::Open(address, error), second = FileView::Open(address, error);
        // Two views of a stored entry show the same memory. A deflated one has to be unpacked,
        // which gives each view a buffer of its own.
        EXPECT_EQ(first->Bytes().data() == second->Bytes().data(), name != "packed") << name;
        const auto bundle = AssetBundle::Open(address);
        ASSERT_TRUE(bundle) << name;
        EXPECT_EQ(bundle->LoadAll().size(), 3u);
        EXPECT_EQ(bundle->Load<TextAsset>("Main.lua.bytes")->Text(), "return 1");
    }
}

TEST_F(BundleTest, HandsOutWhatWasPutIn) {
    EXPECT_LT(texts.size(), 1000u) << "large repetitive entries are compressed";
    // The order in which contents are given doesn't change the bytes.
    EXPECT_EQ(texts, WriteBundle({{"Assets/Lua/Empty.txt", "Text", {}},
                                  {"Assets/Lua/Big.txt", "Text", Bytes(std::string(5000, 'x'))},
                                  {"Assets/Lua/Main.lua.bytes", "Text", Bytes("return 1")}}));
    const std::string path = Write("texts", texts);
    const auto bundle = AssetBundle::Open(path);
    const auto again = AssetBundle::Open(path);
    ASSERT_TRUE(bundle && again);
    EXPECT_EQ(bundle->AssetNames(), (std::vector<std::string>{"assets/lua/big.txt", "assets/lua/empty.txt",
                                                              "assets/lua/main.lua.bytes"}));
    const auto main = bundle->Load<TextAsset>("ASSETS/lua/main.lua.bytes");
    ASSERT_TRUE(main);
    EXPECT_EQ(main->Text(), "return 1");
    EXPECT_EQ(reinterpret_cast<uintptr_t>(main->Bytes().data()) % 16, 0u);
    // A file name without its folder and last extension is enough, and as long as the asset lives
    // the bundle hands out the same object.
    EXPECT_EQ(bundle->Load("main.lua"), main);
    EXPECT_EQ(bundle->Load<TextAsset>("Assets/Lua/Big.txt")->Text(), std::string(5000, 'x'));
    EXPECT_EQ(bundle->LoadAll().size(), 3u);
    EXPECT_FALSE(bundle->Load("Assets/Lua/None.txt"));
    // Asking for the wrong type gives null, even though the name exists.
    EXPECT_FALSE(bundle->Load<Template>("Assets/Lua/Main.lua.bytes"));
    EXPECT_FALSE(bundle->HoldsScenes());

    const Ref<Asset> ref = main.get();
    // The second bundle makes an object of its own, although the first one's is still held. The
    // returned pointer dies at the end of this statement and the object with it, which the Ref
    // notices.
    const Ref<Asset> other = again->Load("main.lua").get();
    EXPECT_FALSE(other) << "nobody holds it";
    // Unloading with true empties every Ref to the asset, even while a shared pointer keeps its
    // bytes readable.
    bundle->Unload(true);
    EXPECT_FALSE(ref);
    EXPECT_EQ(main->Text(), "return 1") << "whoever holds an asset may go on reading it";
    EXPECT_FALSE(bundle->Load("main.lua"));
    EXPECT_TRUE(again->Load("main.lua"));
}

TEST_F(BundleTest, WorksInTheBackground) {
    const AssetRequestPtr opening = AssetBundle::OpenAsync(Write("texts", texts));
    const AssetRequestPtr missing = AssetBundle::OpenAsync(folder + "/none");
    StopWorkers();
    // The work in the background is over by now, but the answer is given in RunFrame, so nothing
    // is done before the next frame.
    EXPECT_FALSE(opening->isDone);
    RunFrame(0.1);
    EXPECT_TRUE(missing->isDone);
    EXPECT_FALSE(missing->Result<AssetBundle>());
    auto bundle = opening->Result<AssetBundle>();
    ASSERT_TRUE(bundle);
    const AssetRequestPtr one = bundle->LoadAsync("main.lua"), all = bundle->LoadAllAsync();
    const AssetRequestPtr none = bundle->LoadAsync("other");
    StopWorkers();
    RunFrame(0.1);
    EXPECT_EQ(one->Result<TextAsset>()->Text(), "return 1");
    EXPECT_EQ(all->results.size(), 3u);
    EXPECT_TRUE(none->isDone && none->results.empty());

    // The bundle is unloaded between the question and the answer, so the request ends with no
    // results instead of staying open.
    const AssetRequestPtr late = bundle->LoadAsync("main.lua");
    bundle->Unload(false);
    StopWorkers();
    RunFrame(0.1);
    EXPECT_TRUE(late->isDone && late->results.empty()) << "a load always answers";
}

TEST_F(BundleTest, ADamagedFileGivesNone) {
    EXPECT_FALSE(AssetBundle::Open(folder));
    EXPECT_FALSE(AssetBundle::Open(folder + "/none"));
    EXPECT_FALSE(AssetBundle::Open(Write("empty", {})));
    // Each length is shorter than the whole, from 0 on in steps of 7, so no cut can be a complete
    // bundle.
    for (size_t size = 0; size < texts.size(); size += 7) {
        const std::vector<uint8_t> cut(texts.begin(), texts.begin() + static_cast<long>(size));
        EXPECT_FALSE(AssetBundle::FromMemory(cut, "cut"));
    }
    // An altered byte is noticed when the bundle is opened or when the asset is read, wherever it isn't
    // padding.
    size_t unnoticed = 0;
    // Flips one bit of one byte at a time. An alteration counts as unnoticed only if the bundle
    // opens and all three assets still load; fewer than 64 may do so.
    for (size_t i = 0; i < texts.size(); ++i) {
        std::vector<uint8_t> altered = texts;
        altered[i] ^= 0x10;
        const auto bundle = AssetBundle::FromMemory(altered, "altered");
        if (bundle && bundle->LoadAll().size() == 3) ++unnoticed;
    }
    EXPECT_LT(unnoticed, 4 * 16u);
}

TEST_F(BundleTest, AssetsFindOthersInOpenBundles) {
    RegisterTypes<Pointer>();
    const auto pointer = [](const std::string& path, const std::string& target) {
        const std::string source = R"({ "class": "Pointer", "target": ")" + target + "\" }";
        return BundleContent{path, "Data", CompileObjects(source, path, false).bytes};
    };
    const auto first = AssetBundle::FromMemory(WriteBundle({pointer("A/1", "Assets/Lua/main.lua.bytes"),
                                                            pointer("A/2", "a/3"), pointer("A/3", "a/2")}),
                                               "first");
    // The failure isn't remembered: the same name loads below, as soon as the bundle with its
    // target is open.
    EXPECT_FALSE(first->Load("A/1")) << "the other bundle isn't open";
    const auto second = AssetBundle::FromMemory(texts, "second");
    const auto one = first->Load<Pointer>("A/1");
    ASSERT_TRUE(one);
    // The reference leads to the very object that the other bundle hands out, not to a copy.
    EXPECT_EQ(one->target, second->Load("main.lua"));
    // A/2 needs A/3, which needs A/2 again. Such a circle gives null instead of loading without
    // end.
    EXPECT_FALSE(first->Load("A/2")) << "it needs itself";
}

TEST_F(BundleTest, ScenesAreFoundByName) {
    const auto bundle = AssetBundle::FromMemory(
        WriteBundle({{"Assets/A/level.scene", "Scene", CompileObjects("{}", "level.scene", true).bytes}}),
        "scenes");
    ASSERT_TRUE(bundle);
    EXPECT_TRUE(bundle->HoldsScenes());
    // The search goes through the open bundles and takes the file name without folder, extension
    // or case. The bundle must therefore still be held here.
    const auto scene = AssetBundle::FindScene("Level");
    ASSERT_TRUE(scene);
    EXPECT_EQ(scene->name, "Assets/A/level.scene");
    EXPECT_FALSE(AssetBundle::FindScene("other"));
}

TEST(AssetBundleManifest, ListsDependenciesInOrderAndOutlivesItsBundle) {
    RegisterEngineTypes();
    // Dependencies are positions in the list, counted from 0: a needs b, b needs c and d, and c
    // needs b again. The 99 lies beyond the four bundles and is dropped.
    const std::string source = R"({ "class": "AssetBundleManifest", "bundles": [
        { "name": "a", "hash": [1, 18446744073709551615], "dependencies": [1] },
        { "name": "b", "dependencies": [2, 3, 99] }, { "name": "c", "dependencies": [1], "hasVariant": true },
        { "name": "d" } ] })";
    auto bundle = AssetBundle::FromMemory(
        WriteBundle({{"AssetBundleManifest", "Data", CompileObjects(source, "m", false).bytes}}),
        "StreamingAssets");
    ASSERT_TRUE(bundle);
    const auto manifest = bundle->Load<AssetBundleManifest>("AssetBundleManifest");
    bundle->Unload(false);
    bundle = nullptr;
    ASSERT_TRUE(manifest);
    using Names = std::vector<std::string>;
    EXPECT_EQ(manifest->GetAllAssetBundles(), (Names{"a", "b", "c", "d"}));
    EXPECT_EQ(manifest->GetAllAssetBundlesWithVariant(), Names{"c"});
    EXPECT_EQ(manifest->GetDirectDependencies("b"), (Names{"c", "d"}));
    // What is needed comes before what needs it. From a the way leads to b, then to c, whose way
    // back to b is cut as b is under way; so c, d and b are listed in this order, without a
    // itself.
    EXPECT_EQ(manifest->GetAllDependencies("a"), (Names{"c", "d", "b"}));
    EXPECT_EQ(manifest->GetAllDependencies("none"), Names{});
    // Sixteen hexadecimal digits for each of the two numbers, the first number in front, with
    // leading zeros kept.
    const std::string text = "0000000000000001ffffffffffffffff";
    EXPECT_EQ(manifest->GetAssetBundleHash("a").Text(), text);
    EXPECT_EQ(Hash128::Parse(text), manifest->GetAssetBundleHash("a"));
    EXPECT_FALSE(Hash128::Parse(text.substr(1)));
    // A sign in place of the first digit keeps the length at 32, so length alone can't be what
    // refuses it.
    EXPECT_FALSE(Hash128::Parse("-" + text.substr(1)));
}

}  // namespace
