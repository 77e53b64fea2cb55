/*
 * Checks how assets are asked for, shared, pooled and given back. The bundle centre reads a small
 * packed content, the asset centre hands out references to what is in it, the pool centre makes
 * instances of prefabs, and a wrapper turns all that into plain numbers. What isn't loaded yet
 * arrives through callbacks in later frames, so the tests run frames until enough has come; what
 * is loaded already is told before the query returns. Each test notes who was told and counts what
 * is still active.
 */
#include "resources/asset_center.h"

#include <gtest/gtest.h>

#include "data/env_var.h"
#include "engine/asset/asset_loader.h"
#include "engine/scene/world.h"
#include "facade/manager_names.h"
#include "packed_content.h"
#include "resources/asset_center_wrapper.h"
#include "resources/pool_center.h"
#include "resources/vosk_bundle_center.h"
#include "start/game_state_manager.h"

namespace {

// The bundle centre with some content, and the asset centre in front of it.
class AssetCenterTest : public testing::Test {
  protected:
    // The bundle centre must have finished its Init before a test asks for anything, so frames run
    // until its progress is 1.
    AssetCenterTest() {
        start->AddComponent<GameStateManager>();
        bundles = start->AddComponent<VoskBundleCenter>();
        assets = start->AddComponent<AssetCenter>();
        pools = start->AddComponent<PoolCenter>();
        bundles->StartRoutine(bundles->Init());
        EXPECT_TRUE(FramesUntil([this] { return bundles->InitProgress() == 1; }));
        bundles->onAssetDelivered.Add(
            [this](const std::string&, double, int count) { delivered.push_back(count); });
    }
    // Clears the world while the members still exist, since the callback given to the bundle
    // centre writes into delivered.
    ~AssetCenterTest() override { engine::World::Get().Clear(); }

    // Makes a callback that notes who was told what: "a:hello" for a text, "a:other" for another
    // asset and "a:none" for null. The cast gives null in both of the latter cases, so the asset
    // itself decides between them.
    LoadSsetCallback Note(const std::string& who) {
        return [this, who](const std::shared_ptr<engine::Asset>& asset) {
            const auto text = std::dynamic_pointer_cast<engine::TextAsset>(asset);
            told.push_back(who + ":" + (text ? std::string(text->Text()) : asset ? "other" : "none"));
        };
    }
    using Texts = std::vector<std::string>;

    // Declared before the components are made, as they read it. The scene and the prefab are
    // stored with .json at the end but asked for without it. The tree's layer 5 is what the pool
    // test looks for in its instances.
    const PackedContent content{{{"Assets/Words/a.txt", "hello"},
                                 {"Assets/Words/b.txt", "bye"},
                                 {"Assets/Lua/Main.lua", "return 1"},
                                 {"Assets/Level/Town.scene.json", "{}"},
                                 {"Assets/Models/Tree.prefab.json", R"({ "layer": 5 })"}}};
    engine::SceneObject* start = engine::SceneObject::Create("Start");
    VoskBundleCenter* bundles;
    AssetCenter* assets;
    PoolCenter* pools;
    Texts told;
    std::vector<int> delivered;
    const std::string words = "Assets/Words/a.txt", tree = "Assets/Models/Tree.prefab";
};

// Four queries share one asset: one asks again from its callback and throws, one is released
// before anything has come.
TEST_F(AssetCenterTest, EverybodyWhoAsksHearsOnceAndAllMustLetGo) {
    PoolRef<AssetRef> late;
    // The new query is made while the first one is being answered, and the exception after it must
    // not keep the others from being told.
    const LoadSsetCallback askAgain = [&](const std::shared_ptr<engine::Asset>&) {
        late = assets->QueryAsset(words, Note("late"));
        throw std::runtime_error("nobody else suffers from that");
    };
    const PoolRef<AssetRef> first = assets->QueryAsset(words, askAgain);
    const PoolRef<AssetRef> second = assets->QueryAsset(words, Note("second"));
    const PoolRef<AssetRef> gone = assets->QueryAsset(words, Note("gone"));
    gone->Release();
    // Nothing is told within the query as long as the asset isn't loaded.
    EXPECT_TRUE(told.empty());
    EXPECT_TRUE(FramesUntil([&] { return told.size() == 2; }));
    // "late" comes before "second", because the asset is there by then and the inner query is
    // answered on the spot. "gone" was released in time and isn't told at all.
    EXPECT_EQ(told, (Texts{"late:hello", "second:hello"}));
    // One delivery for all of them, not one for each query.
    EXPECT_EQ(delivered, std::vector{3});
    EXPECT_EQ(assets->ActiveAssetNumber(), 1);

    first->Release();
    second->Release();
    // Two have let go, but the third reference still holds the asset.
    EXPECT_TRUE(late->Loaded());
    EXPECT_EQ(assets->ActiveAssetNumber(), 1);
    late->Release();
    // A reference turns false once its handle has been released. The asset is then no longer
    // active, though the centre still counts it in its total.
    EXPECT_FALSE(late);
    EXPECT_EQ(assets->ActiveAssetNumber(), 0);
    EXPECT_EQ(assets->TotalAssetNumber(), 1);
    // The bundle isn't let go within the release itself, so frames are run until it is.
    EXPECT_TRUE(FramesUntil([&] { return bundles->ActiveBundleNumber() == 0; })) << "its bundle goes, too";

    told.clear();
    // Loads within the call; no frame runs between this line and the check.
    const PoolRef<AssetRef> again = assets->QueryAssetImmediate(words);
    EXPECT_TRUE(again->Loaded());
    assets->QueryAsset(words, Note("known"));
    EXPECT_EQ(told, (Texts{"known:hello"})) << "before the query returns";
}

// All three callbacks must come, also for what doesn't exist, or somebody would wait for ever.
TEST_F(AssetCenterTest, WhatCantBeHadIsToldAsNone) {
    const PoolRef<AssetRef> scene = assets->QueryAsset("Assets/Level/Town.scene", Note("scene"));
    const PoolRef<AssetRef> missing = assets->QueryAsset("Assets/Words/none.txt", Note("missing"));
    const PoolRef<AssetRef> noScene = assets->QueryAsset("Assets/Level/None.scene", Note("no scene"));
    EXPECT_TRUE(FramesUntil([&] { return told.size() == 3; }));
    EXPECT_TRUE(scene->Loaded()) << "though it is no object";
    EXPECT_FALSE(missing->Loaded());
    EXPECT_FALSE(noScene->Loaded());
    // Even here a reference is returned, which says that nothing was loaded; it isn't null.
    EXPECT_FALSE(assets->QueryAssetImmediate("Assets/Words/none.txt")->Loaded());
}

TEST_F(AssetCenterTest, WhatNobodyWantsAnyMoreIsntKept) {
    const PoolRef<AssetRef> other = assets->QueryAsset("Assets/Words/b.txt", Note("other"));
    bool isThere = false;
    // Releases the other reference from inside a callback, while the delivery of their common
    // bundle is under way.
    const PoolRef<AssetRef> first = assets->QueryAsset(words, [&](const std::shared_ptr<engine::Asset>&) {
        isThere = true;
        other->Release();  // it is the next one of the same bundle
    });
    EXPECT_TRUE(FramesUntil([&] { return isThere; }));
    // The other one's callback must not run any more, although its bundle has been loaded.
    EXPECT_TRUE(told.empty());
    EXPECT_EQ(assets->ActiveAssetNumber(), 1);
    // The centre is emptied while first is still held, so the release after it meets a centre that
    // has nothing left.
    assets->DestroyNow();
    first->Release();
}

TEST_F(AssetCenterTest, TuningValuesSetTheOrder) {
    EnvVar& tuning = *start->AddComponent<EnvVar>();
    tuning.AssetPriorityMost = {"A/", "B/", "C/"};
    tuning.AssetPriorityLeast = {"X/", "B/", "Y/"};
    // With three entries, the first of the most wanted gets 3 and the last 1; the first of the
    // least wanted gets -3 and the last -1. B/ is in both lists and gets 2, not -2, so the most
    // wanted list wins. What is in neither gets 0.
    const std::pair<const char*, int> cases[] = {{"A/1", 3}, {"B/1", 2},  {"C/1", 1},
                                                 {"D/1", 0}, {"X/1", -3}, {"Y/1", -1}};
    for (const auto& [path, priority] : cases)
        EXPECT_EQ(AssetCenter::PriorityOf(path, tuning), priority) << path;

    tuning.DefualtPoolCacheSize = 30;
    tuning.SpecPoolCacheSize = {{"A/", 5}, {"A/Big/", 100}, {"B/", 100}};
    // A tenth of the cache size is made in advance, but at least one: 100 gives 10, the default 30
    // gives 3, and 5 gives 1. A/Big/1 fits two entries and takes the first, A/ with 5, though the
    // second is longer. Culling starts above twice that number.
    const std::pair<const char*, int> sizes[] = {{"A/Big/1", 1}, {"B/1", 10}, {"C/1", 3}};
    for (const auto& [path, preload] : sizes) {
        const auto settings = PoolPrefab::SettingsFor(path, &tuning);
        EXPECT_EQ(settings.preloadAmount, preload) << path;
        EXPECT_EQ(settings.cullAbove, 2 * preload) << path;
    }
}

TEST_F(AssetCenterTest, PooledInstancesComeInTheOrderOfTheRequests) {
    PoolGroup* effects = pools->QueryGroup(PoolCenter::Group::Effect);
    std::vector<PoolInsRef*> got;
    std::set<engine::Transform*> instances;
    const InstantiateCallback take = [&](PoolInsRef* handle, engine::Transform* instance) {
        got.push_back(handle);
        instances.insert(instance);
        EXPECT_EQ(instance->Owner()->Layer(), 5);
    };
    // The one in the middle is released before the prefab has come, so only the outer two get an
    // instance, in the order in which they asked.
    const PoolRef<PoolInsRef> first = effects->CreateRef(tree, take), gone = effects->CreateRef(tree, take),
                              second = effects->CreateRef(tree, take);
    gone->Release();
    EXPECT_TRUE(FramesUntil([&] { return got.size() == 2; }));
    EXPECT_EQ(got, (std::vector{first.Get(), second.Get()}));
    EXPECT_EQ(instances.size(), 2u);
    EXPECT_EQ(first->AssetName(), tree);

    const InstantiateCallback letGo = [](PoolInsRef* handle, engine::Transform*) { handle->Release(); };
    // The prefab is loaded now, so the callback runs within the call and releases the handle, and
    // the reference that comes back is already empty.
    EXPECT_FALSE(effects->CreateRef(tree, letGo));
    // Keeps the bare pointer, because the reference turns empty with the first release and
    // couldn't be used for the second, which must change nothing.
    PoolInsRef* const old = first.Get();
    old->Release();
    old->Release();
    // The set stays at two only if this takes the very instance that old gave back, as the one
    // from letGo was never noted in it.
    effects->CreateRef(tree, take);
    EXPECT_EQ(instances.size(), 2u) << "what came back is used again";
}

TEST_F(AssetCenterTest, AHandleHoldsOneInstanceAndOutlivesItsPool) {
    PoolGroup* windows = pools->QueryGroup(PoolCenter::Group::UI);
    // These references turn false when their object is destroyed, which is how the test sees what
    // is left.
    std::vector<engine::Ref<engine::Transform>> instances;
    const InstantiateCallback take = [&](PoolInsRef*, engine::Transform* instance) {
        instances.emplace_back(instance);
    };
    PoolInsRef* const handle = PoolCenter::CreateEmptyRef();
    // The same handle is loaded twice before anything has come, and only one instance may be made
    // for it.
    windows->LoadRef(handle, tree, take);
    windows->LoadRef(handle, tree, take);
    EXPECT_TRUE(FramesUntil([&] { return !instances.empty(); }));
    EXPECT_EQ(instances.size(), 1u);

    windows->DestroyPool();
    const PoolRef<PoolInsRef> shown = windows->CreateRef(tree, take);
    // Carries out the destruction that has only been marked so far; without it the first instance
    // would still seem to be there.
    engine::World::Get().DestroyMarked();
    ASSERT_EQ(instances.size(), 2u);
    EXPECT_FALSE(instances[0]);
    ASSERT_TRUE(instances[1]) << "it is in the group's next pool";
    // The pool behind this handle is gone by now, and the release must cope with that.
    handle->Release();
    windows->LoadRef(handle, tree, take);
    EXPECT_EQ(instances.size(), 2u) << "a handle that was given back is no longer the caller's";

    // Moved away from its pool, the instance wouldn't go with the pool's own object. It must be
    // destroyed all the same once the pools are gone and its handle is released.
    instances[1]->Owner()->SetParent(start);
    pools->DestroyNow();
    shown->Release();
    engine::World::Get().DestroyMarked();
    EXPECT_FALSE(instances[1]);
}

// For each group one instance stays in use and another is given back at once, then the scene is
// left.
TEST_F(AssetCenterTest, LeavingASceneDestroysWhatIsIdleButForTheHud) {
    int idle[2] = {}, place = 0;
    for (const auto group : {PoolCenter::Group::Effect, PoolCenter::Group::Hud}) {
        PoolRef<PoolInsRef> used;
        pools->QueryGroup(group)->CreateRef(tree,
                                            [&](PoolInsRef* handle, engine::Transform*) { used = handle; });
        EXPECT_TRUE(FramesUntil([&] { return static_cast<bool>(used); }));
        pools->QueryGroup(group)->CreateRef(
            tree, [](PoolInsRef* handle, engine::Transform*) { handle->Release(); });
        AppFacade::Instance()->SendMessageCommand("LeaveScene");
        EXPECT_TRUE(used->Transform()) << "it is in use";
        // The instance in use is a child of the pool's object as well and is taken off. What
        // remains is idle: none for the effects, at least one for the HUD.
        idle[place++] = static_cast<int>(pools->QueryGroup(group)->PoolImp()->Owner()->Children().size()) - 1;
    }
    EXPECT_EQ(idle[0], 0);
    EXPECT_GT(idle[1], 0);
}

class AssetHandleTest : public AssetCenterTest {
  protected:
    // The base class has made the pool centre by now. The destructor takes it out again before the
    // base class clears the world, so the facade never keeps a pointer to a destroyed one.
    AssetHandleTest() { AppFacade::Instance()->AddManager(Vosk::ManagerName::PoolCenter, pools); }
    ~AssetHandleTest() override { AppFacade::Instance()->RemoveManager(Vosk::ManagerName::PoolCenter); }

    // isThere tells only about the latest call, so a test must know which one came last.
    AssetLoadedCallback Take() {
        return [this](int handle, engine::Object* object) {
            taken.push_back(handle);
            isThere = object != nullptr;
        };
    }
    // Counts all callbacks since the test began, not just the new ones.
    bool Arrives(size_t count) {
        return FramesUntil([=, this] { return taken.size() == count; });
    }

    AssetCenterWrapper* handles = start->AddComponent<AssetCenterWrapper>();
    std::vector<int> taken;
    bool isThere = false;
};

// Assets get numbers from 1 upwards and instances from -1 downwards, and each row fills its own
// gaps.
TEST_F(AssetHandleTest, HandlesAreNumbersThatAreUsedAgain) {
    EXPECT_EQ(handles->QueryAssetToHandleCS(false, tree, Take()), 1);
    EXPECT_EQ(handles->QueryAssetToHandleCS(false, words, Take()), 2);
    ASSERT_TRUE(Arrives(2));
    EXPECT_FALSE(isThere) << "a text is no scene object";
    EXPECT_EQ(assets->ActiveAssetNumber(), 2);
    handles->ReleaseAssetHandle(1);
    // Released twice on purpose: the second time must not take the reference of somebody else, so
    // one asset stays active.
    handles->ReleaseAssetHandle(1);
    EXPECT_EQ(assets->ActiveAssetNumber(), 1);
    // The freed 1 is given out first. As 2 is still in use, the next new number is 3.
    EXPECT_EQ(handles->QueryAssetToHandleCS(false, tree, Take()), 1);
    EXPECT_EQ(handles->QueryAssetToHandleCS(false, tree, Take()), 3);
    ASSERT_TRUE(Arrives(4));
    EXPECT_TRUE(isThere);

    EXPECT_EQ(handles->QueryAssetToHandleCS(true, tree, Take()), -1);
    ASSERT_TRUE(Arrives(5));
    EXPECT_TRUE(isThere);
    EXPECT_EQ(handles->QueryAssetToHandleCS(true, tree, Take()), -2);
    EXPECT_EQ(taken.back(), -2) << "its template is there";
    handles->ReleaseAssetHandle(-1);
    EXPECT_EQ(handles->QueryAssetToHandleCS(true, tree, Take()), -1);
    // With both of its last arguments empty it returns 0, which belongs to neither row.
    EXPECT_EQ(handles->QueryAssetToHandle(true, tree, {}, {}), 0);
}

TEST_F(AssetHandleTest, AHandleMayBeReleasedByItsOwnCallback) {
    // Keeps the text loaded, so that the callback below runs before the query has returned.
    const PoolRef<AssetRef> holder = assets->QueryAssetImmediate(words);
    int inside = 0;
    // Releases its own number and asks again from inside. It gets 2, because 1 becomes free only
    // when the callback has ended, as the next query shows.
    const int handle = handles->QueryAssetToHandleCS(false, words, [&](int own, engine::Object*) {
        handles->ReleaseAssetHandle(own);
        inside = handles->QueryAssetToHandleCS(false, words, {});
    });
    EXPECT_EQ(handle, 1);
    EXPECT_EQ(inside, 2) << "the first one is still in use there";
    EXPECT_EQ(handles->QueryAssetToHandleCS(false, words, {}), 1);
    for (const int each : {1, 2}) handles->ReleaseAssetHandle(each);
    holder->Release();
    // Both numbers and the holder have let go, so a reference that was lost inside the callback
    // would show here.
    EXPECT_EQ(assets->ActiveAssetNumber(), 0);
}

}  // namespace
