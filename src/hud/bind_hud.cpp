// What the scripts show over entities, and the markers and bars that they steer.

#include "core/bind_singleton.h"
#include "engine/animation/animator.h"
#include "engine/gfx/camera.h"
#include "engine/script/binder.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text.h"
#include "entity/proxies/entity_proxy.h"
#include "hud/nodes/hud_node.h"
#include "hud/nodes/hud_node_manager.h"
#include "hud/parts/follow_marker.h"
#include "hud/parts/multi_layer_progress_bar.h"
#include "hud/parts/simple_hint_tips.h"
#include "hud/text/hud_text.h"
#include "hud/text/skill_helper.h"

using engine::script::Binder;
using engine::script::Overload;

// Two classes are bound here, the manager and TarnGame::HudNode. Scripts reach only the members
// listed, so a new one needs an entry here as well.
void BindHudNodes(Binder& binder) {
    using M = HudNodeManager;
    // HideHudNode exists in two forms, by node or by uint32_t and HudNodeType. Overload names the
    // parameters, since the bare address of an overloaded method is ambiguous.
    BindSingleton<M>(binder)
        .Properties<&M::InitProgress>()
        .Methods<Overload<TarnGame::HudNode*>(&M::HideHudNode),
                 Overload<uint32_t, HudNodeType>(&M::HideHudNode)>()
        .Methods<&M::ShowHudNode, &M::Init, &M::FindHudNode, &M::RefreshHudNode,
                 &M::SetHudNodeVisibleAfterOptimized, &M::CustomLateUpdate, &M::CreateHudText,
                 &M::RecycleHudText>()
        .TakesNil();
    using N = TarnGame::HudNode;
    // The alias stands for TarnGame::HudNode; the global HudNode is another class, bound in
    // BindHudParts. TargetUID and HeadOffset are paired with setters, so a write from a script
    // runs the node's own code, while the members under Fields are bound directly.
    binder.Class<N>()
        .Fields<&N::lastPoolLoaderId, &N::lastFromWaste, &N::hudNodeType>()
        .Property<&N::TargetUID, &N::SetTargetUID>()
        .Property<&N::HeadOffset, &N::SetHeadOffset>()
        .Properties<&N::TargetProxy, &N::UILuaPath>()
        .Methods<&N::OnOpen, &N::OnClose, &N::OnRefresh, &N::SetHudNodeVisibleAfterOptimized,
                 &N::PreUpdateVisible, &N::RemoveSelf, &N::RemoveSelfImmediate, &N::ReleaseData,
                 &N::HideWindowByTransforming, &N::CustomLateUpdate>();
}

void BindHudTexts(Binder& binder) {
    binder.Class<HudText>()
        .Fields<&HudText::TypeName>()
        .Methods<&HudText::Show, &HudText::AddCompletedEvent, &HudText::CompleteAnimationCallBack,
                 &HudText::HideWindowByTransforming>()
        .TakesNil();
    // The script name is spelled out here, unlike for the other classes in this file, so renaming
    // the C++ class doesn't change it.
    binder.Class<SkillHelper>("SkillHelper")
        .Fields<&SkillHelper::showHUD>()
        .Methods<&SkillHelper::SwitchShowHUD, &SkillHelper::CreateHurtNumber, &SkillHelper::ColorToHex>();
}

void BindHudParts(Binder& binder) {
    // HudAssetName is a plain field: whatever a script writes there is what HandleHudDestroy
    // unloads. CustomLateUpdate is virtual, so a call through this pointer reaches the override of
    // a derived class.
    binder.Class<BaseHud>()
        .Fields<&BaseHud::InstanceHudId, &BaseHud::HudAssetName>()
        .Methods<&BaseHud::HandleHudDestroy, &BaseHud::CustomLateUpdate>();
    // The global HudNode, not the TarnGame one above. SetOffset takes either one Vec2 or two
    // floats, and both forms are listed.
    binder.Class<HudNode>()
        .Methods<Overload<engine::Vec2>(&HudNode::SetOffset), Overload<float, float>(&HudNode::SetOffset)>()
        .Methods<&HudNode::IsCanSee, &HudNode::SetTarget, &HudNode::SetLuaState, &HudNode::Destroy,
                 &HudNode::SetVisible, &HudNode::ClearUp>()
        .TakesNil();
    binder.Class<HudTargetNode>()
        .Methods<&HudTargetNode::SetTarget, &HudTargetNode::IsCanSee, &HudTargetNode::Destroy>()
        .TakesNil();
    // Has no Destroy among its methods, unlike HudTargetNode above.
    binder.Class<SelEnemyController>()
        .Methods<&SelEnemyController::SetTarget, &SelEnemyController::IsCanSee>()
        .TakesNil();
    binder.Class<HeadFollowSlider>().Methods<&HeadFollowSlider::ChangeFillAmount>();
    binder.Class<MultiLayerProgressBar>()
        .Methods<&MultiLayerProgressBar::InitMultiLayerBar, &MultiLayerProgressBar::ChangeCurrentNum,
                 &MultiLayerProgressBar::ShowLayer>();
    binder.Class<SimpleHintTipsTool>()
        .Methods<&SimpleHintTipsTool::GetAssetNameByObjectName, &SimpleHintTipsTool::CreateTip>();
    binder.Class<SimpleHintTips>()
        .Methods<&SimpleHintTips::Display, &SimpleHintTips::ShowContent>()
        .TakesNil();
}
