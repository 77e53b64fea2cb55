#pragma once
// Events that move an animated thing of the level.

#include "world/events/local_event_processer.h"

namespace engine {
class Animator;
}

// Opens on the way in and closes on the way out, so many times as the area says.
class LocalEventAnimatorBoolProcesser : public LocalEventProcesser {
  public:
    void OnInit(const EventAreaInfo& info) override { remainCount = info.paramId1; }
    void OnEnter(const EventAreaInfo& info) override;
    void OnLeave(const EventAreaInfo& info) override;

  protected:
    engine::Animator* TargetAnimator() const;
    int remainCount = 0;
};

// The same with a thing that moves into the UI.
class LocalEventAnimatorBoolUIProcesser : public LocalEventAnimatorBoolProcesser {
  public:
    void OnInit(const EventAreaInfo& info) override;
    void OnDestroy(const EventAreaInfo& info) override;

  private:
    engine::Ref<engine::SceneObject> originalParent;
};

// Fires again and again while somebody is inside, after random times.
class LocalEventAnimatorTriggerProcesser : public LocalEventProcesser {
  public:
    void OnEnter(const EventAreaInfo& info) override;
    void OnLeave(const EventAreaInfo& info) override { active = false; }
    void OnUpdate(float dt, const EventAreaInfo& info) override;

  private:
    void GenNextTriggerTime(const EventAreaInfo& info);
    float nextTrigger = 0;  // seconds
    bool active = false;
};
