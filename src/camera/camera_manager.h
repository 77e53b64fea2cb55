#pragma once
// Owns every camera of the game.

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

class CameraManager : public VoskSingleton<CameraManager>, public ReadyModule, public IGameFlow {
    TARN_TYPE(CameraManager, VoskSingleton, "CameraManager")
  public:
    void LoadAllCameras() {}
};
