#pragma once
// The views through which the player steps by pinching: which one of the rig's, and what becomes of the windows.

#include <string_view>

class BaseViewStrategy {
  public:
    // `script` of "Game.Fight" hears of the view; `ui` says whether the windows stay.
    enum class Windows { Keep, Show, Hide };
    BaseViewStrategy(int cameraIndex, Windows windows, std::string_view script = {})
        : CameraIndex(cameraIndex), windows_(windows), script_(script) {}
    void InitViewAlgorithm() const;
    void SetCameraIndex(int idx) { CameraIndex = idx; }

    int CameraIndex;

  private:
    Windows windows_;
    std::string_view script_;
};
