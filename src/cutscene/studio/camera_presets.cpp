/*
 * Applies stored presets to cameras, lights and a picture in a window. The talk camera takes one
 * numbered setting for its transform, its cameras and its lights. The simulation camera places a
 * shot and, in a separate step, switches between the light groups found below its parent. The
 * selector shows one of several studio textures. Settings, shots and textures are looked up with a
 * range check, and a number outside leaves camera and picture as they were.
 */
#include "cutscene/studio/camera_presets.h"

#include "core/log.h"
#include "engine/gfx/camera.h"

// --- Settings with lights of their own

void TeleStudioTalkCameraCtrl::lightData::Describe(engine::TypeBuilder<lightData>& type) {
    type.Name("TeleStudioTalkCameraCtrl.lightData")
        .Fields<&lightData::pos, &lightData::rotation, &lightData::intensity, &lightData::color,
                &lightData::range, &lightData::spotangle>();
}

void TeleStudioTalkCameraCtrl::CameraSetting::Describe(engine::TypeBuilder<CameraSetting>& type) {
    type.Name("TeleStudioTalkCameraCtrl.CameraSetting")
        .Fields<&CameraSetting::name, &CameraSetting::cameraPos, &CameraSetting::cameraRotation,
                &CameraSetting::fov, &CameraSetting::viewportRect, &CameraSetting::lightdata>();
}

void TeleStudioTalkCameraCtrl::Describe(engine::TypeBuilder<TeleStudioTalkCameraCtrl>& type) {
    using C = TeleStudioTalkCameraCtrl;
    type.Fields<&C::lights, &C::cameraSetting, &C::camereSettingNumber>();
}

// What has been chosen already isn't placed again, so that it can be moved by hand.
void TeleStudioTalkCameraCtrl::SetCamereSettingNumber(int value) {
    // The exchange runs before the comparison, so while the flag is still false even an equal
    // number is applied. With 0 stored, the first call with 0 places the camera, a second one
    // returns here, and a call with 1 places it again.
    if (std::exchange(hadSetCameraSetting, true) && value == camereSettingNumber) return;
    camereSettingNumber = value;
    SetCameraSetting();
}

const TeleStudioTalkCameraCtrl::CameraSetting* TeleStudioTalkCameraCtrl::GetCurCameraSetting() const {
    // The cast turns -1 into a huge number, so one comparison refuses both ends: of three settings
    // only 0 to 2 pass.
    const auto number = static_cast<size_t>(camereSettingNumber);
    return number < cameraSetting.size() ? &cameraSetting[number] : nullptr;
}

void TeleStudioTalkCameraCtrl::SetCameraSetting() {
    const CameraSetting* setting = GetCurCameraSetting();
    if (!setting) {
        LogMgr::WarningParam(LogMgr::Character, "对话演播室镜头错误，不在范围！！{0}", camereSettingNumber);
        return;
    }
    GetTransform()->SetLocalPosition(setting->cameraPos);
    GetTransform()->SetLocalRotation(setting->cameraRotation);
    Owner()->ForEachComponent<engine::Camera>([&](engine::Camera* camera) {
        camera->fieldOfView = setting->fov;
        camera->viewport = setting->viewportRect;
    });
    // Lights and data are paired by index up to the shorter list. With three lights and two
    // entries the third light keeps its values; an empty slot is skipped without shifting the
    // others.
    for (size_t i = 0; i < lights.size() && i < setting->lightdata.size(); ++i) {
        engine::Light* light = lights[i].Get();
        if (!light) continue;
        const lightData& data = setting->lightdata[i];
        light->GetTransform()->SetLocalPosition(data.pos);
        light->GetTransform()->SetLocalRotation(data.rotation);
        light->intensity = data.intensity;
        // Lights of other kinds keep their own range.
        if (light->kind == engine::Light::Kind::Spot) {
            light->range = data.range;
            light->spotAngle = data.spotangle;
        }
        // Leaves the light switched on, even if it was off before; one that was on goes through a
        // full change of state.
        light->Owner()->SetActive(false);
        light->Owner()->SetActive(true);
    }
}

// --- Shots, and lights for each kind of exhibit

void TeleStudioSimuLightGroupsConfig::LightsGroup::Describe(engine::TypeBuilder<LightsGroup>& type) {
    type.Name("TeleStudioSimuLightGroupsConfig.LightsGroup")
        .Fields<&LightsGroup::groupName, &LightsGroup::groupObj>();
}

void TeleStudioSimuLightGroupsConfig::Describe(engine::TypeBuilder<TeleStudioSimuLightGroupsConfig>& type) {
    type.Fields<&TeleStudioSimuLightGroupsConfig::groups>();
}

void TeleStudioSimuCameraConfig::ShotConfig::Describe(engine::TypeBuilder<ShotConfig>& type) {
    type.Name("TeleStudioSimuCameraConfig.ShotConfig")
        .Fields<&ShotConfig::name, &ShotConfig::pos, &ShotConfig::rotation, &ShotConfig::fov,
                &ShotConfig::lightGroupIdx>();
}

void TeleStudioSimuCameraConfig::Describe(engine::TypeBuilder<TeleStudioSimuCameraConfig>& type) {
    using C = TeleStudioSimuCameraConfig;
    type.Fields<&C::curConfigIdx, &C::lightType, &C::shotConfigs>();
}

void TeleStudioSimuCameraConfig::FindLightGroup() {
    const engine::SceneObject* parent = Owner()->Parent();
    // Searches from the parent, so the groups may hang beside this camera. Without a parent
    // lightGroup stays empty, and SelectLightGroup looks again the next time.
    if (parent) lightGroup = parent->GetComponentInChildren<TeleStudioSimuLightGroupsConfig>(true);
}

void TeleStudioSimuCameraConfig::SetLightTypeConfig(LightType value) {
    if (value == lightType) return;
    lightType = value;
    // The value of the enum serves as the index of the group, so the order of LightType and that
    // of the groups must agree.
    SelectLightGroup(static_cast<int>(value));
}

void TeleStudioSimuCameraConfig::SelectLightGroup(int lightIndex) {
    if (!lightGroup) FindLightGroup();
    if (!lightGroup) return;
    for (size_t i = 0; i < lightGroup->groups.size(); ++i) {
        engine::SceneObject* lights = lightGroup->groups[i].groupObj.Get();
        // Leaves at most one group on: index 1 of three switches 0 and 2 off, and an index outside
        // the list switches off all of them. Empty entries still count in the numbering.
        if (lights) lights->SetActive(static_cast<int>(i) == lightIndex);
    }
}

const TeleStudioSimuCameraConfig::ShotConfig* TeleStudioSimuCameraConfig::GetShotConfig() const {
    const auto number = static_cast<size_t>(curConfigIdx);
    if (number < shotConfigs.size()) return &shotConfigs[number];
    LogMgr::ErrorParam(LogMgr::General, "index is over array length");
    return nullptr;
}

// True means that the shot exists and the transform has been placed; a missing camera component
// only leaves out the field of view. On false nothing has moved.
bool TeleStudioSimuCameraConfig::SetConfig() {
    const ShotConfig* shot = GetShotConfig();
    if (!shot) return false;
    GetTransform()->SetLocalPosition(shot->pos);
    GetTransform()->SetLocalRotation(shot->rotation);
    if (auto* camera = GetComponent<engine::Camera>()) camera->fieldOfView = shot->fov;
    return true;
}

// --- In a window

void TeleStudioSelector::Describe(engine::TypeBuilder<TeleStudioSelector>& type) {
    type.Fields<&TeleStudioSelector::targetImage, &TeleStudioSelector::studioOutputs>();
}

void TeleStudioSelector::SelectIndex(int index) {
    // With two pictures both 2 and -1 end here, the latter because the cast makes it huge, and the
    // window keeps the picture it shows.
    if (static_cast<size_t>(index) >= studioOutputs.size()) {
        engine::LogWarning("{0}: there is no studio picture {1}", DisplayText(), index);
        return;
    }
    if (targetImage) targetImage->SetTexture(studioOutputs[static_cast<size_t>(index)]);
}
