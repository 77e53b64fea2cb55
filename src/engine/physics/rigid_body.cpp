/*
 * Hands a body to the simulation or takes it back when it is switched on or off or its kinematic
 * flag changes, and tells its colliders when they join or leave a body.
 */
#include "engine/physics/rigid_body.h"

#include "engine/physics/body_simulation.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene_object.h"

namespace engine {

void RigidBody::Describe(TypeBuilder<RigidBody>& type) {
    type.Fields<&RigidBody::mass, &RigidBody::useGravity, &RigidBody::isKinematic_, &RigidBody::joinedTo,
                &RigidBody::swing, &RigidBody::twist>();
}

void RigidBody::Enabled() {
    FallIfFree();
    TellColliders();
}

void RigidBody::Disabled() {
    FallIfFree();
    TellColliders();
}

void RigidBody::SetKinematic(bool on) {
    isKinematic_ = on;
    FallIfFree();
}

void RigidBody::FallIfFree() {
    const bool falls = IsActiveAndEnabled() && !isKinematic_;
    // falling_ is set while the simulation has the body, so a call that changes nothing ends here
    // and none is added twice.
    if (falls == (falling_ != nullptr)) return;
    falls ? BodySimulation::Get().Add(*this) : BodySimulation::Get().Remove(*this);
}

// They are parts of a body now, or no longer.
void RigidBody::TellColliders() {
    Owner()->ForEachComponent<Collider>([](Collider* collider) { collider->ShapeChanged(); }, true);
}

}  // namespace engine
