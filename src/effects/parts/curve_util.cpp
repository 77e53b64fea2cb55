/*
 * Estimates the load of a particle system from its settings alone, without running it. The
 * triangle forecast builds on the particle forecast, which multiplies the highest emission rate by
 * the longest start lifetime and caps the product at the system's own limit. That rate in turn
 * comes from the peak of a curve or from the bursts. Nothing is kept between calls, and the binder
 * at the end offers the functions to scripts.
 */
#include "effects/parts/curve_util.h"

#include "engine/gfx/mesh.h"
#include "engine/script/binder.h"

namespace TarnGame {

namespace {

int ToCount(double value) {
    return static_cast<int>(std::clamp(std::ceil(value), 0.0, double(std::numeric_limits<int>::max())));
}

}  // namespace

float CurveUtil::GetMaxVal(const engine::Curve& curve) {
    float most = -0x1p31f;
    // Only the keys are compared; the course of the curve between them is not looked at.
    for (const engine::CurveKey& key : curve.keys) most = std::max(most, key.value);
    return most;
}

float CurveUtil::GetMinVal(const engine::Curve& curve) {
    float least = 0x1p31f;
    for (const engine::CurveKey& key : curve.keys) least = std::min(least, key.value);
    return least;
}

float CurveUtil::GetMaxVal(const engine::ParticleCurve& curve) {
    using Mode = engine::ParticleCurveMode;
    switch (curve.mode) {
        case Mode::Curve:
            return GetMaxVal(curve.curve);
        case Mode::TwoCurves:
            return std::max(GetMaxVal(curve.curveMin), GetMaxVal(curve.curve));
        case Mode::TwoConstants:
            return std::max(curve.constantMin, curve.constant);
        default:
            return curve.constant;
    }
}

int CurveUtil::GetBurstMax(const engine::ParticleSystem& system) {
    int most = 0;
    for (const engine::ParticleBurst& burst : system.bursts) {
        most = std::max({most, burst.maxCount, burst.minCount});
        // A cycle count of 0 is taken as repeating without end, so the bursts of one second are
        // added up: 10 particles every 0.3 seconds give ceil(3.33) = 4 bursts, thus 40. The test
        // of the interval also keeps the division from zero.
        if (burst.cycleCount == 0 && burst.repeatInterval > 0) {
            most = std::max(most, ToCount(most * std::ceil(1.0 / burst.repeatInterval)));
        }
    }
    return most;
}

float CurveUtil::GetRateOverTimeMax(const engine::ParticleSystem& system) {
    // The larger of the two counts, not their sum.
    return std::max(GetMaxVal(system.rateOverTime), static_cast<float>(GetBurstMax(system)));
}

int CurveUtil::GetForecastParticleCount(const engine::ParticleSystem& system) {
    // A rate of 10 and a lifetime of 2.5 seconds give 25 particles, or 20 if maxParticles is 20.
    const double count = double(GetRateOverTimeMax(system)) * GetMaxVal(system.startLifetime);
    return ToCount(std::min(count, double(system.maxParticles)));
}

int CurveUtil::GetForecastTrianglesCount(const engine::ParticleSystem& system) {
    // 64 bits, since particles times indices can pass the range of int: 100000 particles of 30000
    // indices make 3 billion. Three indices form a triangle; without a mesh each particle counts
    // as a quad of two.
    const int64_t particles = GetForecastParticleCount(system);
    const bool isMesh = system.renderMode == engine::ParticleSystem::RenderMode::Mesh && system.mesh;
    return ToCount(isMesh ? particles * static_cast<int64_t>(system.mesh->Indices().size()) / 3
                          : particles * 2);
}

}  // namespace TarnGame

void BindCurveUtil(engine::script::Binder& binder) {
    using U = TarnGame::CurveUtil;
    using engine::script::Overload;
    binder.Class<U>("TarnGame.CurveUtil")
        .Methods<Overload<const engine::ParticleCurve&>(&U::GetMaxVal),
                 Overload<const engine::Curve&>(&U::GetMaxVal)>()
        .Methods<&U::GetForecastParticleCount, &U::GetForecastTrianglesCount, &U::GetRateOverTimeMax,
                 &U::GetBurstMax, &U::GetMinVal>();
}
