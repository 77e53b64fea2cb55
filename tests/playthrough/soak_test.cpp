/*
 * Plays the whole game against a sample server for as long as SoakSeconds() says, and looks after
 * each round whether the player can go on and whether anything has piled up. A Lua routine looks
 * once a second at player.name and logs in, clicks or leaves accordingly; the C++ side sets or
 * clears that name and runs frames until the script reports the state it waits for. One fixture
 * takes a server with a changed program, the other throws random input and windows at the game.
 */
#include <random>

#include "changed_server.h"
#include "engine/platform/input.h"
#include "entity/manager/entity_manager.h"
#include "whole_game.h"

namespace {

using engine::InputEvent;
using Kind = InputEvent::Kind;

// Somebody who plays on whatever happens. He logs in as player.name, and leaves when he has none.
constexpr std::string_view playerScript = R"(
    local Session, Quests, windows, states = require "Network/Session", require "Game/Quests", UIManager.Instance, GameStateManager.Instance
    Session.Tell = function() end
    player = {name = nil}
    local function IsOpen(window) return windows:IsOpen(window) and not states.IsLoading end
    function player.IsAtLogIn() return IsOpen "LoginWindowV2" and not states.IsGamePlayState and not Session.isBusy end
    function player.IsPlaying() return IsOpen "MainWindowX" and states.IsGamePlayState and Session.self ~= nil end
    local function Tap(window, path) SceneObject.FindByName(window):Find(path):GetComponent(Button):Click() end
    local function Play()
        if not player.name then
            if not player.IsAtLogIn() and not states.IsLoading then Session.End() end
        elseif player.IsAtLogIn() then
            Session.Play(math.random(1001, 1002), player.name, math.random(0, 1))
        elseif IsOpen "DialogueWindow" then
            local window = SceneObject.FindByName "DialogueWindow"
            if window then Tap("DialogueWindow", window:Find "answer1".active and "answer1" or "next") end
        elseif player.IsPlaying() and not Quests.traced then
            local line = "quests/quest" .. math.random(2)
            if SceneObject.FindByName "MainWindowX":Find(line).active then Tap("MainWindowX", line) end
        end
    end
    StartRoutine(function()
        while true do
            local isSound, problem = pcall(Play)
            if not isSound then print("play: " .. problem) end
            Wait(1)
        end
    end))";

class PlaySoak : public testing::Test {
  protected:
    explicit PlaySoak(const std::string& program) : server(program), game(server) { game.Run(playerScript); }

    // The name is pasted between single quotes in Lua, so it can hold neither such a quote nor a
    // backslash. The script acts on it at its next look, about a second later at most.
    void Play(const std::string& name) {
        game.Run("player.name = '" + name + "'");
        EXPECT_TRUE(game.FramesUntil([] { return WholeGame::Ask<bool>("player.IsPlaying()"); }))
            << name << " can't go on";
    }
    // Without a name the script calls Session.End() at each look, except while a level loads,
    // until the log-in window is open.
    void Leave() {
        game.Run("player.name = nil");
        EXPECT_TRUE(game.FramesUntil([] { return WholeGame::Ask<bool>("player.IsAtLogIn()"); }));
    }
    void Wait(double seconds) {
        game.FramesUntil([] { return false; }, seconds);
    }

    // After he has left a level as everybody does. The objects of the world may have become so many times those of the
    // first round.
    void ExpectNothingLeft(double mostGrowth = 2) {
        // A quiet round comes first, so that the objects are counted from the same state whatever
        // the caller did. He has to have left already, since a new name alone doesn't log him in
        // again while he plays.
        Play("Calm");
        Wait(5);
        Leave();
        Wait(3);
        const EntityManager& entities = *EntityManager::Instance();
        const auto left = [&] {
            return entities.Characters().Size() + entities.Doodads().Size() + entities.DropItems().Size();
        };
        game.FramesUntil([&] { return left() == 0; }, 20);
        EXPECT_EQ(left(), 0);
        // Windows and bodies are kept for the next use, and some come to them; what is lost in each round grows on.
        const size_t objects = CountObjects(engine::World::Get().Roots());
        // The first call only sets the measure and compares it with itself. With 1000 objects then
        // and a growth of 1.25, every later count in the same test has to stay below 1250.
        if (objectsAtFirst_ == 0) objectsAtFirst_ = objects;
        EXPECT_LT(static_cast<double>(objects), mostGrowth * static_cast<double>(objectsAtFirst_));
    }

    // The game is made from the server, so it has to stand after it: members are made in this
    // order and destroyed in the opposite one.
    const SampleServer server;
    const WholeGame game;

  private:
    size_t objectsAtFirst_ = 0;
};

class HostileServerSoak : public PlaySoak {
  protected:
    HostileServerSoak() : PlaySoak(ChangedServer("hostile_server.lua")) {}
};

// The clock is read only between rounds, so one that has begun is played to its end; a failure
// ends the test after its round.
TEST_F(HostileServerSoak, LeavesNothingBehindAndThePlayerGoesOn) {
    for (const engine::Stopwatch watch; watch.Seconds() < SoakSeconds() && !HasFailure();) {
        Play("Wild");
        Wait(40);
        Leave();
        ExpectNothingLeft();
    }
}

// Fingers, a mouse and a keyboard in the hands of a child.
class RandomTapsSoak : public PlaySoak {
  protected:
    RandomTapsSoak() : PlaySoak(SourcePath("sample/server/game.lua")) {
        // names and windows are globals, since the script at the end of a round uses windows too.
        // The three names added last are only in names, so OpenAny picks them but the end of a
        // round leaves them alone. OpenWindow stands twice among the ten ways and so comes up one
        // time in five.
        game.Run(R"(
            names, windows = {}, {BagWindow = 1, ChatWindow = 1, QuestWindow = 1, ItemTipWindow = 1, PuzzleWindow = 1,
                DialogueWindow = 1, ShopWindow = 1, RoleWindow = 1, PetWindow = 1, MountWindow = 1, SettingsWindow = 1, MapWindow = 1}
            for name in pairs(windows) do names[#names + 1] = name end
            for _, name in ipairs {"MainWindowX", "LoginWindowV2", "SelectRoleWindow"} do names[#names + 1] = name end
            local ways = {
                function(name) UIManager.Instance:OpenWindow(true, name, 1100001) end,
                function(name) UIManager.Instance:OpenWindow(true, name, 1100001) end,
                function(name) UIManager.Instance:CloseWindow(true, name) end,
                function(name) UIManager.Instance:Show(name, 1100001) end,
                function(name) UIManager.Instance:ShowNext(name, 1100001) end,
                function(name) UIManager.Instance:Present(name, 1100001) end,
                function() UIManager.Instance:CloseCurrent() end,
                function() UIManager.Instance:Dismiss() end,
                function() UIManager.Instance:Hide() end,
                function() GuideManager.Instance:StartGuide(math.random(0, 5)) end,
            }
            function OpenAny() ways[math.random(#ways)](names[math.random(#names)]) end
            function ChangeLevel() require "Network/Link".Send("EnterLevel", {level = math.random(1001, 1002)}) end)");
    }

    // From 0 to count - 1, so count must be above zero; Any(20) != 0 holds about 19 times in 20.
    int Any(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }
    engine::Vec2 AnyPlace() { return {Any(1280), Any(720)}; }
    void Do(InputEvent event) {
        // Runs 0 to 2 frames afterwards, so that several events may also fall into one frame.
        engine::Input::Get().Inject(std::move(event));
        for (int frames = Any(3); frames > 0; --frames) engine::RunFrame();
    }

    void Touch() {
        // At least half the time both places are the same, which makes a tap; otherwise it is a
        // drag in four equal steps.
        const engine::Vec2 from = AnyPlace(), to = Any(2) ? AnyPlace() : from;
        const bool isMouse = Any(2) == 0;
        const int64_t finger = Any(4);
        const auto act = [&](Kind mouse, Kind touch, const engine::Vec2& place) {
            Do({.kind = isMouse ? mouse : touch, .number = isMouse ? finger / 3 : finger, .position = place});
        };
        act(Kind::MouseMoved, Kind::TouchBegan, from);
        // A finger has already begun in the line above; only the mouse has to move there before it
        // is pressed.
        if (isMouse) act(Kind::MouseDown, Kind::TouchBegan, from);
        for (int i = 1; i <= 4 && from != to; ++i)
            act(Kind::MouseMoved, Kind::TouchMoved, from + (to - from) * (static_cast<float>(i) / 4));
        // One time in twenty nothing is lifted, so the same number may begin again while it is
        // still down.
        if (Any(20) != 0) act(Kind::MouseUp, Any(9) ? Kind::TouchEnded : Kind::TouchCancelled, to);
    }
    void Type() {
        const auto key = static_cast<engine::Key>(Any(static_cast<int>(engine::Key::Count)));
        Do({.kind = Kind::KeyDown, .key = key});
        if (Any(2)) Do({.kind = Kind::Text, .text = Any(2) ? "a" : "狼"});
        if (Any(20) != 0) Do({.kind = Kind::KeyUp, .key = key});
    }

  private:
    std::mt19937 random_{std::random_device{}()};
};

TEST_F(RandomTapsSoak, NothingGetsStuckAndNothingIsLeftOver) {
    for (const engine::Stopwatch watch; watch.Seconds() < SoakSeconds() && !HasFailure();) {
        Play("Child");
        for (const engine::Stopwatch round; round.Seconds() < 25;) {
            // Zero is one case in four, so about three steps in four are touches.
            Any(4) ? Touch() : Type();
            if (Any(30) == 0) game.Run("OpenAny()");
            if (Any(600) == 0) game.Run("if player.IsPlaying() then ChangeLevel() end");
        }
        // Some keys, buttons and fingers may still be down from steps that never lifted them.
        Do({.kind = Kind::LostFocus});
        game.Run("UIManager.Instance:HideAll() UIManager.Instance:Hide()");
        // Each has been open once, so that all rounds end with the same ones.
        game.Run("for name in pairs(windows) do UIManager.Instance:OpenWindow(true, name, 1100001) end");
        Wait(2);
        game.Run("for name in pairs(windows) do UIManager.Instance:CloseWindow(true, name) end");
        Leave();
        ExpectNothingLeft(1.25);
    }
}

}  // namespace
