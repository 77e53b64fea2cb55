/*
 * Carries a state's enter and exit to each of its controllers and reports start, finish and unload
 * of the level to GameFlow. A state that overrides one of these hooks has to call this version as
 * well, or the controllers or GameFlow hear nothing of it.
 */
#include "start/game_state.h"

#include "core/log.h"
#include "engine/base/text.h"
#include "start/game_flow.h"

void GameState::OnEnter(const Arguments& args) {
    for (const auto& [name, controller] : controllers) controller->OnEnter();
    Log("on enter");
}

void GameState::OnLevelLoaded() {
    Log("on level loaded");
}

void GameState::OnLevelStart() {
    GameFlow::Instance()->OnSceneLoaded();
    Log("on level start");
}

void GameState::OnLevelFinish() {
    GameFlow::Instance()->OnSceneFinished();
    Log("on level finish");
}

void GameState::OnLevelUnloaded() {
    GameFlow::Instance()->OnSceneUnloaded();
    Log("on level unloaded");
}

void GameState::OnExit() {
    for (const auto& [name, controller] : controllers) controller->OnExit();
    Log("on exit");
}

void GameState::Log(std::string_view hook) const {
    if (!className_.empty()) LogMgr::LogFormat("Game State:{0} {1}", className_, hook);
}

// Null when no controller was registered under that name.
std::shared_ptr<GameController> GameState::GetController(std::string_view name) const {
    const auto* controller = controllers.Find(engine::ToUpper(name));
    return controller ? *controller : nullptr;
}

void GameState::Register(const std::shared_ptr<GameController>& controller) {
    // It stands in the map before its OnInit runs, which can therefore already look it up.
    controllers.Set(engine::ToUpper(controller->controllerName), controller);
    controller->OnInit();
}
