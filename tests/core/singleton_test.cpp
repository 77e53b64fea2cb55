/*
 * Follows Instance through its three outcomes: it finds a component in the world, creates a
 * missing one with an error, or returns null while the application quits. The fixture collects the
 * console's messages, since they tell a found component from a created one.
 */
#include "core/singleton.h"

#include <gtest/gtest.h>

#include "core/upper_rooms.h"
#include "engine/base/console.h"
#include "engine/scene/world.h"
#include "start/game_state_manager.h"

namespace {

class Cook : public VoskSingleton<Cook> {
    TARN_TYPE(Cook, VoskSingleton, "Kitchen.Cook")
};

class SingletonTest : public testing::Test {
  protected:
    SingletonTest() {
        subscription_ = engine::console::Subscribe(
            [this](const engine::LogMessage& message) { log.emplace_back(message.text); });
    }
    ~SingletonTest() override {
        // The flag is global. If it stayed set after the test that quits, the later tests could
        // create nothing.
        upper_rooms::isQuitting = false;
        engine::World::Get().Clear();
        engine::console::Unsubscribe(subscription_);
    }
    std::vector<std::string> log;

  private:
    int subscription_;
};

TEST_F(SingletonTest, FindsTheComponentThatIsThere) {
    EXPECT_FALSE(Cook::IsInstanceExist());
    Cook* first = engine::SceneObject::Create("kitchen")->AddComponent<Cook>();
    Cook* second = engine::SceneObject::Create("other")->AddComponent<Cook>();
    // Adding a component doesn't make it the instance; only the first call of Instance looks for
    // it.
    EXPECT_FALSE(Cook::IsInstanceExist());
    EXPECT_EQ(Cook::Instance(), first);
    first->Owner()->DestroyNow();
    EXPECT_FALSE(Cook::IsInstanceExist());
    // After the first is destroyed, the search starts anew and finds the second.
    EXPECT_EQ(Cook::Instance(), second);
    EXPECT_TRUE(log.empty());
}

TEST_F(SingletonTest, CreatesTheMissingOneOnceWithAnError) {
    Cook* cook = Cook::Instance();
    ASSERT_TRUE(cook);
    EXPECT_EQ(cook->Owner()->name, "Singleton of Kitchen.Cook");
    EXPECT_EQ(Cook::Instance(), cook);
    EXPECT_EQ(log, std::vector<std::string>{"意外的创建 Kitchen.Cook"});
}

TEST_F(SingletonTest, CreatesNothingWhileTheApplicationQuits) {
    engine::SceneObject::Create("states")->AddComponent<GameStateManager>();
    // Makes a Cook before the quit, so the count below also shows that the old one is gone.
    Cook::Instance();
    engine::World::Get().Quit();
    EXPECT_EQ(Cook::Instance(), nullptr);
    EXPECT_EQ(engine::World::Get().ComponentCount(), 0u);
}

}  // namespace
