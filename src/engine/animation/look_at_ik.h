#pragma once
// Turns the head of the model on its object towards something, after its clips have posed it. The bones share
// the turn, the neck a part and the head the rest; what lies behind is looked at from the corner of the eye.

#include <string>
#include <vector>

#include "engine/animation/pose.h"
#include "engine/scene/transform.h"

namespace engine {

class Animator;

class LookAtIK : public Component {
    TARN_TYPE(LookAtIK, Component, "LookAtIK")
  public:
    static void Describe(TypeBuilder<LookAtIK>& type);

    Ref<Transform> target;
    float positionWeight = 1;        // 0: not at all
    std::vector<std::string> bones;  // from the neck upwards
    float limit = 70;                // degrees, for all together

    void Enabled() override;

    void Apply(const Animator& animator, std::vector<BoneMatrix>& pose) const;  // the animator calls it
};

}  // namespace engine
