#pragma once
// What the game does when an animator enters a state, while it stays there and when it leaves. A controller
// names the class and its settings; every animator has an object of its own for each state. All run inside
// the animator's step and may do anything to it: a state that they ask for begins in the next step.

#include "engine/reflect/object.h"

namespace engine {

class Animator;
class RuntimeAnimatorController;

struct AnimatorStateInfo {
    static void Describe(TypeBuilder<AnimatorStateInfo>& type);

    int nameHash = 0;          // AnimatorHash of its name
    float normalizedTime = 0;  // in lengths of its clip, whole rounds included
    float length = 0;          // seconds that a round takes at the state's speed; 0 when nothing plays
    bool IsName(std::string_view name) const;
};

class StateBehaviour : public Asset {
    TARN_TYPE(StateBehaviour, Asset, "StateBehaviour")
  public:
    virtual void StateEntered(Animator& animator, const AnimatorStateInfo& state, int layer) {}
    // In every step after that in which the state was entered.
    virtual void StateUpdated(Animator& animator, const AnimatorStateInfo& state, int layer) {}
    virtual void StateLeft(Animator& animator, const AnimatorStateInfo& state, int layer) {}
    // Right after that, with the controller.
    virtual void StateLeftFor(Animator& animator, const AnimatorStateInfo& state, int layer,
                              RuntimeAnimatorController& controller) {}
};

}  // namespace engine
