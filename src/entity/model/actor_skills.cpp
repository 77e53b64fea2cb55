// How an actor takes part in fights: what it plays, what interrupts it, how damage shows.

#include "appearance/animation/animator_helper_com.h"
#include "appearance/looks/appearance_modify_com.h"
#include "combat/skills/skill_manager.h"
#include "combat/skills/skill_move_commands.h"
#include "combat/skills/spell_cache_com.h"
#include "combat/timeline/skill_timeline_request.h"
#include "core/log.h"
#include "data/tables/spell.h"
#include "effects/effect_manager.h"
#include "effects/performance_manager.h"
#include "engine/base/time.h"
#include "entity/commands/die_command.h"
#include "entity/components/attribute_com.h"
#include "entity/components/command_com.h"
#include "entity/components/operation_com.h"
#include "entity/components/server_cache_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/model/treasure.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/trace.h"
#include "entity/proxies/treasure_proxy.h"
#include "world/game.h"

namespace {

// Turns timeline requests into skill commands, decides whether a blow interrupts its target, and
// routes damage to where it is shown. PushSkillRequest is the way in: it refuses the dead and the
// unseen, asks CheckHitIfWillPlay about hits, and joins a waiting push with the command it makes.
// Damage goes first to the treasure or command that can hold it for its timeline, otherwise
// straight to the target. Soul damage and the empty state of the soul each leave a dirty flag for
// the other, so the effect starts whichever comes first.
constexpr int anySeriesSpell = 15111;  // its damage belongs to whatever the caster plays
constexpr int soulDamage = 4;

// The key joins id, level and rune. There may be no such row, so callers must test for null.
const VoskStaticDataSpellEle* SpellRow(int id, int level, int rune) {
    return game::Row(&VoskStaticDataCenter::spellTable, SkillManager::GetSpellKey(id, level, rune));
}

// For a request that no command will own. Each refusal in PushSkillRequest after the cast must end
// here, or the request is lost to its pool.
void GiveBack(SkillTimelineRequest* request) {
    Vosk::ObjectPool<SkillTimelineRequest>::Instance()->Delete(request);
}

bool IsHit(ActionGenre genre) {
    return genre == ActionGenre::Hit || genre == ActionGenre::HitBadly;
}

// Who may walk meanwhile does so in a way of his own: the player as he is steered, others as the server tells.
SkillCommand* NewSkillCommand(const Actor& actor, const STimelineTrack& track, int spellId) {
    // Only the row of level 1 without a rune is asked whether one may walk, whatever level is
    // being cast.
    const VoskStaticDataSpellEle* row = SpellRow(spellId, 1, 0);
    // A track played on the target, a spell without a row and one that roots the caster get the
    // plain command.
    if (track.where == Where::Target || !row || row->canMoveInChannel <= 0)
        return SelfRecycleObjectPool<SkillCommand>::Instance()->SpawnObject();
    if (dynamic_cast<const MainRole*>(&actor))
        return SelfRecycleObjectPool<SkillMoveActiveCommand>::Instance()->SpawnObject();
    auto* moving = SelfRecycleObjectPool<SkillMovePassiveCommand>::Instance()->SpawnObject();
    // The proxy is used untested: PushSkillRequest has already turned away actors that have none
    // or aren't shown.
    moving->SetSrc(actor.Proxy()->GetTransform()->Position());
    return moving;
}

void ShowTips(std::string_view text) {
    game::CallFight("ShowTips", std::string(text));
}

}  // namespace

void Actor::PushSkillRequest(BaseSkillRequest* base) {
    // Null or another kind of request is left untouched. From here on this method owns the
    // request, and either gives it back or passes it to the command as its data.
    auto* request = dynamic_cast<SkillTimelineRequest*>(base);
    if (!request) return;
    if (isDead) {
        Trace(proxy.Get(), "actor {0} dead, cannot play timeline, time {1}", UID, engine::Time::Now());
        return GiveBack(request);
    }
    if (!proxy || !proxy->Showed()) {
        LogMgr::LogFormat("actor {0} not showed, cannot play timeline, time {1}", UID, engine::Time::Now());
        return GiveBack(request);
    }
    const STimelineTrack* track = request->TimelineTrack();
    if (!track) return GiveBack(request);
    if (IsHit(track->actionGenre)) {
        // The server has already told of a deadly push, so this hit isn't played as a hit. The
        // actor dies flying to the push's end, and the request is no longer needed.
        if (diePassiveMoveData) {
            PassiveMoveData* push = std::exchange(diePassiveMoveData, nullptr);
            PushDieCommand(push->dest, push->speed);
            push->RecycleMe();
            return GiveBack(request);
        }
        // This must run before the command is made: it may end all commands, and it may store a
        // push that is picked up further down.
        if (!CheckHitIfWillPlay(request)) {
            animCom->SyncDefaults();
            return GiveBack(request);
        }
    }
    // A request without a context counts as spell 0 and without a series.
    const int spellId = request->SkillContex() ? request->SkillContex()->SpellId() : 0;
    Trace(proxy.Get(), "actor {0}, play skill {1} {2}, {3} time {4}", UID, spellId,
          DescribeEnum(track->actionGenre).NameOf(static_cast<int64_t>(track->actionGenre)), track->name,
          engine::Time::Now());
    SkillCommand* command = NewSkillCommand(*this, *track, spellId);
    command->data = request;
    // Emptying the slot makes sure that one push moves the actor once. It also ends AwaitBlow's
    // count, since the blow has come.
    if (PassiveMoveData* push = std::exchange(lastPassiveMoveData, nullptr)) {
        command->UpdateDashInfo(push->dest, push->speed);
        // A stop came while the push waited, so the command also learns the place and angle to end
        // with.
        if (push->dirty) command->SetFinishPos(push->dest, push->finishAngle);
        Trace(proxy.Get(), "actor {0}, use passive move data, dest {1}", UID, push->dest);
        command->headToDashDest = false;
        push->RecycleMe();
    }
    // The command gets its data and push before OnConstruct, and is pushed only after that.
    command->OnConstruct();
    commandCom->PushCommand(command);
}

bool Actor::CheckHitIfWillPlay(SkillTimelineRequest* request) {
    const uint32_t series = request->SkillContex() ? request->SkillContex()->SeriesId() : 0;
    // Three things force a hit through: stiffness the server told for this series, a push that
    // waits to be shown, and super stun.
    const bool isForced = cacheCom->CheckIfStiff(series) || lastPassiveMoveData ||
                          operaCom->CheckOperation(OperationType::SuperStun);
    // An unforced hit plays only on someone open to control whose soul is already empty. Others
    // take the damage without being interrupted.
    if (!isForced) {
        if (operaCom->CheckOperation(OperationType::ImuneToControl)) {
            Trace(proxy.Get(), "actor {0}, CheckHitIfWillPlay imuneToControl, hit not play", UID);
            return false;
        }
        if (!IsSpEmptyState()) {
            Trace(proxy.Get(), "actor {0}, CheckHitIfWillPlay not Sp Empty State, hit not play", UID);
            return false;
        }
    }
    const ActionGenre genre = request->TimelineTrack()->actionGenre;
    if (genre == ActionGenre::Hit) {
        // Even a forced light hit gives way to a blocking command or to the actor's own walk. A
        // bad hit doesn't.
        if (IsCommandBlocking() || IsActiveMoving()) return false;
    } else if (genre == ActionGenre::HitBadly) {
        // A hit of the same cast carries the push of the one before on.
        auto* running = dynamic_cast<SkillCommand*>(commandCom->LatestCommand());
        if (running && running->data && running->GetActionGenre() == ActionGenre::HitBadly) {
            engine::Vec3 dest;
            float speed;
            // With a new push waiting, the old dash is dropped. Without one, a dash still running
            // from the same series is stored by OnKnockBack, and PushSkillRequest gives it to the
            // next command. Example: cast 40 hits twice, the first pushing to P and the second
            // carrying no push; he still ends at P. It has to be read before ForceStopAllCommands
            // ends the running command.
            if (lastPassiveMoveData) {
                running->ClearDashInfo();
            } else if (GetCurrentSkillSeries() == series && running->GetDashInfo(dest, speed)) {
                OnKnockBack(dest, speed);
            }
        }
    } else {
        LogMgr::LogAlert("check hit will play: unkown action genre");
        return true;
    }
    // Whatever he was doing is cut short, so that the blow starts at once.
    ForceStopAllCommands();
    return true;
}

void Actor::PushDieCommand(engine::Vec3 dest, float speed) {
    Trace(proxy.Get(), "actor {0}: push die command, dest {1}, speed {2}", UID, dest, speed);
    // Everything else ends first, so the death doesn't queue behind a skill or walk. Dest and
    // speed are set before the command is pushed.
    ForceStopAllCommands();
    auto* command = SelfRecycleObjectPool<DieCommand>::Instance()->SpawnObject();
    command->dest = dest;
    command->speed = speed;
    commandCom->PushCommand(command);
}

bool Actor::HasPassiveMoveData() const {
    // Tells whether the latest skill still has a dash to finish. A push that waits in
    // lastPassiveMoveData doesn't count.
    const SkillCommand* skill = commandCom->LatestSkill();
    return skill && !skill->IsDashFinished();
}

void Actor::PushSpellCacheItem(SpellCacheItem* cacheItem) {
    spellCom->PushCacheItem(this, *cacheItem);
}

void Actor::CheckoutSpellCacheItem(SkillXContext* skillCtx, bool damageUseOut) {
    spellCom->CheckoutCacheItem(this, skillCtx, damageUseOut);
}

bool Actor::CheckSpellCondition(const VoskStaticDataSpellEle* row) {
    // The flag tests run from the broadest to the narrowest and the first that fails decides.
    // Being out of control and being unable to attack refuse without a tip.
    if (operaCom->CheckOperation(OperationType::NoControl)) return false;
    if (row->isNormalAttack) {
        if (operaCom->CheckOperation(OperationType::NoAttack)) return false;
        const auto* player = dynamic_cast<MainRole*>(this);
        if (player && !player->isTeleport) return false;
    } else if (row->canSlient && operaCom->CheckOperation(OperationType::NoSpell)) {
        ShowTips("当前状态无法释放技能");
        return false;
    } else if (row->sourceType == "sstSoul") {
        // A soul spell needs a soul that isn't empty and isn't locked, and each case has its own
        // tip. A spell that silence can block reaches this test too, when no silence is on.
        if (IsSpEmptyState()) {
            ShowTips("崩坏状态下，无法播放神识技能");
            return false;
        }
        if (operaCom->CheckOperation(OperationType::NoSoul)) {
            ShowTips("神识禁锢中，无法播放神识技能");
            return false;
        }
    }
    // The cost type is an index: 0, 1 and 2 give sctMp, sctSp and sctHp, and anything else sends
    // no name. A negative value turns into a huge size_t, so it can't index the array.
    constexpr std::string_view costs[] = {"sctMp", "sctSp", "sctHp"};
    const auto cost = static_cast<size_t>(row->costType);
    const auto answer =
        game::CallFight("CheckSpellCost", std::string(cost < 3 ? costs[cost] : ""), row->initCostValue);
    // No answer from the fight script counts as a refusal.
    return !answer.empty() && answer[0].As<bool>();
}

void Actor::SyncAttackInfo(int spell_id, uint32_t series_id, bool is_empty) {
    SkillCommand* skill = commandCom->LatestSkill();
    SkillXContext* cast = skill && skill->data ? skill->data->SkillContex() : nullptr;
    // The series is written only into the latest skill, and only if it casts this very spell; an
    // answer for a cast that has ended is dropped. Later damage and hits are matched by that
    // series.
    if (!cast || cast->SpellId() != spell_id) return;
    cast->SetSeriesId(series_id);
    cast->isEmpty = is_empty;
}

// --- Damage

void Actor::SyncAttackDamage(int spell_id, int spell_level, int spell_rune, uint32_t series_id,
                             DamageInfo* damageInfo, uint32_t sponsor_id) {
    if (!damageInfo) return;
    Trace(proxy.Get(),
          "series_id: {0}  spell_id: {1} target_id: {2} damage: {3}   spell_level: {4}  spell_rune: {5}",
          series_id, spell_id, damageInfo->targetId, damageInfo->value, spell_level, spell_rune);
    // What the attacker drains is shown on himself, with series 0, before the damage is routed.
    // The returns below would otherwise skip it.
    if (damageInfo->life_leech) OnSkillDamage(damageInfo->life_leech, 0, damageInfo, sponsor_id);
    const VoskStaticDataSpellEle* row = SpellRow(spell_id, spell_level, spell_rune);
    if (row) {
        if (row->enterFightState == 1) ChangeAnimatorFighting(true);
        if (row->casterType == CasterType::ctTreasure) {
            // The search runs from the last treasure back, and the first visible one takes the
            // damage. If there is none, the damage is shown directly, so it isn't lost.
            for (size_t i = treasureProxies.size(); i-- > 0;) {
                TreasureProxy* treasure = treasureProxies[i].Get();
                if (!treasure || !treasure->Visible() || !treasure->Treasure()) continue;
                return treasure->Treasure()->SyncAttackDamage(row, UID, series_id, damageInfo);
            }
        } else {
            Actor* sponsor = EntityManager::Instance()->FindActor(sponsor_id);
            // A command may keep cacheable damage to show it at its own moment. It can decline,
            // and then the damage is shown now. For anySeriesSpell the last argument is true, as
            // its series needn't be that of the skill playing.
            if (sponsor && sponsor->IsVisible() && row->cacheable &&
                commandCom->SyncAttackDamage(series_id, damageInfo, spell_id == anySeriesSpell)) {
                return;
            }
        }
    }
    ShowAttackDamage(row, series_id, damageInfo, sponsor_id);
}

void Actor::ShowAttackDamage(const VoskStaticDataSpellEle* row, uint32_t series_id, DamageInfo* damageInfo,
                             uint32_t sponsor_id) {
    Actor* target = EntityManager::Instance()->FindActor(damageInfo->targetId);
    // The target may have left before the message came, and then there is nobody to show it on.
    if (!target) {
        if (SkillManager::Instance()->DebugEnable) {
            LogMgr::LogWarningFormat("The damage {0} of {1} is for {2}, who isn't here", damageInfo->value,
                                     UID, damageInfo->targetId);
        }
        return;
    }
    if (damageInfo->IsValid()) {
        const SEffectItem* hitEffect = row ? row->hitEffect.Get() : nullptr;
        // The hit effect needs a cast context, but no command is playing one, so a pooled context
        // is filled with just this damage.
        if (hitEffect && PerformanceManager::Instance()->NeedPlayEffect(target)) {
            const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
            cast->Init(row->spellID, UID, damageInfo->targetId, series_id);
            cast->AddDamage(damageInfo, false);
            EffectManager::Instance()->OnEffect(hitEffect, cast.Get(), nullptr, {}, {});
        } else if (row && !hitEffect && SkillManager::Instance()->DebugEnable) {
            LogMgr::LogFormat("spell {0} 受击特效为空，请确保是否加载正确", row->spellID);
        }
        // A value of -120 or 0 puts the target in a fighting stance; 30 doesn't.
        if (damageInfo->value < 1) target->ChangeAnimatorFighting(true);
    }
    // Reached also when the damage isn't valid: that only spares the effect and the stance.
    target->OnSkillDamage(damageInfo->value, series_id, damageInfo, sponsor_id);
}

void Actor::OnSkillDamage(int hp_change, uint32_t series_id, DamageInfo* damageInfo, uint32_t sponsor_id) {
    // Read before the base method gets damageInfo, so that nothing here needs it after the call.
    const bool hurtsSoul = damageInfo && damageInfo->damage_type == soulDamage;
    Entity::OnSkillDamage(hp_change, series_id, damageInfo, sponsor_id);
    if (hurtsSoul) OnSpDamage(sponsor_id);
}

void Actor::UpdateHpPercent(float hp_percent) {
    needCalShowPercent = false;
    cachedHpPercent = hp_percent;
    // The cache keeps the value as told, while the animation gets it between 0 and 1: 1.2 is
    // cached as 1.2 and shown as 1.
    animCom->ChangeHpPercent(std::clamp(hp_percent, 0.0f, 1.0f));
}

void Actor::UpdateAttribute(int attr_type, int attr_value) {
    attrCom->SetAttribute(static_cast<AttributeType>(attr_type), attr_value);
    // Comes after the attribute is set, so that commands which read it again find the new value.
    commandCom->RefreshAttribute(this);
}

// --- The broken soul. Its state and the damage that broke it come in either order; the effect wants both.

bool Actor::IsSpEmptyState() {
    return operaCom->CheckOperation(OperationType::SpEmpty);
}

void Actor::UpdateSpEmptyState(bool isEmpty, bool isNew) {
    if (!isEmpty || !isNew) return;
    // The state came first, so it is only marked, and the next soul damage starts the effect.
    if (!soulDamageDirty) {
        soulEmptyDirty = true;
        return;
    }
    soulEmptyDirty = soulDamageDirty = false;
    // The damage came first. If sponsor 7 and then 9 struck before the state arrived, 9 is passed
    // on, as each new damage overwrites the last.
    const uint32_t sponsor = std::exchange(lastSpDamageSponsorId, 0);
    // The state is asked again, because it may have ended between the two messages. Both flags are
    // down by now, so the next break starts afresh.
    if (operaCom->CheckOperation(OperationType::SpEmpty)) OnSpEmptyEffect(sponsor);
}

void Actor::OnSpDamage(uint32_t sponsor_id) {
    // Mirrors UpdateSpEmptyState: without a marked state the sponsor is remembered and the damage
    // waits for it.
    if (!soulEmptyDirty) {
        lastSpDamageSponsorId = sponsor_id;
        soulDamageDirty = true;
        return;
    }
    soulEmptyDirty = soulDamageDirty = false;
    if (operaCom->CheckOperation(OperationType::SpEmpty)) OnSpEmptyEffect(sponsor_id);
}

void Actor::OnSpEmptyEffect(uint32_t) {
    appModCom->ChangeBati(this, true, engine::zero3);
}
