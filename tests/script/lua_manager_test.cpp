/*
 * Tests the two ways in which the client starts its scripts, the loader that finds them in
 * bundles, and the limits on the files that scripts can reach. Most tests pack a little content,
 * let a bundle center get ready, add a manager and then run frames or call functions by table and
 * name. The content has to be there before the bundle center starts, and the center before the
 * manager. World, file limits and the start flag are shared by the whole program, so the fixture
 * resets them after each test.
 */
#include "script/lua_manager.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <thread>

#include "../data/table_fixture.h"
#include "../http_server.h"
#include "../packed_content.h"
#include "../sample_content.h"
#include "../zip_archive.h"
#include "engine/application.h"
#include "engine/base/console.h"
#include "engine/base/file_limits.h"
#include "engine/base/format.h"
#include "engine/base/settings.h"
#include "engine/scene/world.h"
#include "facade/facade.h"
#include "facade/manager_names.h"
#include "launcher/util.h"
#include "launcher/version_manager.h"
#include "resources/vosk_bundle_center.h"
#include "script/bindings.h"
#include "script/game_lua_manager.h"
#include "script/x_lua_loader.h"
#include "ui/scripts/lua_behaviour.h"

namespace {

using engine::script::ScriptError;
using TarnGame::LuaManager;

class LuaManagerTest : public testing::Test {
  protected:
    ~LuaManagerTest() override {
        // Comes first, since a test that ended early may have left its limits in force, and they
        // would hold for the next one too.
        engine::LiftFileLimits();
        engine::World::Get().Clear();
        // The flag is static and doesn't go with the manager, as the first test shows.
        LuaManager::initOk = false;
    }
    // Returns the object only after its bundles are ready, so that a manager added to it can read
    // scripts at once.
    static engine::SceneObject* AddBundles(std::string_view name) {
        auto* object = engine::SceneObject::Create(name);
        auto* bundles = object->AddComponent<VoskBundleCenter>();
        bundles->StartRoutine(bundles->Init());
        EXPECT_TRUE(FramesUntil([=] { return bundles->InitProgress() == 1; }));
        return object;
    }
    // As start-up does, without the other managers.
    static LuaManager* Start() {
        // Hands the manager back without checking that the start went well, because one test wants
        // it to fail. With good scripts the start is complete on return, before any frame has run.
        auto* host = AddBundles("managers")->AddComponent<LuaManager>();
        host->StartRoutine(host->Init());
        return host;
    }
};

TEST_F(LuaManagerTest, ScriptsComeOutOfTheBundlesAndHearOfEachFrame) {
    // The entry script asks for Fight by its bare name although it lies in another folder, so the
    // search has to find it.
    const PackedContent content{{
        {"Assets/Lua/Refactoring/Core/main.lua", "require 'Fight'\nGame = {time = 0}\nframes = 0"},
        {"Assets/Lua/Game/quick/Fight.lua", "fight = 'found'"},
    }};
    // There is no manager yet, and a call then gives no results instead of an error.
    EXPECT_TRUE(LuaManager::CallMethod("Game", "Missing").empty());
    LuaManager* host = Start();
    EXPECT_EQ(host->InitProgress(), 100);
    EXPECT_EQ(host->GetState()->Globals().Get<std::string>("fight"), "found");
    // OnUpdate is defined only after the start and must still be found by the frames that follow:
    // 3 * 0.25 = 0.75.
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

    // All results of a Lua function come back in order: 5 + 3 = 8, then 5 - 3 = 2.
    const auto results = LuaManager::CallMethod("Game", "Add", {5, 3});
    ASSERT_EQ(results.size(), 2u);
    EXPECT_EQ(results[1].As<int>(), 2);
    EXPECT_TRUE(LuaManager::CallBoolMethod("Game", "IsOpen"));
    // A function that doesn't exist counts as false, but one that exists has to answer with a
    // boolean. Add answers with 3 and Say with nothing, so both are errors, and so is calling a
    // name that holds a number.
    EXPECT_FALSE(LuaManager::CallBoolMethod("Game", "Missing"));
    EXPECT_THROW(LuaManager::CallBoolMethod("Game", "Add", {1, 2}), ScriptError);
    EXPECT_THROW(LuaManager::CallBoolMethod("Game", "Say"), ScriptError) << "no answer is no boolean";
    EXPECT_THROW(LuaManager::CallMethod("Game", "number"), ScriptError);
    // A bare name, a path below the script folder and the full path with a further ending all lead
    // to the same text.
    for (const char* name : {"Fight", "quick/Fight.lua", "Assets/Lua/Game/quick/Fight.lua.bytes"}) {
        EXPECT_EQ(host->ReadRawFile(name), "fight = 'found'") << name;
    }

    // A second start mustn't hook the scripts to the frames twice: two frames have to count 2, not
    // 4.
    host->InitStart();  // again
    host->DoString("frames = 0 UpdateBeat:Add(function() frames = frames + 1 end)");
    engine::RunFrame(0.25);
    engine::RunFrame(0.25);
    EXPECT_EQ(host->GetState()->Globals().Get<int>("frames"), 2);

    host->DestroyNow();
    // The flag stays set when the manager is gone, so it can't tell whether there is one to call.
    // The call itself has to notice, and gives no results.
    EXPECT_TRUE(LuaManager::initOk);
    EXPECT_TRUE(LuaManager::CallMethod("Game", "Add", {5, 3}).empty());
}

TEST_F(LuaManagerTest, BundlesThatComeAfterTheFirstReadAreSearched) {
    const PackedContent content{{{"Assets/Lua/Game/quick/Fight.lua", "fight = 'found'"}}};
    AddBundles("managers");
    BundleDirector& bundles = VoskBundleCenter::Instance()->Director();
    // Just one script is packed, so the first Lua bundle is the one that holds it.
    const std::string bundle = *bundles.GetAllLuaBundleNames().begin();
    std::string log;
    const int subscription = engine::console::Subscribe([&](const auto& message) { log += message.text; });
    // Reads the log and empties it in one go, so each call tells only of the messages since the
    // one before.
    const auto misses = [&] { return std::exchange(log, "").find("Fight.lua not in fast") != log.npos; };
    XLuaLoader loader;
    // The loader has no bundles of its own yet. This early miss mustn't be remembered, or the same
    // name would fail after the bundle is added.
    EXPECT_EQ(loader.ReadFile("Fight"), std::nullopt);
    EXPECT_TRUE(misses());
    loader.AddBundleFromCenter(bundle);
    EXPECT_EQ(loader.ReadFile("Fight"), "fight = 'found'");
    // The script is found this time, yet the message comes as well, unlike with the bundle that is
    // added from a file below.
    EXPECT_TRUE(misses());
    loader.ClearSearchBundles();
    EXPECT_EQ(loader.ReadFile("Fight"), std::nullopt);

    // Puts the bundle where the loader looks for files of its own. It is written in lower case
    // here and asked for as "Lua/Mine.resource", so case mustn't matter.
    engine::CopyFileTo(bundles.GetAssetBundleFullPath(bundle),
                       Velder::Util::DataPath() + "lua/mine.resource");
    loader.ClearSearchBundles();
    loader.AddBundle("Lua/Mine.resource");
    // There is no such file; adding it mustn't keep the script in the other bundle from being
    // found.
    loader.AddBundle("Lua/None.resource");
    // Called just to empty the log, so that the check below sees only the next read.
    misses();
    EXPECT_EQ(loader.ReadFile("FIGHT.lua"), "fight = 'found'");
    EXPECT_FALSE(misses());
    // The subscriber writes into a local variable of this test and has to go before it does.
    engine::console::Unsubscribe(subscription);
}

TEST_F(LuaManagerTest, ScriptsReachOnlyTheFilesOfTheApp) {
    const PackedContent content{{{"Assets/Lua/Refactoring/Core/main.lua", ""}, {"notes.txt", "sound"}}};
    // The file lies beside the app's folders, within reach of a path with enough steps up.
    const std::string outside = testing::TempDir() + "outside.txt", data = content.Data();
    engine::ReplaceFile(outside, "untouched");
    engine::ReplaceFile(data + "/own.txt", "");
    // The link itself lies in the data folder, but what it names doesn't, so comparing the text of
    // the path isn't enough.
    std::filesystem::create_symlink(outside, data + "/link.txt");
    engine::script::State& state = *Start()->GetState();
    state.Globals().Set("outside", outside);
    state.Globals().Set("data", data);
    state.Globals().Set("content", content.Content());
    // First what must go on working: writing, renaming and removing in the data folder, temporary
    // files, and reading the content. The two files give "mine" and "sound".
    EXPECT_EQ(state.RunText<std::string>(
                  "local file = assert(io.open(data .. '/own.txt', 'w')) file:write 'mine' file:close() "
                  "assert(os.rename(data .. '/own.txt', data .. '/kept.txt')) "
                  "local name = os.tmpname() assert(io.open(name, 'r+')):close() assert(os.remove(name)) "
                  "return io.lines(data .. '/kept.txt')() .. io.open(content .. '/notes.txt'):read '*a'",
                  "=test"),
              "minesound");
    // Besides plain paths these try steps up, a link, writing to the content, and a folder whose
    // name merely begins like the data folder's. Renaming is tried in both directions, as either
    // end may lie outside. The last ones start programs or touch the process itself.
    for (const char* attempt :
         {"io.open(outside)", "io.open(data .. '/../../outside.txt', 'w')",
          "io.open(data .. '/link.txt', 'a')", "io.open(content .. '/notes.txt', 'r+')",
          "io.open(data .. '2', 'w')", "io.lines(outside)", "io.input(outside)", "io.output(outside)",
          "os.remove(outside)", "os.rename(outside, data .. '/a')", "os.rename(data .. '/kept.txt', outside)",
          "io.open(data .. '/kept.txt', 'r,ccs=UTF-16')", "io.popen('true')", "os.execute('true')",
          "os.getenv('PATH')", "os.setlocale('C')"}) {
        // A refusal may be an error or a nil result, and both come out as false here.
        EXPECT_FALSE(state.RunText<bool>(
            engine::Format(
                "local isFine, result = pcall(function() return {0} end) return isFine and result ~= nil",
                attempt),
            "=test"))
            << attempt;
    }
    // Also catches a call that reports failure but has written all the same.
    EXPECT_EQ(engine::ReadFile(outside), "untouched");
}

// The client maps files and trusts what it has checked, so a script that writes over one mustn't change it below its feet.
TEST_F(LuaManagerTest, ScriptsCantChangeAFileThatTheClientLooksAt) {
    const PackedContent content{{{"Assets/Lua/Refactoring/Core/main.lua", ""}}};
    engine::script::State& state = *Start()->GetState();
    // Longer than a memory page of 4096 bytes, so a view of it spans several.
    const std::string path = content.Data() + "/seen.txt", whole(10000, 'a');
    state.Globals().Set("path", path);
    std::string error;
    for (const char* change :
         {"file = io.open(path, 'w')", "file = io.open(path, 'r+')", "file = io.output(path)"}) {
        // Each way of opening starts from the whole text again, as the round before has left the
        // file empty.
        ASSERT_TRUE(engine::ReplaceFile(path, whole));
        // A view from before the script opens the file has to keep the old text, whatever is
        // written later.
        const auto before = engine::FileView::Open(path, error);
        state.RunText(engine::Format("{0} file:write 'new' file:flush()", change), "=test");
        EXPECT_EQ(before->Text(), whole) << change;
        // Opened while the script still holds the file for writing, so it shows the new beginning.
        const auto during = engine::FileView::Open(path, error);
        ASSERT_TRUE(during) << error;
        EXPECT_TRUE(during->Text().starts_with("new")) << change;
        // Writes through the handle that was open before the view, then cuts the file to nothing
        // by a second one. Reading a mapped page beyond the end of a file would kill the process,
        // so the view must depend on neither.
        state.RunText("file:seek 'set' file:write 'old' file:flush() io.open(path, 'w'):close()", "=test");
        EXPECT_TRUE(during->Text().starts_with("new")) << change;
    }
}

// The client's classes take paths, too, some of them in a field that only a later frame or a thread looks at.
TEST_F(LuaManagerTest, TheClientsClassesReachOnlyTheFilesOfTheAppForScripts) {
    const PackedContent content{{{"Assets/Lua/Refactoring/Core/main.lua", ""}}};
    // Gives the same answer to every request, so a download can fail only on our side.
    const HttpServer server([](const HttpServer::Request&) { return HttpServer::Answer("evil"); });
    const std::string outside = testing::TempDir() + "outside/", data = content.Data();
    // Left from an earlier run, its files would upset the count at the end.
    engine::DeletePath(outside);
    // Has the form of a table, so that loading it would succeed if the path were let through.
    engine::ReplaceFile(outside + "victim.txt", "ID\nINT\n5\n");
    WriteZip(data + "/pack.zip", {{"new.txt", "evil"}});
    std::filesystem::create_symlink(outside, data + "/link");
    engine::SceneObject& managers = *Start()->Owner();
    managers.AddComponent<Vosk::Manager::VersionManager>();
    engine::script::State& state = *LuaManager::Instance()->GetState();
    state.Globals().Set("out", outside);
    state.Globals().Set("data", data + "/");
    state.Globals().Set("server", server.Address(""));
    // Prepares objects and valid input before the limits hold, so that later calls fail for their
    // path and not for a missing table or pack. Begin counts a transfer as waiting until its
    // callback brings something other than progress; whatever doesn't end in an error is added to
    // what was heard.
    state.RunText(R"(
        up = ("../"):rep(30) .. out
        versions = Vosk.Manager.VersionManager.Instance
        goods = NiceTable()
        goods:SetField("ID", "STRING", 0)
        goods:CreateRecord "x"
        maker, pack = EasyGenerateResourcesPack(), ResourcesPack()
        maker:AppendResourceData("new.txt", select(3, maker:GeneratePack(data .. "pack", false)))
        assert(maker:GeneratePack(data .. "pack", false) and pack:load(data .. "pack"))
        launcher = SceneObject.Create "launcher"
        launcher:SetActive(false)
        launcher = launcher:AddComponent(TarnGame.Launcher.LauncherUpdate)
        waiting, heard = 0, ""
        function Begin(class, fields)
            local component = SceneObject.Create "transfer":AddComponent(class)
            for name, value in pairs(fields) do component[name] = value end
            waiting = waiting + 1
            function component.m_luaCallback(text)
                if text:find "onProgress" then return end
                waiting = waiting - 1
                if not text:find '"state":"error"' then heard = heard .. text end
            end
        end)",
                  "=test");
    LimitFilesToApp();
    // Steps up are fine as long as the path stays inside: a/../a/mine.txt is the file just
    // written.
    EXPECT_EQ(state.RunText<std::string>("versions:WriteConfig('a/mine.txt', 'mine') "
                                         "return versions:ReadConfig 'a/../a/mine.txt'",
                                         "=test"),
              "mine");
    // Paths go out by steps up, by the link, through a folder that doesn't exist, and behind the
    // file and jar prefixes. One holds a zero byte: the system would stop reading there and open
    // victim.txt, while the whole text seems to end in the data folder.
    for (const char* attempt : {
             "versions:WriteConfig(up .. 'new.txt', 'evil')",
             "versions:WriteConfig('link/new.txt', 'evil')",
             "versions:WriteConfig('none/../../../outside/new/a.txt', 'evil')",
             "versions:ReadConfig(up .. 'victim.txt')",
             "goods:SaveTable(out .. 'new.csv', false)",
             "goods:SaveBinary(out .. 'new.bin')",
             "goods:LoadTable(out .. 'victim.txt', false)",
             "goods:LoadBinary(out .. 'victim.txt')",
             "maker:GeneratePack(out .. 'new.pak', false)",
             "pack:Export(out)",
             "pack:load(out .. 'victim.txt')",
             "Velder.Util.GetFileText(out .. 'victim.txt')",
             "Velder.Util.GetFileText('file://' .. out .. 'victim.txt')",
             "Velder.Util.GetFileText('jar:file://' .. out .. 'victim.txt!a')",
             "Velder.Util.GetFileText(out .. 'victim.txt\\0/../../packed/data/a')",
             "Velder.Util.md5file(out .. 'victim.txt')",
             "GameCommon.LoadTable(up .. 'victim.txt', 0)",
             "launcher:DeleteFile 'victim.txt'",
         }) {
        // What refuses says so by an error, false, 0 or an empty text.
        EXPECT_FALSE(state.RunText<bool>(
            engine::Format(
                "launcher.m_updDataPath = out "
                "local isFine, result = pcall(function() return {0} end) "
                "return isFine and result ~= nil and result ~= false and result ~= 0 and result ~= ''",
                attempt),
            "=test"))
            << attempt;
    }
    // Six transfers, five components and one text, whose paths are looked at only after the script
    // has returned. Either the source or the target is out of bounds, or the target's name is no
    // proper file.
    state.RunText(R"(
        Begin(TarnGame.AsyncHttpDownload, { m_downUrl = server, m_downFileName = "new.sh", m_downDir = out })
        Begin(TarnGame.AsyncHttpDownload, { m_downUrl = server, m_downFileName = up .. "new.sh", m_downDir = data })
        Begin(TarnGame.AsyncHttpDownload, { m_downUrl = server, m_downFileName = "a", m_downDir = data .. "a/.." })
        Begin(TarnGame.AsyncUnCompress, { m_filePath = data .. "pack.zip", m_outDirPath = out })
        Begin(TarnGame.AsyncUnCompress, { m_filePath = out .. "victim.txt", m_outDirPath = data })
        waiting = waiting + 1
        versions:DownloadTextWithUrl("file://" .. out .. "victim.txt", {}, function(_, text)
            waiting, heard = waiting - 1, heard .. text
        end))",
                  "=test");
    // Each of them has to answer, refused or not; one that stays silent would keep the count above
    // zero.
    EXPECT_TRUE(FramesUntil([&] { return state.Globals().Get<int>("waiting") == 0; }));
    // Still empty, so the components ended in errors and the text download brought no text.
    EXPECT_EQ(state.Globals().Get<std::string>("heard"), "");
    LimitFilesToApp({outside + "voices/"});  // which the player has named, and which isn't there yet
    // Permission goes by the path, so it holds for a folder still to be made, but doesn't spread
    // to its parent.
    EXPECT_TRUE(engine::MayWrite(outside + "voices/1.ogg"));
    EXPECT_FALSE(engine::MayWrite(outside + "victim.txt"));
    // Links that the player has made himself: to a disk with more room, or of an installation
    std::filesystem::create_directory_symlink(outside + "updates", data + "/upd");
    // A link in the content may be followed for reading, but that gives no right to write to its
    // target.
    std::filesystem::create_symlink(outside + "victim.txt", content.Content() + "/linked.txt");
    LimitFilesToApp();
    EXPECT_TRUE(engine::MayWrite(data + "/upd/files.txt"));
    EXPECT_TRUE(engine::MayRead(content.Content() + "/linked.txt"));
    EXPECT_FALSE(engine::MayWrite(content.Content() + "/linked.txt"));
    // This is the very file that the link above leads to, and it stays closed when reached by
    // steps up.
    EXPECT_FALSE(engine::MayRead(content.Content() + "/../../outside/victim.txt"));
    // A package folder from the settings is allowed even though its path has steps up in it.
    engine::Settings::Set("packagePath", data + "/../../outside");
    LimitFilesToApp();
    // Asked on another thread, because the limits have to hold for the whole program and not just
    // for the thread that set them.
    std::thread([] {
        EXPECT_TRUE(engine::MayRead(engine::Application::PackagePath() + "/victim.txt"));
    }).join();
    // The test itself needs to look outside again.
    engine::LiftFileLimits();
    EXPECT_EQ(engine::ReadFile(outside + "victim.txt"), "ID\nINT\n5\n");
    // The victim is still the only file there, so no attempt has left anything behind, not even
    // one that reported an error.
    EXPECT_EQ(engine::ListFiles(outside).size(), 1u);
}

TEST_F(LuaManagerTest, AComponentWithoutItsScriptSaysSoOnce) {
    engine::SceneObject::Create("lamp")->AddComponent<Thessel::LuaBehaviour>();
    // Collects messages from here on. Five frames run, and the complaint may come only once, not
    // with each of them.
    const LogLines log;
    for (int i = 0; i < 5; ++i) engine::RunFrame(0.1);
    EXPECT_EQ(log.lines, std::vector<std::string>{"lamp(Thessel.LuaBehaviour): : cannot get table!"});
}

// The start returns even though the entry script throws, but progress stays at 0 and the flag
// unset, also after a further frame.
TEST_F(LuaManagerTest, AFailingEntryScriptHoldsTheStart) {
    const PackedContent content{{{"Assets/Lua/Refactoring/Core/main.lua", "error('not today')"}}};
    LuaManager* host = Start();
    engine::RunFrame(0.1);
    EXPECT_EQ(host->InitProgress(), 0);
    EXPECT_FALSE(LuaManager::initOk);
}

TEST_F(LuaManagerTest, TheFacadesStartUpHasScriptsOfItsOwn) {
    // Main.lua carries the number of starts over from an older Game table if there is one, but
    // sets the time back to 0. That tells a second run in the same interpreter from a new one.
    const PackedContent content{{
        {"Assets/Lua/Main.lua",
         "Game = {time = 0, starts = Game and Game.starts or 0}\n"
         "function Main() Game.starts = Game.starts + 1 end\n"
         "function Game.Times() return Game.starts, Game.time end"},
        {"Assets/Lua/Logic/Game.lua", "function Game.OnUpdate(seconds) Game.time = Game.time + seconds end"},
    }};
    // Turns "no answer" into an empty list, so that the checks can treat both alike.
    const auto times = [] {
        return Velder::Util::CallMethod("Game", "Times").value_or(engine::script::Arguments());
    };
    EXPECT_TRUE(times().empty());
    AddBundles("GameManager");
    AppFacade& facade = *AppFacade::Instance();
    facade.AddManager<GameLuaManager>(Velder::ManagerName::Lua);
    // Adding the manager alone starts nothing, so this frame isn't counted in the time below.
    engine::RunFrame(0.25);
    EXPECT_TRUE(times().empty()) << "nothing has run";
    // This message sets off the start; the two frames after it give 2 * 0.25 = 0.5.
    facade.SendMessageCommand(GameNoticeDef::STATIC_DATA_DONE_MESSAGE);
    engine::RunFrame(0.25);
    engine::RunFrame(0.25);
    ASSERT_EQ(times().size(), 2u);
    EXPECT_EQ(times()[0].As<int>(), 1);
    EXPECT_FLOAT_EQ(times()[1].As<float>(), 0.5f);

    auto* host = facade.GetManager<GameLuaManager>(Velder::ManagerName::Lua);
    // Runs the entry script again. A fresh interpreter would have no Game table and count 1
    // instead of 2.
    host->ReInitGameStart();
    EXPECT_EQ(times()[0].As<int>(), 2) << "in the same interpreter";
    host->Close();
    // Once closed, the manager doesn't come back by another start, and calls give no results.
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
    // Lua's loadstring compiles the text and returns it as a function, which C++ then calls to get
    // the number: two frames of 0.25 are 0.5.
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
    // Empties the list of calls, so that whatever the start has put there doesn't shift the
    // entries.
    host->DoString("Calls = require 'Game/Calls' Calls.list = {}");
    LuaManager::CallMethod("Game.Fight", "OnDie", {7u});
    LuaManager::CallMethod("Game.Fight", "OnLevelLoaded", {102});
    // The entries have to be in the order of the calls, the first with its argument 7. The 102 is
    // read from Game.Fight.level, which shows that the script has kept the level and not merely
    // noted the call.
    EXPECT_EQ(
        host->GetState()->RunText<std::string>(
            "return Calls.list[1].name .. Calls.list[1][1] .. ' ' .. Calls.list[2].name .. Game.Fight.level",
            "test"),
        "Game.Fight.OnDie7 Game.Fight.OnLevelLoaded102");
}

}  // namespace
