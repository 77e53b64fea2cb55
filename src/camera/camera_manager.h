#pragma once
// Owns every camera of the game.

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

enum class PlayerCameraOccupier : int32_t { CutScene, Studio, UI };

class CameraManager : public VoskSingleton<CameraManager>, public ReadyModule, public IGameFlow {
    TARN_TYPE(CameraManager, VoskSingleton, "CameraManager")
  public:
    void LoadAllCameras() {}
    void ToggleClearOnlyCamera(bool isOn) {}
    void ToggleSceneUICamera(bool toggle) {}
    bool GamePlayerCameraDisable(bool playerCam, bool fxCam, bool soulCam, PlayerCameraOccupier occupier) {
        return false;
    }
    bool GamePlayerCameraReset(bool playerCam, bool fxCam, bool soulCam, PlayerCameraOccupier occupier) {
        return false;
    }
};
