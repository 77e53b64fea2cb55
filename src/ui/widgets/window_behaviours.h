#pragma once
// Small behaviours of windows that are set up in their templates.

#include "engine/animation/animator.h"
#include "engine/ui/stored_listener.h"
#include "ui/widgets/toggle_follower.h"

// Shows the image on its object while the toggle is on, or off.
class ShowWithToggleController : public OneToggleFollower {
    TARN_TYPE(ShowWithToggleController, OneToggleFollower, "ShowWithToggleController")
  public:
    static void Describe(engine::TypeBuilder<ShowWithToggleController>& type);
    bool isOnToShow = true;
    void ShowState(bool isOn) override;
};

// Tells when the state that its object's animator is in has played its clip to the end, once each time. A template can say
// who hears of it: "m_completeEvent": [ { "target": "..:UIPostEvent", "method": "OnClick" } ].
class AnimationCompleteEvent : public engine::Component {
    TARN_TYPE(AnimationCompleteEvent, engine::Component, "AnimationCompleteEvent")
  public:
    using CompleteEvent = engine::Event<>;
    static void Describe(engine::TypeBuilder<AnimationCompleteEvent>& type);
    CompleteEvent m_completeEvent;
    float timeOffset = 0;  // seconds after the end, or before
    CompleteEvent& MCompleteEvent() { return m_completeEvent; }
    void CompleteCallBack();
    void Started() override;
    void LateUpdate() override;

  private:
    engine::Ref<engine::Animator> animation;
    int state = 0;           // that was seen last
    float playedBefore = 0;  // seconds of it
    float end = 0;           // when it is told
    std::vector<engine::StoredListener> storedListeners_;
    bool isTold = false;
};

// Set on a state of an animator, it tells the window's script when that ends.
class BannerHintFinish : public engine::StateBehaviour {
    TARN_TYPE(BannerHintFinish, engine::StateBehaviour, "BannerHintFinish")
  public:
    void StateLeft(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;
};

// Its object's button leads to the improvement of equipment.
class EquipImroveTempEnter : public engine::Component {
    TARN_TYPE(EquipImroveTempEnter, engine::Component, "EquipImroveTempEnter")
  public:
    void Started() override;
};
