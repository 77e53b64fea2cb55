#pragma once
// What happens to the people of a cutscene.

#include "core/game_const.h"
#include "engine/director/sequence_item.h"

namespace TarnGame {

// Plays one of the model's clips, again and again where it loops. Then the actor stands idle.
class PlayActionItem : public engine::ActorAction {
    TARN_TYPE(PlayActionItem, engine::ActorAction, "TarnGame.PlayActionItem")
  public:
    static void Describe(engine::TypeBuilder<PlayActionItem>& type);
    std::string actionName;
    void Trigger(engine::SceneObject* actor) override;
    void SetTime(engine::SceneObject* actor, float time, float deltaTime) override;
    void End(engine::SceneObject* actor) override;
    void Stop(engine::SceneObject* actor) override { End(actor); }

  private:
    bool isUnderWay_ = false;
};

// Turns the actor's head to a target, or back.
class CutsceneMakeActorIkAtTarget : public engine::ActorEvent {
    TARN_TYPE(CutsceneMakeActorIkAtTarget, engine::ActorEvent, "TarnGame.CutsceneMakeActorIkAtTarget")
  public:
    static void Describe(engine::TypeBuilder<CutsceneMakeActorIkAtTarget>& type);
    bool isActive = false;
    engine::Ref<engine::Transform> target;
    void Trigger(engine::SceneObject* actor) override;
    void Stop(engine::SceneObject* actor) override;
};

// Puts the actor's model on another layer.
class ActorLayerChange : public engine::ActorEvent {
    TARN_TYPE(ActorLayerChange, engine::ActorEvent, "TarnGame.ActorLayerChange")
  public:
    static void Describe(engine::TypeBuilder<ActorLayerChange>& type);
    GameConst::Layers::Name layer = GameConst::Layers::Default;
    int prelLayer = 0;  // the one before, for the way back
    // Kept for whoever edits scenes: nothing is put back at the end.
    engine::RevertMode editorRevertMode = engine::RevertMode::Finalize;
    engine::RevertMode runtimeRevertMode = engine::RevertMode::Finalize;
    void Trigger(engine::SceneObject* actor) override;
    void SetTimeTo(engine::SceneObject* actor, float) override { Trigger(actor); }
    void Reverse(engine::SceneObject* actor) override;
};

class SetAnimatorSpeed : public engine::ActorEvent {
    TARN_TYPE(SetAnimatorSpeed, engine::ActorEvent, "TarnGame.SetAnimatorSpeed")
  public:
    static void Describe(engine::TypeBuilder<SetAnimatorSpeed>& type);
    float speed = 1;
    void Trigger(engine::SceneObject* actor) override;
    void SetTimeTo(engine::SceneObject* actor, float) override { Trigger(actor); }
};

}  // namespace TarnGame
