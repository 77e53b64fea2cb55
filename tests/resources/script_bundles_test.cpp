/*
 * Checks how loading and unloading prefabs opens and closes bundles, and in which order an object
 * pool hands out its elements. The fixture packs three small assets, starts a resource manager on
 * them and runs frames until it reports ready. Callbacks write into one shared text, from which a
 * test reads the order of the answers and what was found.
 */
#include <gtest/gtest.h>

#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "facade/object_pool.h"
#include "packed_content.h"
#include "resources/resource_manager.h"

namespace {

// Town and Farm both need Wood.
class ScriptBundlesTest : public testing::Test {
  protected:
    ScriptBundlesTest() {
        bool isReady = false;
        bundles->Initialize("StreamingAssets", [&] { isReady = true; });
        EXPECT_TRUE(FramesUntil([&] { return isReady; }));
    }
    ~ScriptBundlesTest() override { engine::World::Get().Clear(); }

    // Writes the name, a plus for an asset that came, a minus for a null one, and a space: House
    // found and Palace missing give "first+- ".
    Velder::ResourceManager::ObjectsLoaded Take(const std::string& who) {
        return [this, who](const std::vector<std::shared_ptr<engine::Asset>>& loaded) {
            told += who;
            for (const auto& asset : loaded) told += asset ? '+' : '-';
            told += ' ';
        };
    }
    // Sets the earlier answers aside, so that any text at all means that this load has answered,
    // and puts them back afterwards.
    void Load(const std::string& bundle, const std::string& asset) {
        const std::string before = std::exchange(told, "");
        bundles->LoadPrefab(bundle, asset, Take(bundle));
        EXPECT_TRUE(FramesUntil([&] { return !told.empty(); })) << bundle;
        told = before;
    }
    bool IsOpen(const std::string& bundle) const {
        return bundles->GetLoadedAssetBundle(*bundles->GetRealAssetPath(bundle)) != nullptr;
    }

    const PackedContent content{
        {{"Assets/Town/House.prefab.json", R"({ "MeshRenderer": { "materials": ["Assets/Wood/Oak.mat"] } })"},
         {"Assets/Farm/Barn.prefab.json", R"({ "MeshRenderer": { "materials": ["Assets/Wood/Oak.mat"] } })"},
         {"Assets/Wood/Oak.mat.json", R"({ "class": "Material" })"}}};
    Velder::ResourceManager* bundles =
        engine::SceneObject::Create("manager")->AddComponent<Velder::ResourceManager>();
    std::string told;
};

TEST_F(ScriptBundlesTest, RequestsAreServedInTheirOrderAndCounted) {
    bundles->LoadPrefab("assets_town", std::vector<std::string>{"House", "Palace"}, Take("first"));
    bundles->LoadPrefab("Assets_Town.resource", "House", Take("second"));
    // Neither of these callbacks may run: "nobody" would spoil the exact text awaited below.
    bundles->LoadPrefab("nowhere", "House", Take("nobody"));
    bundles->LoadPrefab("no/where", "House", Take("nobody"));
    EXPECT_TRUE(FramesUntil([&] { return told == "first+- second+ "; })) << told;
    // Both spellings count for the same bundle, and a list of two assets counts once: 1 + 1 = 2.
    EXPECT_EQ(bundles->GetLoadedAssetBundle(*bundles->GetRealAssetPath("assets_town"))->m_ReferencedCount, 2);
    EXPECT_EQ(bundles->GetRealAssetPath("UI/Login"), "ui/login.resource");
    bundles->UnloadAssetBundle("assets_town");
    EXPECT_TRUE(IsOpen("assets_town"));
    // Two loads need two unloads. The third has no load to match and must do no harm.
    bundles->UnloadAssetBundle("assets_town");
    bundles->UnloadAssetBundle("assets_town");
    EXPECT_FALSE(IsOpen("assets_town"));
    EXPECT_FALSE(IsOpen("assets_wood"));
}

TEST_F(ScriptBundlesTest, WhatOthersNeedStaysOpen) {
    Load("assets_town", "House");
    Load("assets_farm", "Barn");
    // Wood was opened for the others, so unloading it by name mustn't close it while Farm needs
    // it.
    bundles->UnloadAssetBundle("assets_wood");
    bundles->UnloadAssetBundle("assets_town");
    EXPECT_FALSE(IsOpen("assets_town"));
    EXPECT_TRUE(IsOpen("assets_farm"));
    EXPECT_TRUE(IsOpen("assets_wood"));
    bundles->UnloadAssetBundle("assets_farm");
    EXPECT_FALSE(IsOpen("assets_wood"));
    Load("assets_farm", "Barn");
    EXPECT_TRUE(IsOpen("assets_wood"));
}

TEST(ObjectPoolTest, TheOneGivenBackLastComesFirstAndNeverTwice) {
    int taken = 0, given = 0;
    Velder::ObjectPool<std::string> pool([&](const auto&) { ++taken; }, [&](const auto&) { ++given; });
    EXPECT_EQ(pool.Get(), nullptr);
    // An empty pool gives null and makes nothing, so the test states the total itself.
    pool.countAll = 2;
    const auto first = std::make_shared<std::string>("first"),
               second = std::make_shared<std::string>("second");
    // The second release of the same element is ignored: 2 lie inactive and the callback has run
    // twice, not 3 times.
    for (const auto& element : {first, second, second}) pool.Release(element);
    EXPECT_EQ(pool.CountInactive(), 2);
    EXPECT_EQ(pool.Get(), second);
    EXPECT_EQ(pool.Get(), first);
    EXPECT_EQ(pool.CountActive(), 2);
    EXPECT_EQ(taken, 2);
    EXPECT_EQ(given, 2);
}

}  // namespace
