/*
 * Registers the objects of casting and the two skill singletons with the script binder. BindCasts
 * covers the contexts, damage, missiles and alerts that belong to single casts; BindSkills covers
 * the shared SkillManager and SkillMonitor. Fields give access to data members, while properties
 * go through accessor methods. No skill logic runs here: a renamed or removed member has to be
 * changed in these lists too.
 */
#include "combat/skills/alert_control.h"
#include "combat/skills/missile.h"
#include "combat/skills/skill_contexts.h"
#include "combat/skills/skill_manager.h"
#include "combat/skills/skill_monitor.h"
#include "combat/timeline/timeline_assets.h"
#include "core/bind_singleton.h"
#include "data/tables/spell.h"
#include "engine/script/binder.h"
#include "entity/model/actor.h"

void BindCasts(engine::script::Binder& binder) {
    using X = SkillXContext;
    // SeriesId is registered with a setter. SpellId and the properties after it name a getter
    // alone, so this binding offers scripts no way to assign them.
    binder.Class<X>("SkillXContext")
        .Fields<&X::playMode, &X::onSkillTerminated, &X::onSkillFreezed, &X::hitFlag, &X::deadForce,
                &X::isEmpty, &X::needShowDamage, &X::Position, &X::Destination>()
        .Property<&X::SeriesId, &X::SetSeriesId>()
        .Properties<&X::SpellId, &X::SponsorId, &X::TargetId, &X::HitIndex, &X::AutoIncSpx>()
        .Methods<&X::CurrentHitDamage, &X::CurrentHitTarget, &X::FindActor, &X::FindProxy>();
    using C = SpellContext;
    // DamageInfo goes through SetDamageInfo when written, unlike the plain fields beside it.
    binder.Class<C>("SpellContext")
        .Fields<&C::targetId, &C::startPos, &C::hasDamage, &C::dirty, &C::hitFlag>()
        .Property<&C::DamageInfo, &C::SetDamageInfo>();
    using D = DamageInfo;
    // No constructor is registered, so this binding lets scripts work with damage that they are
    // handed, not create it.
    binder.Class<D>("DamageInfo")
        .Fields<&D::targetId, &D::value, &D::round_table_type, &D::damage_type, &D::value_type,
                &D::life_leech, &D::needShowDamage>()
        .Properties<&D::UseCount, &D::Percent, &D::AutoInc>()
        .Methods<&D::Report, &D::UseOut, &D::DamageValue, &D::IsValid>();
    using A = MissileAppearData;
    // Has a constructor, so scripts can create the record and fill in its fields themselves.
    binder.Class<A>("MissileAppearData")
        .Constructor<>()
        .Fields<&A::missile_id, &A::owner_id, &A::missile_template_id, &A::x, &A::y, &A::remain_frame,
                &A::face_direction, &A::dest_x, &A::dest_y>();
    // Base makes the members registered for Entity reachable on a missile as well.
    binder.Class<Missile>("Missile").Base<Entity>().Properties<&Missile::Proxy, &Missile::MissileEle>();
    binder.Class<MissileProxy>().Properties<&MissileProxy::Missile>();
    binder.Class<AlertControl>().Methods<&AlertControl::SetAlertTime, &AlertControl::SetAlertScale>();
}

void BindSkills(engine::script::Binder& binder) {
    using S = SkillManager;
    // Server and local events have separate entry points, such as OnSpellCastFromServer and
    // OnSpellCastFromLocal, so the calling script chooses the source.
    BindSingleton<S>(binder)
        .Fields<&S::s_DeadStartSpeed, &S::s_DeadDecelerate, &S::s_DeadMoveDuration, &S::DebugEnable,
                &S::UseSkillIdDict>()
        .Properties<&S::InitProgress>()
        .Methods<&S::OnSpellCastFromServer, &S::OnSpellFinishFromServer, &S::OnSpellEffectFromServer,
                 &S::OnSpellDamageFromServer, &S::OnSpellSpDamageFromServer, &S::OnSpellDieFromServer,
                 &S::OnSpellCastFromLocal, &S::OnActionFromLocal, &S::OnSpell, &S::ParseStandaloneItems>()
        .Methods<&S::SyncSkillLevel, &S::RemoveSkillInMap, &S::GetAllLevelUpCostValue, &S::SyncCaptureSpell,
                 &S::HasCaptureSpell, &S::SyncSkillSlot, &S::GetPlayerSpellById, &S::GetSpellKey, &S::WarmUp,
                 &S::IsWarmupFinished, &S::Init, &S::OnEnterGame, &S::OnLeaveGame, &S::OnSceneFinished,
                 &S::OnSceneUnloaded, &S::OnSceneLoaded>()
        .TakesNil();
    using M = SkillMonitor;
    // pkColor is registered twice, in the field list and as "PKColor". Both names reach the same
    // member, so a value written through one is read through the other.
    BindSingleton<M>(binder)
        .Fields<&M::AutoSkillEle, &M::offlineMode, &M::elapsedTime, &M::lastActiveTime, &M::lastStage,
                &M::lastSkillId, &M::currentCombo, &M::maxInteractRange, &M::pkColor, &M::PKMode>()
        .Field("PKColor", &M::pkColor)
        .Properties<&M::LockedTarget>()
        .Property<&M::SkillEle, &M::SetSkillEle>()
        .Methods<&M::TryTriggerSkill, &M::TriggerAttack, &M::GetAutoSkillNo, &M::LockTarget,
                 &M::LostLockTarget, &M::IsValidDistanceLockTarget, &M::SelectNextCreature,
                 &M::SelectTargetRole, &M::CaptureEventTrigger, &M::OnSceneRefresh, &M::OnActorShow,
                 &M::OnEnterGame, &M::OnLeaveGame, &M::OnSceneFinished, &M::OnSceneUnloaded,
                 &M::OnSceneLoaded>()
        .TakesNil();
}
