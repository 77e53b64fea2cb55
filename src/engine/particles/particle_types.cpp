// What is stored of particle systems.

#include "engine/particles/particle_system.h"

namespace engine {

void ParticleBurst::Describe(TypeBuilder<ParticleBurst>& type) {
    type.Name("ParticleBurst")
        .Field("time", &ParticleBurst::time)
        .Field("minCount", &ParticleBurst::minCount)
        .Field("maxCount", &ParticleBurst::maxCount)
        .Field("cycleCount", &ParticleBurst::cycleCount)
        .Field("repeatInterval", &ParticleBurst::repeatInterval);
}

const EnumInfo& DescribeEnum(ParticleCustomData::Mode) {
    static const EnumInfo info{"ParticleCustomDataMode", {{"Off", 0}, {"Vector", 1}, {"Color", 2}}};
    return info;
}

void ParticleCustomData::Describe(TypeBuilder<ParticleCustomData>& type) {
    type.Name("ParticleCustomData")
        .Field("mode", &ParticleCustomData::mode)
        .Field("componentCount", &ParticleCustomData::componentCount)
        .Field("curves", &ParticleCustomData::curves)
        .Field("color", &ParticleCustomData::color);
}

const EnumInfo& DescribeEnum(ParticleSystem::Space) {
    static const EnumInfo info{"ParticleSpace", {{"Local", 0}, {"World", 1}}};
    return info;
}

const EnumInfo& DescribeEnum(ParticleSystem::EmitterShape) {
    static const EnumInfo info{
        "ParticleShape",
        {{"Point", 0}, {"Sphere", 1}, {"Hemisphere", 2}, {"Cone", 3}, {"Circle", 4}, {"Box", 5}}};
    return info;
}

const EnumInfo& DescribeEnum(ParticleSystem::RenderMode) {
    static const EnumInfo info{"ParticleRenderMode",
                               {{"Billboard", 0},
                                {"Stretch", 1},
                                {"HorizontalBillboard", 2},
                                {"VerticalBillboard", 3},
                                {"Mesh", 4}}};
    return info;
}

void ParticleSystem::Describe(TypeBuilder<ParticleSystem>& type) {
    using P = ParticleSystem;
    type.Field("duration", &P::duration)
        .Field("looping", &P::looping)
        .Field("playOnEnable", &P::playOnEnable);
    type.Field("startDelay", &P::startDelay).Field("simulationSpeed", &P::simulationSpeed);
    type.Field("maxParticles", &P::maxParticles).Field("simulationSpace", &P::simulationSpace);
    type.Field("gravity", &P::gravity);
    type.Field("startLifetime", &P::startLifetime).Field("startSpeed", &P::startSpeed);
    type.Field("startSize", &P::startSize).Field("startRotation", &P::startRotation);
    type.Field("startSize3D", &P::startSize3D).Field("startRotation3D", &P::startRotation3D);
    type.Field("startSizeY", &P::startSizeY).Field("startSizeZ", &P::startSizeZ);
    type.Field("startRotationX", &P::startRotationX).Field("startRotationY", &P::startRotationY);
    type.Field("startColor", &P::startColor).Field("startColorMin", &P::startColorMin);
    type.Field("startColorOverTime", &P::startColorOverTime);
    type.Field("rateOverTime", &P::rateOverTime).Field("rateOverDistance", &P::rateOverDistance);
    type.Field("bursts", &P::bursts).Field("shape", &P::shape).Field("shapeRadius", &P::shapeRadius);
    type.Field("shapeAngle", &P::shapeAngle).Field("shapeSize", &P::shapeSize);
    type.Field("fromSurface", &P::fromSurface);
    type.Field("velocityX", &P::velocityX)
        .Field("velocityY", &P::velocityY)
        .Field("velocityZ", &P::velocityZ);
    type.Field("drag", &P::drag).Field("rotationSpeed", &P::rotationSpeed);
    type.Field("sizeOverLife", &P::sizeOverLife).Field("colorOverLife", &P::colorOverLife);
    type.Field("tilesX", &P::tilesX).Field("tilesY", &P::tilesY).Field("tileCycles", &P::tileCycles);
    type.Field("customData1", &P::customData1).Field("customData2", &P::customData2);
    type.Field("renderMode", &P::renderMode).Field("mesh", &P::mesh).Field("stretch", &P::stretch);
}

}  // namespace engine
