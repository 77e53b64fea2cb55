#include "data/static_data_manager.h"

#include <chrono>
#include <thread>

#include "../sample_content.h"
#include "core/env_var.h"
#include "data/schema/items.h"
#include "data/static_data_center.h"
#include "engine/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"
#include "resources/loaders/resource_loader.h"
#include "resources/vosk_bundle_center.h"
#include "table_fixture.h"

namespace {

class StaticDataManagerTest : public testing::Test {
  protected:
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
    engine::Application::SetFolders(testing::TempDir() + "nothing", testing::TempDir());
    LogLines log;
    manager->StartRoutine(manager->Init());
    RunUntil([&] { return !log.lines.empty() && log.lines.back() == "init datacenter from ab failed"; });
    EXPECT_EQ(log.lines.back(), "init datacenter from ab failed");
    EXPECT_EQ(manager->InitProgress(), 0);
    EXPECT_EQ(manager->DataCenter(), nullptr);
}

}  // namespace
