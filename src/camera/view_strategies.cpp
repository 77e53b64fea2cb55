/*
 * Enters a view: sets the rig's camera index, then the windows, then tells the script.
 */
#include "camera/view_strategies.h"

#include "camera/camera_manager.h"
#include "ui/ui_manager.h"
#include "world/game.h"

void BaseViewStrategy::InitViewAlgorithm() const {
    CameraManager* cameras = CameraManager::Instance();
    cameras->SetPlayerCameraIndex(CameraIndex, -1);
    if (windows_ != Windows::Keep)
        UIManager::Instance()->EnableGameUIRdendererAndTouchEvent(windows_ == Windows::Show, cameras);
    // With the windows shown, a callback still waiting for the camera to rest is dropped.
    if (windows_ == Windows::Show && cameras->PlayerCamera()) {
        cameras->PlayerCamera()->callBackWheneScaleEnd = nullptr;
    }
    if (!script_.empty()) game::CallFight(script_);
}
