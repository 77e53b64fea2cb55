#pragma once
// Hands out scene objects made from templates and takes them back.

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

class PoolAssetManager : public VoskSingleton<PoolAssetManager>, public IModuleInitable, public IGameFlow {
    TARN_TYPE(PoolAssetManager, VoskSingleton, "PoolAssetManager")
  public:
    engine::Routine Init() override {
        progress = 1;
        co_return;
    }
    double InitProgress() const override { return progress; }

  private:
    double progress = 0;
};
