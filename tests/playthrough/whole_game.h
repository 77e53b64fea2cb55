#pragma once
// The whole client inside of the test program, on the sample game's content and in its own time: the test plays by what
// it injects and by scripts, and can look at everything. One to a test.

#include <functional>
#include <span>

#include "../net/sample_server.h"
#include "../sample_content.h"
#include "../soak.h"
#include "engine/asset/resource_folder.h"
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/base/worker.h"
#include "engine/frame.h"
#include "engine/platform/window.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/ui/text.h"
#include "launcher/launcher_update.h"
#include "messages/events/time_events.h"
#include "script/lua_manager.h"

inline size_t CountObjects(std::span<engine::SceneObject* const> objects) {
    size_t count = objects.size();
    for (const engine::SceneObject* object : objects) count += CountObjects(object->Children());
    return count;
}

class WholeGame {
  public:
    WholeGame() {
        UseSampleContent();
        engine::Window::Open({.width = 1280, .height = 720, .isHeadless = true, .draws = false});
        engine::Text::SetDefaultFont(engine::ResourceFolder::Load<engine::Font>("Fonts/Default"));
        engine::ResourceFolder::Load<engine::Template>("Launcher")->InstantiateScene();
        TarnGame::Launcher::LauncherUpdate::GetInstance()->Owner()->AddComponent<TarnGame::EventManager>();
        // With the same chances and in fixed steps, so that all runs begin alike.
        engine::Random::Get().Seed(1);
        for (const engine::Stopwatch watch; !TarnGame::LuaManager::initOk && watch.Seconds() < patience;)
            engine::RunFrame(1.0 / 30);
        EXPECT_TRUE(TarnGame::LuaManager::initOk);
    }
    explicit WholeGame(const SampleServer& server) : WholeGame() { Run(server.ScriptToJoin()); }
    ~WholeGame() {
        engine::World::Get().Quit();
        engine::StopWorkers();
        engine::StopThreads();
        engine::Window::Close();
    }

    static void Run(std::string_view script) { Scripts().RunText(script, "test"); }
    template <class T>
    static T Ask(std::string_view expression) {
        return Scripts().RunText<T>("return " + std::string(expression), "test");
    }

    // In the game's own time. False when the seconds are over first.
    static bool FramesUntil(const std::function<bool()>& condition, double seconds = patience) {
        for (const engine::Stopwatch watch; !condition();) {
            if (watch.Seconds() >= seconds) return false;
            engine::RunFrame();
        }
        return true;
    }

  private:
    static constexpr double patience = 1200;  // only what never comes takes so many seconds

    static engine::script::State& Scripts() { return *TarnGame::LuaManager::Instance()->GetState(); }
};
