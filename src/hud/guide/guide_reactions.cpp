/*
 * Holds what a guide step can set off: scripts called, battle frozen, time slowed, marks and the
 * guide window shown. ReactionCollection::React starts the reactions of its list, and
 * Reaction::React runs each at once or after its delay through ImmediateReaction, which the kinds
 * of reaction fill in. Most of them only pass their fields on to the guide manager or to a
 * function of the scripts.
 */
#include "hud/guide/guide_reactions.h"

#include "core/log.h"
#include "hud/guide/guide_manager.h"
#include "hud/guide/guide_node.h"
#include "ui/ui_manager.h"
#include "world/game.h"

using engine::TypeBuilder;
using engine::Vec2;

void GuideInfo::Describe(TypeBuilder<GuideInfo>& type) {
    using T = GuideInfo;
    type.Fields<&T::isForce, &T::dialogType, &T::dialogAnchoredPosition, &T::dialogComment,
                &T::arrowAnchoredPosition, &T::girlAnchoredPosition, &T::arrowZRotation, &T::relativePos,
                &T::skipEnable, &T::waitTime, &T::waitResult, &T::waitTime1, &T::waitResult1,
                &T::triggerFallbackCount, &T::fallback, &T::joystickEnable>();
}

void Reaction::Describe(TypeBuilder<Reaction>& type) {
    type.Fields<&Reaction::delay>();
}

void Reaction::Init() {
    // A step can run more than once, so the mark from the last run has to go before the next.
    reacted = false;
    SpecificInit();
}

void Reaction::React(engine::Component& host) {
    if (delay <= 0) {
        // Set before the reaction runs, since that may stop the guide or start another before it
        // returns.
        reacted = true;
        return ImmediateReaction();
    }
    // The number ties the delayed reaction to the step that asked for it. If it is 7 now and the
    // guide stops before the delay is over, it has grown to 8 or more, and the reaction is dropped
    // with reacted still false.
    const uint32_t turn = GuideManager::Instance()->Turn();
    host.CallLater(delay, [this, turn] {
        const GuideManager& guides = *GuideManager::Instance();
        if (!guides.IsGuiding() || guides.Turn() != turn) {
            return LogMgr::LogAlertFormat("guiding is not running, reaction {0} will not react", Type().name);
        }
        reacted = true;
        ImmediateReaction();
    });
}

void ActiveFunctionReaction::Describe(TypeBuilder<ActiveFunctionReaction>& type) {
    type.Fields<&ActiveFunctionReaction::function, &ActiveFunctionReaction::active>();
}

void ActiveFunctionReaction::ImmediateReaction() {
    // The scripts get the name of the enum value, not its number.
    game::CallFight("ActiveFunctionOfMain",
                    std::string(DescribeEnum(function).NameOf(static_cast<int64_t>(function))), active);
}

void CommitReaction::Describe(TypeBuilder<CommitReaction>& type) {
    type.Fields<&CommitReaction::questId, &CommitReaction::questStep, &CommitReaction::questValue>();
}

void CommitReaction::ImmediateReaction() {
    game::CallFight("OnCommitGuideState", questId, questStep, questValue);
}

void CompleteReaction::ImmediateReaction() {
    // Runs inside the step's own check, so runningStep may be empty when that returns; MakePass
    // looks for this.
    GuideManager::Instance()->StopGuide(true);
}

void FreezeReaction::Describe(TypeBuilder<FreezeReaction>& type) {
    type.Fields<&FreezeReaction::freeze>();
}

void FreezeReaction::ImmediateReaction() {
    // Need not be undone by another reaction: StopGuide thaws the battle, which also happens when
    // the next step starts.
    GuideManager::Instance()->FreezeBattle(freeze);
}

void GuideReaction::Describe(TypeBuilder<GuideReaction>& type) {
    using T = GuideReaction;
    type.Fields<&T::isForce, &T::interruptAI, &T::hintType, &T::dialogType, &T::comment, &T::anchoredPosition,
                &T::arrowAnchoredPosition, &T::relativePosType, &T::arrowZRotation, &T::skipEnable,
                &T::waitTime, &T::waitResult, &T::waitTime1, &T::waitResult1, &T::triggerFallbackCount,
                &T::fallback, &T::joystickEnable, &T::anchoredPositionNew>();
}

namespace {

// Default places of the girl, one for each direction of the arrow. Any other dialog type leaves
// her at (0, 0).
Vec2 PlaceOfGirl(DialogType type) {
    switch (type) {
        case DialogType::ArrowRight:
            return {-204, 3};
        case DialogType::ArrowLeft:
            return {-196, 1};
        case DialogType::ArrowUp:
            return {-40, 44};
        case DialogType::ArrowDown:
            return {-40, -15};
        default:
            return {0, 0};
    }
}

}  // namespace

GuideInfo GuideReaction::Info() const {
    return {
        .isForce = isForce,
        .dialogType = dialogType,
        .dialogAnchoredPosition = anchoredPosition,
        .dialogComment = comment,
        .arrowAnchoredPosition = arrowAnchoredPosition,
        .girlAnchoredPosition =
            anchoredPositionNew == Vec2(0) ? PlaceOfGirl(dialogType) : anchoredPositionNew,
        .arrowZRotation = arrowZRotation,
        .relativePos = static_cast<int>(relativePosType),
        .skipEnable = skipEnable,
        .waitTime = waitTime,
        .waitResult = waitResult,
        .waitTime1 = waitTime1,
        .waitResult1 = waitResult1,
        .triggerFallbackCount = triggerFallbackCount,
        .fallback = fallback,
        .joystickEnable = joystickEnable,
    };
}

void GuideReaction::ImmediateReaction() {
    GuideManager& guides = *GuideManager::Instance();
    // isForce and isJoystickMode last until the next StopGuide. interruptAI is not reset there and
    // holds until another GuideReaction changes it.
    guides.isForce = isForce;
    guides.interruptAI = interruptAI;
    guides.isJoystickMode = joystickEnable;
    UIManager::Arguments args{std::make_shared<GuideInfo>(Info())};
    // The node is the second argument only if there is one, so the window may get the info alone.
    // The hint type is set on the node first, so that it is there when the window opens.
    if (GuideNode* node = guides.guidingNode.Get()) {
        node->hintType = hintType;
        args.emplace_back(node);
    }
    UIManager::Instance()->ShowGuide(args);
}

void InterceptSkillReaction::Describe(TypeBuilder<InterceptSkillReaction>& type) {
    type.Fields<&InterceptSkillReaction::scriptsFunctionName, &InterceptSkillReaction::scriptsParam>();
}

void InterceptSkillReaction::ImmediateReaction() {
    game::CallFight("InterceptSendSkillCast", scriptsFunctionName, scriptsParam);
}

void MoveGuideReaction::Describe(TypeBuilder<MoveGuideReaction>& type) {
    type.Fields<&MoveGuideReaction::show, &MoveGuideReaction::destination>();
}

void MoveGuideReaction::ImmediateReaction() {
    GuideManager& guides = *GuideManager::Instance();
    // Hiding also forgets the destination, after which IsMoveGuideSuccess no longer reports an
    // arrival.
    show ? guides.ShowMoveGuide(destination) : guides.HideMoveGuide();
}

void PauseAutoTaskReaction::Describe(TypeBuilder<PauseAutoTaskReaction>& type) {
    type.Fields<&PauseAutoTaskReaction::isAutoTaskPause>();
}

void ReturnMainReaction::ImmediateReaction() {
    game::CallFight("ShowMainUI");
}

void StopAutoQuestReaction::ImmediateReaction() {
    game::CallFight("StopAutoQuest");
}

void TimeScaleReaction::Describe(TypeBuilder<TimeScaleReaction>& type) {
    type.Fields<&TimeScaleReaction::freeze>();
}

void TimeScaleReaction::ImmediateReaction() {
    LogMgr::LogAlertFormat("TimeScaleReaction: {0}", freeze);
    // Despite its name, freeze slows time to a fifth and does not halt it. The slow time outlasts
    // the step, so that the next can share it, and ends by a reaction with false or in the
    // manager's Update when no step is left.
    GuideManager::Instance()->SlowTime(freeze);
}

void ReactionCollection::Describe(TypeBuilder<ReactionCollection>& type) {
    type.Fields<&ReactionCollection::reactions>();
}

void ReactionCollection::React() {
    // Delays all count from this moment and do not add up: with 1 and 2 seconds the second
    // reaction comes one second after the first. Those without a delay run in the order of the
    // list, and one behind a CompleteReaction still runs. Empty places are skipped.
    for (const auto& reaction : reactions) {
        if (reaction) reaction->React(*this);
    }
}
