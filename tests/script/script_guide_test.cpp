// Runs the examples of the guide for script writers: each prints what stands behind its arrows.

#include <gtest/gtest.h>
#include <thread>

#include "../guide_examples.h"
#include "../sample_content.h"
#include "combat/quests/quest_manager.h"
#include "core/timer_manager.h"
#include "data/static_data_manager.h"
#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/frame.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"
#include "engine/script/looper.h"
#include "messages/events/time_events.h"
#include "resources/loaders/resource_loader.h"
#include "resources/vosk_bundle_center.h"
#include "script/bindings.h"
#include "world/level_manager.h"

namespace {

using namespace engine;

// Stands in for a game class that the guide's examples use through the global "shop". An example
// can subscribe to onSold from a script and call Sell to see its handler run with the name and the
// amount.
class Shop : public Component {
    TARN_TYPE(Shop, Component, "Shop")
  public:
    static void Describe(TypeBuilder<Shop>& type) { type.Field("goods", &Shop::goods); }
    void Sell(const std::string& name, int amount) { onSold(name, amount); }

    std::vector<std::string> goods;
    OrderedMap<std::string, int> prices;
    Event<const std::string&, int> onSold;
};

// Adds what Describe doesn't list: goods is declared there as a field of the type, while the
// method, the map and the event get their script names here.
void BindShop(script::Binder& binder) {
    binder.Class<Shop>()
        .Method("Sell", &Shop::Sell)
        .Field("prices", &Shop::prices)
        .Field("onSold", &Shop::onSold);
}

// The managers that the examples use, with the sample game's tables.
void StartManagers() {
    UseSampleContent();
    SceneObject* managers = SceneObject::Create("managers");
    managers->AddComponent<VoskBundleCenter>()->Director().initLocalBunldeGroup({}, {});
    managers->AddComponent<TarnGame::EventManager>();
    managers->AddComponent<Manager::TimerManager>();
    managers->AddComponent<LevelManager>();
    managers->AddComponent<QuestManager>();
    auto* data = managers->AddComponent<StaticDataManager>();
    data->StartRoutine(data->Init());
    // A frame moves game time by 0.03 s, and the sleep adds real time for work that doesn't depend
    // on frames. The limit of 3000 turns a load that doesn't end into a failed assertion below
    // instead of a hanging test.
    for (int i = 0; i < 3000 && data->InitProgress() < 1; ++i) {
        RunFrame(0.03);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ASSERT_EQ(data->InitProgress(), 1);
    for (int i = 0; i < 9; ++i) RunFrame(0.03);  // then the column tables are ready, too
    data->InitAllTables();
}

TEST(ScriptGuide, ExamplesPrintWhatTheySay) {
    StartManagers();
    std::string printed;
    const int subscription =
        console::Subscribe([&](const LogMessage& message) { printed += std::string(message.text) + "\n"; });
    const std::vector<std::string> examples =
        Examples(ReadFile(SourcePath("docs/scripting.md")).value(), "lua");
    // Guards against passing with nothing checked: if the code blocks were no longer found in the
    // guide, the loop below would have no work and report no failure.
    EXPECT_GT(examples.size(), 10u);
    for (const std::string& example : examples) {
        // A state of its own keeps the globals of one example out of the next, so the examples
        // don't depend on their order in the guide.
        script::State state;
        BindAll(state);
        state.Bind(BindShop);
        SceneObject* host = SceneObject::Create("host");
        host->AddComponent<script::Looper>()->SetState(state);
        state.Globals().Set("shop", host->AddComponent<Shop>());
        RunFrame(0.1);
        // Whatever the set-up and its first frame logged isn't output of the example.
        printed.clear();
        try {
            state.RunText(example, "=guide");
        } catch (const script::ScriptError& error) {
            // The text of an error counts as printed. The guide can thus show an error behind an
            // arrow, and one that it doesn't show makes the comparison fail.
            printed += error.what();
        }
        // Gives timers and coroutines 20 * 0.1 = 2 seconds of game time to print before the
        // comparison.
        for (int i = 0; i < 20; ++i) RunFrame(0.1);
        EXPECT_EQ(printed, Expected(example)) << example;
        // The Looper on the host was given this state, so the host goes before the state does at
        // the end of the turn.
        host->DestroyNow();
    }
    console::Unsubscribe(subscription);
    World::Get().Clear();
    Corvel::AbstractResourceLoader::Reset();
}

}  // namespace
