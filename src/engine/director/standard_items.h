#pragma once
// What every game's scenes are made of.

#include "engine/director/sequence_item.h"

namespace engine {

class Animator;
class Camera;
class Transform;

// Hangs the actor, a camera most of the time, on another object: at its place, looking its way. When that object goes
// back to a pool, the actor stays where it is until it is given another one.
class SetParentEvent : public ActorEvent {
    TARN_TYPE(SetParentEvent, ActorEvent, "SetParentEvent")
  public:
    static void Describe(TypeBuilder<SetParentEvent>& type);
    Ref<SceneObject> parent;

    void ChangeParent(SceneObject* other);  // also of an actor that hangs already; none: it stays where it is
    void Trigger(SceneObject* actor) override;
    void SetTimeTo(SceneObject* actor, float) override { Trigger(actor); }
    void Reverse(SceneObject*) override { PutBack(); }
    void Disabled() override { PutBack(); }
    // Where it hung before the event, and as it stood there.
    void PutBack();

  private:
    void Hang();
    void Unhang();

    Ref<SceneObject> moved_, root_;
    Ref<Animator> carrier_;  // of the bone it hangs on
    Vec3 position_{0, 0, 0};
    Quat rotation_ = noRotation;
};

// Switches the actor's object on or off.
class SwitchObjectEvent : public ActorEvent {
    TARN_TYPE(SwitchObjectEvent, ActorEvent, "SwitchObjectEvent")
  public:
    static void Describe(TypeBuilder<SwitchObjectEvent>& type);
    bool on = true;

    void Trigger(SceneObject* actor) override;
    void SetTimeTo(SceneObject* actor, float) override { Trigger(actor); }
    void Reverse(SceneObject* actor) override;
};

// Cuts to the actor's camera: the one that another such event of the sequence has switched on goes off. A camera that
// is on anyway, such as the player's, stays so.
class SelectCameraEvent : public ActorEvent {
    TARN_TYPE(SelectCameraEvent, ActorEvent, "SelectCameraEvent")
  public:
    void Trigger(SceneObject* actor) override;
    void SetTimeTo(SceneObject* actor, float) override { Trigger(actor); }
    void Reverse(SceneObject*) override { Select(before_.Get()); }

  private:
    void Select(Camera* camera);
    Ref<Camera> switchedOn_, before_;
};

// Moves the actor from where it is past marks to the last of them. Characters look where they go.
class MoveActor : public ActorAction {
    TARN_TYPE(MoveActor, ActorAction, "MoveActor")
  public:
    static void Describe(TypeBuilder<MoveActor>& type);
    std::vector<Ref<Transform>> path;
    bool isSoft = true;  // sets off and arrives gently

    void Initialize() override;
    void Trigger(SceneObject* actor) override;
    void UpdateTime(SceneObject* actor, float time, float) override { Place(*actor, time); }
    void SetTime(SceneObject* actor, float time, float deltaTime) override;
    void ReverseTrigger(SceneObject* actor) override { SetTime(actor, 0, 0); }

  private:
    struct Mark {
        Vec3 place;
        float way;  // from the begin
    };
    void AddMark(const Vec3& place);
    Vec3 PlaceAt(float way) const;
    void Place(SceneObject& actor, float time);

    std::vector<Mark> marks_;  // from where the actor stood
    Quat from_ = noRotation;
};

// Turns the actor to something and keeps it in view. Characters stay upright.
class TurnActor : public ActorAction {
    TARN_TYPE(TurnActor, ActorAction, "TurnActor")
  public:
    static void Describe(TypeBuilder<TurnActor>& type);
    Ref<Transform> lookAt;
    float turnTime = 0.5f;  // seconds until it looks there

    void Trigger(SceneObject* actor) override;
    void UpdateTime(SceneObject* actor, float time, float) override { Turn(*actor, time); }
    void SetTime(SceneObject* actor, float time, float) override { Turn(*actor, time); }

  private:
    void Turn(SceneObject& actor, float time);
    Quat from_ = noRotation;
};

}  // namespace engine
