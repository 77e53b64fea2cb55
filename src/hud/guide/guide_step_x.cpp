/*
 * Carries one guide step through its states: NotStart, OnGoing, Completing, Completed. A call of
 * CheckAndReact makes at most one move: it asks the conditions, applies the reactions and leaves
 * the next state to a later call, which first waits for those reactions to have reacted.
 * Conditions, reactions and scripts may end the guide or begin the step anew in the middle of a
 * pass, so run_ and isBusy_ guard it. GuideConfig walks the chains of steps when it is created and
 * cuts those that lead back into themselves.
 */
#include "hud/guide/guide_step_x.h"

#include <algorithm>
#include <unordered_map>

#include "core/log.h"
#include "engine/scene/scene_object.h"
#include "hud/guide/guide_manager.h"
#include "world/game.h"

namespace {

// The arguments are evaluated even while debugEnable is off, so they should stay cheap.
template <class... Args>
void Debug(std::string_view format, const Args&... args) {
    if (GuideManager::Instance()->debugEnable) LogMgr::LogAlertFormat(format, args...);
}

}  // namespace

void GuideStepX::Describe(engine::TypeBuilder<GuideStepX>& type) {
    using T = GuideStepX;
    type.Fields<&T::description, &T::activeConditions, &T::activeReactions, &T::completeConditions,
                &T::completeReactions, &T::nextStep, &T::canResume, &T::canRepeat, &T::canRecycling,
                &T::isNeedShow, &T::stepType, &T::stepIndex>();
}

std::string GuideStepX::StepKey() const {
    return std::to_string(guideId) + std::to_string(stepIndex);
}

// A step without a parent is its own group.
engine::SceneObject* GuideStepX::Group() const {
    return Owner()->Parent() ? Owner()->Parent() : Owner();
}

GuideStepX* GuideStepX::FirstOfGroup() const {
    return Group()->GetComponentInChildren<GuideStepX>(true);
}

void GuideStepX::Init() {
    stepState = StepState::NotStart;
    // A pass still on the stack compares its saved number with this one and so learns that it is
    // outdated.
    ++run_;
    // The new run may go on at once, even if Init was called from within a pass of the old one.
    isBusy_ = false;
    for (const Reactions* list : {&activeReactions, &completeReactions}) {
        for (const auto& reaction : *list) {
            if (reaction) reaction->Init();
        }
    }
}

template <class F>
bool GuideStepX::GoOn(F&& go) {
    if (std::exchange(isBusy_, true)) return false;
    const uint32_t run = run_;
    // Stays false unless go runs to its end and says otherwise.
    bool isFurther = false;
    CallGuarded([&] { isFurther = go(); });
    // After an Init in between, the flag belongs to the new run, which may have a pass of its own
    // under way.
    if (run == run_) isBusy_ = false;
    return isFurther;
}

bool GuideStepX::CheckAndReact() {
    return GoOn([this] { return ComeFurther(); });
}

bool GuideStepX::ComeFurther() {
    const uint32_t run = run_;
    const auto isOver = [&] { return run != run_ || !IsRunning(); };  // what it asks may have ended the guide
    switch (stepState) {
        case StepState::NotStart:
            if (!CheckConditions(activeConditions) || isOver()) return false;
            Debug("---> guide step {0}: active", Owner()->name);
            // ApplyReactions is false when a reaction began the step anew; the new run then keeps
            // its NotStart.
            return ApplyReactions(activeReactions) && ComeTo(StepState::OnGoing);
        case StepState::OnGoing:
            // Delayed reactions hold the step here: its complete conditions aren't asked before
            // all active reactions have reacted.
            if (!CheckReactions(activeReactions) || !CheckConditions(completeConditions) || isOver())
                return false;
            Debug("---> guide step {0}: completing", Owner()->name);
            if (!ApplyReactions(completeReactions)) return false;
            stepState = StepState::Completing;
            game::CallFight("SendGuideAction", StepKey(), 1);
            // SendGuideAction may have begun the step anew, and Completing would then be told of
            // the wrong run.
            if (run == run_) EventTrack(StepState::Completing);
            return true;
        case StepState::Completing:
            if (!CheckReactions(completeReactions)) return false;
            Debug("---> guide step {0}: completed", Owner()->name);
            ComeTo(StepState::Completed);
            // The event sent by ComeTo may have ended the guide or begun this step anew; the next
            // step must not start then.
            if (nextStep && !isOver()) {
                nextStep->hasPrevious = true;
                // The number is handed down the chain before the start, since StepKey is built
                // from it.
                nextStep->guideId = guideId;
                GuideManager::Instance()->StartGuide(nextStep.Get());
            }
            return true;
        case StepState::Completed:
            GuideManager::Instance()->isJoystickMode = false;
            return false;
    }
    return false;
}

bool GuideStepX::IsRunning() const {
    return GuideManager::Instance()->runningStep == this;
}

bool GuideStepX::ComeTo(StepState state) {
    stepState = state;
    EventTrack(state);
    return true;
}

void GuideStepX::EventTrack(StepState state) const {
    game::CallFight("OnGuideStep", Owner()->Path(),
                    std::string(DescribeEnum(state).NameOf(static_cast<int64_t>(state))));
}

// Skips the complete conditions, and sends neither SendGuideAction nor the Completing event. The
// next CheckAndReact goes on from Completing as usual. A call from within a pass of this step does
// nothing.
void GuideStepX::JumpToNextStep() {
    if (stepState != StepState::OnGoing)
        return LogMgr::LogAlert("jump to next step not support when not in on going state");
    GoOn([this] {
        if (ApplyReactions(completeReactions)) stepState = StepState::Completing;
        return true;
    });
}

bool GuideStepX::ApplyReactions(const Reactions& reactions) {
    const uint32_t run = run_;
    for (const auto& reaction : reactions) {
        // JumpToNextStep may come here while another step runs; reactions that need the guide are
        // left out then, as no end of this guide would undo them.
        if (reaction && (IsRunning() || !reaction->NeedsGuide()))
            CallGuarded([&] { reaction->React(*this); });
        if (run != run_) return false;
    }
    return true;
}

// An empty list counts as done, and so does an empty entry.
bool GuideStepX::CheckReactions(const Reactions& reactions) {
    return std::all_of(reactions.begin(), reactions.end(),
                       [](const auto& reaction) { return !reaction || reaction->HasReacted(); });
}

void GuideConfig::Describe(engine::TypeBuilder<GuideConfig>& type) {
    type.Fields<&GuideConfig::allSteps>();
}

void GuideConfig::Started() {
    Owner()->SurviveSceneChanges();
}

// Mistakes that would leave the player in a guide without an end.
void GuideConfig::Created() {
    std::unordered_map<const GuideStepX*, const GuideStepX*>
        chains;  // each step with the first one of its chain
    Owner()->ForEachComponent<GuideStepX>(
        [&](GuideStepX* first) {
            // Stops at a step already in the map. With A to B to C and back to B, C finds B known
            // under A, loses its nextStep, and the walk ends at B.
            for (GuideStepX* step = first; step && chains.emplace(step, first).second;) {
                GuideStepX* next = step->nextStep.Get();
                const auto known = chains.find(next);
                // A step known under another first one is where two chains join, which is allowed.
                if (known != chains.end() && known->second == first) {
                    engine::LogError("The guide step {0} leads back to {1}: the guide ends there",
                                     step->Owner()->Path(), next->Owner()->Path());
                    step->nextStep = nullptr;
                }
                step = next;
            }
            const auto isMissing = [](const auto& condition) { return !condition; };
            for (const auto* list : {&first->activeConditions, &first->completeConditions}) {
                if (std::any_of(list->begin(), list->end(), isMissing))
                    engine::LogError("The guide step {0} lacks a condition, so it never {1}",
                                     first->Owner()->Path(),
                                     list == &first->activeConditions ? "begins" : "ends");
            }
        },
        true);
}
