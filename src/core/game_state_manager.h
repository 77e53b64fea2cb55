#pragma once
// In which state the client is ("Login", "GamePlay", ...), and the flags that many subsystems test.

#include "core/singleton.h"

class GameStateManager : public VoskSingleton<GameStateManager> {
    TARN_TYPE(GameStateManager, VoskSingleton, "GameStateManager")
  public:
    // The application is ending: singletons that are gone stay gone.
    static bool IsQuiting() { return s_IsQuiting; }
    void Quitting() override { s_IsQuiting = true; }

    static inline bool s_IsGameMode = false;

  private:
    static inline bool s_IsQuiting = false;
};
