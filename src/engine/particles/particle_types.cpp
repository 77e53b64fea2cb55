// What is stored of particle systems.

#include "engine/particles/particle_system.h"

namespace engine {

// Members go in as template arguments, so renaming one breaks the build here, while a newly added
// one is passed over until it joins the list.
void ParticleBurst::Describe(TypeBuilder<ParticleBurst>& type) {
    type.Name("ParticleBurst")
        .Fields<&ParticleBurst::time, &ParticleBurst::minCount, &ParticleBurst::maxCount,
                &ParticleBurst::cycleCount, &ParticleBurst::repeatInterval>();
}

// The four curves go in as one array with the gradient beside them, whatever mode and
// componentCount say, so switching the mode takes neither off the list.
void ParticleCustomData::Describe(TypeBuilder<ParticleCustomData>& type) {
    type.Name("ParticleCustomData")
        .Fields<&ParticleCustomData::mode, &ParticleCustomData::componentCount, &ParticleCustomData::curves,
                &ParticleCustomData::color>();
}

// Only the public settings are listed; the particles, the clock and the remainder still to emit
// are state of a running effect and stay out. The name string stands in TARN_TYPE, so Name is not
// called as it is for the two structs above.
void ParticleSystem::Describe(TypeBuilder<ParticleSystem>& type) {
    using P = ParticleSystem;
    type.Fields<&P::duration, &P::looping, &P::playOnEnable, &P::startDelay, &P::simulationSpeed,
                &P::maxParticles, &P::simulationSpace, &P::gravity, &P::startLifetime, &P::startSpeed,
                &P::startSize, &P::startRotation, &P::startSize3D, &P::startRotation3D, &P::startSizeY,
                &P::startSizeZ, &P::startRotationX, &P::startRotationY, &P::startColor, &P::startColorMin,
                &P::startColorOverTime, &P::rateOverTime, &P::rateOverDistance, &P::bursts, &P::shape,
                &P::shapeRadius, &P::shapeAngle, &P::shapeSize, &P::fromSurface, &P::velocityX, &P::velocityY,
                &P::velocityZ, &P::drag, &P::rotationSpeed, &P::sizeOverLife, &P::colorOverLife, &P::tilesX,
                &P::tilesY, &P::tileCycles, &P::customData1, &P::customData2, &P::renderMode, &P::mesh,
                &P::stretch>();
}

}  // namespace engine
