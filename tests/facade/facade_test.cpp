/*
 * Sends messages through AppFacade and checks which views and commands get them, in what order,
 * and how managers are added and found by name. Views and commands append to one shared string, so
 * a single comparison covers both order and content. The facade and the controller are shared by
 * all tests, so the fixture empties the string before each test and clears the world after it.
 */
#include "facade/facade.h"

#include <gtest/gtest.h>

#include "engine/scene/world.h"
#include "resources/pool_center.h"
#include "script/game_lua_manager.h"
#include "start/game_helper.h"

namespace {

std::string received;

class Listener : public engine::Component, public IView {
    TARN_TYPE(Listener, engine::Component, "Test.Listener")
  public:
    // The order matters: the friend is destroyed before its turn comes, the nested message is
    // delivered before this one is logged, and the log is written before the throw.
    void OnMessage(IMessage& message) override {
        if (friendToDestroy) friendToDestroy->Owner()->DestroyNow();
        if (message.Name() == "first") AppFacade::Instance()->SendMessageCommand("second");
        received += Owner()->name + ":" + message.Name() + " ";
        if (Owner()->name == "failing") throw std::runtime_error("a view's mistake");
    }
    engine::Ref<Listener> friendToDestroy;
};

struct Answer : ControllerCommand {
    void Execute(IMessage& message) override { received += "command:" + BodyText(message.Body()) + " "; }
};

class FacadeTest : public testing::Test {
  protected:
    FacadeTest() { received.clear(); }
    ~FacadeTest() override { engine::World::Get().Clear(); }

    // Registers twice, with "first" listed twice as well, and still the tests expect each view to
    // get a message once.
    static Listener* Add(const char* name) {
        auto* listener = engine::SceneObject::Create(name)->AddComponent<Listener>();
        const std::string_view names[] = {"first", "second", "first"};
        Controller::Instance()->RegisterViewCommand(listener, names);
        Controller::Instance()->RegisterViewCommand(listener, names);
        return listener;
    }
    AppFacade& facade = *AppFacade::Instance();
};

TEST_F(FacadeTest, ViewsGetTheirOwnNoticeWhileOthersAreSent) {
    Add("a");
    Add("b");
    facade.SendMessageCommand("first");
    // "a" gets "first" and sends "second" to both views before it logs; then "b" does the same,
    // which makes six entries.
    EXPECT_EQ(received, "a:second b:second a:first a:second b:second b:first ");
}

TEST_F(FacadeTest, ADestroyedViewGetsNothingMore) {
    Listener* a = Add("a");
    a->friendToDestroy = Add("b");
    facade.SendMessageCommand("second");
    EXPECT_EQ(received, "a:second ");
}

TEST_F(FacadeTest, AViewThatFailsHoldsUpNobody) {
    Add("failing");
    Add("b");
    facade.SendMessageCommand("second");
    EXPECT_EQ(received, "failing:second b:second ");
}

TEST_F(FacadeTest, ACommandTakesANoticeFromTheViews) {
    Add("a");
    facade.RegisterCommand("second", MakeCommand<Answer>);
    facade.SendMessageCommand("second", std::string("body"));
    EXPECT_EQ(received, "command:body ");
    // The facade outlives this test, so a command left behind would keep "second" from the views
    // of later ones.
    facade.RemoveCommand("second");
    facade.SendMessageCommand("second");
    EXPECT_EQ(received, "command:body a:second ");
}

TEST_F(FacadeTest, ManagersAreKnownByName) {
    EXPECT_EQ(facade.AddManager<Listener>("manager"), nullptr);  // nowhere to put it
    EXPECT_EQ(facade.GetManager<Listener>("manager"), nullptr);
    engine::SceneObject* object = engine::SceneObject::Create("GameManager");
    // Null again, though there is an object now; only the next call returns the component.
    EXPECT_EQ(facade.AddManager<Listener>("manager"), nullptr);
    EXPECT_EQ(facade.AddManager<Listener>("manager"), object->GetComponent<Listener>());
    // A known name with the wrong type throws, while an unknown name gives null.
    EXPECT_THROW(facade.GetManager<engine::SceneObject>("manager"), std::bad_cast);
    facade.RemoveManager("manager");
    EXPECT_EQ(facade.GetManager<Listener>("manager"), nullptr);
}

TEST_F(FacadeTest, ItsOwnStartUpAddsTheManagersOnce) {
    engine::SceneObject* object = engine::SceneObject::Create("GameManager");
    facade.StartUp();
    const size_t count = object->Components().size();
    EXPECT_TRUE(GameHelper::GetPoolCenter());
    EXPECT_TRUE(object->GetComponent<GameLuaManager>());
    facade.StartUp();
    EXPECT_EQ(object->Components().size(), count);
}

TEST_F(FacadeTest, ChoosingAZoneNeedsNoManagers) {
    // Without a "GameManager" object there is nothing to hold managers, and the message must still
    // go through.
    facade.SendMessageCommand(GameNoticeDef::GAMEZONE_SELECTED_MESSAGE);
    EXPECT_EQ(GameHelper::GetPoolCenter(), nullptr);
}

}  // namespace
