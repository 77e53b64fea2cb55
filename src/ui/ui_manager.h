#pragma once
// Opens and closes windows; the scripts say which.

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

class UIManager : public VoskSingleton<UIManager>, public IModuleInitable, public IGameFlow {
    TARN_TYPE(UIManager, VoskSingleton, "UIManager")
  public:
    engine::Routine Init() override {
        progress = 1;
        co_return;
    }
    double InitProgress() const override { return progress; }

  private:
    double progress = 0;
};
