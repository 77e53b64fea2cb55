#include "combat/skills/skill_manager.h"
#include "combat/skills/skill_monitor.h"
#include "combat/timeline/timeline_assets.h"
#include "core/bind_singleton.h"
#include "data/tables/spell.h"
#include "engine/script/binder.h"

void BindSkills(engine::script::Binder& binder) {
    using S = SkillManager;
    BindSingleton<S>(binder)
        .Fields<&S::s_DeadStartSpeed, &S::s_DeadDecelerate, &S::s_DeadMoveDuration, &S::DebugEnable>()
        .Properties<&S::InitProgress>()
        .Methods<&S::OnSpellCastFromServer, &S::OnSpellFinishFromServer, &S::OnSpellEffectFromServer,
                 &S::OnSpellDamageFromServer, &S::OnSpellSpDamageFromServer, &S::OnSpellDieFromServer,
                 &S::OnSpellCastFromLocal, &S::OnActionFromLocal, &S::OnSpell, &S::ParseStandaloneItems>()
        .Methods<&S::SyncSkillLevel, &S::RemoveSkillInMap, &S::GetAllLevelUpCostValue, &S::SyncCaptureSpell,
                 &S::HasCaptureSpell, &S::SyncSkillSlot, &S::UseSkillIdDict, &S::GetPlayerSpellById, &S::GetSpellKey,
                 &S::WarmUp, &S::IsWarmupFinished, &S::Init, &S::OnEnterGame, &S::OnLeaveGame, &S::OnSceneFinished,
                 &S::OnSceneUnloaded, &S::OnSceneLoaded>();
    using M = SkillMonitor;
    BindSingleton<M>(binder)
        .Fields<&M::AutoSkillEle, &M::offlineMode, &M::elapsedTime, &M::lastActiveTime, &M::lastStage, &M::lastSkillId,
                &M::currentCombo, &M::maxInteractRange, &M::pkColor, &M::PKMode>()
        .Properties<&M::LockedTarget>()
        .Property<&M::SkillEle, &M::SetSkillEle>()
        .Methods<&M::TryTriggerSkill, &M::TriggerAttack, &M::GetAutoSkillNo, &M::LockTarget, &M::LostLockTarget,
                 &M::IsValidDistanceLockTarget, &M::SelectNextCreature, &M::SelectTargetRole, &M::CaptureEventTrigger,
                 &M::OnSceneRefresh, &M::OnActorShow, &M::OnEnterGame, &M::OnLeaveGame, &M::OnSceneFinished,
                 &M::OnSceneUnloaded, &M::OnSceneLoaded>();
}
