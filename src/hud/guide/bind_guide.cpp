/*
 * Opens the guide to scripts in a single call of BindGuide: the manager as a singleton, then
 * steps, nodes, the info record, the mask and its notify animation. It holds no state of its own
 * and only lists members.
 */
#include "core/bind_singleton.h"
#include "hud/guide/guide_behavior.h"
#include "hud/guide/guide_manager.h"
#include "hud/guide/guide_node.h"
#include "hud/guide/guide_step_x.h"

using engine::script::Binder;
using engine::script::Overload;

void BindGuide(Binder& binder) {
    using M = GuideManager;
    // IsGuideActive is written through its setter, whereas isForce, runningStep and the others
    // under Fields are bound directly. StartGuide takes either an int or a step.
    BindSingleton<M>(binder)
        .Fields<&M::debugEnable, &M::debugLevel, &M::guidingNode, &M::interruptAI, &M::isForce,
                &M::isJoystickMode, &M::resumingStep, &M::runningStep>()
        .Properties<&M::InitProgress>()
        .Property<&M::IsGuideActive, &M::SetIsGuideActive>()
        .Methods<Overload<int>(&M::StartGuide), Overload<GuideStepX*>(&M::StartGuide)>()
        .Methods<&M::StopGuide, &M::InterruptGuide, &M::JumpToNextStep, &M::IsGuiding, &M::IsGuideShowing,
                 &M::WillInterruptAI, &M::RegisterNode, &M::UnregisterNode, &M::IsGuideNodeAppear,
                 &M::IsGuidingNodeClicked, &M::FreezeBattle, &M::ShowMoveGuide, &M::HideMoveGuide,
                 &M::IsMoveGuideSuccess, &M::Init, &M::OnEnterGame, &M::OnLeaveGame, &M::OnSceneFinished,
                 &M::OnSceneUnloaded, &M::OnSceneLoaded>();
    // GuideId has a setter; the other two are given with a getter alone.
    binder.Class<GuideStepX>()
        .Property<&GuideStepX::GuideId, &GuideStepX::SetGuideId>()
        .Properties<&GuideStepX::CurrentStepState, &GuideStepX::HasPrevious>();
    binder.Class<GuideNode>()
        .Methods<&GuideNode::GetGuideRect, &GuideNode::InvokeManually, &GuideNode::IsShowGuideNode,
                 &GuideNode::IsVaildButton>();
    // The empty constructor lets scripts make one, which starts with the defaults of the struct,
    // such as ArrowRight and a waitTime of 0.
    binder.Class<GuideInfo>("GuideInfo").Constructor<>();
    // Kept in a variable because Bind below adds to the same class binding.
    auto mask = binder.Class<GuideBehavior>();
    mask.Fields<&GuideBehavior::onClick>().Methods<&GuideBehavior::StartNotifyAnimation>();
    GuideBehavior::Bind(mask);
    binder.Class<GuideMaskNotify>().Methods<&GuideMaskNotify::StartAnimation>();
}
