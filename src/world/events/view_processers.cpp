/*
 * Applies changes to the view as areas are entered and takes them back as they are left. Sky, fog,
 * sight and steering follow one path: a handler begins or ends its own AreaValue, then a Show
 * function reads the value now present and passes it on, or else a fallback from the level, the
 * scene or the saved input. The order matters, since the Show functions look only at what is
 * present when they run. The post effect is simply switched on and off by its name.
 */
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
#include "engine/scene/world.h"
#include "world/level_manager.h"

// --- An effect of the camera

void LocalEventPostEffectProcesser::OnEnter(const EventAreaInfo& info) {
    CameraManager::Instance()->SwitchEffect(info.paramStr1, true);
}

void LocalEventPostEffectProcesser::OnLeave(const EventAreaInfo& info) {
    CameraManager::Instance()->SwitchEffect(info.paramStr1, false);
}

// --- A view of its own

namespace {

AreaWay wayOutside;  // as it was before the first of the areas that restrict it

void ShowWay() {
    const AreaWay* area = AreaValue<AreaWay>::Present();
    const AreaWay& way = area ? *area : wayOutside;
    InputManager::Instance()->RestrictDir(way.isRestricted, way.direction);
}

}  // namespace

void LocalEventCameraModeProcesser::OnEnter(const EventAreaInfo& info) {
    const engine::SceneObject* target = owner->GetTargetObject();
    const auto* define = target ? target->GetComponent<CameraModeDefine>() : nullptr;
    // A second entry without a leave must not push another mode, as createdMode holds only the one
    // that OnLeave pops.
    if (!define || activated) return;
    createdMode = CameraManager::Instance()->PushPassiveMode(define->cameraData);
    // With activated still false, the matching OnLeave does nothing.
    if (!createdMode) return;
    activated = true;
    createdMode->SetParamPosition(info.paramPosition);
    if (define->cameraData.type != CameraFollowType::Horiz) return;
    const InputManager* input = InputManager::Instance();
    // Has to come before Begin, after which an area is present. When areas overlap, the later one
    // skips this, since the input then already carries the way of an area and not the one outside.
    if (!AreaValue<AreaWay>::Present()) wayOutside = {input->Restricting(), input->RestrictingDir()};
    way_.Begin({info.paramId1 > 0, owner->GetTransform()->Forward()});
    ShowWay();
}

void LocalEventCameraModeProcesser::OnLeave(const EventAreaInfo&) {
    if (!activated) return;
    activated = false;
    CameraManager::Instance()->PopPassiveMode(createdMode);
    createdMode = nullptr;
    way_.End();
    ShowWay();
    // ShowWay has just used the saved way as its fallback, so it is cleared only now, and only
    // once no area is left.
    if (!AreaValue<AreaWay>::Present()) wayOutside = {};
}

// --- What the player sees. With a muted way in, there is nothing to go back to.

void level_view::ShowFog(bool fades) {
    LightManager* lights = LightManager::Instance();
    const LevelManager* level = LevelManager::Instance();
    // The level's own fog comes from two places: the distances from the lights, the horizontal and
    // height values from the level manager.
    const AreaFog own{lights->FogStartDistance(), lights->FogEndDistance(), level->GetFogHorizontal(),
                      level->GetFogHeight()};
    const AreaFog* area = AreaValue<AreaFog>::Present();
    const AreaFog& fog = area ? *area : own;
    // Both methods take the same four values, so one member pointer picks between fading and
    // setting.
    const auto show = fades ? &LightManager::FadeFogEnv : &LightManager::SetFogEnv;
    (lights->*show)(fog.start, fog.end, fog.horizontal, fog.height);
}

void level_view::ShowSky() {
    const AreaSky* sky = AreaValue<AreaSky>::Present();
    const auto* scene = engine::World::Get().FindComponent<engine::SceneSettings>();
    // The area's material goes first, then the skybox of the scene's settings, then none.
    engine::RenderSettings::Get().skybox = sky ? sky->material : scene ? scene->settings.skybox : nullptr;
}

void level_view::ShowSight() {
    PlayerCameraControl* camera = CameraManager::Instance()->PlayerCamera();
    const AreaSight* sight = AreaValue<AreaSight>::Present();
    if (camera) {
        camera->SetViewFrustumScale(sight ? sight->scale : LevelManager::Instance()->GetViewFrustumScale());
    }
}

void ReplaceSkyboxProcesser::OnEnter(const EventAreaInfo& info) {
    // The cast gives null when the object is no material, and the value then begins with null.
    sky_.Begin({std::dynamic_pointer_cast<engine::Material>(info.imbedObject)});
    level_view::ShowSky();
}

void ReplaceSkyboxProcesser::OnLeave(const EventAreaInfo&) {
    if (sky_.End()) level_view::ShowSky();
}

void ReplaceFogSettingProcesser::OnEnter(const EventAreaInfo& info) {
    const std::vector<float>& fog = info.floatParams;
    // Four values are read below, so with three or fewer no value begins and the fog stays.
    if (fog.size() <= 3) return LogMgr::ErrorParam(LogMgr::Map, "调整雾效参数个数错误 {0}", fog.size());
    fog_.Begin({fog[0], fog[1], fog[2], fog[3]});
    level_view::ShowFog(true);
}

void ReplaceFogSettingProcesser::OnLeave(const EventAreaInfo&) {
    if (fog_.End()) level_view::ShowFog(true);
}

void ReplaceViewFrustumProcesser::OnEnter(const EventAreaInfo& info) {
    if (info.floatParams.empty()) return;
    sight_.Begin({info.floatParams[0]});
    level_view::ShowSight();
}

void ReplaceViewFrustumProcesser::OnLeave(const EventAreaInfo&) {
    if (sight_.End()) level_view::ShowSight();
}
