#pragma once
// The host of the game's scripts.

#include "core/i_module_initable.h"
#include "core/singleton.h"

namespace TarnGame {

class LuaManager : public VoskSingleton<LuaManager>, public IModuleInitable {
    TARN_TYPE(LuaManager, VoskSingleton, "TarnGame.LuaManager")
  public:
    engine::Routine Init() override {
        progress = 100;
        co_return;
    }
    double InitProgress() const override { return progress; }

  private:
    double progress = 0;
};

}  // namespace TarnGame
