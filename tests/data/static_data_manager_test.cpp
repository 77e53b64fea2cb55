/*
 * Runs StaticDataManager against packed sample content, frame by frame, as its loads finish only
 * after some frames. There are two loads: the routine from Init brings InitProgress to 1, and
 * InitAllConfig later brings AllDataOk. The tests check that rows from the first load outlive the
 * second, and that a missing or unusable asset ends in a log line and leaves the state as it was.
 */
#include "data/static_data_manager.h"

#include <chrono>
#include <thread>

#include "../packed_content.h"
#include "../sample_content.h"
#include "core/game_const.h"
#include "data/env_var.h"
#include "data/schema/item_rules.h"
#include "data/static_data_center.h"
#include "engine/asset/bundle_file.h"
#include "engine/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"
#include "resources/loaders/resource_loader.h"
#include "resources/vosk_bundle_center.h"
#include "table_fixture.h"

namespace {

class StaticDataManagerTest : public testing::Test {
  protected:
    // The bundle centre gets its local bundles before the manager is added, so they are in place
    // when a test starts the first load.
    StaticDataManagerTest() {
        UseSampleContent();
        engine::SceneObject* object = engine::SceneObject::Create("managers");
        object->AddComponent<VoskBundleCenter>()->Director().initLocalBunldeGroup({}, {});
        manager = object->AddComponent<StaticDataManager>();
    }
    ~StaticDataManagerTest() override {
        engine::World::Get().Clear();
        Corvel::AbstractResourceLoader::Reset();
    }

    // Gives up quietly after 500 frames, so callers must check the result themselves. The sleep
    // leaves other threads time to work between frames; without it the 500 frames could be over
    // before a load is.
    void RunUntil(const std::function<bool()>& isDone) {
        for (int frame = 0; frame < 500 && !isDone(); ++frame) {
            engine::RunFrame(0.03f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    StaticDataManager* manager;
};

TEST_F(StaticDataManagerTest, KeepsItsTablesOverBothLoads) {
    manager->StartRoutine(manager->Init());
    RunUntil([&] { return manager->InitProgress() == 1; });
    ASSERT_TRUE(manager->DataCenter());
    EXPECT_FALSE(manager->AllDataOk());
    // Held across the second load on purpose: code that keeps a pointer to a row must still be
    // able to read it afterwards.
    const VoskStaticDataMoneyEle* gold = manager->DataCenter()->moneyTable->findItemWithId(1);

    ASSERT_TRUE(manager->DataCenter()->envVar);
    EXPECT_EQ(manager->DataCenter()->envVar->RoleGetItemDistance, 4);

    manager->InitAllConfig();
    RunUntil([&] { return manager->AllDataOk(); });
    EXPECT_TRUE(manager->AllDataOk());
    manager->InitGameStart();
    manager->InitAllTables();
    EXPECT_EQ(manager->DataCenter()->moneyTable->findItemWithId(2)->macroName, "gem");
    EXPECT_EQ(gold->macroName, "gold");
}

TEST_F(StaticDataManagerTest, StaysUnfinishedWithoutItsAsset) {
    // Points the content at a folder that isn't there, in place of the sample content of the
    // fixture.
    engine::Application::SetFolders(testing::TempDir() + "nothing", testing::TempDir());
    LogLines log;
    manager->StartRoutine(manager->Init());
    // The test for an empty list must come first, since back() on an empty vector is undefined.
    RunUntil([&] { return !log.lines.empty() && log.lines.back() == "init datacenter from ab failed"; });
    EXPECT_EQ(log.lines.back(), "init datacenter from ab failed");
    EXPECT_EQ(manager->InitProgress(), 0);
    EXPECT_EQ(manager->DataCenter(), nullptr);
}

TEST_F(StaticDataManagerTest, AnAssetWithoutACentreNeverCountsAsLoaded) {
    manager->StartRoutine(manager->Init());
    RunUntil([&] { return manager->InitProgress() == 1; });
    VoskStaticDataCenter* center = manager->DataCenter();
    // The first load is let go and the loaders are reset before the content changes, so that the
    // second load has to turn to the new files.
    manager->ReleaseAssets();
    Corvel::AbstractResourceLoader::Reset();

    const std::string path(GameConst::staticDataAssetPath);
    const PackedContent damaged{{{path + ".json", "{}"}}};
    // A well-formed bundle with an entry under the right path, but of type Text and with a single
    // character as its content, so the load gets an asset and finds no centre in it.
    const std::vector<uint8_t> text = engine::WriteBundle({{path, "Text", {'?'}}});
    for (const std::string& file : engine::ListFiles(damaged.Content())) {
        if (file.find("staticdata_prefab") != file.npos) {
            engine::ReplaceFile(file, std::string(text.begin(), text.end()));
        }
    }
    manager->Owner()->GetComponent<VoskBundleCenter>()->Director().initLocalBunldeGroup({}, {});
    LogLines log;
    manager->InitAllConfig();
    RunUntil([&] { return !log.lines.empty() && log.lines.back() == "init datacenter from ab failed"; });
    EXPECT_EQ(log.lines.back(), "init datacenter from ab failed");
    EXPECT_FALSE(manager->AllDataOk());
    // The failed load must leave the centre of the first one in place.
    EXPECT_EQ(manager->DataCenter(), center);
}

}  // namespace
