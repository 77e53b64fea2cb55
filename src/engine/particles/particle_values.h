#pragma once
// Values of particles that change over time or are drawn by chance, and the tables that make them cheap.

#include <array>
#include <vector>

#include "engine/reflect/enum.h"
#include "engine/reflect/type_info.h"

namespace engine {

// Colours at times from 0 to 1; clamped beyond the ends, white without keys.
struct GradientKey {
    float time = 0;
    Color color;
    static void Describe(TypeBuilder<GradientKey>& type);
};
struct Gradient {
    std::vector<GradientKey> keys;  // by time
    Color Evaluate(float time) const;
    static void Describe(TypeBuilder<Gradient>& type);
};

uint32_t PackColor(const Color& color);  // bytes r, g, b, a, as vertices have them

TARN_ENUM(ParticleCurveMode, uint8_t, Constant, Curve, TwoCurves, TwoConstants)

// The two of one kind are the ends between which chance decides.
struct ParticleCurve {
    float constant = 0, constantMin = 0;
    Curve curve, curveMin;  // over the time of the system or the life of a particle, from 0 to 1
    float multiplier = 1;   // of the curves
    ParticleCurveMode mode = ParticleCurveMode::Constant;

    ParticleCurve() = default;
    ParticleCurve(float value) : constant(value) {}
    float Evaluate(float time, float chance) const;
    bool IsZero() const { return mode == ParticleCurveMode::Constant && constant == 0; }
    static void Describe(TypeBuilder<ParticleCurve>& type);
};

// 64 values over the time from 0 to 1, for both ends.
class ParticleTable {
  public:
    static constexpr int last = 63;

    explicit ParticleTable(const ParticleCurve& curve);
    float At(float time, float chance) const {
        const auto entry = static_cast<size_t>(time * last);
        return low_[entry] + (high_[entry] - low_[entry]) * chance;
    }

  private:
    std::array<float, last + 1> low_, high_;
};

}  // namespace engine
