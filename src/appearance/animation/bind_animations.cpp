/*
 * Makes the animation classes known to scripts through one function that registers them one after
 * another on the binder it is given. Members are named as template arguments, so one that is
 * renamed or removed stops the build here instead of failing later in a script.
 */
#include "appearance/animation/animator_control.h"
#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/animation/animator_ik_com.h"
#include "appearance/animation/animator_state_com.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "appearance/weapons/weapon_com.h"
#include "appearance/weapons/weapon_control.h"
#include "combat/timeline/base_skill_request.h"
#include "engine/animation/animator.h"
#include "engine/animation/animator_controller.h"
#include "engine/animation/look_at_ik.h"
#include "engine/script/binder.h"
#include "entity/model/actor.h"

using engine::script::Binder;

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
    // Setting IsTansform from a script shows nothing by itself until SyncDefaults reads it. Speed
    // and Running have getters only; a script changes them through ChangeMoveSpeed, which also
    // tells the animators.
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
    // Writing lookAtTarget directly reaches the solver only after SyncTarget, while SetTarget does
    // both. OnInit stands in a group of its own after TakesNil, and it needs a root that isn't
    // null.
    binder.Class<K>("AnimatorIKCom")
        .Base<EntityCom>()
        .Fields<&K::lookAtIK, &K::lookAtTarget>()
        .Methods<&K::Activate, &K::SyncTarget, &K::SetTarget, &K::Null>()
        .TakesNil()
        .Methods<&K::OnInit>();
    using S = AnimatorStateCom;
    // Entering and leaving are bound as well, so a script can report a change itself and set off
    // the registered callbacks.
    binder.Class<S>("AnimatorStateCom")
        .Base<EntityCom>()
        .Methods<&S::RegisterCallback, &S::OnStateEnter, &S::OnStateLeave>()
        .TakesNil();
    using A = AnimatorControl;
    // Shares names such as ChangeMoveSpeed and OnDie with AnimatorHelperCom but is registered
    // without a base. OnRun and OnStop are offered here, whereas scripts use ChangeMoveSpeed on
    // the other class.
    binder.Class<A>()
        .Methods<&A::OnInit, &A::Play, &A::CrossFade, &A::CrossFadeInFixedTime, &A::LoadDefaultAnimation,
                 &A::OverrideAnimation, &A::HasAnimation, &A::OverrideAndPlay, &A::GetAnimationClip,
                 &A::GetAnimationClipByName, &A::SetInitStateName, &A::SyncDefaults, &A::ChangeMoveSpeed,
                 &A::OnRun, &A::OnStop, &A::ChangeFighting, &A::ChangeCombo, &A::SetBool, &A::ChangeDie,
                 &A::SetTrigger, &A::OnDie, &A::OnRelive, &A::GetCurrentAnimatorStateInfo, &A::IdleShowReady,
                 &A::Mount, &A::Unmount, &A::HasMount, &A::GetMountObject>()
        .TakesNil();
}
