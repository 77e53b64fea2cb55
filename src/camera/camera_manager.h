#pragma once
// Owns every camera of the game.

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

class CameraManager : public VoskSingleton<CameraManager>, public IModuleInitable, public IGameFlow {
    TARN_TYPE(CameraManager, VoskSingleton, "CameraManager")
  public:
    engine::Routine Init() override {
        progress = 1;
        co_return;
    }
    double InitProgress() const override { return progress; }

    void LoadAllCameras() {}

  private:
    double progress = 0;
};
