#pragma once
// Foretells how many particles and triangles an effect may come to, for checks of the art.

#include "engine/particles/particle_system.h"

namespace TarnGame {

struct CurveUtil {
    static int GetForecastParticleCount(const engine::ParticleSystem& system);
    static int GetForecastTrianglesCount(const engine::ParticleSystem& system);
    static float GetRateOverTimeMax(const engine::ParticleSystem& system);
    static int GetBurstMax(const engine::ParticleSystem& system);
    static float GetMaxVal(const engine::ParticleCurve& curve);  // without its multiplier
    // Of the keys; the far end of the numbers when there are none.
    static float GetMaxVal(const engine::Curve& curve);
    static float GetMinVal(const engine::Curve& curve);
};

}  // namespace TarnGame
