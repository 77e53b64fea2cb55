#pragma once
// Walks a figure through a level to where its ground was tapped.

#include "engine/scene/component.h"

class AnimatorHelper;

namespace engine {
class NavigationAgent;
struct UiEvent;
}  // namespace engine

class LevelWalkerMovement : public engine::Component {
    TARN_TYPE(LevelWalkerMovement, engine::Component, "LevelWalkerMovement")
  public:
    static void Describe(engine::TypeBuilder<LevelWalkerMovement>& type);
    float turnSmoothing = 15;
    float speedDampTime = 0.1f;
    float slowingSpeed = 0.175f;      // metres a second within the stopping distance
    float turnSpeedThreshold = 0.5f;  // slower, it keeps looking where it does
    float inputHoldDelay = 0.5f;

    void OnGroundClick(const engine::UiEvent& event);

    void Started() override;
    void Update() override;

  private:
    float Walk(const engine::Vec3& velocity);  // answers the speed to show

    static constexpr float stopDistanceProportion = 0.1f;
    static constexpr float navMeshSampleDistance = 4;

    engine::Vec3 destinationPosition{0};
    engine::Ref<engine::NavigationAgent> agent;
    engine::Ref<AnimatorHelper> helper;
    bool moveActived = false;
};
