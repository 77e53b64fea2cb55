#pragma once

namespace engine {

class Collider;

// For components whose object has a trigger: another trigger, or a body, has come in or gone out. Once for
// each pair of colliders. Nothing is told of a collider that was disabled or destroyed inside.
class TriggerListener {
  public:
    virtual void TriggerEntered(Collider& other) {}
    virtual void TriggerLeft(Collider& other) {}

  protected:
    ~TriggerListener() = default;
};

}  // namespace engine
