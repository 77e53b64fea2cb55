#pragma once
// The host of the scripts when the facade's own start-up runs.

#include "core/facade/base.h"

class GameLuaManager : public Velder::Manager {
    TARN_TYPE(GameLuaManager, Manager, "GameLuaManager")
  public:
    void InitGameStart() {}  // starts the scripts
    void DoEntryPoint() {}
    void ReInitGameStart() {}  // the same after an update
    void DoReEntryPoint() {}
};
