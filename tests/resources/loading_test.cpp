// The client's ways to an asset, over content that the packer has made.

#include <gtest/gtest.h>

#include "core/game_const.h"
#include "core/upper_rooms.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/time.h"
#include "engine/gfx/picture.h"
#include "engine/scene/world.h"
#include "facade/framework_managers.h"
#include "facade/manager_names.h"
#include "http_server.h"
#include "packed_content.h"
#include "resources/loaders/asset_file_loader.h"
#include "resources/loaders/audio_loader.h"
#include "resources/loaders/resource_module.h"
#include "resources/pool_asset_manager.h"
#include "resources/pool_asset_plus.h"
#include "resources/pool_center.h"
#include "resources/vosk_bundle_center.h"
#include "start/game_state_manager.h"

namespace {

using Corvel::AbstractResourceLoader;
using Corvel::AssetFileLoader;
using Corvel::LoaderMode;
using engine::SceneObject;

// Starts a bundle centre over content packed for the test. Init runs in SetUp and not in the
// constructor, because ASSERT_TRUE returns from the function it stands in, which a constructor
// doesn't allow.
class LoadingTest : public testing::Test {
  protected:
    LoadingTest() {
        auto* start = SceneObject::Create("Start");
        start->SurviveSceneChanges();
        start->AddComponent<GameStateManager>();
        center = start->AddComponent<VoskBundleCenter>();
    }
    // The objects go first, then the loaders they may still hold; the loaders are static and would
    // reach the next test.
    ~LoadingTest() override {
        engine::World::Get().Clear();
        AbstractResourceLoader::Reset();
    }

    void SetUp() override {
        center->StartRoutine(center->Init());
        // Full progress isn't enough: the director's bundle group must be ready too before a test
        // asks for an asset.
        ASSERT_TRUE(FramesUntil(
            [this] { return center->InitProgress() == 1 && center->Director().CheckBundleGroup(); }));
        Frames(5);
    }

    // A single white pixel as a PNG file, in a string because the content takes its files as text.
    static std::string DotPicture() {
        const std::vector<uint8_t> png = engine::EncodePng({1, 1, {255, 255, 255, 255}});
        return {png.begin(), png.end()};
    }
    // The seconds are the length of a frame as the engine counts it, so 130 frames of 0.1 let 13
    // seconds pass for idle loaders.
    static void Frames(int count, double seconds = 0.01) {
        for (int i = 0; i < count; ++i) engine::RunFrame(seconds);
    }

    // C is needed by B, and B by A.
    const PackedContent content{{
        {"Assets/A/Top.prefab.json",
         R"({ "like": "Assets/B/Middle.prefab", "MeshRenderer": { "materials": ["Assets/B/Stone.mat"] } })"},
        {"Assets/B/Middle.prefab.json", R"({ "layer": 5 })"},
        {"Assets/B/Stone.mat.json",
         R"({ "class": "Material", "textures": [["_MainTex", "Assets/C/Dot.png"]] })"},
        {"Assets/C/Dot.png", DotPicture()},
        {"Assets/BundleResources/Notes/hello.txt", "hello"},
        {"Assets/BundleResources/Bells/bell.wav",
         std::string(
             "RIFF\x2c\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\x80\x3e\0\0\2\0\x10\0data\x08\0\0\0", 44) +
             std::string(8, '\0')},
        {"Assets/Shader/Plain.shader", "#pragma queue 2000"},
        {"Assets/Shiny/Glass.mat.json", R"({ "class": "Material", "shader": "Assets/Shader/Plain.shader" })"},
        {"Assets/GameRoot/Config/Shader/ManualShaderVariants_0.shadervariants.json",
         R"({ "class": "ShaderVariants", "variants": [{ "shader": "Assets/Shader/Plain.shader" }] })"},
    }};
    std::vector<std::string> opened;

    VoskBundleCenter* center = nullptr;
};

TEST_F(LoadingTest, ASyncLoadIsCompleteWhenItReturnsAndLoadersAreShared) {
    int calls = 0;
    const auto count = [&calls](bool isOk, const auto& result) { calls += isOk && result; };
    const auto fail = [](bool, const auto&) { throw std::runtime_error("broken"); };
    // A short path like this one is looked up under Assets/BundleResources.
    const auto waited = AssetFileLoader::Load("Notes/hello.txt", fail);
    EXPECT_EQ(AssetFileLoader::Load("Notes/hello.txt", count), waited);
    Frames(5);
    EXPECT_EQ(std::exchange(calls, 0), 1) << "a callback that fails holds nobody up";
    // Both loads returned the same loader, and each of them needs its own release.
    waited->Release();
    waited->Release();
    // A sync load calls back before it returns, and so does a load of something already complete;
    // that makes two calls without a frame in between.
    const auto first = AssetFileLoader::Load("Notes/hello.txt", count, LoaderMode::Sync);
    ASSERT_TRUE(first->IsCompleted());
    EXPECT_EQ(first->Asset<engine::TextAsset>()->Text(), "hello");
    EXPECT_EQ(AssetFileLoader::Load("Notes/hello.txt", count), first);
    EXPECT_EQ(first->RefCount(), 2);
    EXPECT_EQ(calls, 2);
    first->Release();
    first->Release();
    Frames(30, 0.1);  // not yet five seconds
    EXPECT_EQ(AssetFileLoader::Load("Notes/hello.txt", count), first);
    EXPECT_EQ(calls, 3);
    first->Release();
    // Thirteen seconds hold two idle times of five: the asset's loader goes first, and its
    // bundle's loader becomes idle after that.
    Frames(130, 0.1);
    EXPECT_EQ(AbstractResourceLoader::Count(), 0);
    EXPECT_EQ(AssetFileLoader::Load("", count), nullptr);
}

TEST_F(LoadingTest, ALoaderThatItsCallbackReleasesIsKeptForTheNextUser) {
    std::shared_ptr<AssetFileLoader> loader;
    // The callback reads the variable that Load's result goes into. That works because this load
    // answers in a later frame; a sync one would find the variable still null.
    loader = AssetFileLoader::Load("Notes/hello.txt", [&](bool, const auto&) { loader->Release(); });
    ASSERT_TRUE(FramesUntil([&] { return loader->IsCompleted(); }));
    const auto next = AssetFileLoader::Load("Notes/hello.txt", {}, LoaderMode::Sync);
    EXPECT_EQ(next, loader);
    EXPECT_TRUE(next->IsSuccess());
    next->Release();
}

TEST_F(LoadingTest, ASoundComesAsAClip) {
    const auto loader = Corvel::AudioLoader::Load("Bells/bell.wav");
    ASSERT_TRUE(FramesUntil([&] { return loader->IsCompleted(); }));
    ASSERT_TRUE(loader->ResultAudioClip());
    // The header says 8000 samples a second of two bytes each, so its 8 bytes of data are 4
    // samples.
    EXPECT_FLOAT_EQ(loader->ResultAudioClip()->Length(), 4 / 8000.0f);
    loader->Release();
}

TEST_F(LoadingTest, DependenciesOpenFirstAndCloseWithTheirLastUser) {
    // Kept in a variable so that Remove can find it again. The search for the underscore starts
    // after assets_, which has 7 characters, so assets_c with its hash is cut to assets_c.
    const engine::Callback<void(const std::string&)> note(
        [this](const std::string& file) { opened.push_back(file.substr(0, file.find('_', 7))); });
    Corvel::AssetBundleLoader::NewAssetBundleLoaderEvent.Add(note);
    const auto loader = AssetFileLoader::Load("Assets/A/Top.prefab");
    EXPECT_FALSE(loader->IsCompleted());
    ASSERT_TRUE(FramesUntil([&] { return loader->IsCompleted(); }));
    ASSERT_TRUE(loader->IsSuccess());
    EXPECT_EQ(loader->Asset<engine::Template>()->root->Layer(), 5);
    EXPECT_EQ(opened, (std::vector<std::string>{"assets_c", "assets_b", "assets_a"}));
    Corvel::AssetBundleLoader::NewAssetBundleLoaderEvent.Remove(note);
    loader->Release();
    AbstractResourceLoader::ForceGcCollect();
    AbstractResourceLoader::ForceGcCollect();  // the bundles became idle in the first pass
    EXPECT_EQ(AbstractResourceLoader::Count(), 0);
}

TEST_F(LoadingTest, WhatALoadCostsIsToldWhetherItRunsInTheBackgroundOrNot) {
    std::vector<std::string> reported;
    // Eight letters of the bundle, then its number of direct dependencies: assets_a1 needs b, and
    // c behind it isn't counted.
    BundleCostWatch::bundlerWatcherEvent.Add(center, [&](BundleCostWatch&, const BundlerWatcherArgs& args) {
        reported.push_back(args.bundleName.substr(0, 8) + std::to_string(args.depandenceCount));
    });
    const auto now = AssetFileLoader::Load("Assets/A/Top.prefab", {}, LoaderMode::Sync);
    upper_rooms::isGamePlaying = true;
    const auto later = AssetFileLoader::Load("Assets/C/Dot.png");
    // An EXPECT, so that the flag below is put back even when the load doesn't end.
    EXPECT_TRUE(FramesUntil([&] { return later->IsCompleted(); }));
    upper_rooms::isGamePlaying = false;
    EXPECT_EQ(reported, (std::vector<std::string>{"assets_a1", "assets_c0"}));
    ASSERT_EQ(center->LoadAssetCosts().size(), 2u);
    for (const CostArgs& cost : center->LoadAssetCosts()) EXPECT_GT(cost.cost, 0) << cost.name;
    EXPECT_EQ(center->OnLoadCosts().back().name, "Assets/C/Dot.png");
    now->Release();
    later->Release();
}

TEST_F(LoadingTest, ASyncLoadWaitsForNoShadersAndOneDisposedOnItsWayKeepsNothingOpen) {
    // Glass needs a shader from another bundle and must still be complete on return, with no frame
    // run.
    const auto glass = AssetFileLoader::Load("Assets/Shiny/Glass.mat", {}, LoaderMode::Sync);
    EXPECT_TRUE(glass->IsSuccess());
    glass->Release();
    const auto loader = AssetFileLoader::Load("Assets/B/Middle.prefab");
    Frames(1);
    loader->ForceDispose();
    // A disposed load still completes, as a failure, so nobody waits for it in vain. ForceDispose
    // takes the place of Release here.
    ASSERT_TRUE(FramesUntil([&] { return loader->IsCompleted(); }));
    EXPECT_FALSE(loader->IsSuccess());
    Frames(130, 0.1);
    EXPECT_EQ(AbstractResourceLoader::Count(), 0);
}

TEST_F(LoadingTest, ASyncLoadIsCompleteAlsoWhileItsBundlesAreBeingOpened) {
    // The sync load comes 0 to 3 frames after the other one, so it meets the opening of their
    // shared bundle at different stages.
    for (int frames = 0; frames < 4; ++frames) {
        const auto later = AssetFileLoader::Load("Assets/B/Middle.prefab");
        Frames(frames);
        const auto now = AssetFileLoader::Load("Assets/A/Top.prefab", {}, LoaderMode::Sync);
        EXPECT_TRUE(now->IsSuccess()) << frames;
        EXPECT_TRUE(FramesUntil([&] { return later->IsCompleted(); }));
        EXPECT_TRUE(later->IsSuccess()) << frames;
        now->Release();
        later->Release();
        // The asset loaders go in the first pass, the bundles they held in the second.
        for (int pass = 0; pass < 2; ++pass) AbstractResourceLoader::ForceGcCollect();
        EXPECT_EQ(AbstractResourceLoader::Count(), 0);
    }
}

TEST_F(LoadingTest, AnotherAssetOfOpenBundlesComesWithoutAnyFile) {
    const auto first = AssetFileLoader::Load("Assets/B/Middle.prefab", {}, LoaderMode::Sync);
    ASSERT_TRUE(first->IsSuccess());
    // With the files gone, Stone.mat can come just from bundles that are still open: its own,
    // opened for Middle.prefab, and that of Dot.png, opened as a dependency.
    engine::DeletePath(content.Content());
    const auto second = AssetFileLoader::Load("Assets/B/Stone.mat", {}, LoaderMode::Sync);
    EXPECT_TRUE(second->IsSuccess());
    first->Release();
    second->Release();
}

TEST_F(LoadingTest, ALoadReleasedOnItsWayEndsWithNothingAndTheNextOneIsFresh) {
    std::vector<bool> answers;
    const auto note = [&answers](bool isOk, const auto&) { answers.push_back(isOk); };
    const auto loader = AssetFileLoader::Load("Assets/B/Middle.prefab", note);
    const auto queued = AssetFileLoader::Load("Assets/A/Top.prefab", note);
    // Released before a frame has run, so one frame is enough for its answer, while the other load
    // is still on its way.
    queued->Release();
    Frames(1);
    EXPECT_EQ(answers, (std::vector<bool>{false}));
    // Released under way: the callback still comes, with false, and the next load of the same path
    // doesn't get this loader back.
    loader->Release();
    ASSERT_TRUE(FramesUntil([&] { return answers.size() == 2; }));
    EXPECT_EQ(answers[1], false);
    const auto again = AssetFileLoader::Load("Assets/B/Middle.prefab", note);
    EXPECT_NE(again, loader);
    ASSERT_TRUE(FramesUntil([&] { return again->IsCompleted(); }));
    EXPECT_TRUE(again->IsSuccess());
    again->Release();
    // An asset that doesn't exist gives a loader with an error, unlike an empty path, which gives
    // no loader.
    const auto missing = AssetFileLoader::Load("Assets/B/Nothing.prefab", note, LoaderMode::Sync);
    EXPECT_TRUE(missing->IsError());
    missing->Release();
}

TEST_F(LoadingTest, ABundleInTheUpdateFolderGoesBeforeThePackagedOne) {
    const std::string file = center->ForceMappingAssetToBundleWithMD5(false, "Assets/C/Dot.png");
    BundleDirector& director = center->Director();
    EXPECT_EQ(director.GetAssetBundleFullPath(file), content.Content() + "/" + file);
    // The same file now lies in both places, and the one under upd wins.
    ASSERT_TRUE(engine::CopyFileTo(content.Content() + "/" + file, content.Data() + "/upd/" + file));
    EXPECT_EQ(director.GetAssetBundleFullPath(file), content.Data() + "/upd/" + file);
    EXPECT_EQ(director.GetAssetBundleFullPath("unknown_0.resource"), "");

    director.AddDownAddonPackages("0123_ab.resource");
    // The second call adds nothing. An entry is the file name followed by the part before its
    // underscore, here 0123.
    director.AddDownAddonPackages("0123_ab.resource");
    EXPECT_EQ(engine::ReadFile(content.Data() + "/upd/isDownAddonPackages.txt"), "|0123_ab.resource|0123");
}

TEST_F(LoadingTest, TheBundleCentreLoadsDependenciesFirstAndUnloadsWhatNobodyHolds) {
    std::vector<std::string> loaded;
    center->LoadAssetSuccess = [&](const std::string& path, const std::shared_ptr<engine::Asset>& asset) {
        loaded.push_back(path + (asset ? "" : " failed"));
    };
    std::vector<std::string> steps;
    // Cut to 8 letters, assets_bundleresources_notes reads assets_b as well; so the first step is
    // the text's bundle, and the third is the one with Middle and Stone.
    center->onBundleStep.Add([&](int, const std::string& bundle) { steps.push_back(bundle.substr(0, 8)); });
    center->QueryBundleForAsset("Assets/A/Top.prefab", true, 0);
    // The request with 5 is served before the one with 0, though it was made later.
    center->QueryBundleForAsset("Assets/BundleResources/Notes/hello.txt", true, 5);
    ASSERT_TRUE(FramesUntil([&] { return loaded.size() == 2; }));
    EXPECT_EQ(loaded,
              (std::vector<std::string>{"Assets/BundleResources/Notes/hello.txt", "Assets/A/Top.prefab"}));
    EXPECT_EQ(steps, (std::vector<std::string>{"assets_b", "assets_c", "assets_b", "assets_a"}));
    EXPECT_EQ(center->ActiveBundleNumber(), 4);
    // Bundles b and c are held through a, so letting go of one asset closes three and leaves the
    // text's. The total still counts all four.
    center->ReleaseAsset("Assets/A/Top.prefab");
    ASSERT_TRUE(FramesUntil([&] { return center->ActiveBundleNumber() == 1; }));
    EXPECT_EQ(center->TotalBundleNumber(), 4);

    std::shared_ptr<engine::Asset> immediate;
    center->LoadAssetImmediateSuccess = [&](const std::string&, const std::shared_ptr<engine::Asset>& asset) {
        immediate = asset;
    };
    // No frame runs between the query and the check, so the callback has to come before the query
    // returns.
    center->QueryImmediateAsset("Assets/B/Middle.prefab");
    EXPECT_TRUE(immediate);
}

TEST_F(LoadingTest, PooledInstancesGoBackOnceAndWithWhatIsAttachedToThem) {
    auto* pools = center->Owner()->AddComponent<PoolAssetManager>();
    SceneObject *first = nullptr, *second = nullptr;
    const std::string path = "Assets/B/Middle.prefab";
    const auto request = pools->LoadAsset(PoolType::UI, path,
                                          PoolAssetDelegate([&](bool, SceneObject* made) { first = made; }));
    ASSERT_TRUE(FramesUntil([&] { return first != nullptr; }));
    // The template is loaded by now, so this instance is made before Load returns.
    pools->Load(path, PoolAssetDelegate([&](bool, SceneObject* made) { second = made; }));
    ASSERT_TRUE(second);
    // Each of the two instances holds a reference, which is why the count falls from 3 to 1 when
    // both have gone back.
    EXPECT_EQ(request->AssetLoader->RefCount(), 3);
    pools->AttachToParent(second, first, false);
    pools->UnloadAsset(request);  // refused while something is attached
    EXPECT_TRUE(request->TheAsset);
    // Giving back the first takes the attached second along, so the pool has two idle ones.
    pools->Unload(path, first);
    EXPECT_EQ(pools->Pool()->IdleCount(request->AssetLoader->TheAsset().get()), 2);
    EXPECT_EQ(request->AssetLoader->RefCount(), 1);
    pools->Unload(path, first);  // a second time: nothing
    EXPECT_EQ(request->AssetLoader->RefCount(), 1);
    pools->OnSceneUnloaded();
    EXPECT_EQ(AbstractResourceLoader::IdleCount(), 1);  // its file loader waits for the next pass
}

TEST_F(LoadingTest, APooledInstanceComesWithoutAPoolCentreToo) {
    center->Owner()->AddComponent<PoolAssetManager>();
    PoolInsRef* handle = PoolCenter::CreateEmptyRef();
    handle->StartLoad("Assets/B/Middle.prefab", {});
    ASSERT_TRUE(FramesUntil([&] { return handle->Transform() != nullptr; }));
    // Taken before the release, to see afterwards that the instance was switched off and not
    // destroyed.
    const SceneObject* instance = handle->Transform()->Owner();
    handle->Release();
    EXPECT_TRUE(handle->AlreadyReleased());
    EXPECT_FALSE(instance->IsActive());
}

TEST_F(LoadingTest, RequestsAreServedByTypeTheNewestFirstAndCancelledOnesNot) {
    auto* pools = center->Owner()->AddComponent<PoolAssetManager>();
    upper_rooms::isGamePlaying = true;
    const int quality = std::exchange(engine::Application::qualityLevel, 0);  // one template at a time
    pools->RegisterConfig("Middle", PoolAssetLevel::Level_0_Release, true, 5, 0);
    std::vector<std::string> served;
    std::vector<PoolAssetLoadStatePtr> requests;
    // The name is copied into the callback, which may run after ask has returned. The requests
    // keep their order, so index 3 is the cancelled one.
    const auto ask = [&](PoolType type, const char* path, const std::string& name) {
        const auto note = [&served, name](bool, SceneObject*) { served.push_back(name); };
        requests.push_back(pools->LoadAsset(type, path, PoolAssetDelegate(note)));
    };
    const char* const path = "Assets/B/Middle.prefab";
    ask(PoolType::General, path, "general");
    ask(PoolType::UI, path, "first");
    ask(PoolType::UI, path, "second");
    ask(PoolType::UI, path, "cancelled");
    ask(PoolType::Map, "Assets/B/Nothing.prefab", "missing");
    pools->UnloadAsset(requests[3]);
    pools->UnloadAsset(requests[3]);  // a second time: nothing
    Frames(1);
    // Four requests are left after the cancelled one: one is being loaded and three wait.
    EXPECT_EQ(pools->DebugListSize, 1);
    EXPECT_EQ(pools->DebugQueueSize, 3);
    ASSERT_TRUE(FramesUntil([&] { return served.size() == 4; }));
    // UI goes before Map and Map before General; within UI the newest comes first. The missing
    // asset is answered in its turn and doesn't hold up the queue.
    EXPECT_EQ(served, (std::vector<std::string>{"second", "first", "missing", "general"}));

    for (const PoolAssetLoadStatePtr& request : requests) pools->UnloadAsset(request);
    EXPECT_EQ(AbstractResourceLoader::IdleCount(), 2)
        << "the template that goes with its last instance, and the one that wasn't there";
    pools->CullPool();
    // Long enough for the failed loader to be dropped, so the next request can't simply get its
    // result.
    Frames(130, 0.1);
    ask(PoolType::UI, "Assets/B/Nothing.prefab", "missing");
    EXPECT_FALSE(requests.back()->AssetLoader->IsCompleted()) << "it is looked for again";
    EXPECT_TRUE(FramesUntil([&] { return served.size() == 5; }));
    const int loaders = AbstractResourceLoader::Count();
    // Nobody keeps this load or gives it back, so its loader has to go by itself, or the count
    // would stay higher.
    pools->Load("Assets/B/Missing.prefab", {});
    EXPECT_GT(AbstractResourceLoader::Count(), loaders);
    Frames(130, 0.1);
    EXPECT_EQ(AbstractResourceLoader::Count(), loaders) << "and so is what is asked for directly";
    engine::Application::qualityLevel = quality;
}

TEST_F(LoadingTest, AnUpdateOfResourcesFetchesWhatIsMissingAndNothingUnsound) {
    const std::string next = content.Data() + "/../next";
    engine::ReplaceFile(next + "/in/Assets/A/new.txt", std::string("new"));
    // The same path and text as in the packaged content give the same bundle file, so there is
    // nothing to fetch for it.
    engine::ReplaceFile(next + "/in/Assets/BundleResources/Notes/hello.txt", std::string("hello"));
    EXPECT_TRUE(Pack({next + "/in", next + "/out", false, ""}).mistakes.empty());
    std::atomic<int> bundles = 0;
    std::atomic<bool> isSpoilt = true;
    const HttpServer server([&](const HttpServer::Request& request) {
        const auto file = engine::ReadFile(next + "/out" + request.path.substr(request.path.rfind('/')));
        // Files other than bundles are answered as they are in both rounds. The spoilt bundle has
        // the right length, so its size alone can't give it away.
        if (!request.path.ends_with(".resource")) return HttpServer::Answer(*file);
        ++bundles;
        return HttpServer::Answer(isSpoilt ? std::string(file->size(), 'x') : *file);
    });
    GameConst::UpdateMode = true;
    SceneObject::Create("GameManager");
    AppFacade& facade = *AppFacade::Instance();
    facade.AddManager<Velder::ThreadManager>(Velder::ManagerName::Thread);
    facade.AddManager<Velder::GameManager>(Velder::ManagerName::Game);

    // The failure comes first, so the good round also shows that nothing of the spoilt file was
    // kept.
    for (const bool succeeds : {false, true}) {
        isSpoilt = !succeeds;
        std::optional<bool> result;
        center->UpdateResources(server.Address("/"), "1.4",
                                InitResourceCallback([&](const std::string&) { result = true; }),
                                InitResourceCallback([&](const std::string&) { result = false; }));
        EXPECT_TRUE(FramesUntil([&] { return result.has_value(); }));
        EXPECT_EQ(result, succeeds);
        const auto loader = AssetFileLoader::Load("Assets/A/new.txt", {}, LoaderMode::Sync);
        EXPECT_EQ(loader->IsSuccess(), succeeds);
        loader->Release();
        // Drops the loader that failed; otherwise the second round could get it back together with
        // its failure.
        AbstractResourceLoader::ForceGcCollect();
    }
    // The new asset's bundle is fetched once in each round.
    EXPECT_EQ(bundles, 2) << "the other one came with the program";
    GameConst::UpdateMode = false;
}

}  // namespace
