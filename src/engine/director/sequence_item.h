#pragma once
// What happens at a time of a sequence. An event happens at once, an action lasts. Both lie below the track group
// whose actor they concern; global actions concern nobody and may lie anywhere, best below the GlobalTrack.
//
// An action that is played hears Trigger, UpdateTime with its time, at last with its full duration, and End, in
// order with all others and once each, however long the frames are. When the sequence jumps, one that it lands in
// hears Trigger and SetTime; one that it jumps over hears only SetTime, first with its full duration, then with a
// time beyond; an event hears SetTimeTo. On the way back they hear ReverseEnd, ReverseTrigger and Reverse. At the
// end of the sequence everybody hears Stop.

#include "engine/reflect/enum.h"
#include "engine/scene/component.h"

namespace engine {

// Whether what an item has changed is undone at the end.
TARN_ENUM(RevertMode, uint8_t, Finalize, Revert)

class SequenceItem : public Component {
    TARN_TYPE(SequenceItem, Component, "SequenceItem")
  public:
    static void Describe(TypeBuilder<SequenceItem>& type);
    float fireTime = 0;  // seconds from the begin of the sequence

    virtual void Initialize() {}  // the sequence begins
    virtual void Pause() {}
    virtual void Resume() {}

  protected:
    friend class Sequence;

    enum class Moment : uint8_t { Trigger, Update, End, Jump, ReverseEnd, Reverse, Stop };
    virtual void Handle(Moment moment, SceneObject* actor, float time, float deltaTime) = 0;
    virtual bool NeedsActor() const { return true; }
};

class ActorEvent : public SequenceItem {
    TARN_TYPE(ActorEvent, SequenceItem, "ActorEvent")
  public:
    virtual void Trigger(SceneObject* actor) {}
    virtual void Reverse(SceneObject* actor) {}
    virtual void SetTimeTo(SceneObject* actor, float time) {}  // seconds since it would have happened
    virtual void Stop(SceneObject* actor) {}

  private:
    void Handle(Moment moment, SceneObject* actor, float time, float deltaTime) final;
};

// Base of both kinds of actions.
class SequenceAction : public SequenceItem {
    TARN_TYPE(SequenceAction, SequenceItem, "SequenceAction")
  public:
    static void Describe(TypeBuilder<SequenceAction>& type);
    float duration = 1;
};

class ActorAction : public SequenceAction {
    TARN_TYPE(ActorAction, SequenceAction, "ActorAction")
  public:
    virtual void Trigger(SceneObject* actor) {}
    virtual void UpdateTime(SceneObject* actor, float time, float deltaTime) {}
    virtual void End(SceneObject* actor) {}
    virtual void SetTime(SceneObject* actor, float time, float deltaTime) {}
    virtual void ReverseTrigger(SceneObject* actor) {}
    virtual void ReverseEnd(SceneObject* actor) {}
    virtual void Stop(SceneObject* actor) {}

  private:
    void Handle(Moment moment, SceneObject* actor, float time, float deltaTime) final;
};

class GlobalAction : public SequenceAction {
    TARN_TYPE(GlobalAction, SequenceAction, "GlobalAction")
  public:
    virtual void Trigger() {}
    virtual void UpdateTime(float time, float deltaTime) {}
    virtual void End() {}
    virtual void SetTime(float time, float deltaTime) {}
    virtual void ReverseTrigger() {}
    virtual void ReverseEnd() {}
    virtual void Stop() {}

  private:
    void Handle(Moment moment, SceneObject* actor, float time, float deltaTime) final;
    bool NeedsActor() const final { return false; }
};

}  // namespace engine
