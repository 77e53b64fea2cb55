/*
 * Hands quality changes to PerfManager and then lets the registered effects adapt, decides whether
 * an entity's effects may play, and measures the frame rate. SetQuality fixes the order: the new
 * level is in place before the effects are asked to update. Update drives the frame counter and
 * the debug snapshots, and Created has to run first because it sets the time from which the first
 * measurement counts.
 */
#include "effects/performance_manager.h"

#include "effects/parts/effect_lod.h"
#include "effects/perf_manager.h"
#include "engine/base/console.h"
#include "engine/base/time.h"
#include "engine/gfx/quality.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/model/pet.h"
#include "launcher/platform/sdk_adapters.h"
#include "launcher/util.h"
#include "world/game.h"

int PerformanceManager::QualityCount() const {
    return engine::Quality::Count();
}

int PerformanceManager::CurrentQuality() const {
    return engine::Quality::Level();
}

void PerformanceManager::SetQuality(int l) {
    PerfManager::Instance()->SetQualityLevel(l);
    UpdateEffectLod();
}

void PerformanceManager::SwitchQuality() {
    // The remainder wraps the last level round: with four levels, 3 leads to (3 + 1) % 4 = 0.
    SetQuality((CurrentQuality() + 1) % QualityCount());
}

int PerformanceManager::GetRecommendationLevel() const {
    return PerfManager::Instance()->GetRecommendedQuality();
}

void PerformanceManager::UpdateEffectLod() {
    // Walks over a copy, so an effect that registers or unregisters others during UpdateLod can't
    // break the loop. The check against the live set skips those that were removed in the
    // meantime.
    const std::set<EffectLod*> effects = effectLodManager;
    for (EffectLod* effect : effects) {
        if (effectLodManager.contains(effect)) effect->UpdateLod();
    }
}

// --- Whose effects show

bool PerformanceManager::NeedPlayEffect(Entity* entity) const {
    // An effect that belongs to no entity is not subject to hiding.
    if (!entity) return true;
    if (!entity->IsVisibleAfterOptimized()) return false;
    const MainRole* player = game::PlayerRole();
    const uint32_t playerId = player ? player->UID : 0;
    // Pets and doubles show theirs like the role that they belong to.
    const Role* owner = RoleOf(entity);
    const Role* role = owner ? owner : dynamic_cast<const Role*>(entity);
    // An entity that is no role and has no owner passes here. Without a main role playerId is 0,
    // so with hiding on, each role with another UID is refused.
    return !hideOtherPlayerEffect || !role || role->UID == playerId;
}

void PerformanceManager::SetHideOtherRoleEffect(bool hide) {
    // The switch is kept even outside play, so NeedPlayEffect respects it later; only the refresh
    // of entities that already exist needs a running game.
    hideOtherPlayerEffect = hide;
    if (game::IsPlaying()) EntityManager::Instance()->RefreshRolesEffect(hide);
}

void PerformanceManager::SetHideMyPlayerEffect(bool hide) {
    hideMyPlayerEffect = hide;
    if (game::IsPlaying()) EntityManager::Instance()->RefreshMainRoleEffect(hide);
}

// --- The device

void PerformanceManager::SetBrightness(float value) {
    AndroidSDK::GetAndoidObject().SetScreenBrightness(value);
}

void PerformanceManager::Created() {
    VoskSingleton::Created();
    f_LastInterval = engine::Time::Real();
    engine::Window::onLowMemory.Add(this, &PerformanceManager::OnLowMemory);
}

void PerformanceManager::OnLowMemory() {
    ++lowTime;
    engine::LogError("OnLowMemory =>  内存过低!!");
    Velder::Util::ClearMemory();
}

void PerformanceManager::Update() {
    MeasureFrameRate();
    TakeSnapshots();
}

void PerformanceManager::MeasureFrameRate() {
    ++i_Frames;
    const float now = engine::Time::Real(), passed = now - f_LastInterval;
    if (passed <= f_UpdateInterval) return;
    // Divides by the time that really passed and not by the nominal interval: 31 frames in 0.62
    // seconds give 50. The result stays 0 until the first interval is over, and then holds until
    // the next one ends.
    f_Fps = static_cast<float>(i_Frames) / passed;
    i_Frames = 0;
    f_LastInterval = now;
}
