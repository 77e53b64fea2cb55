#pragma once
// Tells a window's script when its animator leaves one of the named states, and lets it set triggers.

#include "engine/animation/animator.h"
#include "engine/base/callback.h"

class UIAnimatorBridge : public engine::Component {
    TARN_TYPE(UIAnimatorBridge, engine::Component, "UIAnimatorBridge")
  public:
    static void Describe(engine::TypeBuilder<UIAnimatorBridge>& type);

    engine::Event<const std::string&> onValueChanged;  // with the state's name
    std::vector<std::string> monitoringStates;

    void OnStateChanged(const engine::AnimatorStateInfo& state);
    void Trigger(const std::string& parameter);

  private:
    engine::Ref<engine::Animator> animator;
};
