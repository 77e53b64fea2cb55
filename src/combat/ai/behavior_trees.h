#pragma once
// The behaviour trees of automatic play and the tasks that they are made of. The trees are content, found by name;
// all of them work on the target that SkillMonitor holds locked.

#include "data/static_data_part.h"
#include "engine/behavior/behavior_tree.h"
#include "engine/scene/component.h"

class EntityProxy;

class BehaviorCfg : public engine::Component, public StaticDataPart {
    TARN_TYPE(BehaviorCfg, engine::Component, "BehaviorCfg")
  public:
    static void Describe(engine::TypeBuilder<BehaviorCfg>& type);
    std::vector<std::shared_ptr<engine::ExternalBehavior>> behaviors;

    void Init();
    void InitWithTables() override { Init(); }
    const std::shared_ptr<engine::ExternalBehavior>& findItemWithId(
        std::string_view name) const;  // none: not there

  private:
    std::unordered_map<std::string, std::shared_ptr<engine::ExternalBehavior>> lookupTable;
};

// Whether the player stands close enough to act on the target, and how close he should go.
class Condition_WithinRange : public engine::BehaviorTask {
    TARN_TYPE(Condition_WithinRange, engine::BehaviorTask, "Condition_WithinRange")
  public:
    static void Describe(engine::TypeBuilder<Condition_WithinRange>& type);
    engine::SharedFloat range;
    float modifier = 1;
    engine::SharedFloat shareInterRange;  // for Action_TriggerMove

    void OnStart() override;
    engine::TaskStatus OnUpdate() override;

  private:
    float targetRadius = 0;
    bool isMarryDoodad = false;
    std::optional<float> doodadInteractDis;
    std::optional<float> defaultNpcInteractDis;
};

class Action_TriggerMove : public engine::BehaviorTask {
    TARN_TYPE(Action_TriggerMove, engine::BehaviorTask, "Action_TriggerMove")
  public:
    static void Describe(engine::TypeBuilder<Action_TriggerMove>& type);
    engine::SharedFloat range;
    engine::SharedFloat shareInterRange;

    void OnStart() override;
    engine::TaskStatus OnUpdate() override;

  private:
    engine::Vec3 dest{0};
    float elapsedTime = 0;    // since the last look, also across runs
    engine::Vec3 stands_{0};  // where the last look found him
    int vainLooks_ = 0;
};

class Action_TriggerInteract : public engine::BehaviorTask {
    TARN_TYPE(Action_TriggerInteract, engine::BehaviorTask, "Action_TriggerInteract")
  public:
    void OnStart() override { runningTime = 0; }
    engine::TaskStatus OnUpdate() override;

  private:
    float runningTime = 0;
    uint32_t targetUid = 0;
};

// Casts what automatic play would cast next, from where it reaches, until the target is dead or lost.
class Action_TriggerAttack : public engine::BehaviorTask {
    TARN_TYPE(Action_TriggerAttack, engine::BehaviorTask, "Action_TriggerAttack")
  public:
    void OnStart() override { skill = 0; }
    engine::TaskStatus OnUpdate() override;

  private:
    void Follow(const EntityProxy& target, float reach);
    int skill = 0;       // the next one, 0 when the scripts haven't been asked yet
    float nextLook = 0;  // after a target that walks
    float nextCast = 0;  // after one that waits for the server's answer
};
