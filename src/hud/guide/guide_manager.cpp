/*
 * Keeps at most one guide step running and one more waiting. StartGuide picks a step from the
 * configuration and starts the Guide routine, which lets MakePass look at the step every 0.1
 * seconds; when a pass says that the guide is over, StopGuide clears up and reports to the
 * scripts, and ResumeGuide brings on the step that waits. Scripts may stop or start guides in the
 * middle of these methods, so turn_ grows with each start and stop, and code that goes on after
 * such a call compares it first. Controls register as nodes, and the guided one can end the step
 * by leaving.
 */
#include "hud/guide/guide_manager.h"

#include <algorithm>

#include "combat/ai/ai_manager_x.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "data/static_data_manager.h"
#include "engine/base/time.h"
#include "engine/scene/template.h"
#include "entity/model/actor.h"
#include "hud/guide/guide_node.h"
#include "hud/guide/guide_step_x.h"
#include "start/game_state_manager.h"
#include "ui/ui_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

constexpr float longestWaitForNext = 10;  // seconds until a chained step counts as one that never begins

// A repeatable step passes without a question to the scripts. For the others the record of the
// whole group decides, not that of the single step.
bool MayRun(const GuideManager& guides, int index, const GuideStepX& step) {
    const std::string& group = step.Group()->name;
    if (step.canRepeat || !guides.HasGroupCompleted(group)) return true;
    LogMgr::LogWarningFormat("当前引导(step {0} {1})之前已经完成，不需要重复触发。", index, group);
    return false;
}

}  // namespace

template <class... Args>
void GuideManager::Debug(std::string_view format, const Args&... args) const {
    if (debugEnable) LogMgr::LogAlertFormat(format, args...);
}

engine::Routine GuideManager::Init() {
    // Runs on its own, so Init is done at once and the loading shows only in InitProgress.
    StartRoutine(LoadConfig());
    co_return;
}

// A game without guides has no template for them.
engine::Routine GuideManager::LoadConfig() {
    progress = 0;
    while (StaticDataManager::Instance()->InitProgress() < 1) co_await engine::NextFrame{};
    const VoskStaticDataCenter* data = game::Data();
    if (data && data->guideConfig) {
        const engine::SceneObject* guides = data->guideConfig->Instantiate(Owner());
        guideConfig = guides->GetComponent<GuideConfig>();
        if (!guideConfig) engine::LogError("{0} has no GuideConfig", data->guideConfig->name);
    }
    // Reached without a template or a GuideConfig as well; otherwise whoever waits for the
    // progress to become 1 would wait forever.
    progress = 1;
}

void GuideManager::Update() {
    if (!IsGuiding()) {
        // Comes before the reset of time, so that a step resumed here can keep the slow time that
        // the last one left.
        if (!runningStep && resumingStep && !interrupted) ResumeGuide();
        // Not when it stops, since its next step may want to stay slow.
        if (!runningStep && hasSlowedTime_) SlowTime(false);
        return;
    }
    if (!isJoystickMode || !isGuideActive) return;
    Actor* hero = game::Controlled();
    if (hero && hero->IsActiveMoving()) JumpToNextStep();
}

// --- Starting

void GuideManager::StartGuide(int index) {
    // A manual step gives way whatever its state. The others hold their place from the moment they
    // begin until they are completed; one that has not begun yet can be pushed aside.
    const bool isBusy = runningStep && runningStep->stepType != StepType::Manual &&
                        (runningStep->CurrentStepState() == StepState::OnGoing ||
                         runningStep->CurrentStepState() == StepState::Completing);
    if (IsGuiding() && !isBusy) {
        Debug("stop previous guide, start guide {0}", index);
        StopGuide(false);
    }
    GuideStepX* step = GetGuideStep(index);
    if (!step || !MayRun(*this, index, *step)) return;
    // Still guiding means that the old step was busy, or that a script started another guide from
    // within StopGuide.
    if (IsGuiding()) {
        Debug("cannot stop previous guide, put {0} at resume list", step->Owner()->name);
        return AddToResumingList(step);
    }
    Debug("start guide {0} {1}", index, step->Owner()->name);
    step->SetGuideId(index);
    StartGuide(step);
}

void GuideManager::StartGuide(GuideStepX* step) {
    if (!step) return;
    Debug("---------------->start guide: {0}", step->Owner()->name);
    if (!step->HasPrevious() && step->isNeedShow) game::CallFight("OpenGuideLeftBottom");
    StopGuide(false);
    // StopGuide has emptied runningStep, so one that is set by now was started by a script
    // meanwhile. It keeps its place and this step waits.
    if (interrupted || runningStep) return AddToResumingList(step);
    runningStep = step;
    if (resumingStep == step) resumingStep = nullptr;
    // Init, the main window and the scripts may all stop this step or start another before the
    // routine exists. Then the number differs and no routine is started, or it would run for a
    // step that is not its own.
    const uint32_t turn = ++turn_;
    step->Init();
    UIManager& windows = *UIManager::Instance();
    if (!step->HasPrevious() && windows.IsMainHideWhenFinish()) windows.ShowMain();
    game::CallFight("OnGuiding");
    if (turn == turn_) StartRoutine(guiding_, Guide());
}

// Gives null, after a warning, without a configuration, for a number outside the list and for an
// empty place in it.
GuideStepX* GuideManager::GetGuideStep(int index) const {
    if (!guideConfig) {
        engine::LogWarning("guide config not found");
        return nullptr;
    }
    const auto& steps = guideConfig->allSteps;
    if (index < 0 || index >= static_cast<int>(steps.size())) {
        engine::LogWarning("cannot find guide {0}, out of array", index);
        return nullptr;
    }
    GuideStepX* step = steps[static_cast<size_t>(index)].Get();
    if (!step) engine::LogWarning("cannot find guide {0}", index);
    return step;
}

bool GuideManager::HasGroupCompleted(const std::string& group) const {
    const auto answer = game::CallFight("CheckGuideGroupComplete", group);
    // The scripts keep the record. No answer counts as not completed, so the guide may run.
    return !answer.empty() && answer[0].As<bool>();
}

// --- The running step

engine::Routine GuideManager::Guide() {
    const uint32_t turn = turn_;
    while (MakePass()) {
        // A pass also returns true when the step was replaced in it. The new step has a routine of
        // its own, so this one leaves without stopping anything.
        if (turn != turn_) co_return;
        co_await waiting;
    }
    if (turn != turn_) co_return;  // it has been stopped or replaced in the pass
    // This empties guiding_, so ResumeGuide finds nothing running, unless a script has begun a new
    // guide in the meantime.
    StopGuide(true);
    ResumeGuide();
}

bool GuideManager::MakePass() {
    if (!runningStep) return false;
    // Without its window nothing shows the player that he may touch only one control.
    if (isForce && !UIManager::Instance()->HasGuide()) isForce = false;
    // runningStep is asked again after CheckAndReact, since a reaction may have ended the guide
    // and cleared it.
    if (ReadyForGuiding() && runningStep->CheckAndReact() && runningStep) {
        const StepState state = runningStep->CurrentStepState();
        if (state == StepState::OnGoing || state == StepState::Completing) isGuideActive = true;
    }
    if (!runningStep || runningStep->CurrentStepState() == StepState::Completed) return false;
    return !IsStepTooLate();
}

// Concerns only a step that has not begun and follows a completed one. If that one was completed
// at second 50, this one may still begin at second 60; from then on it is too late.
bool GuideManager::IsStepTooLate() const {
    if (runningStep->CurrentStepState() != StepState::NotStart || timeWhenPreviousStepCompleted <= 0 ||
        engine::Time::Now() - timeWhenPreviousStepCompleted <= longestWaitForNext)
        return false;
    engine::LogWarning(
        "当前引导 {0} "
        "等待{1}"
        "秒还是无法开始，自动中断。（如果前一步引导结束和后一步引导开始间隔比较久，推荐使用新的任务重新激活"
        "）",
        runningStep->Owner()->name, longestWaitForNext);
    return true;
}

void GuideManager::JumpToNextStep() {
    if (runningStep) runningStep->JumpToNextStep();
}

// --- Stopping

void GuideManager::StopGuide(bool isComplete) {
    Debug("stop guide: {0}", isComplete);
    ++turn_;
    // Step and state are read before anything is cleared: they decide below whether the guide is
    // kept for later and what is reported.
    GuideStepX* step = std::exchange(runningStep, {}).Get();
    const StepState state = step ? step->CurrentStepState() : StepState::NotStart;
    std::exchange(guiding_, {}).Stop();
    // 0 means that no completed step came before, which turns off the limit in IsStepTooLate.
    timeWhenPreviousStepCompleted = step && state == StepState::Completed ? engine::Time::Now() : 0;
    guidingNode = nullptr;
    isForce = isJoystickMode = isGuideActive = wasClickedBeforeLeft_ = false;
    HideMoveGuide();
    UIManager::Instance()->HideGuide();

    GuideStepX* first = step ? step->FirstOfGroup() : nullptr;
    const bool isUnfinished = state == StepState::NotStart || state == StepState::OnGoing;
    // What is kept is the first step of the group, so a guide starts over instead of going on
    // where it stopped. A completed one is kept if it recycles; a stopped one if it had not got
    // beyond OnGoing and either may resume or is being interrupted.
    if (first && (isComplete ? first->canRecycling : isUnfinished && (step->canResume || interrupted)))
        AddToResumingList(first);

    // From here on the scripts may start the next one.
    if (hasFreezed) FreezeBattle(false);
    if (!isComplete || !step) return;
    // Copies, so that the second call needs nothing from the step after the first has let the
    // scripts run.
    const std::string group = step->Group()->name, key = step->StepKey();
    game::CallFight("SaveGuideGroupComplete", group);
    game::CallFight("SendGuideAction", key, 2);
}

void GuideManager::AddToResumingList(GuideStepX* step) {
    if (resumingStep == step) return;
    if (runningStep) {
        LogMgr::LogAlertFormat("当前正在引导 {0}, 缓存新的引导 {1}", runningStep->Owner()->name,
                               step->Owner()->name);
    } else {
        LogMgr::LogAlertFormat("当前没有进行中的引导, 缓存新的引导 {0}", step->Owner()->name);
    }
    // There is one place only: a newer step pushes out the one that waited before.
    resumingStep = step;
}

void GuideManager::ResumeGuide() {
    if (IsGuiding() || !resumingStep) return;
    // To start it would take away the window that the player has opened meanwhile.
    if (UIManager::Instance()->IsMainHideWhenFinish()) return;
    GuideStepX* step = resumingStep.Get();
    Debug("resume guide: start resuming step {0}", step->Owner()->name);
    const int id = GuideIdOf(*step);
    // It may have been done since it was put there.
    if (!step->canRecycling && !MayRun(*this, id, *step)) {
        resumingStep = nullptr;
        return;
    }
    step->SetGuideId(id);
    // StartGuide empties resumingStep only once the step really runs; if it cannot, the step goes
    // on waiting.
    StartGuide(step);
}

// A step may have run as part of another guide since.
int GuideManager::GuideIdOf(const GuideStepX& step) const {
    if (!guideConfig) return step.GuideId();
    const auto& steps = guideConfig->allSteps;
    // The place in the list is the number: a step found fourth gets 3. One that is not in the list
    // keeps the number it has.
    const auto found = std::find(steps.begin(), steps.end(), &step);
    return found == steps.end() ? step.GuideId() : static_cast<int>(found - steps.begin());
}

void GuideManager::InterruptGuide(bool value) {
    // Set before StopGuide, which reads it and then keeps even a step that may not resume
    // otherwise.
    interrupted = value;
    Debug("Interrupt Guide: {0}", value);
    value ? StopGuide(false) : ResumeGuide();
}

void GuideManager::ClearGuides() {
    StopGuide(false);
    // Must follow StopGuide, which may just have put the stopped guide there.
    resumingStep = nullptr;
}

bool GuideManager::IsGuideShowing() const {
    // isGuideActive is off until a chained step begins. Counting a step with a predecessor bridges
    // that gap, so automatic play does not start up between two steps.
    return isGuideActive || (runningStep && runningStep->HasPrevious());
}

bool GuideManager::ReadyForGuiding() const {
    const GameStateManager& states = *GameStateManager::Instance();
    return upper_rooms::isGamePlaying && states.IsLevelNotifyClear;
}

// --- Controls

bool GuideManager::IsRegistered(const GuideNode& node) const {
    return std::find(guideNodes.begin(), guideNodes.end(), &node) != guideNodes.end();
}

void GuideManager::RegisterNode(GuideNode& node) {
    if (debugLevel > 0) Debug("Register node: {0}  key: {1}", node.Owner()->name, node.buttonKey);
    if (IsRegistered(node)) {
        LogMgr::LogErrorFormat("[GuideManager]The node : {0} has already been registered!",
                               node.Owner()->name);
    } else {
        guideNodes.emplace_back(&node);
    }
}

void GuideManager::UnregisterNode(GuideNode& node) {
    if (debugLevel > 0) Debug("Unregister node: {0}  key: {1}", node.Owner()->name, node.buttonKey);
    if (!IsRegistered(node)) {
        LogMgr::LogErrorFormat("[GuideManager]The node : {0} has already been unregistered!",
                               node.Owner()->name);
        return;
    }
    // Taken out before the wait, as StopLater tells by the list whether the node has come back.
    std::erase(guideNodes, engine::Ref<GuideNode>(&node));
    if (!CanStopGuide(node)) return;
    Debug("Unregister node: {0}  key: {1}  can stop guide", node.Owner()->name, node.buttonKey);
    StartRoutine(stopLater_, StopLater(&node));
}

// More than a question: if the guided node was clicked, this notes the click, releases the player
// and lets the step react at once. True only for a step that has begun and whose node leaves
// without a click.
bool GuideManager::CanStopGuide(GuideNode& node) {
    if (!runningStep || runningStep->CurrentStepState() == StepState::NotStart || guidingNode != &node)
        return false;
    if (!node.nodeClicked) return true;
    // The step may wait for more than the click, but has nothing left to hold the player to.
    wasClickedBeforeLeft_ = true;
    isForce = false;
    runningStep->CheckAndReact();
    return false;
}

// The window may only be opened anew; and scripts hear of a click before the node does.
engine::Routine GuideManager::StopLater(engine::Ref<GuideNode> node) {
    const uint32_t turn = turn_;
    co_await engine::NextFrame{};
    if (turn != turn_) co_return;
    // A node that has registered again keeps its guide. If the node itself is gone, the guide ends
    // only if no other one has become the guided node since.
    const bool isLeft = node ? !IsRegistered(*node) && CanStopGuide(*node) : !guidingNode;
    if (!isLeft || !runningStep) co_return;
    Debug("The guide step {0} ends, since its control is no longer there", runningStep->Owner()->name);
    StopGuide(false);
}

void GuideManager::OnClickedWhileGone(GuideNode& node) {
    if (guidingNode != &node) return;
    // The click has come after all, so the stop that is pending must not happen. nodeClicked is
    // already set here, which leads CanStopGuide to its branch for a clicked node.
    stopLater_.Stop();
    CanStopGuide(node);
}

bool GuideManager::IsGuideNodeAppear(const std::string& buttonKey, int buttonId) {
    for (const engine::Ref<GuideNode>& node : guideNodes) {
        if (!node || node->buttonId != buttonId || node->buttonKey != buttonKey || !node->IsShowGuideNode() ||
            !node->IsVaildButton())
            continue;
        // The first node that fits wins. Its old click is wiped, or the step would take an earlier
        // tap for the one it asks for.
        guidingNode = node;
        node->nodeClicked = wasClickedBeforeLeft_ = false;
        return true;
    }
    return false;
}

bool GuideManager::IsGuidingNodeClicked() const {
    // Once the node is destroyed, only the note taken when it left still knows of the click.
    return guidingNode ? guidingNode->nodeClicked : wasClickedBeforeLeft_;
}

// --- The world

void GuideManager::FreezeBattle(bool freeze) {
    hasFreezed = freeze;
    AIManagerX::Instance()->InterruptAI("guide_freeze", freeze);
    game::CallFight("SetSceneAIRunning", !freeze);
}

void GuideManager::SlowTime(bool slow) {
    // Noted for a running step, so that Update can restore the scale when none is left. At 0.2 one
    // second of the game takes five real ones.
    hasSlowedTime_ = slow && runningStep;
    engine::Time::SetScale(slow ? 0.2f : 1);
}

void GuideManager::ShowMoveGuide(engine::Vec3 position) {
    moveGuideMapId = LevelManager::Instance()->CurrentLevelId();
    moveGuidePosition = position;
    moveGuideEffect.Show(position);
}

void GuideManager::HideMoveGuide() {
    moveGuidePosition.reset();
    moveGuideEffect.Hide();
}

bool GuideManager::IsMoveGuideSuccess(engine::Vec3 position, float range) {
    // The destination means nothing on another map, so changing the level ends the guide instead
    // of leaving it waiting for an arrival.
    if (LevelManager::Instance()->CurrentLevelId() != moveGuideMapId) {
        StopGuide(false);
        return false;
    }
    if (!moveGuidePosition) return false;
    const engine::Vec3 way = *moveGuidePosition - position;
    // Squares are compared to spare the root: with a range of 3, a way of (2, 0, 2) gives 8, which
    // is within 9.
    return glm::dot(way, way) <= range * range;
}
