#include "script/lua_manager.h"

#include <filesystem>
#include <gtest/gtest.h>

#include "../data/table_fixture.h"
#include "../packed_content.h"
#include "../sample_content.h"
#include "engine/base/console.h"
#include "engine/base/format.h"
#include "engine/scene/world.h"
#include "facade/facade.h"
#include "facade/manager_names.h"
#include "launcher/util.h"
#include "resources/vosk_bundle_center.h"
#include "script/game_lua_manager.h"
#include "script/x_lua_loader.h"
#include "ui/scripts/lua_behaviour.h"

namespace {

using engine::script::ScriptError;
using TarnGame::LuaManager;

class LuaManagerTest : public testing::Test {
  protected:
    ~LuaManagerTest() override {
        engine::World::Get().Clear();
        LuaManager::initOk = false;
    }
    static engine::SceneObject* AddBundles(std::string_view name) {
        auto* object = engine::SceneObject::Create(name);
        auto* bundles = object->AddComponent<VoskBundleCenter>();
        bundles->StartRoutine(bundles->Init());
        EXPECT_TRUE(FramesUntil([=] { return bundles->InitProgress() == 1; }));
        return object;
    }
    // As start-up does, without the other managers.
    static LuaManager* Start() {
        auto* host = AddBundles("managers")->AddComponent<LuaManager>();
        host->StartRoutine(host->Init());
        return host;
    }
};

TEST_F(LuaManagerTest, ScriptsComeOutOfTheBundlesAndHearOfEachFrame) {
    const PackedContent content{{
        {"Assets/Lua/Refactoring/Core/main.lua", "require 'Fight'\nGame = {time = 0}\nframes = 0"},
        {"Assets/Lua/Game/quick/Fight.lua", "fight = 'found'"},
    }};
    EXPECT_TRUE(LuaManager::CallMethod("Game", "Missing").empty());
    LuaManager* host = Start();
    EXPECT_EQ(host->InitProgress(), 100);
    EXPECT_EQ(host->GetState()->Globals().Get<std::string>("fight"), "found");
    host->DoString(
        "function Game.OnUpdate(seconds) Game.time = Game.time + seconds end\n"
        "function Game.Add(a, b) return a + b, a - b end\n"
        "function Game.IsOpen() return true end\n"
        "function Game.Say() end\n"
        "Game.number = 1");
    engine::RunFrame(0.25);
    engine::RunFrame(0.25);
    engine::RunFrame(0.25);
    EXPECT_FLOAT_EQ(host->GetState()->RunText<float>("return Game.time", "test"), 0.75f);

    const auto results = LuaManager::CallMethod("Game", "Add", {5, 3});
    ASSERT_EQ(results.size(), 2u);
    EXPECT_EQ(results[1].As<int>(), 2);
    EXPECT_TRUE(LuaManager::CallBoolMethod("Game", "IsOpen"));
    EXPECT_FALSE(LuaManager::CallBoolMethod("Game", "Missing"));
    EXPECT_THROW(LuaManager::CallBoolMethod("Game", "Add", {1, 2}), ScriptError);
    EXPECT_THROW(LuaManager::CallBoolMethod("Game", "Say"), ScriptError) << "no answer is no boolean";
    EXPECT_THROW(LuaManager::CallMethod("Game", "number"), ScriptError);
    for (const char* name : {"Fight", "quick/Fight.lua", "Assets/Lua/Game/quick/Fight.lua.bytes"}) {
        EXPECT_EQ(host->ReadRawFile(name), "fight = 'found'") << name;
    }

    host->InitStart();  // again
    host->DoString("frames = 0 UpdateBeat:Add(function() frames = frames + 1 end)");
    engine::RunFrame(0.25);
    engine::RunFrame(0.25);
    EXPECT_EQ(host->GetState()->Globals().Get<int>("frames"), 2);

    host->DestroyNow();
    EXPECT_TRUE(LuaManager::initOk);
    EXPECT_TRUE(LuaManager::CallMethod("Game", "Add", {5, 3}).empty());
}

TEST_F(LuaManagerTest, BundlesThatComeAfterTheFirstReadAreSearched) {
    const PackedContent content{{{"Assets/Lua/Game/quick/Fight.lua", "fight = 'found'"}}};
    AddBundles("managers");
    BundleDirector& bundles = VoskBundleCenter::Instance()->Director();
    const std::string bundle = *bundles.GetAllLuaBundleNames().begin();
    std::string log;
    const int subscription = engine::console::Subscribe([&](const auto& message) { log += message.text; });
    const auto misses = [&] { return std::exchange(log, "").find("Fight.lua not in fast") != log.npos; };
    XLuaLoader loader;
    EXPECT_EQ(loader.ReadFile("Fight"), std::nullopt);
    EXPECT_TRUE(misses());
    loader.AddBundleFromCenter(bundle);
    EXPECT_EQ(loader.ReadFile("Fight"), "fight = 'found'");
    EXPECT_TRUE(misses());
    loader.ClearSearchBundles();
    EXPECT_EQ(loader.ReadFile("Fight"), std::nullopt);

    engine::CopyFileTo(bundles.GetAssetBundleFullPath(bundle),
                       Velder::Util::DataPath() + "lua/mine.resource");
    loader.ClearSearchBundles();
    loader.AddBundle("Lua/Mine.resource");
    loader.AddBundle("Lua/None.resource");
    misses();
    EXPECT_EQ(loader.ReadFile("FIGHT.lua"), "fight = 'found'");
    EXPECT_FALSE(misses());
    engine::console::Unsubscribe(subscription);
}

TEST_F(LuaManagerTest, ScriptsReachOnlyTheFilesOfTheApp) {
    const PackedContent content{{{"Assets/Lua/Refactoring/Core/main.lua", ""}, {"notes.txt", "sound"}}};
    const std::string outside = testing::TempDir() + "outside.txt", data = content.Data();
    engine::ReplaceFile(outside, "untouched");
    engine::ReplaceFile(data + "/own.txt", "");
    std::filesystem::create_symlink(outside, data + "/link.txt");
    engine::script::State& state = *Start()->GetState();
    state.Globals().Set("outside", outside);
    state.Globals().Set("data", data);
    state.Globals().Set("content", content.Content());
    EXPECT_EQ(state.RunText<std::string>(
                  "local file = assert(io.open(data .. '/own.txt', 'w')) file:write 'mine' file:close() "
                  "assert(os.rename(data .. '/own.txt', data .. '/kept.txt')) "
                  "local name = os.tmpname() assert(io.open(name, 'r+')):close() assert(os.remove(name)) "
                  "return io.lines(data .. '/kept.txt')() .. io.open(content .. '/notes.txt'):read '*a'",
                  "=test"),
              "minesound");
    for (const char* attempt :
         {"io.open(outside)", "io.open(data .. '/../../outside.txt', 'w')",
          "io.open(data .. '/link.txt', 'a')", "io.open(content .. '/notes.txt', 'r+')",
          "io.open(data .. '2', 'w')", "io.lines(outside)", "io.input(outside)", "io.output(outside)",
          "os.remove(outside)", "os.rename(outside, data .. '/a')", "os.rename(data .. '/kept.txt', outside)",
          "io.popen('true')", "os.execute('true')"}) {
        EXPECT_FALSE(state.RunText<bool>(
            engine::Format(
                "local isFine, result = pcall(function() return {0} end) return isFine and result ~= nil",
                attempt),
            "=test"))
            << attempt;
    }
    EXPECT_EQ(engine::ReadFile(outside), "untouched");
}

TEST_F(LuaManagerTest, AComponentWithoutItsScriptSaysSoOnce) {
    engine::SceneObject::Create("lamp")->AddComponent<Thessel::LuaBehaviour>();
    const LogLines log;
    for (int i = 0; i < 5; ++i) engine::RunFrame(0.1);
    EXPECT_EQ(log.lines, std::vector<std::string>{"lamp(Thessel.LuaBehaviour): : cannot get table!"});
}

TEST_F(LuaManagerTest, AFailingEntryScriptHoldsTheStart) {
    const PackedContent content{{{"Assets/Lua/Refactoring/Core/main.lua", "error('not today')"}}};
    LuaManager* host = Start();
    engine::RunFrame(0.1);
    EXPECT_EQ(host->InitProgress(), 0);
    EXPECT_FALSE(LuaManager::initOk);
}

TEST_F(LuaManagerTest, TheFacadesStartUpHasScriptsOfItsOwn) {
    const PackedContent content{{
        {"Assets/Lua/Main.lua",
         "Game = {time = 0, starts = Game and Game.starts or 0}\n"
         "function Main() Game.starts = Game.starts + 1 end\n"
         "function Game.Times() return Game.starts, Game.time end"},
        {"Assets/Lua/Logic/Game.lua", "function Game.OnUpdate(seconds) Game.time = Game.time + seconds end"},
    }};
    const auto times = [] {
        return Velder::Util::CallMethod("Game", "Times").value_or(engine::script::Arguments());
    };
    EXPECT_TRUE(times().empty());
    AddBundles("GameManager");
    AppFacade& facade = *AppFacade::Instance();
    facade.AddManager<GameLuaManager>(Velder::ManagerName::Lua);
    engine::RunFrame(0.25);
    EXPECT_TRUE(times().empty()) << "nothing has run";
    facade.SendMessageCommand(GameNoticeDef::STATIC_DATA_DONE_MESSAGE);
    engine::RunFrame(0.25);
    engine::RunFrame(0.25);
    ASSERT_EQ(times().size(), 2u);
    EXPECT_EQ(times()[0].As<int>(), 1);
    EXPECT_FLOAT_EQ(times()[1].As<float>(), 0.5f);

    auto* host = facade.GetManager<GameLuaManager>(Velder::ManagerName::Lua);
    host->ReInitGameStart();
    EXPECT_EQ(times()[0].As<int>(), 2) << "in the same interpreter";
    host->Close();
    host->InitGameStart();
    EXPECT_TRUE(times().empty());
}

TEST_F(LuaManagerTest, TheSampleGameStartsWithTheFacadeToo) {
    UseSampleContent();
    AddBundles("GameManager");
    AppFacade& facade = *AppFacade::Instance();
    facade.AddManager<GameLuaManager>(Velder::ManagerName::Lua);
    facade.SendMessageCommand(GameNoticeDef::STATIC_DATA_DONE_MESSAGE);
    engine::RunFrame(0.25);
    engine::RunFrame(0.25);
    auto* host = facade.GetManager<GameLuaManager>(Velder::ManagerName::Lua);
    const auto seconds = host->CallFunction("loadstring", {"return Game.seconds"});
    ASSERT_EQ(seconds.size(), 1u);
    EXPECT_FLOAT_EQ(seconds[0].As<engine::script::Function>().Call<float>(), 0.5f);
    host->Close();
}

TEST_F(LuaManagerTest, TheSampleGameAnswersWhatTheClientAsks) {
    UseSampleContent();
    LuaManager* host = Start();
    ASSERT_EQ(host->InitProgress(), 100);
    EXPECT_TRUE(LuaManager::CallBoolMethod("Game.Fight", "CheckSpellCost", {"MP", 20}));
    host->DoString("Calls = require 'Game/Calls' Calls.list = {}");
    LuaManager::CallMethod("Game.Fight", "OnDie", {7u});
    LuaManager::CallMethod("Game.Fight", "OnLevelLoaded", {102});
    EXPECT_EQ(
        host->GetState()->RunText<std::string>(
            "return Calls.list[1].name .. Calls.list[1][1] .. ' ' .. Calls.list[2].name .. Game.Fight.level",
            "test"),
        "Game.Fight.OnDie7 Game.Fight.OnLevelLoaded102");
}

}  // namespace
