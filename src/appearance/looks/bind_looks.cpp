// What the scripts do with the looks of entities.

#include "appearance/animation/animator_control.h"
#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/animation/animator_ik_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/dress/dress_actor_loader.h"
#include "appearance/dress/dress_actor_manager.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "appearance/looks/appearance_manager.h"
#include "appearance/looks/appearance_modify_com.h"
#include "appearance/looks/looks_com.h"
#include "appearance/weapons/weapon_com.h"
#include "appearance/weapons/weapon_control.h"
#include "combat/timeline/base_skill_request.h"
#include "core/bind_singleton.h"
#include "data/schema/characters.h"
#include "engine/animation/animator.h"
#include "engine/animation/animator_controller.h"
#include "engine/script/curve.h"
#include "entity/model/actor.h"
#include "entity/proxies/treasure_proxy.h"

using engine::script::Binder;
using engine::script::Overload;

// The lambda, unlike the bare member pointers, lets a script leave out the equipment list. Its
// parameters stand in the order in which a script passes them and go on to the manager in the same
// order, so the two lists must change together.
void BindAppearanceManager(Binder& binder) {
    using M = AppearanceManager;
    using O = AppearanceOrder;
    // An order can be built from a string or from a row of the static appearance data. The fields
    // are open as well, so a script can change an order after building it.
    binder.Class<O>("AppearanceOrder")
        .Constructor<std::string>()
        .Constructor<const VoskStaticDataAppearanceEle*>()
        .Fields<&O::skeletonPath, &O::skinPath, &O::attachmentWithSocket, &O::ride, &O::soundBankName>()
        .Methods<&O::Merge>()
        .TakesNil();
    BindSingleton<M>(binder)
        .Properties<&M::InitProgress>()
        .Methods<&M::Init, &M::LoadAllAppearanceConfig, &M::ClearAppearanceConfig,
                 &M::FindEquipAppForShapeAndJob, &M::GetTreasureAppearanceData>()
        .Method("MakeAppearanceOrder",
                [](M& self, bool highRes, std::string_view directApp, int shape, int job, int face, int hair,
                   int wing, int ride, const std::optional<std::vector<int>>& equipments) {
                    // A missing list becomes an empty vector, so the manager gets a vector either
                    // way. A given list is copied, because value_or on a const optional returns a
                    // new value.
                    return self.MakeAppearanceOrder(highRes, directApp, shape, job, face, hair, wing, ride,
                                                    equipments.value_or(std::vector<int>()));
                });
}

void BindLooks(Binder& binder) {
    using I = AppXXNodeInfo;
    // The empty constructor and the open fields let a script build parts one by one and hand the
    // list to LooksCom::LoadAppearance.
    binder.Class<I>("AppXXNodeInfo")
        .Constructor<>()
        .Fields<&I::identity, &I::targetSocket, &I::assetPaths, &I::scale>();
    using X = AppearanceXXCom;
    // Both callbacks are plain fields that hold one function each. LooksCom::LoadAppearance sets
    // both before it loads parts, so a callback set by a script is replaced when the next look is
    // loaded that way.
    binder.Class<X>("AppearanceXXCom")
        .Base<EntityCom>()
        .Fields<&X::loadAppearanceCallback, &X::loadNodeCallback>()
        .Properties<&X::RootTransform, &X::HeadNubTransform>()
        .Methods<&X::LoadNodes, &X::UnloadAllNodes, &X::HasRootIdentity, &X::IsAttachment, &X::IsTreasure,
                 &X::GetTreasureProxies, &X::FindNodeSocket, &X::FindSocket, &X::Show, &X::Hide,
                 &X::HidXXAppearance, &X::SetAllRendererProp, &X::SetAllRendererPropColor,
                 &X::SyncRendererLayer, &X::ReplaceMaterials, &X::SetupMakeupLight, &X::ApplyMakeupLight>()
        .TakesNil();
    using L = LooksCom;
    // The private Load is left out. A script that builds its own list of parts goes straight to
    // LoadAppearance and so skips the error report for a missing look.
    binder.Class<L>("LooksCom")
        .Base<EntityCom>()
        .Methods<&L::TransformLookToRole, &L::TransformLookToNpc, &L::TransformLookToCapture,
                 &L::TransformLookToPet, &L::TransformLookToDoodad, &L::TransformLookToMount,
                 &L::TransformLookToTreasure, &L::TransformLookToArtifact, &L::TransformLookToWings,
                 &L::TransformLooksToShenqi, &L::LoadAppearance, &L::ReportPreloadAssets>();
    using M = AppearanceModifyCom;
    // MakeCorpse exists for an Actor and for a Doodad, so Overload has to name the parameter
    // types; the bare &M::MakeCorpse would be ambiguous.
    binder.Class<M>("AppearanceModifyCom")
        .Base<EntityCom>()
        .Fields<&M::ghostOn, &M::genGhostCycle, &M::ghostLife, &M::ghostMaterial>()
        .Methods<Overload<Actor*, float>(&M::MakeCorpse), Overload<Doodad*, float>(&M::MakeCorpse)>()
        .Method<&M::TriggerDissolve>(-1)
        .Methods<&M::SwitchSoulMaterial, &M::SwitchSoulBreakMaterial, &M::UpdateSoulColor,
                 &M::SwitchNormalMaterial, &M::GetBatiPower, &M::SwitchOutline, &M::SwitchDissolveMaterial,
                 &M::ChangeBati, &M::BatiUpdate, &M::UpdateRoleSoulBreak, &M::GetSoulBreakProgress,
                 &M::UpdateSoulBreak, &M::SwitchGhostShape, &M::TriggerShake, &M::TriggerHitRim,
                 &M::SwitchPetMountSoulMaterial>()
        .TakesNil();
    using W = WeaponCom;
    // OnInit and UnloadAllWeapons are not bound here, so through this class scripts steer the
    // weapons of the model but do not fill or clear the list.
    binder.Class<W>("WeaponCom")
        .Base<EntityCom>()
        .Methods<&W::Show, &W::Hide, &W::Fade, &W::ConvertToAppearanceIdentity, &W::OnIdle, &W::OnStandBy,
                 &W::OnStun, &W::OnRun, &W::OnStop, &W::SetAnimatorTrigger, &W::ResetAnimatorTrigger,
                 &W::CrossFade, &W::CrossFadeInFixedTime, &W::SetAnimatorSpeed, &W::OverrideAnimation,
                 &W::ChangeEndBegin>()
        .TakesNil()
        .Methods<&W::OnStateChange>();
    // These calls reach a single weapon. Show and Hide here act on its node at once, without the
    // choice by identity and state that WeaponCom makes, and Show does not stop a running fade as
    // WeaponCom::Show does.
    binder.Class<WeaponControl>()
        .Methods<&WeaponControl::IsWeaponIdentity, &WeaponControl::OnInit, &WeaponControl::OnStateChange,
                 &WeaponControl::Show, &WeaponControl::Hide>();
}
