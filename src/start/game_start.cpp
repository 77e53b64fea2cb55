/*
 * Takes the program from the launcher to the login state. upper_rooms::StartGame puts a GameStart
 * on the launcher's object, unless a tool's scene takes its place. Its routine adds the managers
 * over several frames, lets an AppEngine initialise the modules, waits for that and for the
 * launcher's progress, and then switches the state.
 */
#include "start/game_start.h"

#include "core/upper_rooms.h"
#include "engine/application.h"
#include "engine/base/console.h"
#include "engine/platform/window.h"
#include "launcher/launcher_update.h"
#include "start/app_engine.h"
#include "start/first_scene.h"
#include "start/game_state_manager.h"
#include "start/start_up.h"

namespace {

engine::Ref<GameStart> gameStart;

}  // namespace

void upper_rooms::StartGame(engine::SceneObject& launcher) {
    // The setting is used up by this call even when ChangeTo finds no such scene; the game then
    // starts as usual.
    if (const std::string tool = FirstScene::TakeTool(); !tool.empty() && FirstScene::ChangeTo(tool)) return;
    gameStart = launcher.AddComponent<GameStart>();
}

float upper_rooms::StartUpProgress() {
    // The managers count for a tenth, and the runner goes on from 0.3: managers at 0.5 give 0.05,
    // a runner at 0.5 gives 0.75.
    if (const auto& runner = Corvel::AppEngine::EngineInstance) return runner->InitProgress * 0.9f + 0.3f;
    return gameStart ? gameStart->InitProgress * 0.1f : 0;
}

void GameStart::Started() {
    upper_rooms::isGameMode = true;
    engine::Transform* place = GetTransform();
    place->SetPosition({0, 0, 0});
    place->SetRotation({1, 0, 0, 0});
    place->SetLocalScale({1, 1, 1});
    StartRoutine(StartGame());
}

engine::Routine GameStart::StartGame() {
    Owner()->SurviveSceneChanges();
    engine::Window::KeepScreenOn(true);
    engine::Application::targetFrameRate = 30;
    InitProgress = 0;
    co_await AddManagers();
    InitProgress = 1;

    const engine::Ref runner = Corvel::AppEngine::New(Owner(), start_up::GameModules());
    // Both waits also end when the object waited for is gone; otherwise the routine would hang.
    co_await engine::WaitUntil([&] { return !runner || runner->IsInited; });
    if (!runner) co_return;  // a script has ended the start
    const engine::Ref launcher = GetComponent<TarnGame::Launcher::LauncherUpdate>();
    co_await engine::WaitUntil([&] { return !launcher || launcher->progress >= 1; });

    if (curtainObject) curtainObject->DestroyNow();
    if (launcher) launcher->isInitGame = false;
    GameStateManager::Instance()->SwitchTo("Login");
    for (const auto kind : {engine::LogKind::Log, engine::LogKind::Warning, engine::LogKind::Error}) {
        engine::console::SetStackTrace(kind, false);
    }
}

engine::Routine GameStart::AddManagers() {
    for (const start_up::ManagerGroup group : start_up::ManagerGroups()) {
        for (const start_up::ManagerStep& manager : group) {
            start_up::AddManager(*Owner(), manager);
            InitProgress += manager.progress;
        }
        // The last group is recognised by its address. InitManagers lists the components present
        // at that moment, so it has to wait until the last group has been added.
        if (group.data() == start_up::ManagerGroups().back().data()) {
            InitManagers();
            InitProgress += start_up::lastProgress;
        }
        co_await engine::NextFrame{};
    }
}

void GameStart::Destroyed() {
    GameFlow::Destroyed();
    upper_rooms::isGameMode = false;
}
