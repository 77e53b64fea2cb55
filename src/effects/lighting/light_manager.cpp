/*
 * Looks after a level's lights and fog and the extra light on characters. Loading a scene binds
 * its main light, hangs the portrait and makeup lights at the camera and notes the fog; unloading
 * lets go of them. Update watches how close the camera is and switches portrait mode when that
 * changes. MakeupLight and FakeHighlight components announce themselves when enabled, and the
 * Apply methods here pass their values on to actors.
 */
#include "effects/lighting/light_manager.h"

#include "appearance/dress/dress_actor.h"
#include "camera/camera_man.h"
#include "camera/camera_manager.h"
#include "core/game_const.h"
#include "core/log.h"
#include "cutscene/studio/tele_studio_manager.h"
#include "engine/gfx/render_settings.h"
#include "engine/gfx/shader_globals.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "world/events/level_view.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::Vec3;

namespace {

constexpr float fogFadeSeconds = 2;

void Keep(engine::Light* light, uint32_t layersOff) {
    // Takes the given layers out and leaves the others: a mask of 0111 without 0010 becomes 0101.
    if (light) light->cullingMask &= ~layersOff;
}

engine::Light* LightOf(const engine::Ref<engine::SceneObject>& object) {
    return object ? object->GetComponent<engine::Light>() : nullptr;
}

void Fade(engine::Light* light, float intensity, float seconds) {
    // Starts from the present intensity, so that a change of mind halfway doesn't make the light
    // jump.
    engine::Tween::Values(light, light->intensity, intensity, seconds,
                          [light = engine::Ref(light)](float value) { light->intensity = value; });
}

}  // namespace

engine::Light* LightManager::MainLight() const {
    return LightOf(mainLight);
}

// --- A level's lights

void LightManager::OnSceneLoaded() {
    haveLoadSucceed = true;
    BindLights();
}

void LightManager::OnSceneUnloaded() {
    haveLoadSucceed = false;
    ReleaseLights();
}

engine::Ref<engine::SceneObject> LightManager::HangAtCamera(const engine::Template* source) const {
    const CameraMan* camera = CameraManager::Instance()->GetCamera(CameraName::Default);
    // Callers get null when there is no default camera or the level has no such light, and have to
    // cope with it.
    if (!camera || !source) return nullptr;
    engine::SceneObject* light = source->Instantiate(camera->Owner());
    // A copy of an inactive template is inactive too.
    if (light) light->SetActive(true);
    return light;
}

void LightManager::BindLights() {
    const uint32_t studios = TeleStudioManager::AllNotReceiveGameSceneLightMask();
    // Found by its name in the scene, so a level whose light is called otherwise has no main light
    // here.
    mainLight = engine::World::Get().FindObject("Directional light");
    if (engine::Light* light = MainLight()) {
        // The state as loaded, which TurnSkyColorBack returns to after a skill has changed the
        // intensity.
        CopyMainLight();
        // The main light leaves out actors as well as the studios' layers; the static lights below
        // leave out only the studios.
        Keep(light, studios | GameConst::Layers::LayerMask(GameConst::Layers::Actor));
    }
    const LevelManager* levels = LevelManager::Instance();
    ResetPorLight();
    if (makeupLight) {
        LogMgr::LogAlert("LightManager: BindLights时，之前的makeupLight没有没删除！");
        makeupLight->Destroy();
    }
    makeupLight = HangAtCamera(levels->GetCurrentMakeupLightPrefab().get());
    for (const auto& light : levels->GetCurrentStaticLights()) Keep(light.Get(), studios);
    // The player may stand in an area by now that has a fog of its own.
    const auto* scene = engine::World::Get().FindComponent<engine::SceneSettings>();
    // This may be the live settings themselves, so both distances are copied before ShowFog, which
    // may change them.
    const engine::Surroundings& own = scene ? scene->settings : engine::RenderSettings::Get();
    fogStart = own.fogStart;
    fogEnd = own.fogEnd;
    level_view::ShowFog();
    engine::ShaderGlobals::SetColor("_SkyColor", levels->GetExportedSkyColor());
}

void LightManager::CopyMainLight() {
    const engine::Light* light = MainLight();
    if (!light) return;
    MainLightCopy = {light->GetTransform()->Position(), light->GetTransform()->Rotation(), light->intensity};
}

void LightManager::ResetPorLight() {
    // Without a camera there is nothing to hang a new light on, so the old one is kept.
    if (!CameraManager::Instance()->GetCamera(CameraName::Default)) return;
    if (portraitLight) {
        LogMgr::LogAlert("LightManager: BindLights时，之前的PortraitLight没有没删除！");
        portraitLight->Destroy();
    }
    portraitLight = HangAtCamera(LevelManager::Instance()->GetCurrentPortraitLightPrefab().get());
    if (engine::Light* light = LightOf(portraitLight)) {
        // The base for portrait mode. Percentages are taken from this and not from the current
        // value, so switching to and fro doesn't add up: a base of 2 at 0.5 goes to 1 and back to
        // 2.
        portraitLightIntensity = light->intensity;
        Keep(light, TeleStudioManager::AllNotReceiveGameSceneLightMask());
    }
}

void LightManager::ReleaseLights() {
    // A fade still running would go on writing its values into the fog of the next level.
    fogFade_.Kill();
    if (portraitLight && haveLoadSucceed) portraitLight->Destroy();
    if (secondLight) secondLight->Destroy();
    if (makeupLight) makeupLight->Destroy();
    secondLight = nullptr;
    makeupLight = nullptr;
    // Only forgotten, not destroyed: it was found in the scene, not made here.
    mainLight = nullptr;
}

void LightManager::SetFogEnv(float start, float end, float horiz, float height) {
    // Otherwise a running fade would overwrite these values in its next step.
    fogFade_.Kill();
    ShowFog({start, end, horiz, height});
}

void LightManager::FadeFogEnv(float start, float end, float horiz, float height) {
    if (!haveLoadSucceed) return SetFogEnv(start, end, horiz, height);  // the next level has its own
    fogFade_.Kill();
    // Only the two distances are read back. The horizontal and height values start from what was
    // last shown through ShowFog.
    shownFog_.x = engine::RenderSettings::Get().fogStart;  // effects in the level may have changed it
    shownFog_.y = engine::RenderSettings::Get().fogEnd;
    fogFade_ = engine::Tween::Values(this, shownFog_, engine::Vec4(start, end, horiz, height), fogFadeSeconds,
                                     [this](const engine::Vec4& fog) { ShowFog(fog); });
}

void LightManager::ShowFog(const engine::Vec4& fog) {
    // Kept up to date during a fade too, so that a new one can start from the middle of the old.
    shownFog_ = fog;
    engine::RenderSettings::Get().fogStart = fog.x;
    engine::RenderSettings::Get().fogEnd = fog.y;
    engine::ShaderGlobals::SetFloat("FogHorizontal", fog.z);
    engine::ShaderGlobals::SetFloat("FogHeight", fog.w);
}

// --- Near the main role

void LightManager::Update() {
    // A positive disableTracingMode stops everything below, the portrait switch as well as the
    // second light.
    const MainRole* role = disableTracingMode > 0 ? nullptr : game::PlayerRole();
    ActorProxy* player = role ? role->Proxy() : nullptr;
    CameraMan* camera = CameraManager::Instance()->DefaultCam();
    if (!player || !camera) return;
    const bool isClose = camera->GetCurrentDistance() < game::Env().portraitLightActiveDistance;
    // Acts only when the limit is crossed. With a limit of 3, going from 3.2 to 2.9 switches once,
    // and staying at 2.9 does nothing more.
    if (isClose != portraitMode) {
        camera->EnableDOF(isClose);
        SwitchPortraitMode(isClose, player);
    }
    if (!secondLight) return;
    const Vec3 place = player->GetTransform()->Position(), way = camera->GetTransform()->Position() - place;
    // The second light stands on the camera's side of the player. Only the horizontal length of
    // the offset counts, not its direction: an offset of (3, 2, 4) puts it 5 away towards the
    // camera and 2 up.
    const engine::Vec2 side = engine::Normalized(engine::Vec2(way.x, way.z)) *
                              engine::Length(engine::Vec2(secondLightOffset.x, secondLightOffset.z));
    secondLight->GetTransform()->SetPosition(place + Vec3(side.x, secondLightOffset.y, side.y));
}

void LightManager::SwitchPortraitMode(bool on, EntityProxy* player) {
    // Set before anything else, so that Update doesn't switch again in the next frame even if the
    // level lacks these lights.
    portraitMode = on;
    const EnvVar& env = game::Env();
    if (engine::Light* light = LightOf(portraitLight)) {
        // The factor 1 brings back the intensity noted when the light was made.
        Fade(light, portraitLightIntensity * (on ? env.portraitLightIntensityActivePercent : 1),
             env.portraitLightIntensityActiveTime);
    }
    if (!makeupLight) return;
    if (on) {
        ApplyMakeupLightForProxy(player);
    } else {
        // A zero direction and black take the makeup light off again. Update has made sure that
        // there is a role.
        game::PlayerRole()->SetupMakeupLight(Vec3(0), {0, 0, 0, 1});
    }
}

MakeupLight* LightManager::MakeupLightFor(int layer) const {
    const auto found = makeupLights.find(layer);
    // Null for a layer on which no makeup light has been enabled.
    return found == makeupLights.end() ? nullptr : found->second.Get();
}

void LightManager::OnMakeupLightEnabled(MakeupLight* light) {
    if (!light) return;
    // One light for each layer; the one enabled last replaces the earlier one.
    makeupLights[light->Owner()->Layer()] = light;
}

void LightManager::ApplyMakeupLightForProxy(EntityProxy* proxy) {
    if (!proxy) return;
    const MakeupLight* light = MakeupLightFor(proxy->Owner()->Layer());
    // An entity that isn't a BaseActor becomes null in the cast, which Apply ignores.
    if (light) light->Apply(dynamic_cast<BaseActor*>(proxy->GetEntity()));
}

void LightManager::ApplyMakeupLightForDressProxy(DressActor* actor, int layer) {
    if (const MakeupLight* light = MakeupLightFor(layer)) light->Apply(actor);
}

void LightManager::UnRegisterFakeHighlight(FakeHighlight* highlight) {
    // Another highlight may have taken its place meanwhile, and that one has to stay.
    if (fakeHighlight == highlight) fakeHighlight = nullptr;
}

void LightManager::ApplyFakeHighlightForProxy(EntityProxy* proxy) {
    // Unlike makeup lights there is one highlight for all layers, which is why the dress variant
    // below ignores its layer.
    if (proxy && fakeHighlight) fakeHighlight->Apply(dynamic_cast<BaseActor*>(proxy->GetEntity()));
}

void LightManager::ApplyFakeHighlightForDressProxy(DressActor* actor, int) {
    if (fakeHighlight) fakeHighlight->Apply(actor);
}

// --- For skills

void LightManager::ChangeMainLightIntensity(float desVal, float duration, float,
                                            std::function<void()> callback) {
    engine::Light* light = MainLight();
    // Without a main light nothing is changed and the callback isn't called.
    if (!light) return;
    // Two tweens on the same light would both write its intensity in every frame.
    mLightIntensityTween.Kill();
    mLightIntensityTween =
        engine::Tween::Values(light, light->intensity, desVal, duration,
                              [light = engine::Ref(light)](float value) { light->intensity = value; })
            .SetEase(engine::Ease::Linear)
            .OnComplete(std::move(callback));
}

void LightManager::TurnSkyColorBack(float dur, std::function<void()> callback) {
    // If the level was loaded with 1.2 and a skill dimmed it to 0.3, it goes back to 1.2, whatever
    // came in between.
    ChangeMainLightIntensity(MainLightCopy.intensity, dur, 0, std::move(callback));
}

void LightManager::SetLighingTarget(engine::SceneObject* target) {
    engine::SceneObject* light = engine::World::Get().FindObject("SecondLight");
    if (!light) return;
    if (!target) return LogMgr::ErrorParam(LogMgr::Map, "lighting target is null");
    light->SetParent(target, true);
    // Replaces the position kept by SetParent: 2 up from the target's origin, along the target's
    // own axes.
    light->GetTransform()->SetLocalPosition({0, 2, 0});
}

// --- What scenes carry

void MakeupLight::Created() {
    auto* light = GetComponent<engine::Light>();
    if (!light) return;
    // With an empty mask it lights nothing by itself. It serves as a carrier of direction and
    // colour, which Apply hands to the actor.
    light->cullingMask = 0;
    light->kind = engine::Light::Kind::Point;
}

void MakeupLight::Enabled() {
    LightManager::Instance()->OnMakeupLightEnabled(this);
}

void MakeupLight::Apply(BaseActor* actor) const {
    const auto* light = GetComponent<engine::Light>();
    // Reversed, so the actor gets the direction towards the light rather than the one it shines
    // in.
    if (actor && light) actor->SetupMakeupLight(-GetTransform()->Forward(), light->color);
}

void FakeHighlight::Describe(engine::TypeBuilder<FakeHighlight>& type) {
    type.Fields<&FakeHighlight::color, &FakeHighlight::scale, &FakeHighlight::dirX, &FakeHighlight::dirY>();
}

void FakeHighlight::Enabled() {
    LightManager::Instance()->RegisterFakeHighlight(this);
}

void FakeHighlight::Disabled() {
    // The manager may already be gone when the scene's components are switched off.
    if (LightManager* lights = LightManager::Instance()) lights->UnRegisterFakeHighlight(this);
}

void FakeHighlight::Apply(BaseActor* actor) const {
    // Null comes from callers whose entity isn't a BaseActor.
    if (actor) actor->SetupFakeHighlight(color, scale, dirX, dirY);
}
