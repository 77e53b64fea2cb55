#pragma once
// Small parts of effects that steer their particles.

#include "engine/base/maths.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/template.h"

// New particles look where the effect is moving.
class ParticleAligner : public engine::Component {
    TARN_TYPE(ParticleAligner, engine::Component, "ParticleAligner")
  public:
    static void Describe(engine::TypeBuilder<ParticleAligner>& type);
    // Of meshes, about the other axes, by chance. The last one is left out.
    int minRotationX = 0, maxRotationX = 360;
    int minRotationZ = 0, maxRotationZ = 360;

    void LateUpdate() override;

  private:
    engine::Ref<engine::ParticleSystem> m_System;
    engine::Vec3 lastPos{0};
    float rotationY = 0;  // radians
};

// Hands the custom data of particles to their material. All particles share it, so the last one counts.
class ParticleCustomDataTransporter : public engine::Component {
    TARN_TYPE(ParticleCustomDataTransporter, engine::Component, "ParticleCustomDataTransporter")
  public:
    static void Describe(engine::TypeBuilder<ParticleCustomDataTransporter>& type);
    std::vector<std::string>
        customVectorToParamName;  // for each number; the first one for all of them together
    std::string customColorToParamName;
    bool useVectorAsFloats = false;

    void SyncManually();
    void Started() override { SyncManually(); }
    void Update() override { SyncManually(); }

  private:
    void Sync(const engine::ParticleCustomData& data, engine::Material& material) const;

    std::vector<engine::ParticleSystem::Particle> particles_;
};

// Scatters copies of a template around places.
class ParticleTool : public engine::Component {
    TARN_TYPE(ParticleTool, engine::Component, "ParticleTool")
  public:
    static void Describe(engine::TypeBuilder<ParticleTool>& type);
    std::shared_ptr<engine::Template> prefab;
    int repeatCount = 0;  // at each place
    float repeatRadius = 0;
    std::vector<engine::Ref<engine::Transform>> positions;

    void Started() override;
};
