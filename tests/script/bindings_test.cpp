/*
 * Runs short scripts in a state that has all bindings, to check that arguments and results cross
 * between Lua and C++ as they should and that bad ones do no harm. Each test binds a state of its
 * own, and clears the world at its end, because the world is shared and outlives the state.
 */
#include "script/bindings.h"

#include <gtest/gtest.h>

#include "engine/scene/world.h"
#include "engine/script/state.h"
#include "messages/events/time_events.h"

namespace {

TEST(Bindings, WhatAScriptForgetsIsAnErrorNotACrash) {
    // The event calls below should fail for their arguments, not for want of a manager.
    engine::SceneObject::Create("events")->AddComponent<TarnGame::EventManager>();
    engine::script::State state;
    BindAll(state);
    for (const char* mistake : {
             "EventCenter.StaticRegister('name', nil)",
             "EventCenter.Self:RegisterEvent('name', nil)",
             "EventCenter.Self:OnEventWaitTime(nil, 1)",
             "EventCenter.Self:StartUpdate(nil)",
             "SceneObject.Create('part'):AddComponent(LayoutElement):SetMin(2, 10)",
             "LevelManager.Instance:Destroy()",
         }) {
        // All mistakes run in the same state, so an error must also leave it fit for the next
        // script.
        EXPECT_THROW(state.RunText(mistake, "=test"), engine::script::ScriptError) << mistake;
    }
    engine::World::Get().Clear();
}

// Under the sanitizers none of them may reach beyond an array or a number's range.
TEST(Bindings, NumbersThatNoListHasChangeNothing) {
    engine::script::State state;
    BindAll(state);
    // The outer numbers are the ends of a 32-bit int, where one step further would overflow. There
    // is nothing to compare afterwards: an error from any of the calls would leave RunText as an
    // exception and fail the test.
    state.RunText(R"(
        for _, number in ipairs {-2 ^ 31, -1, 3, 99, 2 ^ 31 - 1} do
            SceneObject.Create "camera":AddComponent(PlayerCameraControl):SetCameraControllerMode(number, number, number)
            SceneObject.Create "panel":AddComponent(FitTargetHeight):SetPosConfig(nil, nil, nil, number, number)
            SceneObject.Create "items":AddComponent(ScrollViewEndless):GetRealPosition(Vector3(number, number, 0))
        end
    )",
                  "=test");
    engine::World::Get().Clear();
}

// One call of each shape that the world's classes have.
TEST(Bindings, ScriptsAskAndFeedTheWorld) {
    engine::script::State state;
    BindAll(state);
    // A failed assert in the script becomes an exception here, so the script does its own
    // checking. What C++ would hand back through parameters arrives as further results:
    // FindNPCPosition(7) gives false and then a position. The quest list gets 5 and then 7, and
    // the Lua function accepts only 7, so that answer shows that it was asked. Lists of the client
    // count from 0, as roleList[0] does.
    state.RunText(R"(
        local unit = ServerUnit(3, 4)
        unit:Assign(5, 6)
        assert(unit.X == 5 and unit.Y == 6)

        local level = LevelManager.Instance
        local place, hit = level:InterpreterFrom(unit, true)  -- further results instead of arguments
        assert(place.x == 0 and hit == false)
        local isFound, position = level:FindNPCPosition(7)
        assert(isFound == false and position.y == 0)
        assert(level:ToLength(nil, 2) == level:ToLength(2) and level:FromLength(nil, 50) == level:FromLength(50))
        assert(level:GetFlaggedAreas() == nil and level.Stage == LevelManager.LoadStage.NONE)

        local quests = QuestManager.Instance
        quests.ActiveQuestMap = {[7] = {}}
        assert(quests:IsInActiveQuestMap(7) and not quests:IsUnderQuest(true, {7}))
        quests:PushHangUpAIQuestList(5)
        quests:PushHangUpAIQuestList(7)
        assert(quests:GetHangUpAIQuest(function(id) return id == 7 end) == 7)
        local trace = TraceQuest(nil, TraceQuest.QuestStep.executing, 2)
        assert(trace.ExecutiveStep == 2 and quests.CurTraceQuest == nil)

        RoleInfoManager.Instance:AddRole(9, 'Ann', 1, 2, 3, 4, 5)
        assert(RoleInfoManager.Instance.roleList[0].roleName == 'Ann')
        assert(AppearanceOrder('body').skinPath.Count == 4)
        assert(HudNodeType.DoodadHud == 2 and BossEventType.Die == 2 and SPELL_DEF.AURA_TYPE.atDebuff == 2)
        assert(CameraManager.Instance:PopPassiveMode(nil) == false)
        assert(InputManager.Instance.ControllingActor == nil)
    )",
                  "=test");
    engine::World::Get().Clear();
}

}  // namespace
