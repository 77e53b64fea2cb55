#pragma once
// One step of a guide, as content writes it: when it may begin, what happens then, when it is done, what happens then, and
// which step follows. The guide manager asks it ten times a second. Its parent object is the guide's group, by whose name
// the scripts remember what the player has done.

#include "hud/guide/guide_conditions.h"
#include "hud/guide/guide_reactions.h"

TARN_ENUM(StepState, int32_t, NotStart, OnGoing, Completing, Completed)
TARN_ENUM(StepType, int32_t, Normal, Manual)

class GuideStepX : public engine::Component {
    TARN_TYPE(GuideStepX, engine::Component, "GuideStepX")
  public:
    using Conditions = std::vector<std::shared_ptr<Condition>>;
    using Reactions = std::vector<std::shared_ptr<Reaction>>;

    static void Describe(engine::TypeBuilder<GuideStepX>& type);
    std::string description;
    Conditions activeConditions;
    Reactions activeReactions;
    Conditions completeConditions;
    Reactions completeReactions;
    engine::Ref<GuideStepX> nextStep;
    bool canResume = false;     // stopped before its end, the guide begins again when there is time
    bool canRepeat = false;     // also for those who have done it
    bool canRecycling = false;  // of a group's first step: the whole guide waits to begin again after its end
    bool isNeedShow = true;     // the scripts show that a guide begins
    StepType stepType = StepType::Normal;  // a manual one gives way to any other
    int stepIndex = 0;

    StepState CurrentStepState() const { return stepState; }
    int GuideId() const { return guideId; }
    void SetGuideId(int id) { guideId = id; }
    bool HasPrevious() const { return hasPrevious; }  // it has followed another one

    void Init();
    bool CheckAndReact();  // true when it has come further
    bool CanStart() { return CheckConditions(activeConditions); }
    void JumpToNextStep();
    std::string StepKey() const;
    engine::SceneObject* Group() const;
    GuideStepX* FirstOfGroup() const;

  private:
    // One step at a time: what it asks and calls may want it to go on once more, or begin it anew.
    template <class F>
    bool GoOn(F&& go);
    bool ComeFurther();
    bool IsRunning() const;
    bool ApplyReactions(const Reactions& reactions);  // false when the step has begun anew in one of them
    static bool CheckReactions(const Reactions& reactions);
    bool ComeTo(StepState state);
    void EventTrack(StepState state) const;

    StepState stepState = StepState::NotStart;
    int guideId = 0;
    bool hasPrevious = false;
    uint32_t run_ = 0;  // grows each time it begins
    bool isBusy_ = false;
};

// All guides, on the topmost object of their template.
class GuideConfig : public engine::Component {
    TARN_TYPE(GuideConfig, engine::Component, "GuideConfig")
  public:
    static void Describe(engine::TypeBuilder<GuideConfig>& type);
    std::vector<engine::Ref<GuideStepX>> allSteps;  // the first step of each guide, by the guide's number

    void Created() override;
    void Started() override;
};
