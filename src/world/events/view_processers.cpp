#include "world/events/view_processers.h"

#include "camera/camera_item.h"
#include "camera/camera_manager.h"
#include "camera/input/input_manager.h"
#include "camera/modes/camera_mode.h"
#include "camera/player_camera_control.h"
#include "core/log.h"
#include "effects/lighting/light_manager.h"
#include "engine/gfx/material.h"
#include "engine/gfx/render_settings.h"
#include "engine/scene/scene_object.h"
#include "entity/model/actor.h"
#include "world/level_manager.h"

// --- An effect of the camera

void LocalEventPostEffectProcesser::OnEnter(const EventAreaInfo& info) {
    CameraManager::Instance()->SwitchEffect(info.paramStr1, true);
}

void LocalEventPostEffectProcesser::OnLeave(const EventAreaInfo& info) {
    CameraManager::Instance()->SwitchEffect(info.paramStr1, false);
}

// --- A view of its own

void LocalEventCameraModeProcesser::OnEnter(const EventAreaInfo& info) {
    const engine::SceneObject* target = owner->GetTargetObject();
    const auto* define = target ? target->GetComponent<CameraModeDefine>() : nullptr;
    if (!define || activated) return;
    createdMode = CameraManager::Instance()->PushPassiveMode(define->cameraData);
    if (!createdMode) return;
    activated = true;
    createdMode->SetParamPosition(info.paramPosition);
    if (define->cameraData.type != CameraFollowType::Horiz) return;
    InputManager* input = InputManager::Instance();
    backupRestrict = input->Restricting();
    backupRestrictDir = input->RestrictingDir();
    input->RestrictDir(info.paramId1 > 0, owner->GetTransform()->Forward());
}

void LocalEventCameraModeProcesser::OnLeave(const EventAreaInfo&) {
    if (!activated) return;
    activated = false;
    CameraManager::Instance()->PopPassiveMode(createdMode);
    createdMode = nullptr;
    InputManager::Instance()->RestrictDir(backupRestrict, backupRestrictDir);
}

// --- Sky and fog. With a muted way in, there is nothing to go back to.

void ReplaceSkyboxProcesser::OnEnter(const EventAreaInfo& info) {
    engine::RenderSettings& settings = engine::RenderSettings::Get();
    if (!std::exchange(saved_, true)) originalSkybox = settings.skybox;
    settings.skybox = std::dynamic_pointer_cast<engine::Material>(info.imbedObject);
}

void ReplaceSkyboxProcesser::OnLeave(const EventAreaInfo&) {
    if (std::exchange(saved_, false))
        engine::RenderSettings::Get().skybox = std::exchange(originalSkybox, nullptr);
}

void ReplaceFogSettingProcesser::OnEnter(const EventAreaInfo& info) {
    LightManager* lights = LightManager::Instance();
    const LevelManager* level = LevelManager::Instance();
    if (!std::exchange(saved_, true)) {
        oriFogStart = lights->FogStartDistance();
        oriFogEnd = lights->FogEndDistance();
        oriFogHoriz = level->GetFogHorizontal();
        oriFogHeight = level->GetFogHeight();
    }
    const std::vector<float>& fog = info.floatParams;
    if (fog.size() > 3) {
        lights->SetFogEnv(fog[0], fog[1], fog[2], fog[3]);
    } else {
        LogMgr::ErrorParam(LogMgr::Map, "调整雾效参数个数错误 {0}", fog.size());
    }
}

void ReplaceFogSettingProcesser::OnLeave(const EventAreaInfo&) {
    if (std::exchange(saved_, false))
        LightManager::Instance()->SetFogEnv(oriFogStart, oriFogEnd, oriFogHoriz, oriFogHeight);
}

// --- How far the player sees

void ReplaceViewFrustumProcesser::OnEnter(const EventAreaInfo& info) {
    PlayerCameraControl* camera = CameraManager::Instance()->PlayerCamera();
    if (info.floatParams.empty() || !camera) return;
    if (!std::exchange(saved_, true)) originalScale = camera->GetViewFrustumScale();
    camera->SetViewFrustumScale(info.floatParams[0]);
}

void ReplaceViewFrustumProcesser::OnLeave(const EventAreaInfo&) {
    PlayerCameraControl* camera = CameraManager::Instance()->PlayerCamera();
    if (std::exchange(saved_, false) && camera) camera->SetViewFrustumScale(originalScale);
}
