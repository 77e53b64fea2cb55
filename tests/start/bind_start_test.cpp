/*
 * Runs short Lua scripts against the game's bindings and compares what they return, as text. The
 * fixture binds everything to one script state and puts the managers on one object, so that the
 * scripts find them through their Instance. Scripts of one test share that state: a global that
 * one Run sets is there for the next, which the timer test uses to look at its counter between
 * frames.
 */
#include <gtest/gtest.h>

#include "core/timer_manager.h"
#include "engine/frame.h"
#include "engine/scene/world.h"
#include "engine/script/state.h"
#include "script/bindings.h"
#include "start/game_state_manager.h"
#include "world/level_manager.h"

namespace {

class BindCoreTest : public testing::Test {
  protected:
    BindCoreTest() {
        BindAll(state);
        object->AddComponent<Manager::TimerManager>();
        object->AddComponent<LevelManager>();
        states->StartRoutine(states->Init());
    }
    // Clears the world before the members are destroyed, so the managers, which may still hold
    // script functions, go while the state exists.
    ~BindCoreTest() override { engine::World::Get().Clear(); }

    // Takes the result as a general value, so that numbers, booleans and nil can all be compared
    // with a string.
    std::string Run(const char* text) { return state.RunText<engine::script::Value>(text, "=test").Text(); }

    engine::script::State state;
    engine::SceneObject* object = engine::SceneObject::Create("managers");
    // Has to stay below object, since members are initialised in the order of their declaration
    // and this one uses it.
    GameStateManager* states = object->AddComponent<GameStateManager>();
};

TEST_F(BindCoreTest, ScriptsUseStatesConstantsTimersAndHelpers) {
    // The cases run in this order on the same managers, so the state that one switches to is still
    // there for the next. The mask has bits 10 and 31 set; bit 31 is the sign of a 32-bit number,
    // hence -2147483648 + 1024 = -2147482624. The parts of a split string count from 0: 'a,b'
    // gives 2 parts, and parts[1] is "b".
    const std::pair<const char*, const char*> cases[] = {
        {"return GameConst.SoundBankFilePathFormat", "Assets/TempBank/{0}.bnk.bytes"},
        {"return GameConst.veryHigh", "400"},
        {"local n = GameConst.Layers.Name return GameConst.Layers.LayersMask({n.Ground, n.EditNav})",
         "-2147482624"},
        {"Velder.AppConst.UserId = 'me' return Velder.AppConst.UserId", "me"},
        {"local s = GameStateManager.Instance s:SwitchTo('login', {1, 'two'}) return s.IsLogin", "false"},
        {"local s = GameStateManager.Instance s:SwitchTo('Login') return s.IsLogin", "true"},
        {"return GameStateManager.Instance:GlobalState():GetController('rolenet').controllerName", "RoleNet"},
        {"local s = GameStateManager.Instance local g = s:GlobalState() s:Init() return s:GlobalState() == g",
         "true"},
        {"return GameHelper.GetTimerManager() == Manager.TimerManager.Instance", "true"},
        {"return GameHelper.GetStaticDataCenter()", "nil"},
        {"local count, parts = GameCommon.SplitToString('a,b', ',') return count .. parts[1]", "2b"},
        {"return GameUtil.SafeCombinePath('a', 'b')", "a/b"},
    };
    for (const auto& [script, result] : cases) EXPECT_EQ(Run(script), result) << script;
}

TEST_F(BindCoreTest, ScriptsStartAndEndTimers) {
    // perFrame is a global because the same function has to be handed over again to end its calls.
    Run("counter = {n = 0}"
        "slot = Manager.TimerManager.Instance:QueryLuaTimer(0, counter, function(c) c.n = c.n + 1 end)"
        "perFrame = function(dt) counter.n = counter.n + 10 end "
        "Manager.TimerManager.Instance:ResignTimeAction(perFrame)");
    engine::RunFrame(0.1);
    // One frame ran both functions once: 1 from the timer without a delay and 10 from the action
    // of each frame.
    EXPECT_EQ(Run("return counter.n"), "11");
    EXPECT_EQ(Run("Manager.TimerManager.Instance:UnResignTimeAction(perFrame)"
                  "return Manager.TimerManager.Instance:ReleaseLuaTimer(slot)"),
              "true");
    engine::RunFrame(0.1);
    // Still 11, so neither function ran in the second frame.
    EXPECT_EQ(Run("return counter.n"), "11");
}

}  // namespace
