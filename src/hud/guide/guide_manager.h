#pragma once
// Leads a new player through the game. A guide is a chain of steps (guide_step_x.h) that are objects of the guide
// configuration. One step runs at a time, and one more may wait for its turn. Scripts start guides by their numbers and
// hear of all that happens, as functions of "Game.Fight".
//
// Scripts and steps may stop the guide or start another one in whatever they are called for.

#include <optional>

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "effects/place_mark.h"

class GuideConfig;
class GuideNode;
class GuideStepX;

class GuideManager : public VoskSingleton<GuideManager>, public IModuleInitable, public IGameFlow {
    TARN_TYPE(GuideManager, VoskSingleton, "GuideManager")
  public:
    engine::Routine Init() override;
    double InitProgress() const override { return progress; }

    // --- Guides
    void StartGuide(int index);  // waits while another one is under way
    void StartGuide(GuideStepX* step);
    void StopGuide(bool isComplete);
    void ResumeGuide();               // with the one that waits
    void InterruptGuide(bool value);  // until it is called with false, none runs
    void AddToResumingList(GuideStepX* step);
    void ClearGuides();
    void JumpToNextStep();
    GuideStepX* GetGuideStep(int index) const;
    bool HasGroupCompleted(const std::string& group) const;

    bool IsGuiding() const { return guiding_.IsRunning(); }
    bool IsGuideShowing() const;
    bool WillInterruptAI() const { return interruptAI && IsGuideShowing(); }
    bool ReadyForGuiding() const;
    bool IsGuideActive() const { return isGuideActive; }
    void SetIsGuideActive(bool active) { isGuideActive = active; }
    // Grows with each step that starts and each stop: what began under another number concerns nobody any more.
    uint32_t Turn() const { return turn_; }

    // --- The controls that steps point at (guide_node.h)
    void RegisterNode(GuideNode& node);
    void UnregisterNode(GuideNode& node);
    bool CanStopGuide(GuideNode& node);
    bool IsGuideNodeAppear(const std::string& buttonKey,
                           int buttonId);  // that one is the guided one from then on
    bool IsGuidingNodeClicked() const;
    // A script has put the control away in the very click that the guide waited for.
    void OnClickedWhileGone(GuideNode& node);

    // --- What steps do to the world
    void FreezeBattle(bool freeze);
    void SlowTime(bool slow);  // for a step, until the guide is over; several steps may share it
    void ShowMoveGuide(engine::Vec3 position);
    void HideMoveGuide();
    bool IsMoveGuideSuccess(engine::Vec3 position, float range);

    bool debugEnable = false;
    int debugLevel = 0;
    engine::Ref<GuideStepX> runningStep, resumingStep;
    engine::Ref<GuideNode> guidingNode;
    bool isForce = false;         // only the guided control takes touches
    bool interruptAI = true;      // a guide that shows holds up automatic play
    bool isJoystickMode = false;  // who walks has understood the step

    void OnLeaveGame() override { ClearGuides(); }
    void Update() override;

  private:
    engine::Routine LoadConfig();
    engine::Routine Guide();
    bool MakePass();  // false when the guide is over
    int GuideIdOf(const GuideStepX& step) const;
    bool IsStepTooLate() const;
    engine::Routine StopLater(engine::Ref<GuideNode> node);
    bool IsRegistered(const GuideNode& node) const;
    template <class... Args>
    void Debug(std::string_view format, const Args&... args) const;

    engine::Ref<GuideConfig> guideConfig;
    std::vector<engine::Ref<GuideNode>> guideNodes;
    bool wasClickedBeforeLeft_ = false;  // the guided control, which is no longer there
    engine::RoutineHandle guiding_, stopLater_;
    uint32_t turn_ = 0;
    bool hasFreezed = false, hasSlowedTime_ = false;
    static constexpr int moveGuideEffectId = 6;
    PlaceMark moveGuideEffect{this, moveGuideEffectId};
    int moveGuideMapId = 0;
    std::optional<engine::Vec3> moveGuidePosition;  // where the player is sent to
    bool isGuideActive = false;                     // a step waits for the player, or for its last reactions
    float timeWhenPreviousStepCompleted = 0;
    bool interrupted = false;
    double progress = 0;
    static constexpr engine::WaitSeconds waiting{0.1f};
};
