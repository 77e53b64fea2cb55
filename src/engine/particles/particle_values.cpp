/*
 * Evaluates colours and numbers over a time from 0 to 1. A curve blends its two ends by a chance
 * the caller supplies, so the same chance gives the same result again. ParticleTable samples such
 * a curve once at construction, and its lookups then blend the stored ends without searching keys.
 */
#include "engine/particles/particle_values.h"

#include <algorithm>
#include <cmath>

namespace engine {

void GradientKey::Describe(TypeBuilder<GradientKey>& type) {
    type.Name("GradientKey").Fields<&GradientKey::time, &GradientKey::color>();
}

void Gradient::Describe(TypeBuilder<Gradient>& type) {
    type.Name("Gradient").Fields<&Gradient::keys>();
}

Color Gradient::Evaluate(float time) const {
    if (keys.empty()) return {};
    // Finds the first key later than time, so keys must be sorted. The divisor below is then above
    // zero even with duplicate times. Keys at 0.2 and 0.6 with time 0.3 blend by 0.25.
    const auto next = std::upper_bound(keys.begin(), keys.end(), time,
                                       [](float at, const GradientKey& key) { return at < key.time; });
    if (next == keys.begin()) return keys.front().color;
    if (next == keys.end()) return keys.back().color;
    const GradientKey& from = *std::prev(next);
    return Lerp(from.color, next->color, (time - from.time) / (next->time - from.time));
}

// Red lands in the lowest byte, alpha in the highest. Clamping first keeps a part from spilling
// into its neighbour; 0.5 becomes 128.
uint32_t PackColor(const Color& color) {
    const auto part = [](float value) { return static_cast<uint32_t>(std::lround(Clamp01(value) * 255)); };
    return part(color.r) | part(color.g) << 8 | part(color.b) << 16 | part(color.a) << 24;
}

void ParticleCurve::Describe(TypeBuilder<ParticleCurve>& type) {
    type.Name("ParticleCurve")
        .Fields<&ParticleCurve::constant, &ParticleCurve::constantMin, &ParticleCurve::curve,
                &ParticleCurve::curveMin, &ParticleCurve::multiplier, &ParticleCurve::mode>();
}

// Chance 0 gives the Min end, 1 the other. The multiplier leaves constants alone.
float ParticleCurve::Evaluate(float time, float chance) const {
    switch (mode) {
        case ParticleCurveMode::Curve:
            return curve.Evaluate(time) * multiplier;
        case ParticleCurveMode::TwoCurves:
            return Lerp(curveMin.Evaluate(time), curve.Evaluate(time), chance) * multiplier;
        case ParticleCurveMode::TwoConstants:
            return Lerp(constantMin, constant, chance);
        default:
            return constant;
    }
}

// Dividing by last puts the final sample exactly at 1. Modes without a second end fill both arrays
// alike, so chance changes nothing there.
ParticleTable::ParticleTable(const ParticleCurve& curve) {
    for (size_t i = 0; i < low_.size(); ++i) {
        const float time = static_cast<float>(i) / last;
        low_[i] = curve.Evaluate(time, 0);
        high_[i] = curve.Evaluate(time, 1);
    }
}

}  // namespace engine
