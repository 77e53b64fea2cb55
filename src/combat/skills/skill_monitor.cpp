/*
 * Turns a press or an automatic attack into a spell: it picks the row, settles the target, steps
 * along the chain, tells the server and, where the row allows, plays the timeline at once.
 * TryTriggerSkill makes the fuller checks and may leave the walk to the target to automatic play,
 * while TriggerAttack goes straight to TriggerSkill. Both set skillEle first, since the later
 * steps read it. Targeting and casting share one lock, which Update drops when its holder is
 * hidden or too far away. Update also runs the idle and combo clocks, so it has to be called
 * regularly.
 */
#include "combat/skills/skill_monitor.h"

#include "camera/input/input_manager.h"
#include "combat/ai/ai_manager_x.h"
#include "combat/skills/skill_manager.h"
#include "combat/skills/skill_strategy.h"
#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "core/wrap_add.h"
#include "data/tables/spell.h"
#include "engine/base/time.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::Vec3;

// A null row clears the current spell but leaves maxInteractRange at the range of the last real
// one.
void SkillMonitor::SetSkillEle(const VoskStaticDataSpellEle* row) {
    skillEle = row;
    if (row) maxInteractRange = row->interactRange;
}

// --- Targets

bool SkillMonitor::LockTarget(Entity* entity) {
    if (!entity) return false;
    // Locking the same entity again only renews its mark: no distance check, no notice to the
    // EntityManager, and elapsedTime runs on.
    if (lockedTarget.Get() == entity) {
        entity->SetLocked(true);
        return true;
    }
    // Some of the dead can be locked, to be captured.
    if (dynamic_cast<Actor*>(entity) && !entity->IsLockable(entity->IsDeadByServer())) return false;
    // The old lock goes before the new target's distance is checked. A refusal on the next line
    // therefore leaves nobody locked, while the refusals above keep the old lock.
    LostLockTarget(0);
    if (entity == game::Controlled() || !IsValidDistanceLockTarget(entity->EntityProxy())) return false;
    lockedTarget = entity;
    elapsedTime = 0;
    // Outlives the lock itself, so that OnActorShow can find the same target again after a scene
    // refresh.
    lastTargetUid = entity->UID;
    entity->SetLocked(true);
    EntityManager::Instance()->HandleLockedTargetChanged();
    return true;
}

void SkillMonitor::LostLockTarget(uint32_t uid) {
    Entity* target = lockedTarget.Get();
    if (!target || (uid != 0 && uid != target->UID)) return;
    // Cleared before the two calls below, so whatever they set off already finds LockedTarget()
    // empty.
    lockedTarget = {};
    target->SetLocked(false);
    EntityManager::Instance()->HandleLockedTargetChanged();
}

// Measures between the two transforms, the limit included. A missing or hidden body on the
// target's side, or no controlled actor with a body, counts as out of range.
bool SkillMonitor::IsValidDistanceLockTarget(const EntityProxy* proxy) const {
    const Actor* controlled = game::Controlled();
    if (!proxy || !proxy->Showed() || !controlled || !controlled->Proxy()) return false;
    return engine::Distance(proxy->GetTransform()->Position(),
                            controlled->Proxy()->GetTransform()->Position()) <=
           game::Env().LockTargetValidRadius;
}

// Roles come before NPCs: an Npc is asked for only when no Role was found. With neither, the
// present lock stays.
void SkillMonitor::SelectNextCreature() {
    EntityManager& entities = *EntityManager::Instance();
    Entity* next = entities.ChangeAimEntity(10, 10, typeid(Role));
    if (!next) next = entities.ChangeAimEntity(10, 10, typeid(Npc));
    entities.SelectTargetId = 0;
    if (next) LockTarget(next);
}

bool SkillMonitor::SelectTargetRole(uint32_t uid) {
    EntityManager& entities = *EntityManager::Instance();
    const bool isLocked = LockTarget(entities.FindActor(uid));
    entities.SelectTargetId = isLocked ? uid : 0;
    return isLocked;
}

void SkillMonitor::CaptureEventTrigger(uint32_t uid, bool isShow) {
    game::CallFight(isShow ? "CloseCaptureNpc" : "LeaveCaptureNpc", uid);
}

void SkillMonitor::OnActorShow(uint32_t uid) {
    if (!targetDirty || uid != lastTargetUid) return;
    // The first showing of the last target uses up the flag, whether or not the lock then
    // succeeds.
    targetDirty = false;
    LockTarget(EntityManager::Instance()->FindActor(uid));
}

void SkillMonitor::OnLeaveGame() {
    PKMode = 1;
    lastTargetUid = 0;
}

void SkillMonitor::Update() {
    MainRole* player = game::PlayerRole();
    if (!player) return;
    const float seconds = engine::Time::Delta();
    // Both clocks treat a negative value as stopped. comboPeriod runs down until it falls below
    // zero; elapsedTime starts from -1 and counts only after a lock or a cast has set it to 0, and
    // goes back to 0 whenever the player is not idle.
    if (comboPeriod >= 0) comboPeriod -= seconds;
    if (elapsedTime >= 0) elapsedTime = player->IsIdle() ? elapsedTime + seconds : 0;
    if (lockedTarget && !IsValidDistanceLockTarget(lockedTarget->EntityProxy())) LostLockTarget(0);
}

// --- Casting

void SkillMonitor::TriggerAttack(int skillId) {
    SetSkillEle(SkillManager::Instance()->GetPlayerSpellById(skillId));
    TriggerSkill();
}

// An actor who is not attacking, or whose command does not block, may always cast. Otherwise the
// row must ignore hard time with no cast running, or be a special spell cutting into a normal
// attack.
bool SkillMonitor::CanTriggerSkill(const VoskStaticDataSpellEle* row) const {
    Actor* actor = game::Controlled();
    if (!actor || !row) return false;
    return !actor->IsAttacking() || !actor->IsCommandBlocking() ||
           (row->casterIgnoreHardTime && !actor->IsCasting()) ||
           (actor->IsNormalAttacking() && !row->isNormalAttack);
}

void SkillMonitor::TryTriggerSkill(int skillId, bool) {
    Actor* controlled = game::Controlled();
    auto* player = dynamic_cast<MainRole*>(controlled);
    if (skillId < 1 || !player || player->IsDeadByServer()) return;
    player->CheckUnmountCondition(true);
    const auto* row = SkillManager::Instance()->GetPlayerSpellById(skillId);
    if (!row) return LogMgr::WarningParam(LogMgr::Effect, "skill element not found:{0}", skillId);
    if (player->IsInSafeArea() && row->IsSpecial == 0) {
        game::CallFight("DelayShowTips", "安全区内无法攻击");
        return;
    }
    // A lock the spell may not hit is dropped and the press ends there, without a cast. With the
    // lock gone, the next press can look for a new target.
    if (row->lockTarget && lockedTarget && lockedTarget->SkillStrategy() &&
        !lockedTarget->SkillStrategy()->IsValidTarget(lockedTarget.Get(), row)) {
        return LostLockTarget(0);
    }
    // Without a timeline there is nothing to play here, so the server alone is told. This path
    // skips CanTriggerSkill and leaves the chain and the running cast as they are.
    if (!row->timeline) {
        NotifyServerSpellInfo(row, false);
        return;
    }
    if (!CanTriggerSkill(row)) return;
    if (player->IsCasting()) {
        player->ForceStopCurrentCommand();
        player->SendSpellCancel();
    }
    // Has to come before FindTarget, which searches within the maxInteractRange set here and may
    // leave skillEle for GetAutoSkillNo to pick up.
    SetSkillEle(row);
    if (!row->lockTarget || FindTarget(row)) TriggerSkill();
}

// Works with 80% of the range plus the target's radius: maxDistance 10 and radius 0.5 give 8.5. A
// row without a range, or a missing body on either side, counts as in reach, so null is no
// obstacle except for row.
bool SkillMonitor::IsInReach(const VoskStaticDataSpellEle* row) const {
    const EntityProxy* there = lockedTarget ? lockedTarget->EntityProxy() : nullptr;
    const Actor* controlled = game::Controlled();
    const EntityProxy* here = controlled ? controlled->Proxy() : nullptr;
    return row->maxDistance <= 0 || !there || !here ||
           here->CheckDistance(there, 0.8f * row->maxDistance + there->radius);
}

// False when there is none, or automatic play has to walk to him first.
bool SkillMonitor::FindTarget(const VoskStaticDataSpellEle* row) {
    if (!lockedTarget)
        LockTarget(EntityManager::Instance()->FindTargetActorNearBy(nullptr, maxInteractRange, row));
    // With nobody to be found, only a spell that allows an empty attack goes on.
    if (!lockedTarget) return row->isEmptyAttack != 0;
    if (IsInReach(row)) return true;
    // Makes the next GetAutoSkillNo return this very spell instead of asking the scripts for one.
    manualAttack = true;
    if (!InputManager::Instance()->IsDragging) AIManagerX::Instance()->AddTarget_Attack();
    return false;
}

void SkillMonitor::TriggerSkill() {
    Actor* actor = game::Controlled();
    // CanTriggerSkill is also the null check for actor, so it must stand before
    // CheckSpellCondition.
    if (!skillEle || !CanTriggerSkill(skillEle) || !actor->CheckSpellCondition(skillEle)) return;
    if (!skillEle || actor != game::Controlled()) return;  // the scripts were asked
    lastActiveTime = elapsedTime;
    elapsedTime = 0;
    // The chain goes on only if the same head is pressed again while the actor still attacks or
    // comboPeriod has not run out. Another spell, or a late press, starts at the head.
    const bool goesOn = skillEle->spellID == lastSkillId && (actor->IsAttacking() || comboPeriod > 0);
    currentCombo = goesOn ? WrapAdd(currentCombo, 1) : 0;
    lastSkillId = skillEle->spellID;
    const int spell = NextOfChain();
    if (spell > 0) Cast(spell);
}

// Walks from the head along nextSpellID, currentCombo steps on each call, and leaves skillEle on
// the row it reached. Take a chain 101, 102, 103 that ends there: presses one to three have
// currentCombo 0, 1 and 2 and give 101, 102 and 103. The fourth, with 3, finds no successor, sets
// currentCombo back to 0 and returns the head, 101.
int SkillMonitor::NextOfChain() {
    int spell = skillEle->spellID;
    for (int i = 0; i < currentCombo; ++i) {
        spell = skillEle->nextSpellID;
        const auto* next = spell != 0 ? SkillManager::Instance()->GetPlayerSpellById(spell) : nullptr;
        if (!next) {
            currentCombo = 0;
            return lastSkillId;
        }
        SetSkillEle(next);
    }
    return spell;
}

void SkillMonitor::Cast(int spellId) {
    const auto* row = SkillManager::Instance()->GetPlayerSpellById(spellId);
    if (!row) return LogMgr::LogErrorFormat("spell element not found:{0}", spellId);
    if (!row->timeline) return;
    const Actor* actor = game::Controlled();
    if (!actor) return;
    const EntityProxy* target = lockedTarget ? lockedTarget->EntityProxy() : nullptr;
    if (target && actor->Proxy()) {
        engine::Transform* self = actor->Proxy()->GetTransform();
        const Vec3 there = target->GetTransform()->Position();
        // The caster's own height is kept, so he turns towards the target without tilting up or
        // down.
        self->LookAt({there.x, self->Position().y, there.z});
    }
    // A row with waitServer is only sent, and nothing is played from here. If nothing could be
    // sent, nothing is played either.
    if (NotifyServerSpellInfo(row, false) && !row->waitServer) PlayLocally(row);
}

void SkillMonitor::PlayLocally(const VoskStaticDataSpellEle* row) {
    lastStage = 0;
    // The window for the next press of the chain is as long as the timeline just begun.
    comboPeriod = row->timeline->duration;
    Actor* actor = game::Controlled();
    if (!actor) return;
    const auto* first =
        game::Row(&VoskStaticDataCenter::spellTable, SkillManager::GetSpellKey(row->spellID, 1, 0));
    // A missing row counts as fighting; only IsSpecial 1 and 3 turn it off.
    actor->ChangeAnimatorFighting(!first || (first->IsSpecial != 1 && first->IsSpecial != 3));
    const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
    cast->Init(row->spellID, actor->UID, lockedTarget ? lockedTarget->UID : 0, 0);
    SkillManager::Instance()->OnSpell(row->timeline.Get(), cast.Get(), nullptr);
}

// Returns whether a cast was sent, which Cast takes as leave to play it. The lockType decides if
// the server gets a uid or a point; no body or an unlisted lockType sends nothing.
bool SkillMonitor::NotifyServerSpellInfo(const VoskStaticDataSpellEle* row, bool releaseAccumulate) {
    Actor* actor = game::Controlled();
    if (!actor || !actor->Proxy()) return false;
    const LevelManager* level = LevelManager::Instance();
    const engine::Transform* self = actor->Proxy()->GetTransform();
    const auto sendTo = [&](Vec3 point) {
        const ServerUnit place = level->InterpreterTo(point);
        actor->SendSpellCast(row->spellID, 0, place.X(), place.Y(), releaseAccumulate);
        return true;
    };
    // A distance of zero or less becomes 1, so the point lies in front of the caster and not under
    // him.
    const auto ahead = [&](float distance) {
        return self->PointToWorld(engine::forward3 * (distance > 0 ? distance : 1.0f));
    };
    switch (row->lockType) {
        case LockType::spltCaster:
            actor->SendSpellCast(row->spellID, actor->UID, 0, 0, releaseAccumulate);
            return true;
        case LockType::spltCharacter:
            // Without a lock the spell goes to a point ahead, at 80% of its range: maxDistance 10
            // gives 8.
            if (!lockedTarget) return sendTo(ahead(0.8f * row->maxDistance));
            actor->SendSpellCast(row->spellID, lockedTarget->UID, 0, 0, releaseAccumulate);
            return true;
        case LockType::spltDirection:
            return sendTo(ahead(row->maxDistance));
        case LockType::spltPos:
            return sendTo(row->maxDistance > 0 ? level->CalculateSpltPos(self, row->maxDistance)
                                               : self->Position());
        default:
            return false;
    }
}

// --- Automatic attacks

int SkillMonitor::GetAutoSkillNo() {
    // The flag is read and cleared in one go, so a press is handed to automatic play once; after
    // that the scripts choose again.
    if (std::exchange(manualAttack, false)) {
        AutoSkillEle = skillEle;
        if (skillEle) return skillEle->spellID;
        LogMgr::LogAlert("manual attack fail: skill config is null");
        return 0;
    }
    const auto results = game::CallFight("GetAutoAttackSkillId");
    if (results.empty() || results[0].IsNil()) {
        LogMgr::LogAlert("failed to get reasonAble skillId");
        AutoSkillEle = nullptr;
        return 0;
    }
    const int skill = results[0].As<int>();
    AutoSkillEle = SkillManager::Instance()->GetPlayerSpellById(skill);
    return skill;
}
