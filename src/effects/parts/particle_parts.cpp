/*
 * Holds three separate components that act on particle systems or templates. One turns the start
 * rotation towards the object's movement each frame, one evaluates custom data at the age of a
 * particle and writes it to the material, and one places copies of a template when it starts. The
 * first two look for the particle system on their own object and do nothing without one.
 */
#include "effects/parts/particle_parts.h"

#include "engine/base/random.h"
#include "engine/gfx/material.h"
#include "engine/scene/scene_object.h"
#include "engine/script/binder.h"

using engine::Vec3;

// --- ParticleAligner

void ParticleAligner::Describe(engine::TypeBuilder<ParticleAligner>& type) {
    using A = ParticleAligner;
    type.Fields<&A::minRotationX, &A::maxRotationX, &A::minRotationZ, &A::maxRotationZ>();
}

void ParticleAligner::LateUpdate() {
    const Vec3 position = GetTransform()->Position();
    if (!m_System) {
        m_System = GetComponent<engine::ParticleSystem>();
        if (!m_System) return;
        // Makes the first movement zero; otherwise it would be measured from the origin.
        lastPos = position;
    }
    const Vec3 movement = position - lastPos;
    lastPos = position;
    // Moving along +z gives 0 and along +x gives pi/2. While the object stands still, the last
    // heading stays.
    if (movement != engine::zero3) rotationY = std::atan2(movement.x, movement.z);
    // atan2 returns -pi to pi, so a move along -x, -pi/2, becomes 3/2 pi.
    if (rotationY < 0) rotationY += 2 * engine::pi;
    // Without separate axes there is a single angle, which takes the heading. With them, the
    // heading goes to Y and startRotation holds the angle about Z.
    if (!m_System->startSize3D) {
        m_System->startRotation = rotationY;
        return;
    }
    // Whole numbers taken as radians: any direction will do.
    m_System->startRotation3D = true;
    m_System->startRotationX = static_cast<float>(engine::Random::Get().Range(minRotationX, maxRotationX));
    m_System->startRotationY = rotationY;
    m_System->startRotation = static_cast<float>(engine::Random::Get().Range(minRotationZ, maxRotationZ));
}

// --- ParticleCustomDataTransporter

void ParticleCustomDataTransporter::Describe(engine::TypeBuilder<ParticleCustomDataTransporter>& type) {
    using T = ParticleCustomDataTransporter;
    type.Fields<&T::customVectorToParamName, &T::customColorToParamName, &T::useVectorAsFloats>();
}

void ParticleCustomDataTransporter::SyncManually() {
    auto* system = GetComponent<engine::ParticleSystem>();
    if (!system) return;
    const auto material = system->OwnMaterial();
    if (!material) return;
    system->GetParticles(particles_);
    // Sync divides by the start lifetime, so particles without one must go first.
    std::erase_if(particles_, [](const auto& particle) { return particle.startLifetime <= 0; });
    Sync(system->customData1, *material);
    Sync(system->customData2, *material);
}

void ParticleCustomDataTransporter::Sync(const engine::ParticleCustomData& data,
                                         engine::Material& material) const {
    using Mode = engine::ParticleCustomData::Mode;
    // Runs from 0 at birth to 1 at the end: with a lifetime of 4 and 1 remaining, the age is 0.75.
    const auto ageOf = [](const engine::ParticleSystem::Particle& particle) {
        return (particle.startLifetime - particle.remainingLifetime) / particle.startLifetime;
    };
    if (data.mode == Mode::Color && !particles_.empty()) {
        material.SetColor(customColorToParamName, data.color.Evaluate(ageOf(particles_.back())));
    }
    if (data.mode != Mode::Vector || customVectorToParamName.empty()) return;
    engine::Vec4 vector(0);
    // The shortest of the three bounds the loop. A negative componentCount must become 0 before
    // the cast, or it would turn into a huge unsigned number.
    const size_t count = std::min({customVectorToParamName.size(), data.curves.size(),
                                   static_cast<size_t>(std::max(data.componentCount, 0))});
    for (size_t i = 0; i < count && !particles_.empty(); ++i) {
        const float value = data.curves[i].Evaluate(ageOf(particles_.back()), engine::Random::Get().Value());
        if (useVectorAsFloats) {
            material.SetFloat(customVectorToParamName[i], value);
        } else {
            vector[static_cast<int>(i)] = value;
        }
    }
    // Without particles this writes zeros, whereas the separate floats and the colour keep their
    // last values.
    if (!useVectorAsFloats) material.SetVector(customVectorToParamName[0], vector);
}

// --- ParticleTool

void ParticleTool::Describe(engine::TypeBuilder<ParticleTool>& type) {
    using T = ParticleTool;
    type.Fields<&T::prefab, &T::repeatCount, &T::repeatRadius, &T::positions>();
}

void ParticleTool::Started() {
    if (!prefab) return;
    engine::Random& random = engine::Random::Get();
    const auto offset = [&] { return random.Range(-repeatRadius, repeatRadius); };
    for (const auto& place : positions) {
        // Empty places are skipped, but a copy that cannot be made ends the whole scattering.
        for (int i = 0; place && i < repeatCount; ++i) {
            engine::SceneObject* copy = prefab->Instantiate(place->Owner());
            if (!copy) return;
            // Each axis is drawn by itself, so the copies fill a cube: with a radius of 2, a
            // corner lies about 3.46 from the place.
            copy->GetTransform()->SetLocalPosition({offset(), offset(), offset()});
            copy->GetTransform()->SetLocalRotation(engine::noRotation);
        }
    }
}

void BindParticleParts(engine::script::Binder& binder) {
    binder.Class<ParticleCustomDataTransporter>().Methods<&ParticleCustomDataTransporter::SyncManually>();
}
