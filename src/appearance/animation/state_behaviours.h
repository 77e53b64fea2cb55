#pragma once
// Hang on the states of the models' controllers and tell the actor that owns the model what its body does. Models
// are reused, so the actor is looked up at every entry; a weapon's states have none.

#include <string>

#include "engine/animation/state_behaviour.h"
#include "engine/base/ref.h"

class Entity;
class EntityProxy;
class IEntityActionProvider;

// Base of those that report to the actor.
class ActorStateNode : public engine::StateBehaviour {
    TARN_TYPE(ActorStateNode, engine::StateBehaviour, "ActorStateNode")
  protected:
    void FindActor(engine::Animator& animator);
    Entity* ActorEntity() const;
    IEntityActionProvider* Actor() const;

  private:
    engine::Ref<EntityProxy> proxy_;
};

class IdleActionNode : public ActorStateNode {
    TARN_TYPE(IdleActionNode, ActorStateNode, "IdleActionNode")
  public:
    void StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;
    void StateUpdated(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;
    void StateLeft(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;

  private:
    bool enableIdleShow = false;
};

class StandbyActionNode : public ActorStateNode {
    TARN_TYPE(StandbyActionNode, ActorStateNode, "StandbyActionNode")
  public:
    void StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;
    void StateUpdated(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;
};

class FightingStateNode : public ActorStateNode {
    TARN_TYPE(FightingStateNode, ActorStateNode, "FightingStateNode")
  public:
    void StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;
    void StateLeft(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;

  private:
    void Report(engine::Animator& animator, const engine::AnimatorStateInfo& state, bool value);
};

class DeadActionNode : public ActorStateNode {
    TARN_TYPE(DeadActionNode, ActorStateNode, "DeadActionNode")
  public:
    void StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;
};

class StunActionNode : public ActorStateNode {
    TARN_TYPE(StunActionNode, ActorStateNode, "StunActionNode")
  public:
    void StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;
};

// Ends a loop that a mounted actor can't play.
class NoMountActionNode : public ActorStateNode {
    TARN_TYPE(NoMountActionNode, ActorStateNode, "NoMountActionNode")
  public:
    void StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;
    void StateUpdated(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;
};

// Tells every change of state to the actor's weapons and to whoever waits for it. The states of a weapon join in
// after they have been left once.
class BrocastAnimState : public engine::StateBehaviour {
    TARN_TYPE(BrocastAnimState, engine::StateBehaviour, "BrocastAnimState")
  public:
    void StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;
    void StateLeftFor(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer,
                      engine::RuntimeAnimatorController& controller) override;

  private:
    bool wasLeft_ = false;
};

// A loop that ends by itself.
class LoopBehavior : public engine::StateBehaviour {
    TARN_TYPE(LoopBehavior, engine::StateBehaviour, "LoopBehavior")
  public:
    static void Describe(engine::TypeBuilder<LoopBehavior>& type);
    float loopTime = 3;  // seconds
    std::string exitState;
    float exitDuration = 1;  // of the cross-fade, in lengths of the exit state

    void StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;
    void StateUpdated(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;

  private:
    float elapsed = 0;
};

// Controllers name it where an animator should forget its root motion. Ours keeps none between steps.
class ResetAplyToRoot : public engine::StateBehaviour {
    TARN_TYPE(ResetAplyToRoot, engine::StateBehaviour, "ResetAplyToRoot")
};

class TreasureIdleAction : public engine::StateBehaviour {
    TARN_TYPE(TreasureIdleAction, engine::StateBehaviour, "TreasureIdleAction")
  public:
    void StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;
    void StateUpdated(engine::Animator& animator, const engine::AnimatorStateInfo& state, int layer) override;
};
