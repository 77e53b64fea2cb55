// What the scripts do with the looks and motions of entities, and the actors that they show outside of the world.

#include "appearance/animation/animator_control.h"
#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/animation/animator_ik_com.h"
#include "appearance/animation/animator_state_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/dress/dress_actor_loader.h"
#include "appearance/dress/dress_actor_manager.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "appearance/dress/turntables.h"
#include "appearance/looks/appearance_manager.h"
#include "appearance/looks/appearance_modify_com.h"
#include "appearance/looks/looks_com.h"
#include "appearance/weapons/weapon_com.h"
#include "appearance/weapons/weapon_control.h"
#include "combat/skills/skill_command.h"
#include "combat/timeline/base_skill_request.h"
#include "core/bind_singleton.h"
#include "data/schema/characters.h"
#include "engine/animation/animation_clip.h"
#include "engine/animation/animator.h"
#include "engine/animation/animator_controller.h"
#include "engine/animation/look_at_ik.h"
#include "engine/gfx/material.h"
#include "engine/gfx/mesh.h"
#include "engine/script/binder.h"
#include "entity/model/actor.h"
#include "entity/proxies/treasure_proxy.h"

using engine::script::Binder;
using engine::script::Overload;

// Members are passed as pointers without strings, so their script names follow the C++ names:
// renaming a bound member here or in the functions below also changes what scripts have to write.
// Names given as strings stay as they are.
void BindAppearanceManager(Binder& binder) {
    using M = AppearanceManager;
    using O = AppearanceOrder;
    // Among the classes bound in these functions, this is the one with constructors, so scripts
    // can make an order themselves, from a string or from a static data record.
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
                    // The equipment list is optional for scripts, but the manager's method is
                    // handed a vector. A missing list becomes an empty one; a list of 3 ids goes
                    // through as those 3.
                    return self.MakeAppearanceOrder(highRes, directApp, shape, job, face, hair, wing, ride,
                                                    equipments.value_or(std::vector<int>()));
                });
}

// EntityCom comes first because the four components after it name it as their base, as do three
// more in BindAnimations. WeaponControl stands apart and names no base.
void BindLooks(Binder& binder) {
    binder.Class<EntityCom>("EntityCom").Properties<&EntityCom::ComType>();
    using X = AppearanceXXCom;
    // The two callbacks are plain fields, so an assignment from a script replaces what was set
    // before. RootTransform and HeadNubTransform are bound through Properties, which is given no
    // setter.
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
    // The other three components in this function call TakesNil and this one does not, so a method
    // added here should not count on nil as an argument.
    binder.Class<L>("LooksCom")
        .Base<EntityCom>()
        .Methods<&L::TransformLookToRole, &L::TransformLookToNpc, &L::TransformLookToCapture,
                 &L::TransformLookToPet, &L::TransformLookToDoodad, &L::TransformLookToMount,
                 &L::TransformLookToTreasure, &L::TransformLookToArtifact, &L::TransformLookToWings,
                 &L::TransformLooksToShenqi, &L::LoadAppearance, &L::ReportPreloadAssets>();
    using M = AppearanceModifyCom;
    // MakeCorpse exists for an Actor and for a Doodad, and Overload names the signature because
    // the address of an overloaded method is ambiguous in C++. A pointer to a member carries no
    // default arguments either, so TriggerDissolve has its -1 given here; a default changed in the
    // class does not reach this line.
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
    // OnStateChange is added after TakesNil and the other methods before it, as with OnInit in
    // AnimatorIKCom. The chain runs from left to right, so keep a method on its side of TakesNil
    // when changing the lists.
    binder.Class<W>("WeaponCom")
        .Base<EntityCom>()
        .Methods<&W::Show, &W::Hide, &W::Fade, &W::ConvertToAppearanceIdentity, &W::OnIdle, &W::OnStandBy,
                 &W::OnStun, &W::OnRun, &W::OnStop, &W::SetAnimatorTrigger, &W::ResetAnimatorTrigger,
                 &W::CrossFade, &W::CrossFadeInFixedTime, &W::SetAnimatorSpeed, &W::OverrideAnimation,
                 &W::ChangeEndBegin>()
        .TakesNil()
        .Methods<&W::OnStateChange>();
    binder.Class<WeaponControl>()
        .Methods<&WeaponControl::IsWeaponIdentity, &WeaponControl::OnInit, &WeaponControl::OnStateChange,
                 &WeaponControl::Show, &WeaponControl::Hide>();
}

// AnimatorHelper and AnimatorControl are bound without a base, while the three components between
// them build on EntityCom and share its ComType.
void BindAnimations(Binder& binder) {
    using H = AnimatorHelper;
    binder.Class<H>()
        .Properties<&H::Animator, &H::OverrideController>()
        .Methods<&H::OverrideRuntimeController, &H::GetAnimationClip, &H::HasAnimation, &H::OverrideAnimation,
                 &H::LoadDefaultAnimation, &H::Play, &H::CrossFade, &H::CrossFadeInFixedTime,
                 &H::OverrideAndPlay, &H::OverrideAndCrossFadePlay, &H::SetTrigger, &H::ResetTrigger,
                 &H::Pause, &H::Resume, &H::OnSpawn, &H::OnRagdoll, &H::UpdateOverrideMap,
                 &H::PostFootWwiseEvent>()
        .TakesNil();
    using C = AnimatorHelperCom;
    // The four fields can be written by scripts without any C++ code running. Speed, HpPercent and
    // Running have no setter here; ChangeMoveSpeed and ChangeHpPercent are bound as methods
    // instead.
    binder.Class<C>("AnimatorHelperCom")
        .Base<EntityCom>()
        .Fields<&C::IsTansform, &C::IsXPGState, &C::IsNeedResetPos, &C::fightingRefCount>()
        .Properties<&C::Helper, &C::RideHelper, &C::WingHelper, &C::WeaponHelper, &C::Speed, &C::HpPercent,
                    &C::Running>()
        .Methods<&C::OnInit, &C::TryRecoverBackupAnimations, &C::SyncDefaults, &C::ChangeMoveSpeed,
                 &C::ChangeHpPercent, &C::ChangeFighting, &C::ChangeEndBegin, &C::ChangePose,
                 &C::OnEnterPoseState, &C::OnLeavePoseState, &C::OnDie, &C::OnRelive, &C::ChangeDie,
                 &C::OverrideAction, &C::SetBackupOnLoadOverride, &C::OverrideAnimation,
                 &C::CrossFadeInFixedTime, &C::OnInitRoleData, &C::WarmUp, &C::Null>()
        .TakesNil();
    using K = AnimatorIKCom;
    binder.Class<K>("AnimatorIKCom")
        .Base<EntityCom>()
        .Fields<&K::lookAtIK, &K::lookAtTarget>()
        .Methods<&K::Activate, &K::SyncTarget, &K::SetTarget, &K::Null>()
        .TakesNil()
        .Methods<&K::OnInit>();
    using S = AnimatorStateCom;
    // Scripts can register callbacks and also call OnStateEnter and OnStateLeave themselves, so
    // these two must not assume that the call comes from C++.
    binder.Class<S>("AnimatorStateCom")
        .Base<EntityCom>()
        .Methods<&S::RegisterCallback, &S::OnStateEnter, &S::OnStateLeave>()
        .TakesNil();
    using A = AnimatorControl;
    // No base is named, so methods that AnimatorHelper has under the same names, such as Play and
    // CrossFade, are listed again. A method added to one of the lists does not show up in the
    // other.
    binder.Class<A>()
        .Methods<&A::OnInit, &A::Play, &A::CrossFade, &A::CrossFadeInFixedTime, &A::LoadDefaultAnimation,
                 &A::OverrideAnimation, &A::HasAnimation, &A::OverrideAndPlay, &A::GetAnimationClip,
                 &A::GetAnimationClipByName, &A::SetInitStateName, &A::SyncDefaults, &A::ChangeMoveSpeed,
                 &A::OnRun, &A::OnStop, &A::ChangeFighting, &A::ChangeCombo, &A::SetBool, &A::ChangeDie,
                 &A::SetTrigger, &A::OnDie, &A::OnRelive, &A::GetCurrentAnimatorStateInfo, &A::IdleShowReady,
                 &A::Mount, &A::Unmount, &A::HasMount, &A::GetMountObject>()
        .TakesNil();
}

void BindDressActors(Binder& binder) {
    using A = DressActor;
    // Two forms of TriggerDissolve are bound, with and without the int, but of ShowAppearance only
    // the one with a transform and an int. Proxy is a property with a setter, so assigning it runs
    // SetProxy rather than just storing a value.
    binder.Class<A>("DressActor")
        .Base<BaseActor>()
        .Fields<&A::hasSoulEyeShow, &A::customAdditionalLoadedCallback, &A::showAttachments, &A::SPEmpty,
                &A::NeedSyncLayer>()
        // The actor may drop its record at any time, so the script gets one of its own.
        .Property(
            "DetailData",
            [](const A& self) {
                // Each read makes a new copy, or gives null if the actor has no record. A script
                // that changes a field of the copy leaves the actor as it was until it assigns the
                // copy back, which goes through SetDetailData.
                return std::shared_ptr<SyncEntityData>(self.DetailData() ? self.DetailData()->Copy()
                                                                         : nullptr);
            },
            &A::SetDetailData)
        .Property<&A::Proxy, &A::SetProxy>()
        .Properties<&A::Transform>()
        .Methods<Overload<bool, int>(&A::TriggerDissolve), Overload<bool>(&A::TriggerDissolve)>()
        .Method("ShowAppearance", Overload<engine::Transform*, int>(&A::ShowAppearance))
        .Methods<&A::ReloadAppearance, &A::ForceStopCurrentCommand, &A::ForceStopAllCommands, &A::ChangePose,
                 &A::OnEnterPoseState, &A::OnLeavePoseState>()
        .TakesNil();
    // Only the form of UpdateFashionEffect without arguments is bound. What DressActor offers is
    // not repeated here, as it comes with the base.
    binder.Class<DressRole>("DressRole")
        .Base<A>()
        .Fields<&DressRole::needCheckIdleShow, &DressRole::UseFHD>()
        .Method("UpdateFashionEffect", Overload<>(&DressRole::UpdateFashionEffect))
        .Methods<&DressRole::Ride, &DressRole::UpdateFashion>();
    binder.Class<DressNpc>("DressNpc")
        .Base<A>()
        .Fields<&DressNpc::currentFashionId>()
        .Methods<&DressNpc::SetFHD>();
    // lucencyState is a plain field, so writing it runs no code. A script that wants the change
    // shown has to see to that itself; the same holds for MountSoulState below.
    binder.Class<DressPet>("DressPet")
        .Base<A>()
        .Fields<&DressPet::lucencyState>()
        .Methods<&DressPet::UpdateDressPetSoulShow>();
    binder.Class<DressMount>("DressMount")
        .Base<A>()
        .Fields<&DressMount::MountSoulState>()
        .Methods<&DressMount::UpdateMountSoulStateShow>()
        .TakesNil();
    // This and the next three add no members. They are bound so that scripts know the types and
    // reach the members of DressActor through them.
    binder.Class<DressTreasure>("DressTreasure").Base<A>();
    binder.Class<DressArtifact>("DressArtifact").Base<A>();
    binder.Class<DressWings>("DressWings").Base<A>();
    binder.Class<DressShenqi>("DressShenqi").Base<A>();
    using P = DressActorProxy;
    // Actor and Layer have setters, so an assignment from a script runs SetActor or SetLayer. The
    // link between actor and proxy can thus be set from either side, here and through DressActor's
    // Proxy.
    binder.Class<P>()
        .Property<&P::Actor, &P::SetActor>()
        .Property<&P::Layer, &P::SetLayer>()
        .Methods<&P::FindSocket>();
}

// The manager is bound as a singleton and the others as ordinary classes. None of them gets a
// constructor here.
void BindDressActorManager(Binder& binder) {
    using M = DressActorManager;
    BindSingleton<M>(binder)
        .Properties<&M::InitProgress>()
        .Methods<&M::GenerateId, &M::IsValidId, &M::RegisterProxy, &M::ChangeActorID, &M::UnregisterProxy,
                 &M::GetLoadedProxy, &M::GetLoadedActor, &M::LoadEntity, &M::UnloadEntity, &M::Init>()
        .TakesNil();
    using L = DressActorLoader;
    // LoadDressActor can be called without arguments or with two callbacks, the one for entities
    // before the one for doodads. The results can also be read from the three Loaded properties,
    // which have no setters.
    binder.Class<L>()
        .Properties<&L::LoadedProxy, &L::LoadedEntity, &L::LoadedDoodad>()
        .Methods<Overload<>(&L::LoadDressActor),
                 Overload<const L::OnLoadedEntityCallBack&, const L::OnLoadedDoodadCallBack&>(
                     &L::LoadDressActor)>()
        .Methods<&L::UnloadDressActor, &L::CopyMainRoleData, &L::CopyRoleData>()
        .TakesNil();
    binder.Class<Seat>().Fields<&Seat::EnableSeat>().Methods<&Seat::Reset>();
    binder.Class<SeatMgr>().Methods<&SeatMgr::AddScript>();
    using S = SeatRotationListern;
    // The drag handlers are open to scripts as well, so a drag may be driven by script calls in
    // place of input events.
    binder.Class<S>().Methods<&S::OnBeginDrag, &S::OnDrag, &S::OnEndDrag, &S::ResetPosi>();
}
