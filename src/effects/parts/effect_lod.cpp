/*
 * Switches an effect's particle systems on or off by comparing the quality level with its own
 * threshold. The component is listed with the performance manager from its start until its
 * destruction.
 */
#include "effects/parts/effect_lod.h"

#include "effects/performance_manager.h"
#include "engine/gfx/quality.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/scene_object.h"

void EffectLod::Describe(engine::TypeBuilder<EffectLod>& type) {
    type.Fields<&EffectLod::lod, &EffectLod::particles>();
}

void EffectLod::Started() {
    PerformanceManager::Instance()->AddEffectToLogManager(this);
}

void EffectLod::Destroyed() {
    // The manager may already be gone here, unlike at the start.
    if (PerformanceManager* quality = PerformanceManager::Instance()) quality->RemoveEffectToLogManager(this);
}

void EffectLod::UpdateLod() {
    if (!Owner()->IsActiveInHierarchy()) return;
    // Searched only while the list is empty; later calls reuse what was found.
    if (particles.empty()) {
        Owner()->ForEachComponent<engine::ParticleSystem>(
            [this](engine::ParticleSystem* system) { particles.push_back(system); });
    }
    for (const auto& system : particles) {
        if (!system) continue;
        // It is switched on after this component, and would begin by itself.
        system->playOnEnable = engine::Quality::Level() >= lod;
        system->playOnEnable ? system->Play() : system->Stop();
    }
}
