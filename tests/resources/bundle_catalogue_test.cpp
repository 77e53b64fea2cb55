/*
 * Checks how a BundleFileGroup is filled from JSON text, by hand and from a bundle manifest, and
 * what it then answers about bundle names. The tests built on ManifestTest write a real bundle
 * file into the temporary folder and load it at once or as a routine. The manifest pointer is
 * static, so a group that loaded nothing itself can still answer about dependencies, and the
 * fixture has to reset it before a test.
 */
#include "resources/bundle_catalogue.h"

#include <gtest/gtest.h>

#include "engine/asset/bundle_file.h"
#include "engine/asset/object_compiler.h"
#include "engine/base/file.h"
#include "engine/base/format.h"
#include "engine/base/worker.h"
#include "engine/engine_types.h"
#include "engine/frame.h"
#include "engine/reflect/json.h"
#include "engine/scene/world.h"

namespace {

// ToFile must give back exactly this text, so the order of the fields and the absence of spaces
// matter.
constexpr const char* oneRecord =
    R"({"infoArray":[{"name":"lua","md5":"00112233445566778899aabbccddeeff","isLua":true,"isShader":false,)"
    R"("isInAddonPackage":false,"originalName":"","fileSize":5}]})";

TEST(BundleCatalogue, IsReadAndWrittenAsText) {
    const auto group = BundleFileGroup::FromString(oneRecord);
    ASSERT_TRUE(group);
    EXPECT_EQ(group->FindFile("lua")->MakeFileNameWithMD5(), "lua_00112233445566778899aabbccddeeff.resource");
    EXPECT_EQ(group->GetLuaBundleNamesWithMD5().size(), 1u);
    EXPECT_TRUE(group->ContainsBundleWithMD5("lua_00112233445566778899aabbccddeeff.resource"));
    EXPECT_EQ(group->MakeFileNameWithMD5("other"), "other");
    // The records aren't kept in infoArray after reading: ListSize and FindFile know them while
    // the array is empty, both before and after ToFile.
    EXPECT_TRUE(group->infoArray.empty());

    const std::string path = testing::TempDir() + "catalogue.txt";
    group->ToFile(path);
    EXPECT_EQ(engine::ReadFile(path), oneRecord);
    EXPECT_TRUE(group->infoArray.empty());
    EXPECT_EQ(BundleFileGroup::FromFile(path)->ListSize(), 1);
    std::remove(path.c_str());
    EXPECT_FALSE(BundleFileGroup::FromFile(path));

    EXPECT_FALSE(BundleFileGroup::FromString("{"));
    // A name that comes twice or climbs out of its folder refuses the whole text. So does such an
    // md5, since it becomes part of the file name, here a_/../../b.resource.
    EXPECT_FALSE(BundleFileGroup::FromString(R"({"infoArray":[{"name":"a"},{"name":"a"}]})"));
    EXPECT_FALSE(BundleFileGroup::FromString(R"({"infoArray":[{"name":"../a"}]})"));
    EXPECT_FALSE(BundleFileGroup::FromString(R"({"infoArray":[{"name":"a","md5":"/../../b"}]})"));
}

TEST(BundleCatalogue, MarksByLowerCaseName) {
    BundleFileGroup group;
    EXPECT_TRUE(group.AddMD5("shaders", "12"));
    // The first md5 stays when a name is added again, so the file further down is
    // shaders_12.resource.
    EXPECT_FALSE(group.AddMD5("shaders", "34"));
    EXPECT_TRUE(group.MarkShaderBundle("Shaders"));
    EXPECT_TRUE(group.MarkInAddonPackage("shaders"));
    EXPECT_FALSE(group.MarkLuaBundle("lua"));
    EXPECT_TRUE(group.IsShaderBundle("shaders_12.resource"));
    EXPECT_TRUE(group.IsInAddonPackage("shaders"));
    // The comma has RetrieveArray run before ToJson reads the same group, so that the records are
    // in the array that gets written.
    const auto read = BundleFileGroup::FromString(engine::ToJson((group.RetrieveArray(), group)));
    EXPECT_TRUE(read->FindFile("shaders")->isShader);
    EXPECT_FALSE(read->IsShaderBundle("shaders_12.resource")) << "a catalogue from text can't tell";
}

class ManifestTest : public testing::Test {
  protected:
    ManifestTest() {
        engine::RegisterEngineTypes();
        BundleFileGroup::manifest = nullptr;
    }
    ~ManifestTest() override {
        engine::World::Get().Clear();
        std::remove(path.c_str());
    }

    // The shader bundle, then others, each depending on the one before.
    void Write(int count) {
        engine::AssetBundleManifest manifest;
        for (int i = 0; i < count; ++i) {
            auto& bundle = manifest.bundles.emplace_back();
            bundle.hash.low = static_cast<uint64_t>(i);
            const std::string name = i == 0 ? "shaders" : engine::Format("b{0}", i);
            bundle.name = engine::Format("{0}_{1}.resource", name, bundle.hash.Text());
            if (i > 0) bundle.dependencies = {i - 1};
        }
        // The last bundle gives up its name but keeps its dependency, so with four bundles
        // odd.resource leads to b2, b1 and shaders.
        manifest.bundles.back().name = "odd.resource";
        engine::ReplaceFile(
            path, engine::WriteBundle({{"AssetBundleManifest", "Data", engine::PackPlainAsset(manifest)}}));
    }

    const std::string path = testing::TempDir() + "StreamingAssets";
};

TEST_F(ManifestTest, FillsACatalogueAndServesAllOfThem) {
    Write(4);
    BundleFileGroup group, other;
    EXPECT_FALSE(group.GetDirectDependencies("odd.resource"));
    EXPECT_FALSE(group.LoadManifest(path, "Other"));
    EXPECT_FALSE(group.LoadManifest(path + "x", "AssetBundleManifest"));
    ASSERT_TRUE(group.LoadManifest(path, "AssetBundleManifest"));
    EXPECT_EQ(group.ListSize(), 4);
    const std::string shaders = "shaders_00000000000000000000000000000000.resource";
    EXPECT_TRUE(group.IsShaderBundle(shaders));
    EXPECT_TRUE(group.FindFile("odd.resource")) << "a name without its hash stays as it is";
    EXPECT_TRUE(group.ContainsBundleWithMD5("odd.resource"));
    EXPECT_EQ(other.GetDirectDependencies(group.MakeFileNameWithMD5("b1")), std::vector{shaders});
    EXPECT_EQ(other.GetAllDependencies("odd.resource")->size(), 3u);
}

// The path is a copy held by the coroutine, but the group is a reference and must outlive the
// routine.
engine::Routine Load(BundleFileGroup& group, std::string path) {
    EXPECT_TRUE(co_await group.AsnycLoadManifest(path, "AssetBundleManifest"));
}

TEST_F(ManifestTest, FillsInSlicesInTheBackground) {
    engine::Component* host = engine::SceneObject::Create("host")->GetTransform();
    const auto frames = [&](int count) {
        Write(count);
        BundleFileGroup group;
        const engine::RoutineHandle load = host->StartRoutine(Load(group, path));
        engine::StopWorkers();
        int used = 0;
        while (load.IsRunning() && used < 10) {
            engine::RunFrame(0.1);
            ++used;
        }
        EXPECT_EQ(group.ListSize(), count);
        return used;
    };
    // A slice is 800 bundles and a frame passes after each full one, even when nothing follows:
    // 799 need no extra frame, 800 one and 1600 two.
    const int fewest = frames(799);
    EXPECT_EQ(frames(800), fewest + 1);
    EXPECT_EQ(frames(1600), fewest + 2);
}

}  // namespace
