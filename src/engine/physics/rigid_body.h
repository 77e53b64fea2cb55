#pragma once
// Makes its object fall, together with the colliders on it and below it. A kinematic body goes where others
// put it, an animator for instance, and only marks its colliders as parts of one thing. All other bodies fall
// on whatever isn't a body itself; they pass through each other and through triggers, and rest once they lie
// still.
//
// A ragdoll is a body for each limb, joined to the next one towards the hip, on the objects of an animator's
// bones (BoneSocket). It begins when the animator is switched off and the bodies are no longer kinematic.

#include "engine/base/ref.h"
#include "engine/reflect/enum.h"
#include "engine/scene/component.h"

namespace engine {

TARN_ENUM(ForceKind, uint8_t, Force, Impulse);  // for one fixed step; at once, whatever the step

class RigidBody : public Component {
    TARN_TYPE(RigidBody, Component, "RigidBody")
  public:
    static void Describe(TypeBuilder<RigidBody>& type);

    float mass = 1;  // kilograms; it and the next ones count from when the body begins to fall
    bool useGravity = true;
    Ref<RigidBody> joinedTo;  // by a joint at this one's own position
    float swing = 40;         // degrees that the joint gives way to every side, from where it begins
    float twist = 20;         // and around itself

    bool IsKinematic() const { return isKinematic_; }
    void SetKinematic(bool on);
    void AddForce(const Vec3& force, ForceKind kind = ForceKind::Force);  // nothing on a kinematic body
    Vec3 Velocity() const;                                                // metres a second
    bool IsResting() const;                                               // lies still, or is kinematic

    void Enabled() override;
    void Disabled() override;
    void FieldsLoaded() override { FallIfFree(); }

  private:
    friend class BodySimulation;
    friend class Collider;
    struct Falling;

    void ChangeShape();  // of what falls, since its colliders have changed
    void TellColliders();
    void FallIfFree();

    bool isKinematic_ = false;
    Falling* falling_ = nullptr;  // the simulation's own; none while it doesn't fall
};

}  // namespace engine
