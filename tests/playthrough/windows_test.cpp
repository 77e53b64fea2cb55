/*
 * Plays the sample game's windows with injected touches and text and compares what the player's
 * script reports with a fixed text. Each script is joined from the finger's tools, the shared
 * helpers and one scenario, and runs as a routine while the C++ side runs the frames. It adds to
 * the Lua global told as it goes and sets isOver as its last act, so a step that never finishes
 * shows as isOver still being false. The reports are compared whole, so their order and wording in
 * a script must agree with the expected text.
 */
#include <gtest/gtest.h>

#include "../net/sample_server.h"
#include "../sample_content.h"
#include "engine/audio/sound_engine.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/settings.h"
#include "engine/platform/input.h"
#include "engine/script/binder.h"
#include "entity/model/main_role.h"
#include "finger.h"
#include "in_level.h"
#include "world/game.h"

namespace {

// What the scenarios share. told and isOver are globals, since later chunks ask for them, and both
// start afresh with each run. Tell turns each value into text first, because table.concat takes no
// booleans or nils; counting by select("#", ...) keeps a nil in the middle or at the end. Thus
// Tell("BagWindow", false) adds "BagWindow false" and a line end. Close tells at once whether the
// window is still open, without waiting for it.
constexpr std::string_view visits = R"lua(
    told, isOver = "", false
    local function Tell(...)
        local parts = {...}
        for i = 1, select("#", ...) do parts[i] = tostring(parts[i]) end
        told = told .. table.concat(parts, " ") .. "\n"
    end
    local Hero, Session, Settings = require "Game/Hero", require "Network/Session", require "Game/Settings"
    local function Await(isTrue) while not isTrue() do WaitFrames(1) end end
    local function Open(button, window)
        Tap("MainWindowX/" .. button)
        Await(function() return windows:IsOpen(window) end)
        Wait(0.3)
    end
    local function Close(window)
        Tap(window .. "/panel/close")
        Tell(window, windows:IsOpen(window))
    end
)lua";

// Changes returns the difference in gold, and waits for it, so an act that costs and earns nothing
// would wait for good. Tip gives false for a line that isn't shown. The pet and mount windows come
// in whatever order pairs has, which is why nothing is told in that loop, and the role window is
// opened again if it has gone in between. The slider is dragged by far more than its length, so
// that it ends at its lowest value.
constexpr std::string_view tour = R"lua(
    local function Money() return Hero.state.gold end
    local function Changes(act)
        local before = Money()
        act()
        Await(function() return Money() ~= before end)
        return Money() - before
    end
    StartRoutine(function()
        Await(function() return windows:IsOpen "MainWindowX" and #Hero.items > 0 end)
        Wait(0.5)
        local quests = Part "MainWindowX/quests"
        for _, isShown in ipairs {false, true} do
            Tap "MainWindowX/questBar"
            Await(function() return quests.active == isShown end)
        end

        local Fight = require "Game/Fight"
        for _, text in ipairs {"far", "far", "tired"} do Fight.ShowTips(text) end
        local function Tip(number)
            local line = Part("TipWindow/tips/tip" .. number)
            return line.active and line:Find "text":GetComponent(Text).text
        end
        Await(function() return Tip(2) end)
        Tell("tips", Tip(1), Tip(2), Tip(3))
        for _, call in ipairs {{true, 1}, {true, 3}, {false, 3}} do Fight.ShowAutoTip(call[1], call[2]) end
        Tell(Part "MainWindowX/deed":GetComponent(Text).text)

        Open("menu/Bag", "BagWindow")
        local list = Part "BagWindow/panel/list"
        Drag(Middle(list), 0, 100)
        Tell("scrolled", list:GetComponent(TableView).scrollY > 50)
        Tap "BagWindow/panel/tabs/potions"
        Tap(list:GetComponent(SXTableViewController):GetTableViewCell(0, 0).sceneObject)
        Tap "ItemTipWindow/panel/amount/more"
        Tell("sold two", Changes(function() Tap "ItemTipWindow/panel/buttons/sell" end))
        Close "BagWindow"

        Open("menu/Shop", "ShopWindow")
        Tap(Part "ShopWindow/panel/list":GetComponent(SXTableViewController):GetTableViewCell(1, 0).sceneObject)
        Tap "ShopWindow/panel/detail/amount/more"
        Tell("bought two", Changes(function() Tap "ShopWindow/panel/detail/buy" end))
        Close "ShopWindow"

        Open("menu/Role", "RoleWindow")
        local picture = Part "RoleWindow/panel/figure/picture"
        Drag(Middle(picture), 100, 0)
        Tell("turned", picture:GetComponent(SeatRotationListern).targetTransform.localEuler.y ~= 0)
        Tap "RoleWindow/panel/figure/weapon"
        Tap "ItemTipWindow/panel/buttons/use"
        Await(function() return Hero.equips[1] == 0 end)
        for button, window in pairs {pet = "PetWindow", mount = "MountWindow"} do
            if not windows:IsOpen "RoleWindow" then Open("menu/Role", "RoleWindow") end
            Tap("RoleWindow/panel/figure/" .. button)
            Await(function() return windows:IsOpen(window) end)
            Wait(0.3)
            Tap(window .. "/panel/close")
            Await(function() return not windows:IsOpen(window) end)
        end

        Open("menu/Settings", "SettingsWindow")
        Tap "SettingsWindow/panel/quality/levels/level1"
        Drag(Middle(Part "SettingsWindow/panel/music/slider/track/handle"), -2000, 0)
        Tell("settings", Settings.Quality(), Settings.Volume "music", Settings.Volume "sound")
        Tap "SettingsWindow/panel/leave"
        Tap "SettingsWindow/panel/leave"
        Await(function() return windows:IsOpen "LoginWindowV2" end)
        isOver = true
    end))lua";

// From the log-in to the first quest, by nothing but taps, drags and keys.
constexpr std::string_view firstSteps = R"lua(
    local Chat, Quests = require "Game/Chat", require "Game/Quests"
    local function AwaitWindow(window)
        Await(function() return windows:IsOpen(window) and not GameStateManager.Instance.IsLoading end)
        Wait(0.5)
    end
    local function Leave(window)
        Tap(window .. "/panel/close")
        Await(function() return not windows:IsOpen(window) end)
    end
    local function Write(text)
        Type(text)
        WaitFrames(2)
    end
    StartRoutine(function()
        Session.End()
        AwaitWindow "LoginWindowV2"
        Part "LoginWindowV2/panel/name":GetComponent(InputField).text = "" -- he has played before
        Tap "LoginWindowV2/panel/name"
        Write "Finger😀" -- which nobody could read over his head
        Tap "LoginWindowV2/panel/enter"
        AwaitWindow "CreateRoleWindow"
        Await(function() return windows:IsUIRootCanvasActiveTouch() end) -- the hero shows himself first
        for _, choice in ipairs {"class0", "sex1", "face3", "hair2", "clothes2"} do Tap("CreateRoleWindow/panel/" .. choice) end
        local rooms = SceneObject.FindByName "RoomList":GetComponent(DressRoomList).rooms
        local function Turns() return rooms[3].seat:GetComponent(Seat).EnableSeat end
        Await(Turns)
        Input.BeginTouch(400, 400)
        for _, x in ipairs {410, 440, 490} do
            WaitFrames(2)
            Input.MoveTouch(x, 400)
        end
        WaitFrames(2)
        Input.EndTouch(490, 400)
        Tell(rooms[3].seat.localEuler.y, rooms[0].seat.localEuler.y)
        require "Game/Guides".SkipAll()
        require "Game/Movies".areSkipped = true
        Tap "CreateRoleWindow/panel/enter"
        AwaitWindow "MainWindowX"
        Tell(Session.self.name, Session.self.role)

        Open("talk", "ChatWindow")
        Tap "ChatWindow/panel/bar/input"
        Write "hello 👍👨‍🚀" -- as a phone's keyboard does
        Tap "ChatWindow/panel/bar/more"
        Tap "ChatWindow/panel/bar/picker/faces/smile"
        Tap "ChatWindow/panel/bar/send"
        Await(function() return #Chat.lines > 0 and Chat.lines[#Chat.lines].name == "Finger" end)
        Tell(Chat.lines[#Chat.lines].text)
        Leave "ChatWindow"

        Open("menu/Quest", "QuestWindow")
        local list = Part "QuestWindow/panel/list":GetComponent(LoopListView)
        local unfolded = list.itemCount
        Tap(list:ShownItem(0).sceneObject)
        Tell("folded", tostring(list.itemCount < unfolded))
        Leave "QuestWindow"

        windows:Show("PuzzleWindow", 1)
        AwaitWindow "PuzzleWindow"
        for _, number in ipairs {1, 2, 3} do
            local piece, slot = Part("PuzzleWindow/panel/board/piece" .. number), Part("PuzzleWindow/panel/board/slot" .. number)
            local way = Middle(slot) - Middle(piece)
            Drag(Middle(piece), way.x, way.y)
        end
        Await(function() return not windows:IsOpen "PuzzleWindow" end) -- by itself, once the picture is whole

        Tap "MainWindowX/quests/quest1"
        Tap "MainWindowX/quests/quest1" -- he goes on
        AwaitWindow "DialogueWindow"
        while windows:IsOpen "DialogueWindow" do
            Tap(Part "DialogueWindow/answer1".active and "DialogueWindow/answer1" or "DialogueWindow/next")
        end
        Await(function() return next(Quests.active) ~= nil end)
        isOver = true
    end))lua";

// Gives the tests a player who is already in a level, and one call that plays a script to its end.
class SampleWindowsTest : public InLevel {
  protected:
    SampleWindowsTest() : InLevel(1001) {}

    // What the script tells until it is over.
    static std::string Tour(std::string_view script) {
        // All three go into one chunk because the helpers are Lua locals, which another chunk
        // couldn't see. For the same reason the helpers must stand before the scenario that calls
        // them.
        WholeGame::Run(Finger() + std::string(visits) + std::string(script));
        // Asks before each minute, so a script that ends in the first one costs no more than that.
        // After five minutes it gives up, which is what happens when a routine waits for something
        // that never comes.
        for (int minute = 0; minute < 5 && !WholeGame::Ask<bool>("isOver"); ++minute) Play(60);
        // This doesn't stop the test, so the caller still compares what was told, and the
        // difference shows how far the script came.
        EXPECT_TRUE(WholeGame::Ask<bool>("isOver"));
        return WholeGame::Ask<std::string>("told");
    }
};

// Goes from the log-in through the making of a role, a chat line, the quest list and a puzzle to
// an accepted quest.
TEST_F(SampleWindowsTest, AFingerLogsInTalksFoldsSolvesAndAccepts) {
    // Must be bound before the script runs, as the script calls Type. The text arrives as one
    // input event, and the script waits two frames after it before it taps on.
    TarnGame::LuaManager::Instance()->GetState()->Bind([](engine::script::Binder& binder) {
        binder.Function("Type", [](const std::string& text) {
            engine::Input::Get().Inject({.kind = engine::InputEvent::Kind::Text, .text = text});
        });
    });
    // The finger moves from 400 to 490, and those 90 pixels leave the touched seat at 270, which
    // is 360 - 90, while the seat of room 0 stays at 0. The name comes back without its emoji. In
    // the chat the thumb becomes a face code, the astronaut is dropped, and the picked smile
    // follows as a code of its own.
    EXPECT_EQ(Tour(firstSteps), "270 0\nFinger 0\nhello [0#thumb][0#smile]\nfolded true\n");
    // The choices must have reached the role in the level, not just the window: sex1, face3 and
    // hair2 come back as 1, 3 and 2, and clothes2 as 400002.
    const SyncRoleData& looks = *game::PlayerRole()->DetailData();
    EXPECT_EQ(std::tuple(looks.role_sex, looks.role_face, looks.role_hair, looks.clothes_id),
              std::tuple(1, 3, 2, 400002));
}

// Speak holds the button for a second, moves in two steps and lets go. With 200 it ends 400 pixels
// away, and nothing may be sent; with 0 it stays on the button, and the message goes out. A line
// without a clip leaves the list as it was, because storing nil adds no entry, so #clips counts
// voice messages alone. The act given to Speak runs while the button is still held.
constexpr std::string_view speaking = R"lua(
    local Chat, Voices = require "Game/Chat", require "Game/Voices"
    StartRoutine(function()
        windows:OpenWindow(true, "ChatWindow")
        Await(function() return windows:IsOpen "ChatWindow" end)
        local clips = {}
        Chat.onSaid:Add(function(line) clips[#clips + 1] = line.clip end)
        local button = Middle(Part "ChatWindow/panel/bar/speak")
        local function Speak(away, act)
            Input.BeginTouch(button.x, button.y)
            Wait(1)
            if act then act() end
            Input.MoveTouch(button.x, button.y + away)
            WaitFrames(1)
            Input.MoveTouch(button.x, button.y + 2 * away)
            WaitFrames(1)
            Input.EndTouch(button.x, button.y + 2 * away)
            Wait(1)
        end
        Speak(200)
        Tell("slid away", #clips)
        Speak(0, function() Wait(3) end) -- long enough for what is tried while it plays
        Await(function() return #clips > 0 end)
        local line = Part "ChatWindow/panel/list":GetComponent(SXTableViewController):GetTableViewCell(0, 0).sceneObject
        Tap(line:Find "bubble/play")
        Await(function() return GameVolume() < 100 end)
        Tell("heard", GameVolume())
        Tap(line:Find "bubble/play")
        Tell("ended", GameVolume())
        Tap(line:Find "bubble/play")
        Speak(0, function() Tell("spoken over", tostring(Voices.line), GameVolume()) end)
        Await(function() return #clips > 1 end)
        Speak(0, function() windows:CloseWindow(true, "ChatWindow") end)
        Tell("closed", #clips, GameVolume())
        isOver = true
    end))lua";

// With SDL's own driver, whose microphone hears silence. It must be there before the game.
struct SilentMicrophone {
    // The members are set before this body runs, so folder can be used here although it is
    // declared further down.
    SilentMicrophone() {
        // The 1 replaces a driver that the environment may already name.
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        engine::Settings::SetFromOption("voiceFolder=" + folder);
    }
    // Takes the recorded voices along, so that the next run finds none of them.
    ~SilentMicrophone() { engine::DeletePath(folder); }
    const std::string folder = testing::TempDir() + "voices";
};
// The order of the bases matters: they are built from left to right and destroyed the other way
// round. So the driver and the folder are set before the level starts, and the folder is deleted
// only after the level has gone.
class Speaking : SilentMicrophone, public SampleWindowsTest {};

// Holds, slides away, listens, interrupts and closes the window while speaking, and watches the
// game's volume all the while.
TEST_F(Speaking, AHeldButtonSendsAVoiceMessageThatIsHeardInAQuieterGame) {
    TarnGame::LuaManager::Instance()->GetState()->Bind([](engine::script::Binder& binder) {
        // Lets the script read the value by which the game is turned down: 100 is the usual one,
        // and 15 is expected while a message plays or is being spoken.
        binder.Function("GameVolume", [] { return engine::SoundEngine::Get().Parameter("talk_RTPC"); });
    });
    // Doesn't go through Tour, because recording needs real time to pass between the frames.
    WholeGame::Run(Finger() + std::string(visits) + std::string(speaking));
    // What is recorded takes its time, so the frames do, too.
    EXPECT_TRUE(WholeGame::FramesUntil([] { return WholeGame::Ask<bool>("isOver"); }));
    // Sliding away sends nothing. Playing lowers the volume to 15, and a second tap brings it back
    // to 100. Speaking while a message plays ends that message, so Voices.line is nil, yet the
    // volume stays at 15 for the recording. Closing the window with the button held sends no third
    // clip and gives the volume back.
    EXPECT_EQ(WholeGame::Ask<std::string>("told"),
              "slid away 0\nheard 15\nended 100\nspoken over nil 15\nclosed 2 100\n");
}

// As when a riddle opens where he logs in. The joystick would go where the main window was put away.
constexpr std::string_view steering = R"lua(
    StartRoutine(function()
        Corvel.UI.UIModule.Instance:ReloadWindow "MainWindowX"
        windows:Show "BagWindow"
        Wait(1)
        windows:CloseCurrent()
        Wait(1)
        for _ = 1, 2 do
            Drag(Vector3(177, 177, 0), 0, -60, 0.5)
            Input.BeginTouch(177, 177)
            WaitFrames(2)
            Input.MoveTouch(237, 177)
            WaitFrames(5)
            Tell(EntityManager.Instance.MainRole:IsActiveMoving())
            Input.EndTouch(237, 177)
            Wait(0.5)
        end
        isOver = true
    end))lua";

// The bag covers the reloaded main window for a second and is closed again. Then, twice, the stick
// is dragged and let go, touched anew and held 60 pixels to the right.
TEST_F(SampleWindowsTest, TheJoystickServesAgainAfterAnotherWindowHasCovered) {
    // Each answer is taken while the finger is still down. The second one shows that letting go
    // leaves the stick ready for another touch.
    EXPECT_EQ(Tour(steering), "true\ntrue\n");
}

// Visits the windows one after another, then starts the real client on the settings that were left
// behind.
TEST_F(SampleWindowsTest, AFingerOpensUsesAndClosesThem) {
    // Opened before the tour, so that what is chosen in the settings window is written to the
    // folder that the client gets as its data further down.
    engine::SavedSettings::Get().Open(testing::TempDir() + "data/settings.json");
    // Of "far", "far" and "tired" the repeated tip is shown once, so the third line is empty and
    // tells false. Selling two brings 5 gold, and buying two costs 20. The settings are level 1,
    // music dragged down to 0, and sound, which nobody touched, at 80.
    EXPECT_EQ(Tour(tour),
              "tips far tired false\n自动战斗中\n"
              "scrolled true\nsold two 5\nBagWindow false\n"
              "bought two -20\nShopWindow false\n"
              "turned true\n"
              "settings 1 0 80\n");
    // The real client goes on with what he has chosen.
    const std::string path = testing::TempDir() + "again";
    // The client's own script waits for the log-in window before it prints, so that the values are
    // those of a client that has started up.
    engine::ReplaceFile(path + ".lua", R"(
        local Settings = require "Game/Settings"
        StartRoutine(function()
            while not UIManager.Instance:IsOpen "LoginWindowV2" do WaitFrames(1) end
            print(Settings.Quality(), PerformanceManager.Instance:CurrentQuality(), Settings.Volume "music")
        end))");
    // Runs as a process of its own, beside the game in this test. It isn't told to quit; the
    // destructor kills it when the test ends.
    const Process client(
        {BuiltPath("src/tarn"), "--no-render", "--fixed-step", "0.03", "--content", PackedSampleContent(),
         "--data", testing::TempDir() + "data", "--run", path + ".lua"},
        path + ".txt");
    // Waits for the line end, since a line that is only half written would fail the comparison. If
    // the client crashes, the wait ends early and its errors are shown.
    EXPECT_TRUE(Eventually([&] { return client.Output().ends_with("\n"); })) << client.Log();
    // print puts tabs between its values. The second one is asked of the PerformanceManager, so
    // the saved quality must be in force and not merely remembered.
    EXPECT_EQ(client.Output(), "1\t1\t0\n");
}

}  // namespace
