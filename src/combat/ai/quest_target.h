#pragma once
// Follows the quest that the player traces: plans one goal for its present step, and anew whenever the quest goes on
// or the goal ends. Quests may let the player fly there first.

#include "combat/ai/ai_target.h"
#include "combat/quests/quest_manager.h"

class AITarget_AutoQuest : public AITarget_Composite {
  public:
    using AITarget_Composite::AITarget_Composite;
    void Activate() override;
    Status Update() override;
    void Terminate() override;

  private:
    struct Flight {
        int kind = 0;  // 1: in this level; 2: to another one; 3: to another plane of it
        int x = 0, y = 0;
    };
    using Step = TraceQuest::QuestStep;

    void PlanToAccept(const VoskStaticDataQuestEle& quest);
    void PlanToFinish(const VoskStaticDataQuestEle& quest);
    void PlanToDo(const TraceQuest& quest, const QuestDo& toDo);
    void PlanByType(const TraceQuest& quest, const QuestDo& toDo, int scene);
    std::optional<Flight> PlanFlight(const VoskStaticDataQuestEle& quest, const QuestDo& toDo,
                                     int scene) const;
    void Fly(const Flight& flight, int scene);
    bool IsPlannedFor(const TraceQuest& quest) const;
    void WaitAfterFailure();

    float leftCheckTime = 0;
    // What was planned last
    int currentQuestId = 0;
    Step currentQuestStep = Step::toAccept;
    int currentExecutiveStep = -1;
};
