#pragma once
// What steps of a guide wait for. Content writes them right into the step: { "class": "MapCondition", "mapId": 1001 }.

#include "engine/base/ref.h"
#include "engine/reflect/enum.h"
#include "engine/reflect/object.h"

class ReactionCollection;

class Condition : public engine::Asset {
    TARN_TYPE(Condition, engine::Asset, "Condition")
  public:
    static void Describe(engine::TypeBuilder<Condition>& type);
    std::string description;

    virtual bool Satisfied() = 0;
};

// An NPC is in the level, and has that aura if one is asked for.
class ActorAppearCondition : public Condition {
    TARN_TYPE(ActorAppearCondition, Condition, "ActorAppearCondition")
  public:
    static void Describe(engine::TypeBuilder<ActorAppearCondition>& type);
    int npcId = 0;
    int auraId = 0;
    bool Satisfied() override;
};

class ActorRangeCondition : public Condition {
    TARN_TYPE(ActorRangeCondition, Condition, "ActorRangeCondition")
  public:
    static void Describe(engine::TypeBuilder<ActorRangeCondition>& type);
    int npcId = 0;
    float range = 0;
    bool Satisfied() override;
};

// A control is in sight and takes taps. The guide points at it from then on.
class ButtonAppearCondition : public Condition {
    TARN_TYPE(ButtonAppearCondition, Condition, "ButtonAppearCondition")
  public:
    static void Describe(engine::TypeBuilder<ButtonAppearCondition>& type);
    std::string buttonKey;
    int buttonId = 0;
    bool Satisfied() override;
};

class ButtonDisappearCondition : public Condition {
    TARN_TYPE(ButtonDisappearCondition, Condition, "ButtonDisappearCondition")
  public:
    static void Describe(engine::TypeBuilder<ButtonDisappearCondition>& type);
    std::string buttonKey;
    int buttonId = 0;
    bool Satisfied() override;
};

class ButtonClickCondition : public Condition {
    TARN_TYPE(ButtonClickCondition, Condition, "ButtonClickCondition")
  public:
    bool Satisfied() override;
};

class MapCondition : public Condition {
    TARN_TYPE(MapCondition, Condition, "MapCondition")
  public:
    static void Describe(engine::TypeBuilder<MapCondition>& type);
    int mapId = 0;
    bool Satisfied() override;
};

// The player has come to where a MoveGuideReaction sends him.
class MoveGuideCondition : public Condition {
    TARN_TYPE(MoveGuideCondition, Condition, "MoveGuideCondition")
  public:
    static void Describe(engine::TypeBuilder<MoveGuideCondition>& type);
    float range = 1;
    bool Satisfied() override;
};

class QuestCondition : public Condition {
    TARN_TYPE(QuestCondition, Condition, "QuestCondition")
  public:
    TARN_CLASS_ENUM(QuestState, int32_t, Accept, Active, Completed, Completing)
    static void Describe(engine::TypeBuilder<QuestCondition>& type);
    int questId = 0;
    QuestState questState = QuestState::Accept;
    bool Satisfied() override;
};

// Conditions and what follows on them, for content that is no step.
class ConditionCollection : public engine::Asset {
    TARN_TYPE(ConditionCollection, engine::Asset, "ConditionCollection")
  public:
    static void Describe(engine::TypeBuilder<ConditionCollection>& type);
    std::string description;
    std::vector<std::shared_ptr<Condition>> requiredConditions;
    engine::Ref<ReactionCollection> reactionCollection;
    bool CheckAndReact();  // whether all of them hold
};

// As of a step: one that is missing never holds.
bool CheckConditions(const std::vector<std::shared_ptr<Condition>>& conditions);
