/*
 * Checks the order in which GameStateManager calls its states while levels change. Recorder adds a
 * word to the shared events for each call, and take empties it, so an expected string holds just
 * what happened since the last one. The steps build on each other: the state that one step leaves
 * running is the one that the next step switches from.
 */
#include <gtest/gtest.h>

#include "engine/scene/world.h"
#include "start/game_state_manager.h"

namespace {

std::string events;

class Recorder : public GameState {
  public:
    explicit Recorder(std::string name) : name_(std::move(name)) {}
    void Refresh(const Arguments& args) override { Note("refresh" + std::to_string(args.size())); }
    void OnEnter(const Arguments& args) override { Note("enter" + std::to_string(args.size())); }
    void OnLevelLoaded() override { Note("loaded"); }
    void OnLevelStart() override { Note("start"); }
    void OnLevelFinish() override { Note("finish"); }
    void OnLevelUnloaded() override { Note("unloaded"); }
    void OnExit() override {
        // The function is taken out before it is called, so an exit that it causes itself doesn't
        // run it again.
        Note("exit");
        if (const auto call = std::exchange(atNextExit, nullptr)) call();
    }
    void LateUpdateLogic() override { Note("late"); }
    static inline bool fails = false;
    static inline std::function<void()> atNextExit;

  private:
    void Note(const std::string& event) {
        events += name_ + "." + event + " ";
        // The event is noted before the throw, so failing calls show up in the log as well.
        // Entering is the one call that doesn't fail.
        if (fails && !event.starts_with("enter")) throw std::runtime_error(event);
    }
    std::string name_;
};

TEST(GameStateManager, AStateGoesWhenTheLevelOfTheNextHasLoaded) {
    auto& states = *engine::SceneObject::Create("states")->AddComponent<GameStateManager>();
    // The names differ in case from those asked for below: "a" finds A and "B" finds b.
    for (const char* name : {"A", "b"}) states.AddState(name, std::make_unique<Recorder>(name));
    const auto loadLevel = [&] {
        states.OnLevelFinish();
        states.OnLevelLoaded();
        states.OnLevelStart();
    };
    const auto take = [] { return std::exchange(events, {}); };

    states.OnLevelFinish();  // there is no state yet
    states.SwitchTo("a");
    EXPECT_TRUE(states.IsTransition());
    loadLevel();
    EXPECT_FALSE(states.IsTransition());
    EXPECT_EQ(take(), "A.enter0 A.loaded A.start ");

    states.SwitchTo("B", {1, 2});
    loadLevel();
    // The next state is entered while the old one still runs; the old one then sees its level
    // finish and unload before it exits.
    EXPECT_EQ(take(), "b.enter2 A.finish A.unloaded A.exit b.loaded b.start ");

    states.SwitchTo("b", {1});
    loadLevel();
    // A switch to the running state refreshes it, with no exit and no second enter, though its
    // level still changes.
    EXPECT_EQ(take(), "b.refresh1 b.finish b.unloaded b.loaded b.start ");

    // There is no such state yet, so b keeps running and gets the late update.
    states.SwitchTo("c");
    states.LateUpdate();
    EXPECT_EQ(take(), "b.late ");

    // The level that has loaded isn't that of the state that was asked for last.
    states.AddState("d", std::make_unique<Recorder>("d"));
    // While b exits in favour of d, b is asked for again. It is entered anew, not refreshed, as it
    // has already left. d isn't told that its level loaded, and goes at the next level change.
    Recorder::atNextExit = [&] { states.SwitchTo("b"); };
    states.SwitchTo("d");
    states.OnLevelFinish();
    states.OnLevelLoaded();
    EXPECT_EQ(take(), "d.enter0 b.finish b.unloaded b.exit b.enter0 ");
    loadLevel();
    EXPECT_EQ(take(), "d.finish d.unloaded d.exit b.loaded b.start ");

    // One that fails at every turn keeps nobody from the next level.
    Recorder::fails = true;
    states.SwitchTo("a");
    loadLevel();
    Recorder::fails = false;
    EXPECT_FALSE(states.IsTransition());
    EXPECT_EQ(take(), "A.enter0 b.finish b.unloaded b.exit A.loaded A.start ");
    engine::World::Get().Clear();
}

}  // namespace
