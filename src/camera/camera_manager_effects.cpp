// What lies over the picture of the player's camera.

#include "camera/camera_manager.h"
#include "effects/image/image_effects.h"
#include "effects/scene/scene_rendering.h"
#include "effects/ui/ui_effect_helper.h"
#include "engine/animation/animator.h"
#include "engine/gfx/camera.h"
#include "engine/ui/rect_transform.h"
#include "ui/ui_manager.h"
#include "world/game.h"

void CameraManager::SwitchEffect(std::string_view name, bool on) {
    auto* animator = defaultCameraMan ? defaultCameraMan->GetComponent<engine::Animator>() : nullptr;
    if (animator) animator->SetBool(name, on);
}

// With immediately set, or on a camera whose object is inactive, the end state is written straight
// away. Otherwise the filter's own fade is started and brings the change about over time. The
// filter and the fade mode are set first, since both ways build on them.
void CameraManager::ToggleColorPP(int filter, bool open, engine::Camera* camera, FadeMode mode, float maxFade,
                                  bool immediately, bool) {
    auto* colors = camera ? camera->GetComponent<ColorFilter>() : nullptr;
    if (!colors) return;
    colors->SwitchFadeMode(mode);
    colors->filterchoice = static_cast<ColorFilter::filters>(filter);
    if (immediately || !camera->Owner()->IsActiveInHierarchy()) {
        colors->StopAllRoutines();  // a fade that runs would have the last word
        // ChangeFilters follows the new filterchoice, and closing can do without it because the
        // component is switched off next.
        if (open) colors->ChangeFilters();
        colors->SetEnabled(open);
        // Opening with a maxFade of 0.5 leaves 0.5 here at once, closing leaves 0.
        colors->_FadeFX = open ? maxFade : 0;
        return;
    }
    colors->SetMaxFade(maxFade);
    // The component is enabled before the fade in. For a fade out its enabled state isn't touched
    // here, so that the picture doesn't snap back at the start.
    if (open) colors->SetEnabled(true);
    colors->StartFade(open ? 1 : -1);
}

// Works on the same ColorFilter of the player's camera as ToggleSoulCamera, so whichever is called
// later decides the filter.
void CameraManager::SwitchDeadColor(bool open) {
    if (!PlayerCamera()) return;
    ToggleColorPP(static_cast<int>(ColorFilter::filters::BlackAndWhite_Orange), open,
                  PlayerCamera()->Camera(), FadeMode::Normal, 1, false, false);
}

void CameraManager::ToggleBloodScreenPP(bool isOn) {
    auto* blood = PlayerCamera() ? PlayerCamera()->GetComponent<BloodScreen>() : nullptr;
    if (blood) blood->SetEnabled(isOn);
}

void CameraManager::ShowWaterDrop() {
    auto* wave = PlayerCamera() ? PlayerCamera()->GetComponent<ShockWaveDistortion>() : nullptr;
    if (!wave) return;
    // Off and on again, so that a drop that is still running starts afresh.
    wave->SetEnabled(false);
    wave->SetEnabled(true);
}

// Without the filter the change is over at once.
void CameraManager::ShowWaterDropScene(engine::Callback<void()> callBack) {
    auto* drop = PlayerCamera() ? PlayerCamera()->GetComponent<WaterDropDistortion>() : nullptr;
    if (!drop) return callBack();
    drop->SetEnabled(false);
    // The callback is set while the filter is off, so it is in place before the new run begins.
    if (callBack) drop->SetStopCallback(std::move(callBack));
    drop->SetEnabled(true);
}

void CameraManager::ToggleShadowCtrl(bool isOn) {
    auto* fitter = PlayerCamera() ? PlayerCamera()->GetComponent<FitterShadowDistance>() : nullptr;
    if (fitter) fitter->SetEnabled(isOn);
}

void CameraManager::ToggleSoulCamera(bool open, bool immediately, bool needEffect) {
    const CameraSoulState state = open ? CameraSoulState::OPEN : CameraSoulState::CLOSE;
    // INITIATE equals neither OPEN nor CLOSE, so the first call gets through even if it closes.
    // Later calls must change the state, which keeps a repeated close from showing the closing
    // effect twice.
    if (state == std::exchange(lastCameraSoulState, state)) return;
    UIManager* ui = UIManager::Instance();
    if (ui->SoulParticle()) ui->SoulParticle()->SetActive(open);
    if (needEffect && !open && ui->CanvasRoot()) {
        TarnGame::UIEffectHelper::CreateTopEffect(ui->CanvasRoot(), "shenshijieshutexiao");
    }
    PlayerCameraControl* player = PlayerCamera();
    if (!player) return;
    if (auto* distortion = player->Owner()->GetComponentInChildren<CameraFilterPack_Distortion>(true)) {
        distortion->SetEnabled(open);
    }
    if (immediately) {
        ToggleCameraPP(open);
    } else {
        // With a factor of 0 the bloom's threshold and its colour stay at the original values, and
        // the intensity alone jumps to that of the new state.
        ToggleCameraPP(open, 0);
    }
    ToggleColorPP(static_cast<int>(ColorFilter::filters::BlackAndWhite_Yellow), open, player->Camera(),
                  FadeMode::Distance, 1, immediately, true);
    player->EnableDistanceFade(open);
    player->SetSoulState(open);
}

void CameraManager::ToggleCameraPP(bool isOn) {
    if (PlayerCamera()) PlayerCamera()->SetPPParam(isOn ? game::Env().ppParamInSoul : ppParamOriginal);
}

void CameraManager::ToggleCameraPP(bool isOn, float lerpVal) {
    if (!PlayerCamera()) return;
    const UberPPParam& soul = game::Env().ppParamInSoul;
    UberPPParam param;
    param.BloomThreshold = engine::Lerp(ppParamOriginal.BloomThreshold, soul.BloomThreshold, lerpVal);
    param.BloomIntensity = isOn ? soul.BloomIntensity : ppParamOriginal.BloomIntensity;
    param.BloomThresholdColor =
        engine::Lerp(ppParamOriginal.BloomThresholdColor, soul.BloomThresholdColor, lerpVal);
    PlayerCamera()->SetPPParam(param);
}

// The colour's alpha carries the brightness: (0.5, 0.6, 0.7, 0.9) sets red 0.5, green 0.6, blue
// 0.7 and brightness 0.9. Nothing reaches the camera here; the values are used when ToggleCameraPP
// runs next.
void CameraManager::SetOriginalPPParam(engine::Color originalColor) {
    ppParamOriginal = game::Env().ppParamInNormal;
    ppParamOriginal.ColorAdjustR = originalColor.r;
    ppParamOriginal.ColorAdjustG = originalColor.g;
    ppParamOriginal.ColorAdjustB = originalColor.b;
    ppParamOriginal.ColorAdjustBrightness = originalColor.a;
}
