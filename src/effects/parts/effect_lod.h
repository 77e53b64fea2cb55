#pragma once
// Plays the particles below its object only from a quality level on.

#include "engine/scene/component.h"

namespace engine {
class ParticleSystem;
}

class EffectLod : public engine::Component {
    TARN_TYPE(EffectLod, engine::Component, "EffectLod")
  public:
    static void Describe(engine::TypeBuilder<EffectLod>& type);
    int lod = 0;
    std::vector<engine::Ref<engine::ParticleSystem>> particles;  // all below when the template names none
    void UpdateLod();

    void Started() override;
    void Enabled() override { UpdateLod(); }
    void Destroyed() override;
};
