#pragma once
// What happens when a step of a guide begins or is done. Content writes them right into the step:
// { "class": "GuideReaction", "comment": "点这里", "isForce": true }. One that two steps share has reacted for both.

#include "engine/scene/component.h"
#include "hud/guide/guide_info.h"

class Reaction : public engine::Asset {
    TARN_TYPE(Reaction, engine::Asset, "Reaction")
  public:
    static void Describe(engine::TypeBuilder<Reaction>& type);
    float delay = 0;  // seconds of game time

    void Init();
    // Now, or after the delay if the same step still runs then. `host`, whose field it stands in, waits for it.
    void React(engine::Component& host);
    bool HasReacted() const { return reacted; }

    virtual void SpecificInit() {}
    virtual void ImmediateReaction() = 0;
    // Only the end of the guide gives back what it takes from the player.
    virtual bool NeedsGuide() const { return false; }

  private:
    bool reacted = false;
};

// A part of the main window becomes usable, or hides.
class ActiveFunctionReaction : public Reaction {
    TARN_TYPE(ActiveFunctionReaction, Reaction, "ActiveFunctionReaction")
  public:
    TARN_CLASS_ENUM(FunctionOfMain, int32_t, SoulSkill)
    static void Describe(engine::TypeBuilder<ActiveFunctionReaction>& type);
    FunctionOfMain function = FunctionOfMain::SoulSkill;
    bool active = false;
    void ImmediateReaction() override;
};

class CommitReaction : public Reaction {
    TARN_TYPE(CommitReaction, Reaction, "CommitReaction")
  public:
    static void Describe(engine::TypeBuilder<CommitReaction>& type);
    int questId = 0, questStep = 0, questValue = 0;
    void ImmediateReaction() override;
};

// The guide is done, whatever its steps say.
class CompleteReaction : public Reaction {
    TARN_TYPE(CompleteReaction, Reaction, "CompleteReaction")
  public:
    void ImmediateReaction() override;
};

class FreezeReaction : public Reaction {
    TARN_TYPE(FreezeReaction, Reaction, "FreezeReaction")
  public:
    static void Describe(engine::TypeBuilder<FreezeReaction>& type);
    bool freeze = false;
    void ImmediateReaction() override;
    bool NeedsGuide() const override { return freeze; }
};

// Opens the guide window, which points at the guided control.
class GuideReaction : public Reaction {
    TARN_TYPE(GuideReaction, Reaction, "GuideReaction")
  public:
    static void Describe(engine::TypeBuilder<GuideReaction>& type);
    bool isForce = false;
    bool interruptAI = true;
    HintType hintType = HintType::Button_1;
    DialogType dialogType = DialogType::ArrowRight;
    std::string comment;
    engine::Vec2 anchoredPosition{0};
    engine::Vec2 arrowAnchoredPosition{0};
    PosType relativePosType = PosType::None;
    float arrowZRotation = 0;
    bool skipEnable = false;
    float waitTime = 0;
    FallbackType waitResult = FallbackType::None;
    float waitTime1 = 0;
    FallbackType waitResult1 = FallbackType::None;
    int triggerFallbackCount = 0;
    FallbackType fallback = FallbackType::None;
    bool joystickEnable = false;
    engine::Vec2 anchoredPositionNew{0};  // of the girl who speaks; (0, 0): by the dialogue's type

    void ImmediateReaction() override;
    bool NeedsGuide() const override { return true; }
    GuideInfo Info() const;
};

class InterceptSkillReaction : public Reaction {
    TARN_TYPE(InterceptSkillReaction, Reaction, "InterceptSkillReaction")
  public:
    static void Describe(engine::TypeBuilder<InterceptSkillReaction>& type);
    std::string scriptsFunctionName, scriptsParam;
    void ImmediateReaction() override;
};

// Marks a place in the world to go to.
class MoveGuideReaction : public Reaction {
    TARN_TYPE(MoveGuideReaction, Reaction, "MoveGuideReaction")
  public:
    static void Describe(engine::TypeBuilder<MoveGuideReaction>& type);
    bool show = true;
    engine::Vec3 destination{0};
    void ImmediateReaction() override;
    bool NeedsGuide() const override { return show; }
};

// Kept for content that has it.
class PauseAutoTaskReaction : public Reaction {
    TARN_TYPE(PauseAutoTaskReaction, Reaction, "PauseAutoTaskReaction")
  public:
    static void Describe(engine::TypeBuilder<PauseAutoTaskReaction>& type);
    bool isAutoTaskPause = true;
    void ImmediateReaction() override {}
};

class ReturnMainReaction : public Reaction {
    TARN_TYPE(ReturnMainReaction, Reaction, "ReturnMainReaction")
  public:
    void ImmediateReaction() override;
};

class StopAutoQuestReaction : public Reaction {
    TARN_TYPE(StopAutoQuestReaction, Reaction, "StopAutoQuestReaction")
  public:
    void ImmediateReaction() override;
};

class TimeScaleReaction : public Reaction {
    TARN_TYPE(TimeScaleReaction, Reaction, "TimeScaleReaction")
  public:
    static void Describe(engine::TypeBuilder<TimeScaleReaction>& type);
    bool freeze = false;  // everything goes at a fifth of its pace; without it, or after the guide, as usual
    void ImmediateReaction() override;
    bool NeedsGuide() const override { return freeze; }
};

// Those of a ConditionCollection.
class ReactionCollection : public engine::Component {
    TARN_TYPE(ReactionCollection, engine::Component, "ReactionCollection")
  public:
    static void Describe(engine::TypeBuilder<ReactionCollection>& type);
    std::vector<std::shared_ptr<Reaction>> reactions;
    void React();
};
