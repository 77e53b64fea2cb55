/*
 * Carries values that curves or scenes change over to the engine: fog distances, a material's
 * number, an effect that shows while running, and the transform that shadows follow. The fog and
 * material classes remember the value they wrote last and write again only when theirs differs, so
 * a resting value doesn't overwrite what others set. The Describe methods list the fields by which
 * the engine knows each type.
 */
#include "effects/scene/scene_rendering.h"

#include "effects/lighting/light_manager.h"
#include "engine/animation/animator.h"
#include "engine/gfx/material.h"
#include "engine/gfx/render_settings.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"

void FogEffectChange::Describe(engine::TypeBuilder<FogEffectChange>& type) {
    type.Fields<&FogEffectChange::fogEndDis, &FogEffectChange::fogStartDis>();
}

void FogEffectChange::Enabled() {
    const auto& settings = engine::RenderSettings::Get();
    // Field and remembered value both start from the current fog, so LateUpdate does nothing until
    // a curve moves one of them.
    fogEndDis = lastFogEndDis = settings.fogEnd;
    fogStartDis = lastFogStartDis = settings.fogStart;
}

void FogEffectChange::LateUpdate() {
    if (fogStartDis == lastFogStartDis && fogEndDis == lastFogEndDis) return;
    auto& settings = engine::RenderSettings::Get();
    // Only the distance that moved is written; the other may meanwhile have been set elsewhere and
    // stays.
    if (fogStartDis != lastFogStartDis) settings.fogStart = lastFogStartDis = fogStartDis;
    if (fogEndDis != lastFogEndDis) settings.fogEnd = lastFogEndDis = fogEndDis;
    // Keeps the end beyond the start: with a start of 50 and an end of 30, the end becomes 51.
    // Field and remembered value take the corrected number too, so it doesn't count as a change in
    // the next frame.
    if (settings.fogEnd < settings.fogStart) {
        settings.fogEnd = fogEndDis = lastFogEndDis = settings.fogStart + 1;
    }
}

void FogEffectChange::Destroyed() {
    // The fog goes back to LightManager's distances, not to those read in Enabled. Without a
    // LightManager it stays as the curves left it.
    if (!LightManager::IsInstanceExist()) return;
    const LightManager* lights = LightManager::Instance();
    engine::RenderSettings::Get().fogStart = lights->FogStartDistance();
    engine::RenderSettings::Get().fogEnd = lights->FogEndDistance();
}

void MaterialParamController::Describe(engine::TypeBuilder<MaterialParamController>& type) {
    using C = MaterialParamController;
    type.Fields<&C::controllingMaterial, &C::floatParamName, &C::floatValue>();
}

void MaterialParamController::Sync() {
    if (controllingMaterial) controllingMaterial->SetFloat(floatParamName, floatValue);
    // Remembered even without a material, so a material that is assigned or swapped later gets the
    // value only at the next change of floatValue.
    lastFloatSyncValue = floatValue;
}

void MaterialParamController::Update() {
    if (floatValue != lastFloatSyncValue) Sync();
}

void PlayEffectIfMove::Describe(engine::TypeBuilder<PlayEffectIfMove>& type) {
    type.Fields<&PlayEffectIfMove::effect>();
}

void PlayEffectIfMove::Update() {
    const auto* animator = GetComponent<engine::Animator>();
    // Without an animator the effect keeps the state it had.
    if (!effect || !animator) return;
    const engine::AnimatorStateInfo state = animator->CurrentState();
    effect->SetActive(state.IsName("run-01") || state.IsName("run-02"));
}

void FitterShadowDistance::Describe(engine::TypeBuilder<FitterShadowDistance>& type) {
    type.Fields<&FitterShadowDistance::target>();
}

engine::Transform* FitterShadowDistance::Target() {
    const MainRole* player = game::PlayerRole();
    // A main role without a proxy counts like none: the stored target remains the answer, and it
    // can be null.
    if (player && player->Proxy()) target = player->Proxy()->GetTransform();
    return target.Get();
}

void MirrorScript::Describe(engine::TypeBuilder<MirrorScript>& type) {
    using M = MirrorScript;
    type.Fields<&M::MaximumPerPixelLights, &M::TextureSize, &M::ClipPlaneOffset, &M::FarClipPlane,
                &M::ReflectLayers, &M::AddFlareLayer, &M::NormalIsForward, &M::AspectRatio,
                &M::MirrorRecursion>();
}

void SkyboxIndicator::Describe(engine::TypeBuilder<SkyboxIndicator>& type) {
    type.Fields<&SkyboxIndicator::skybox>();
}
