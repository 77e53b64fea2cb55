/*
 * Drives the timers with frames of 0.3 and counts calls in a script table, so that script and
 * native timers are tested through the same frame loop as in the game.
 */
#include <gtest/gtest.h>

#include "core/timer_manager.h"
#include "engine/frame.h"
#include "engine/scene/world.h"
#include "engine/script/state.h"

namespace {

using Manager::TimerManager;

class TimerTest : public testing::Test {
  protected:
    // Clears the timers while the script state they call into still lives, as members are
    // destroyed after this body.
    ~TimerTest() override { engine::World::Get().Clear(); }

    TimerManager::SlotPtr Start(float cycle, const std::string& script) {
        return timers.QueryLuaTimer(cycle, self, state.LoadText("local self = ... " + script, "=timer"));
    }
    // Returns the total since the start of the test, not the calls of these frames.
    int CountAfter(int frames) {
        while (frames-- > 0) engine::RunFrame(0.3);
        return self.Get<int>("count", 0);
    }

    engine::script::State state;
    engine::script::Table self = state.NewTable();
    TimerManager& timers = *engine::SceneObject::Create("timers")->AddComponent<TimerManager>();
    const std::string count = "self.count = (self.count or 0) + 1";
};

TEST_F(TimerTest, AScriptTimerCallsOnceACycleAndDropsTheRest) {
    const auto slot = Start(0.7f, count);
    // Two frames make 0.6 and the third 0.9, which calls. The 0.2 left over is dropped; if it were
    // kept, the fifth frame would already call again at 0.8.
    EXPECT_EQ(CountAfter(2), 0);
    EXPECT_EQ(CountAfter(1), 1);
    EXPECT_EQ(CountAfter(2), 1);
    EXPECT_EQ(CountAfter(1), 2);
    EXPECT_TRUE(timers.ReleaseLuaTimer(slot));
    EXPECT_FALSE(timers.ReleaseLuaTimer(slot));
    EXPECT_EQ(CountAfter(5), 2);
}

TEST_F(TimerTest, ATimerReleasedInTheSameFrameIsNotCalled) {
    TimerManager::SlotPtr victim;
    // Holds the variable by reference, as the victim starts only afterwards. Both are due in the
    // same frame, and this one runs first.
    timers.ResignTimeAction([&](float) { timers.ReleaseLuaTimer(victim); });
    victim = Start(0, count);
    EXPECT_EQ(CountAfter(2), 0);
}

TEST_F(TimerTest, AFailingOneHoldsNoOther) {
    timers.ResignTimeAction([](float) { throw std::runtime_error("broken"); });
    Start(0, "error('broken')");
    Start(0, count);
    // Both broken timers come before the counting one, which must still be called in each frame.
    EXPECT_EQ(CountAfter(2), 2);
}

}  // namespace
