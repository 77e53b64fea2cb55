// Runs the examples of the guide for script writers: each prints what stands behind its arrows.

#include <gtest/gtest.h>

#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/bind_engine.h"
#include "engine/engine_types.h"
#include "engine/frame.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"
#include "engine/script/looper.h"

namespace {

using namespace engine;

// The component that the guide's examples know as `shop`. Its goods reach scripts as a described
// field, the other members through `BindShop`.
class Shop : public Component {
    TARN_TYPE(Shop, Component, "Shop")
  public:
    static void Describe(TypeBuilder<Shop>& type) { type.Field("goods", &Shop::goods); }
    void Sell(const std::string& name, int amount) { onSold(name, amount); }

    std::vector<std::string> goods;
    OrderedMap<std::string, int> prices;
    Event<const std::string&, int> onSold;
};

void BindShop(script::Binder& binder) {
    binder.Class<Shop>()
        .Method("Sell", &Shop::Sell)
        .Field("prices", &Shop::prices)
        .Field("onSold", &Shop::onSold);
}

// Collects the text between each opening and closing fence. The search goes on from the start of
// the block just taken. A block without a closing fence gives the rest of the guide.
std::vector<std::string> Examples(const std::string& guide) {
    std::vector<std::string> examples;
    const std::string begin = "```lua\n", end = "```\n";
    for (size_t at = guide.find(begin); at != std::string::npos; at = guide.find(begin, at)) {
        at += begin.size();
        examples.push_back(guide.substr(at, guide.find(end, at) - at));
    }
    return examples;
}

// Joins what follows each arrow, line breaks included: "print(2) --> 2" gives "2" and a break. On
// a last line without a break, `npos + 1` is 0 and the wrapped length takes all that is left.
std::string Expected(const std::string& example) {
    std::string lines;
    for (size_t at = example.find("--> "); at != std::string::npos; at = example.find("--> ", at)) {
        at += 4;
        lines += example.substr(at, example.find('\n', at) + 1 - at);
    }
    return lines;
}

TEST(ScriptGuide, ExamplesPrintWhatTheySay) {
    RegisterEngineTypes();
    std::string printed;
    // Ends each message with a line break, the form in which `Expected` gives its lines.
    const int subscription =
        console::Subscribe([&](const LogMessage& message) { printed += std::string(message.text) + "\n"; });
    const std::vector<std::string> examples = Examples(ReadFile(TARN_SCRIPT_GUIDE).value());
    // Guards against a guide in which no example is recognized, since the loop would then pass
    // without testing anything.
    EXPECT_GT(examples.size(), 10u);
    for (const std::string& example : examples) {
        // A new state for each example, so none can lean on the globals of another.
        script::State state;
        state.Bind(BindEngine);
        state.Bind(BindShop);
        SceneObject* host = SceneObject::Create("host");
        host->AddComponent<script::Looper>()->SetState(state);
        state.Globals().Set("shop", host->AddComponent<Shop>());
        RunFrame(0.1);
        // Drops what binding and the first frame have printed.
        printed.clear();
        try {
            state.RunText(example, "=guide");
        } catch (const script::ScriptError& error) {
            printed += error.what();
        }
        // Two seconds in which routines and later calls of the example can still print.
        for (int i = 0; i < 20; ++i) RunFrame(0.1);
        EXPECT_EQ(printed, Expected(example)) << example;
        World::Get().Clear();
    }
    console::Unsubscribe(subscription);
}

}  // namespace
