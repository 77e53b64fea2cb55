#include <gtest/gtest.h>

#include "whole_game.h"

namespace {

// A finger that knows only what is on the screen: it follows the guide's words, and otherwise does what anybody would.
constexpr std::string_view finger = R"lua(
    Time.scale = 5
    local windows = UIManager.Instance
    told, isOver = {}, false
    local function Part(path) return SceneObject.FindByName(path:match "^[^/]+"):Find(path:match "/(.*)") end
    local function OnScreen(part, place) return windows.UICamera:WorldToScreenPoint(part.transform:PointToWorld(place)) end
    local function Touch(place, way)
        Input.BeginTouch(place.x, place.y)
        WaitFrames(2)
        if way then
            Input.MoveTouch(place.x, place.y + way)
            Wait(1)
        end
        Input.EndTouch(place.x, place.y + (way or 0))
        Wait(0.3)
    end
    local function Tap(path)
        local part = Part(path)
        local rect = part.transform.rect
        Touch(OnScreen(part, Vector3(rect.x + rect.width / 2, rect.y + rect.height / 2, 0)))
    end
    local function IsOpen(window) return windows:IsOpen(window) and not GameStateManager.Instance.IsLoading end
    local function Await(window)
        while not IsOpen(window) do WaitFrames(1) end
        Wait(0.5)
    end
    function LogIn()
        Await "LoginWindowV2"
        Part "LoginWindowV2/panel/name":GetComponent(InputField).text = "Newcomer"
        Tap "LoginWindowV2/panel/enter"
        Await "SelectRoleWindow"
        Tap "SelectRoleWindow/panel/enter"
        Await "MainWindowX"
    end

    local function Words()
        local words = IsOpen "GuideWindow" and Part "GuideWindow/panel/text":GetComponent(Text).text
        if words and words ~= told[#told] then told[#told + 1] = words end
        return words
    end
    local function Follow(words)
        local mask, light = Part "GuideWindow/mask", SceneObject.FindByName "QuestPoint"
        if mask.active then
            local hole = mask:GetComponent(Image).material:GetVector "_Center"
            Touch(OnScreen(mask, Vector3(hole.x, hole.y, 0)))
            if Words() == words then Touch(OnScreen(mask, Vector3(hole.x, hole.y, 0)), 80) end
        elseif light then
            Touch(Camera.main:WorldToScreenPoint(light.transform.position))
            Wait(1)
        end
    end
    local function GoOn()
        if IsOpen "BagWindow" then return Tap "BagWindow/panel/close" end
        if IsOpen "DialogueWindow" then
            return Tap(Part "DialogueWindow/answer1".active and "DialogueWindow/answer1" or "DialogueWindow/next")
        end
        local quest = IsOpen "MainWindowX" and Part "MainWindowX/quests/quest1"
        if quest and quest.active and not quest:Find "mark".active then Tap "MainWindowX/quests/quest1" end
    end
    function PlayUntil(isThere)
        while true do
            local words = Words()
            if isThere(words) then return end
            if words then Follow(words) else GoOn() end
            Wait(0.2)
        end
    end
)lua";

class NewcomerTest : public testing::Test {
  protected:
    NewcomerTest() { setenv("SAMPLE_SPEED", "5", 1); }
};

TEST_F(NewcomerTest, AFingerThatFollowsTheGuideLearnsAllOfIt) {
    const SampleServer server;
    const WholeGame game(server);
    game.Run(std::string(finger) + R"lua(
        StartRoutine(function()
            LogIn()
            PlayUntil(function() return require "Game/Hero".equips[1] == 103 end)
            isOver = true
        end))lua");
    EXPECT_TRUE(game.FramesUntil([] { return WholeGame::Ask<bool>("isOver"); }, 200));
    EXPECT_EQ(WholeGame::Ask<int>("#told"), 8) << WholeGame::Ask<std::string>("table.concat(told, '\n')");
}

}  // namespace
