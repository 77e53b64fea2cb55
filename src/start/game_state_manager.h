#pragma once
// In which state the client is: "Login", "CreateRole", "SelectRole", "VideoScene" or "GamePlay". The scripts
// ask for another one by SwitchTo. That one is entered at once and asks for its level; the level loader then
// calls OnLevelFinish, OnLevelLoaded, OnLevelStart and OnLevelLoadingFinish, and the old state goes when the
// new level has loaded. Beside them a global state is entered at start and never left.

#include <memory>
#include <string>

#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "start/game_state.h"

class GameStateManager : public VoskSingleton<GameStateManager>, public IModuleInitable {
    TARN_TYPE(GameStateManager, VoskSingleton, "GameStateManager")
  public:
    static constexpr bool lateUpdateLast = true;  // it places the camera, overhead nodes and radar

    engine::Routine Init() override;
    double InitProgress() const override { return progress; }

    void AddState(std::string_view name, std::shared_ptr<GameState> state);

    // The current state is refreshed. Names are found whatever their case.
    void SwitchTo(std::string_view sName, const GameState::Arguments& args = {});
    const std::shared_ptr<GameState>& GlobalState() const { return globalState; }
    const std::shared_ptr<GameState>& RunningState() const { return currentState; }

    // Puts the player's character at a place of the level, in server units, without loading anything.
    void SetActorPos(int PosX, int PosY, int Dir);

    // From the level loader
    void OnLevelFinish();
    void OnLevelLoaded();
    void OnLevelStart();
    void OnLevelLoadingFinish();

    // What lower rooms must know stands in core/upper_rooms.h.
    bool IsGamePlayState = false;
    bool IsLevelNotifyClear = true;  // no notice of the level loader is outstanding
    bool IsLevelLoaded = false;      // in the game-play state
    bool IsDirty = false;            // no level has begun yet since the game-play state was entered
    bool IsLogin = false;            // the state asked for last is exactly "Login"
    bool IsTransition() const { return isTransition; }

    static inline bool s_IsPosteriorDatasInitiated = false;

    void LateUpdate() override;
    void Quitting() override;
    void Destroyed() override;

  private:
    std::shared_ptr<GameState> globalState;
    std::shared_ptr<GameState> previousState;  // on its way out
    std::shared_ptr<GameState> currentState;
    engine::OrderedMap<std::string, std::shared_ptr<GameState>> states;  // by upper-case name
    bool isTransition = false;
    double progress = 0;
};
