/*
 * Runs a small state machine that fades the target's renderers by a shader float. Loading the
 * target records its shaders, and entering or leaving the area requests a fade; whichever of the
 * two comes last starts it, because ValidateActiveState waits for the record. OnUpdate then moves
 * the float towards a value taken from the distance, or towards 0 when leaving. FadeIn puts the
 * special shader on, and Deactive, reached only after the fade out has settled, puts the recorded
 * ones back.
 */
#include "world/events/x_ray_sight_processer.h"

#include "core/log.h"
#include "engine/gfx/renderer.h"
#include "engine/physics/collider.h"
#include "world/game.h"

using Processer = LocalEventTransparentByXRaySightProcesser;

void Processer::OnEnter(const EventAreaInfo& info) {
    activeInRange = true;
    if (const auto* sphere = owner->GetComponent<engine::SphereCollider>()) maxRange = sphere->Radius();
    const EnvVar& env = game::Env();
    changeSpeed = env.transparentByXRaySightChangeSpeed;
    changeFloatName = env.transparentByXRaySightChangeFloatName;
    startValue = env.transparentByXRaySightChangeFloatStartValue;
    endValue = env.transparentByXRaySightChangeFloatEndValue;
    heightFloatName = env.transparentByXRaySightChangeHeightName;
    // The area's own numbers override the defaults by position, so they must be read after them.
    // Start and end count only as a pair: with three values the third is ignored.
    const std::vector<float>& values = info.floatParams;
    if (values.size() >= 1) minRange = values[0];
    if (values.size() >= 2) heightValue = values[1];
    if (values.size() >= 4) {
        startValue = values[2];
        endValue = values[3];
    }
    if (values.size() >= 5) changeSpeed = values[4];
    // Zero or a negative speed would never reach the target, and the fade would never end.
    changeSpeed = std::max(changeSpeed, 0.05f);
    ValidateActiveState();
}

void Processer::OnLeave(const EventAreaInfo&) {
    activeInRange = false;
    ValidateActiveState();
}

void Processer::ValidateActiveState() {
    active = activeInRange && ignoreSoulState;
    if (!backuped) return;
    // An area that is already active is left alone; one that is fading out turns back to FadeIn
    // from the value it has reached.
    if (active && currentStateName != StateName::Active) {
        SwitchState(StateName::FadeIn);
    } else if (!active && currentStateName != StateName::None && currentStateName != StateName::Deactive) {
        SwitchState(StateName::FadeOut);
    }
}

void Processer::SwitchState(StateName name) {
    if (name == currentStateName) return;
    currentStateName = name;
    if (name == StateName::FadeIn) ReplaceMaterial();
    if (name == StateName::Deactive) RestoreMaterials();
}

void Processer::BackupMaterials() {
    if (backuped) return;
    const engine::SceneObject* target = owner->GetTargetObject();
    if (!target) {
        LogMgr::WarningParam(LogMgr::Map, "BackupMaterials fail, TargetObject not found");
        return;
    }
    renderers_.clear();
    currentStateName = StateName::None;  // what has loaded anew has its own shaders
    target->ForEachComponent<engine::Renderer>([this](engine::Renderer* renderer) {
        const auto& materials = renderer->SharedMaterials();
        if (!materials.empty() && materials[0]) renderers_.push_back({renderer, materials[0]->GetShader()});
    });
    // Must be set before the call below, which does nothing without it. That call starts the fade
    // if the area was entered before the target had loaded.
    backuped = true;
    ValidateActiveState();
}

void Processer::ReplaceMaterial() {
    const auto& shader = game::Env().transparentByXRaySightShader;
    if (!shader) return;
    for (const Fading& fading : renderers_) {
        if (fading.renderer) fading.renderer->OwnMaterial()->SetShader(shader);
    }
}

void Processer::RestoreMaterials() {
    if (!owner->GetTargetObject()) {
        LogMgr::ErrorParam(LogMgr::Map, "BackupMaterials fail, TargetObject not found");
        return;
    }
    for (const Fading& fading : renderers_) {
        if (fading.renderer) fading.renderer->OwnMaterial()->SetShader(fading.shader);
    }
}

// Gives endValue up to minRange and startValue from maxRange on. With ranges 2 and 10, values 0
// and 1 and a distance of 4, t is 0.25 and the result 0.75. The floor of 0.05 keeps equal ranges
// from dividing by zero.
float Processer::GetActivePercent(float distance) const {
    const float t = engine::Clamp01((distance - minRange) / std::max(maxRange - minRange, 0.05f));
    return engine::Lerp(startValue, endValue, 1 - t);
}

bool Processer::DoUpdate(float dt, float targetValue) {
    bool changed = false;
    const engine::PropertyId change(changeFloatName), height(heightFloatName);
    for (const Fading& fading : renderers_) {
        const auto material = fading.renderer ? fading.renderer->OwnMaterial() : nullptr;
        // A material without the property is passed over, so it can't hold up the end of a fade.
        if (!material || !material->HasProperty(change)) continue;
        const float value = material->GetFloat(change), missing = targetValue - value,
                    step = changeSpeed * dt;
        if (missing == 0) continue;
        // The last step lands exactly on the target, which the test for zero above relies on. At
        // speed 2 and dt 0.1 the step is 0.2: 0.5 goes to 0.7 on the way to 1, but straight to 0.6
        // if that is the target.
        material->SetFloat(change,
                           std::abs(missing) < step ? targetValue : value + std::copysign(step, missing));
        material->SetFloat(height, heightValue);
        changed = true;
    }
    return changed;
}

void Processer::OnUpdate(float dt, const EventAreaInfo&) {
    if (currentStateName == StateName::None || currentStateName == StateName::Deactive) return;
    // With nobody in the area, the distance counts as the outer edge, which gives startValue.
    float distance = maxRange;
    if (const engine::SceneObject* inside = owner->GetEnteredCount() > 0 ? owner->GetEntered(0) : nullptr) {
        distance = engine::Distance(inside->GetTransform()->Position(), owner->GetTransform()->Position());
    }
    const bool isLeaving = currentStateName == StateName::FadeOut;
    // While anything moved in this frame the state stays; it changes in the first frame that finds
    // nothing to do. An Active area keeps following the distance here.
    if (DoUpdate(dt, isLeaving ? 0 : GetActivePercent(distance))) return;
    if (currentStateName == StateName::FadeIn) SwitchState(StateName::Active);
    if (isLeaving) SwitchState(StateName::Deactive);
}
