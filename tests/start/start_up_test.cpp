/*
 * Follows the start-ups frame by frame, from the first managers to the login state, and tests the
 * runner of modules on its own. A start-up adds managers in groups and reports its progress;
 * AppEngine then initialises the modules one after another. Frames are run by hand, so that values
 * can be read between two steps. The tests share startUpLog and the world, and the fixture empties
 * both around each test.
 */
#include "start/start_up.h"

#include <gtest/gtest.h>

#include "../allocations.h"
#include "../sample_content.h"
#include "engine/base/console.h"
#include "engine/frame.h"
#include "engine/scene/world.h"
#include "launcher/launcher_update.h"
#include "launcher/uni_web_manager.h"
#include "script/lua_manager.h"
#include "start/app_engine.h"
#include "start/game_lua_start.h"
#include "start/game_start.h"
#include "start/game_state_manager.h"
#include "start/z_vui_demo_main.h"
#include "world/level_manager.h"

namespace {

using Corvel::AppEngine;

// Written by the Init of each test Module, so it shows which routine began or ended, and in what
// order.
std::string startUpLog;

// Takes two frames for its routine and reports complete only when it is told to.
class Module : public engine::Component, public IModuleInitable {
    TARN_TYPE(Module, engine::Component, "Test.Module")
  public:
    engine::Routine Init() override {
        startUpLog += "begin ";
        co_await engine::NextFrame{};
        startUpLog += "end ";
        // Thrown after both words are logged: a failing module has still run to its end.
        if (fails) throw std::runtime_error("no table");
    }
    bool fails = false;
    double InitProgress() const override { return progress; }
    // Set by the tests, independent of how far Init has come.
    double progress = 1;
};

class StartUpTest : public testing::Test {
  protected:
    StartUpTest() { startUpLog.clear(); }
    ~StartUpTest() override { engine::World::Get().Clear(); }

    static void Frames(int count) {
        while (count-- > 0) engine::RunFrame(1.0 / 30);
    }

    // Runs up to 200 frames, about 6.7 seconds of game time. The condition is asked before each
    // frame and once more for the result, so it must bear being called repeatedly.
    template <class F>
    static bool FramesUntil(F&& condition) {
        for (int frame = 0; frame < 200 && !condition(); ++frame) Frames(1);
        return condition();
    }
};

TEST_F(StartUpTest, ProgressGrowsWithEachGroupOfManagers) {
    UseSampleContent();
    engine::SceneObject* object = engine::SceneObject::Create("launcher");
    object->AddComponent<TarnGame::Launcher::LauncherUpdate>();
    const GameStart* start = nullptr;
    // GameStart turns up on the launcher's own object. Looking after each frame catches it before
    // the first group has counted, which the exact values below rely on.
    while (!start) {
        Frames(1);
        start = object->GetComponent<GameStart>();
    }

    // One group of managers per frame: the third frame, for instance, takes progress from 0.12 to
    // 0.22. The runner of modules mustn't exist before the last group is done.
    for (const float expected : {0.04f, 0.12f, 0.22f, 0.32f, 0.42f, 0.56f, 0.68f, 0.80f, 0.98f}) {
        Frames(1);
        EXPECT_NEAR(start->InitProgress, expected, 1e-4f);
        EXPECT_FALSE(AppEngine::EngineInstance);
    }
    Frames(1);
    EXPECT_EQ(start->InitProgress, 1);
    ASSERT_TRUE(AppEngine::EngineInstance);
    // The managers are all there, but their modules have yet to be initialised.
    EXPECT_FALSE(AppEngine::EngineInstance->IsInited);

    EXPECT_TRUE(FramesUntil([] { return GameStateManager::Instance()->IsLogin; }));
    for (const engine::SceneObject* root : engine::World::Get().Roots()) {
        EXPECT_FALSE(root->name.starts_with("Singleton of")) << root->name;  // a manager that start-up forgot
    }

    Frames(300);  // what loading needed has gone
    // Counted after things have settled, so a difference over the next ten frames comes from the
    // frames themselves.
    const size_t allocations = Allocations();
    Frames(10);
    EXPECT_EQ(Allocations(), allocations) << "frames in which nothing happens allocate";
}

TEST_F(StartUpTest, TheOtherStartUpsHaveListsOfTheirOwn) {
    UseSampleContent();
    auto* lua = engine::SceneObject::Create("lua")->AddComponent<GameLuaStart>();
    Frames(20);
    // The steps of this shorter list add up to 0.96, not to 1, and the modules are initialised all
    // the same.
    EXPECT_NEAR(lua->InitProgress, 0.96f, 1e-4f);
    EXPECT_TRUE(lua->GetComponent<LevelManager>());
    EXPECT_FALSE(lua->GetComponent<UniWebManager>());
    EXPECT_TRUE(FramesUntil([] { return AppEngine::EngineInstance->IsInited; }));
    // This start-up finishes without switching to a state; the other two arrive at the login.
    EXPECT_FALSE(GameStateManager::Instance()->RunningState());
    lua->OpenLuaSocket();
    // The outer parentheses cut the call down to its first result. Three bytes make four
    // characters of Base64, so 'abc' needs no padding.
    const std::string encode = "return (require 'mime.core'.b64('abc'))";
    EXPECT_EQ(TarnGame::LuaManager::Instance()->GetState()->RunText<std::string>(encode, "=test"), "YWJj");
    // The second start-up must not meet the managers of the first.
    engine::World::Get().Clear();

    engine::SceneObject::Create("demo")->AddComponent<ZVuiDemoMain>();
    Frames(2);  // its managers are there
    EXPECT_TRUE(FramesUntil([] { return GameStateManager::Instance()->IsLogin; }));
}

TEST_F(StartUpTest, ModulesAreInitialisedInTheirOrder) {
    // No frame runs here: the managers are just added, group by group, so that the list of modules
    // can find them.
    engine::SceneObject* object = engine::SceneObject::Create("managers");
    for (const start_up::ManagerGroup group : start_up::ManagerGroups()) {
        for (const start_up::ManagerStep& manager : group) start_up::AddManager(*object, manager);
    }
    std::string names;
    for (const auto& module : start_up::GameModules()) {
        // The list holds the modules by their interface, which has to be cast to the component to
        // get at the type's name.
        names.append(dynamic_cast<engine::Component*>(module.Get())->Type().ShortName()) += ' ';
    }
    // This is the order of initialisation, in which a module waits for those before it. A module
    // that moves here may start before something that it needs.
    EXPECT_EQ(names,
              "CrashBuglyManager VoskBundleCenter StaticDataManager NetworkManager AppearanceManager "
              "CameraManager PerformanceManager TeleStudioManager UIManager GuideManager UniWebManager "
              "LuaManager SDKManager GameStateManager WwiseManager CutSceneManager DoodadManager "
              "DressActorManager VoiceManager PoolAssetManager EntityManager HudNodeManager SkillManager "
              "LevelManager ");
}

TEST_F(StartUpTest, AModuleHoldsTheNextOneUntilItIsComplete) {
    engine::SceneObject* object = engine::SceneObject::Create("modules");
    auto* first = object->AddComponent<Module>();
    auto* second = object->AddComponent<Module>();
    // Just short of complete, so the runner must wait even though Init has long ended, and ended
    // with an exception.
    first->progress = 0.999;
    first->fails = true;
    // More than 1 counts as complete but adds no more than one module's share: the total ends at
    // 1, not at (1 + 100) / 2.
    second->progress = 100;
    AppEngine* runner = AppEngine::New(object, {first, second});
    Frames(20);
    EXPECT_EQ(startUpLog, "begin end ");
    // A module counts when it is complete; the 0.999 of the first adds nothing.
    EXPECT_EQ(runner->InitProgress, 0);
    first->progress = 1;
    Frames(1);
    // The failure doesn't stop the runner: once progress says 1, the second module begins in the
    // same frame, and one of two modules done makes 0.5.
    EXPECT_EQ(startUpLog, "begin end begin ");
    EXPECT_EQ(runner->InitProgress, 0.5f);
    Frames(1);
    EXPECT_EQ(runner->InitProgress, 1);
    EXPECT_TRUE(runner->IsInited);
}

}  // namespace
