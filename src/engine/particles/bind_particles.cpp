/*
 * Makes particle systems and trails known to the script binder: state and playing controls for the
 * first, clearing for the second.
 */
#include "engine/particles/particle_system.h"
#include "engine/particles/trail_renderer.h"
#include "engine/script/binder.h"

namespace engine {

void BindParticles(script::Binder& binder) {
    binder.Class<ParticleSystem>()
        .Property("isPlaying", &ParticleSystem::IsPlaying)
        .Property("particleCount", &ParticleSystem::ParticleCount)
        .Method("Play", &ParticleSystem::Play, true)
        .Method("Stop", &ParticleSystem::Stop, true)
        .Method("Clear", &ParticleSystem::Clear, true)
        .Method("IsAlive", &ParticleSystem::IsAlive, true);
    binder.Class<TrailRenderer>().Methods<&TrailRenderer::Clear>();
}

}  // namespace engine
