/*
 * Plays the beginning of the game from what is on the screen. A Lua routine logs in, reads the
 * guide's words, taps where the guide's mask has its hole or where the quest point is, and
 * otherwise answers, closes windows or takes up the quest. Meanwhile the C++ side lets time run
 * until the script sets isOver. It then compares told, which holds the words heard or whatever the
 * script has put there. Each script begins with LogIn, so the session has to be ended before.
 */
#include <cstdlib>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "finger.h"
#include "in_level.h"

namespace {

// The player knows only what is on the screen: he follows the guide's words, and otherwise does what anybody would.
constexpr std::string_view guided = R"lua(
    told, isOver = {}, false
    local function IsOpen(window)
        return windows:IsOpen(window) and windows:IsUIRootCanvasActiveTouch() and not GameStateManager.Instance.IsLoading
    end
    local function Await(window)
        while not IsOpen(window) do WaitFrames(1) end
        Wait(0.5)
    end
    function LogIn()
        Await "LoginWindowV2"
        Part "LoginWindowV2/panel/name":GetComponent(InputField).text = "Newcomer"
        Tap "LoginWindowV2/panel/enter"
        while not (IsOpen "CreateRoleWindow" or IsOpen "SelectRoleWindow") do WaitFrames(1) end
        Wait(0.5)
        Tap((IsOpen "CreateRoleWindow" and "CreateRoleWindow" or "SelectRoleWindow") .. "/panel/enter")
        Await "MainWindowX"
    end

    local function Words()
        local words = IsOpen "GuideWindow" and Part "GuideWindow/panel/text":GetComponent(Text).text
        if words and words ~= told[#told] then told[#told + 1] = words end
        return words
    end
    local function InFront()
        for _, window in ipairs {"BagWindow", "MapWindow"} do
            if IsOpen(window) then return window end
        end
    end
    local function Follow(words)
        local mask, light = Part "GuideWindow/mask", not InFront() and SceneObject.FindByName "QuestPoint"
        if mask.active then
            local hole = mask:GetComponent(Image).material:GetVector "_Center"
            local place = windows.UICamera:WorldToScreenPoint(mask.transform:PointToWorld(Vector3(hole.x, hole.y, 0)))
            Drag(place, 0, 0)
            if Words() == words then Drag(place, 0, 80, 1) end
        elseif light then
            Drag(Camera.main:WorldToScreenPoint(light.transform.position), 0, 0)
            Wait(1)
        end
        return mask.active or light
    end
    local function GoOn(words)
        local isSpokenTo = IsOpen "DialogueWindow"
        Wait(0.5) -- nobody taps before he has looked
        if Words() ~= words or IsOpen "DialogueWindow" ~= isSpokenTo then return end
        if isSpokenTo then -- over the others: he may arrive while he looks at the map
            return Tap(Part "DialogueWindow/answer1".active and "DialogueWindow/answer1" or "DialogueWindow/next")
        end
        if InFront() then return Tap(InFront() .. "/panel/close") end
        local quest = IsOpen "MainWindowX" and Part "MainWindowX/quests/quest1"
        if quest and quest.active and not quest:Find "mark".active then Tap "MainWindowX/quests/quest1" end
    end
    function PlayUntil(isThere)
        while true do
            local words = Words()
            if isThere(words) then return end
            if not words or not Follow(words) then GoOn(words) end
            Wait(0.2)
        end
    end
)lua";

class NewcomerTest : public InLevel {
  protected:
    NewcomerTest() : InLevel(1001, testing::TempDir() + "data") {
        // Both texts are run as one chunk, so guided can reach even the locals of the one before
        // it. Its Follow taps the hole first and drags by 80 if the words are still the same, as
        // the lesson on the joystick asks for a drag.
        WholeGame::Run(Finger() + std::string(guided));
        WholeGame::Run("require 'Network/Session'.End()");
    }
    // Until the script says that it is over.
    static void PlayScript(const std::string& script) {
        // The script waits, so it runs in a routine of its own. The closing words are put on its
        // last line: a Lua comment there would swallow them, and the chunk wouldn't load. isOver
        // isn't set back to false here, so a game can play just one script.
        WholeGame::Run("StartRoutine(function() LogIn() " + script + " isOver = true end)");
        // Asks once a minute, so even a short script takes a full one, and gives up after ten.
        for (int minutes = 0; minutes < 10 && !WholeGame::Ask<bool>("isOver"); ++minutes) Play(60);
        EXPECT_TRUE(WholeGame::Ask<bool>("isOver")) << Told();
    }
    // table.concat takes strings and numbers but fails on booleans, hence the tostring in the
    // scripts.
    static std::string Told() { return WholeGame::Ask<std::string>("table.concat(told, ' ')"); }
};

TEST_F(NewcomerTest, AFingerThatFollowsTheGuideLearnsAllOfIt) {
    PlayScript("PlayUntil(function() return require 'Game/Guides'.done.Map end)");
    EXPECT_EQ(WholeGame::Ask<int>("require 'Game/Hero'.equips[1]"), 103) << "he wears the new sword";
    // Words are noted when they differ from the last entry, so this counts how often the text
    // changed, not how often it was read.
    EXPECT_EQ(WholeGame::Ask<int>("#told"), 10) << Told();
}

TEST_F(NewcomerTest, HeGoesOnWithTheLessonThatWasCutOff) {
    // told is emptied after Walk, and the quest's words must then be heard after a logout, a
    // change of level and a lost connection. The entries "forest" and "again" also keep equal
    // words apart: without them the same text would count as already noted and be left out.
    PlayScript(R"lua(
        local Guides, Link, Session = require "Game/Guides", require "Network/Link", require "Network/Session"
        local function IsTold(words) return words end
        PlayUntil(function(words) return words and Guides.done.Walk end)
        told = {}
        Session.End()
        while not windows:IsOpen "LoginWindowV2" do WaitFrames(1) end
        told[1] = tostring(windows:IsOpen "GuideWindow")
        LogIn()
        PlayUntil(IsTold)
        told[#told + 1] = "forest"
        Link.Send("EnterLevel", {level = 1002})
        while LevelManager.Instance.CurrentLevelId ~= 1002 do WaitFrames(1) end
        PlayUntil(IsTold)
        told[#told + 1] = "again"
        TarnGame.NetworkManager.Instance:Disconnect()
        while not Session.self do WaitFrames(1) end -- which the client sees to by itself
        PlayUntil(IsTold)
        PlayUntil(function() return Guides.done.Accept end)
    )lua");
    const std::string quest = "有人需要你。点一下任务，就会自己走过去。 ";
    EXPECT_EQ(Told(), "false " + quest + "forest " + quest + "again " + quest + "答应下来，任务就开始了。");
}

TEST_F(NewcomerTest, WhoeverDoesNotWantToIsLetGo) {
    PlayScript(R"lua(
        local Guides = require "Game/Guides"
        PlayUntil(function(words) return words and Guides.done.Walk end)
        while not Part "GuideWindow/panel/skip".active do Wait(1) end
        Tap "GuideWindow/panel/skip"
        told = {tostring(Guides.done.Talk)}
        Guides.SkipAll()
        Wait(1)
        told[2] = tostring(GuideManager.Instance:IsGuiding())
    )lua");
    EXPECT_EQ(Told(), "true false");
}

TEST_F(NewcomerTest, ALessonWaitsForWhoeverLooksAtTheMap) {
    // The guide's window must close while the map is open and come back with the same lesson
    // afterwards.
    PlayScript(R"lua(
        PlayUntil(function(words) return words end) -- he is told to steer
        Tap "MainWindowX/radar/map"
        Wait(1)
        told = {tostring(windows:IsOpen "MapWindow"), tostring(windows:IsOpen "GuideWindow")}
        Tap "MapWindow/panel/close"
        Wait(1)
        told[3] = Part "GuideWindow/panel/text":GetComponent(Text).text
    )lua");
    EXPECT_EQ(Told(), "true false 欢迎！按住摇杆，往想去的方向拖。");
}

TEST_F(NewcomerTest, WhoeverFollowsAQuestByHimselfNeedNotBeToldHow) {
    // After the first words PlayUntil is no longer used, since it would follow the guide. The loop
    // answers by itself and notes new words just as Words does.
    PlayScript(R"lua(
        local Quests = require "Game/Quests"
        PlayUntil(function(words) return words end) -- he is told to steer
        Tap "MainWindowX/quests/quest1"
        while not Quests.done[1] do
            if windows:IsOpen "DialogueWindow" then Tap "DialogueWindow/answer1" end
            local words = windows:IsOpen "GuideWindow" and Part "GuideWindow/panel/text":GetComponent(Text).text
            if words and words ~= told[#told] then told[#told + 1] = words end
            Wait(0.5)
        end
    )lua");
    EXPECT_EQ(Told().find("有人需要你"), std::string::npos) << Told();
}

TEST_F(NewcomerTest, TheLessonOnFightingWaitsForTheNextWolfWhenThisOneIsSlain) {
    // Both values are compared with true, so a nil is told as false. Once the wolves within 400
    // are slain, the guide's window must be gone and the lesson not yet done.
    PlayScript(R"lua(
        local Guides = require "Game/Guides"
        PlayUntil(function(words) return words and Guides.done.Accept and words:find "狼来了" end)
        local near = {} -- before he goes from one to the next
        for _, being in pairs(server.world.beings) do
            if being.npc == 3001 and server.world.IsNear(being, server.hero, 400) then near[#near + 1] = being end
        end
        for _, being in ipairs(near) do
            being.hp = 1
            server.hero.attack = 9999
            server.hero.place.x, server.hero.place.y = server.world.PlaceOf(being).x, server.world.PlaceOf(being).y
            server.fights.Cast(server.hero, 10101, being)
            Wait(1)
        end
        Wait(2)
        told = {tostring(windows:IsOpen "GuideWindow" == true), tostring(Guides.done.Fight == true)}
    )lua");
    EXPECT_EQ(Told(), "false false");
}

TEST_F(NewcomerTest, TheLessonOnFightingEndsWhereOthersSlayEachWolf) {
    // A wolf is struck only while the guide's window is open, at most one in each of up to 120
    // rounds. Setting the count to 0 keeps these kills from fulfilling the quest, and 99999 health
    // keeps him alive meanwhile.
    PlayScript(R"lua(
        local Guides = require "Game/Guides"
        PlayUntil(function(words) return words and Guides.done.Accept and words:find "狼来了" end)
        server.hero.attack, server.hero.maxHp, server.hero.hp = 9999, 99999, 99999
        for _ = 1, 120 do
            if Guides.done.Fight then break end
            for _, being in pairs(server.world.beings) do
                if windows:IsOpen "GuideWindow" and being.npc == 3001 and being.hp > 0 and server.world.IsNear(being, server.hero, 600) then
                    server.hero.quests[3].count = 0 -- there are always more of them
                    being.hp = 1
                    server.fights.Cast(server.hero, 10101, being)
                    break
                end
            end
            Wait(1)
        end
        told = {tostring(Guides.done.Fight)}
    )lua");
    EXPECT_EQ(Told(), "true");
}

TEST_F(NewcomerTest, TheLessonOnFightingLetsGoOfWhoeverIsBittenMeanwhile) {
    // With 9999 health the wolves outlive the stroke and can go on biting. Nobody follows the
    // guide from here on, so the lesson has to end by itself within 60 seconds, and he must still
    // be alive.
    PlayScript(R"lua(
        local Guides = require "Game/Guides"
        PlayUntil(function(words) return words and Guides.done.Accept and words:find "狼来了" end)
        for _, being in pairs(server.world.beings) do -- he has struck already
            if being.npc == 3001 and server.world.IsNear(being, server.hero, 150) then
                being.maxHp, being.hp = 9999, 9999
                server.fights.Cast(server.hero, 10101, being)
            end
        end
        for _ = 1, 60 do
            if Guides.done.Fight then break end
            Wait(1)
        end
        told = {tostring(Guides.done.Fight), tostring(server.hero.hp > 0)}
    )lua");
    EXPECT_EQ(Told(), "true true");
}

// What he is told until a word of it, in a game and a server that have just been started.
class Life : public NewcomerTest {
  public:
    // The word is put into a Lua pattern between single quotes, so it mustn't hold quotes or signs
    // such as % or -.
    std::string PlayUntilTold(const std::string& word) {
        PlayScript("PlayUntil(function(words) return words and words:find '" + word + "' end)");
        return Told();
    }

  private:
    // TestBody is pure virtual in testing::Test, so without a body for it no Life could be made by
    // hand.
    void TestBody() override {}
};

TEST(Newcomer, GoesOnWithItAfterARestart) {
    // A process has one life, so the first one is a child's. It ends without a word to anybody, as on phones.
    const pid_t first = fork();
    if (first == 0) {
        // substr counts bytes: each of these characters takes three in UTF-8, so 6 are the first
        // two.
        EXPECT_EQ(Life().PlayUntilTold("答应").substr(0, 6), "欢迎");
        // _Exit runs neither exit handlers nor the destructors of statics, so the content is
        // deleted by hand. HasFailure becomes the exit status, which is 0 if the check above held.
        engine::DeletePath(PackedSampleContent());
        std::_Exit(HasFailure());
    }
    // Beginning with -1, a waitpid that fails leaves a status other than 0, and the check below
    // catches it.
    int status = -1;
    waitpid(first, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(Life().PlayUntilTold("答应").substr(0, 6), "答应") << "the first two lessons are over";
}

}  // namespace
