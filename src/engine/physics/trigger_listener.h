#pragma once

namespace engine {

class Collider;

// For components whose object has a trigger: a body, or a trigger, has come in or gone out. Once for each pair of
// colliders, of which at least one has a RigidBody on its object or above. Nothing is told of a collider that was disabled
// or destroyed inside.
class TriggerListener {
  public:
    virtual void TriggerEntered(Collider& other) {}
    virtual void TriggerLeft(Collider& other) {}

  protected:
    ~TriggerListener() = default;
};

}  // namespace engine
