// How an NPC dies, and how elites and bosses warn of their skills.

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/looks/appearance_modify_com.h"
#include "combat/skills/skill_contexts.h"
#include "core/log.h"
#include "data/tables/spell.h"
#include "effects/effect_manager.h"
#include "effects/parts/death_effect_config.h"
#include "engine/animation/animator.h"
#include "engine/base/random.h"
#include "engine/physics/collider.h"
#include "entity/components/alert_com.h"
#include "entity/components/capture_trigger_com.h"
#include "entity/components/effect_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

constexpr int effectCrushed = 102;
constexpr int effectCapturable = 106;
constexpr int ragdollLayer = 28;

// The sector markers by the angle, in degrees, up to which they serve.
constexpr struct {
    // The rows must stay in ascending order, because AreaMarker takes the first one that is wide
    // enough.
    float degrees;
    int effect;
} sectors[] = {
    {50, AlertCom::Effect_Sector_1},  {75, AlertCom::Effect_Sector_2},  {115, AlertCom::Effect_Sector_3},
    {145, AlertCom::Effect_Sector_4}, {215, AlertCom::Effect_Sector_5}, {361, AlertCom::Effect_Sector_6},
};

// The marker on the ground, with its size; 0 when the spell has no area.
int AreaMarker(const VoskStaticDataSpellEle& spell, engine::Vec3& scale) {
    // Table lengths are hundredths of a world unit, so a rangeParam1 of 500 gives a size of 5.
    const float size = spell.rangeParam1 / 100.0f;
    scale = engine::Vec3(size);
    switch (spell.rangeType) {
        case RangeType::sprtRectangle:
            // For a rectangle rangeParam2 is the extent along x and rangeParam1 the one along z;
            // the height stays 1.
            scale = {spell.rangeParam2 / 100.0f, 1, size};
            return AlertCom::Effect_Rectangle;
        case RangeType::sprtCircle:
            return AlertCom::Effect_Circle;
        case RangeType::sprtSector: {
            // Angles come as 8192 units a turn: 2048 gives 90 degrees, which is past 75 but within
            // 115 and so picks the third marker. The product is taken in 64 bits so that a large
            // table value can't overflow.
            const float angle = static_cast<float>(int64_t(spell.rangeParam2) * 360) / 8192;
            for (const auto& sector : sectors) {
                if (angle <= sector.degrees) return sector.effect;
            }
            return AlertCom::Effect_Sector_6;
        }
        default:
            return 0;
    }
}

// Answers only whom the spell is aimed at; that it also hurts enemies is tested apart by
// ShowAlert. A spell locked on its caster must have the caster as its target relationship, the
// other accepted locks an enemy.
bool IsAimedAtEnemies(const VoskStaticDataSpellEle& spell) {
    switch (spell.lockType) {
        case LockType::spltCaster:
            return spell.targetRelationship == TargetRelationship::sptrtCaster;
        case LockType::spltCharacter:
        case LockType::spltDirection:
        case LockType::spltPos:
            return spell.targetRelationship == TargetRelationship::sptrtEnemy;
        default:
            return false;
    }
}

// Away from whoever has struck him, as hard as the blow says.
void ThrowAsRagdoll(AnimatorHelper& helper, const ActorProxy& proxy, const SkillXContext* blow) {
    auto* body = helper.Owner()->GetComponentInChildren<engine::RigidBody>();
    // Without a rigid body on the ragdoll layer nothing is thrown, and the usual death goes on.
    if (!body || body->Owner()->Layer() != ragdollLayer) return;
    const EnvVar& env = game::Env();
    engine::Vec2 push = blow ? blow->deadForce : engine::Vec2(0);
    // The defaults replace the force only when both parts are zero: a blow of (0, 5) keeps its own
    // values and just lifts the body.
    if (push == engine::Vec2(0)) push = {env.deadHorizontalForce, env.deadUpForce};
    engine::Vec3 force{0, push.y, 0};
    const ActorProxy* sponsor = blow ? EntityManager::Instance()->FindActorProxy(blow->SponsorId()) : nullptr;
    if (sponsor) {
        const engine::Vec3 way = proxy.GetTransform()->Position() - sponsor->GetTransform()->Position();
        // x is the strength along the line from the striker to the body, y the lift. If the
        // striker can't be found, only the lift is left.
        force += engine::Normalized(way) * push.x;
    }
    // The ragdoll is switched on before the impulse is given, so that the push meets a body
    // already in that state.
    helper.OnRagdoll();
    body->AddForce(force, engine::ForceKind::Impulse);
}

}  // namespace

void Npc::OnDie(bool dirty) {
    Actor::OnDie(dirty);
    if (hasDeadForm) {
        LogMgr::LogWarning("npc dead form not implement");
    } else {
        animCom->OnDie(dirty);
    }
    // A body that has burst leaves nothing to capture, so its trigger stays off.
    if (captureable && !bodyCrushed) captureTriggerCom->SetActive(true);
}

// One that had burst has no body left.
void Npc::OnRelive() {
    Actor::OnRelive();
    effectCom->DeleteEffect(effectCapturable);
    // OnDieBodyCrush has cleared the model, so it has to be built again; the exchange makes that
    // happen once for each burst.
    if (std::exchange(bodyCrushed, false)) RefreshAppearance();
}

void Npc::OnAfterDie() {
    // Drops wait until the death is over instead of appearing with the blow.
    DropItem();
}

void Npc::OnSkillDie(SkillXContext* skillCtx) {
    const EnvVar& env = game::Env();
    EntityManager* manager = EntityManager::Instance();
    // The duration used unless the burst or the animation of a dungeon boss gives another one
    // below.
    dieDuration = 2;
    const bool isDungeonBoss =
        detailData && LevelManager::Instance()->IsDungeonBoss(detailData->npc_template_id);
    if (npcType == NPC_TYPE::BOSS) manager->OnBossEvent(UID, static_cast<int>(BossEventType::Die));

    ::AnimatorHelper* helper = AnimatorHelper();
    // Bosses, burst bodies and those that can be caught stay where they are, as does an NPC
    // without a model.
    const bool canFall = npcType != NPC_TYPE::BOSS && !bodyCrushed && !CanLockInDead() && helper && proxy;
    // The rate is a chance from 0 to 1: 0.3 throws about three in ten. It is tested against 0
    // first because the random number can be 0 itself, which would pass the comparison at a rate
    // of 0.
    if (canFall && env.DeadRagdollRate > 0 && engine::Random::Get().Range(0.0f, 1.0f) <= env.DeadRagdollRate)
        ThrowAsRagdoll(*helper, *proxy, skillCtx);

    // Has to be read before Actor::OnSkillDie: a dead NPC counts as empty, so afterwards it might
    // no longer show whether there was bati to break.
    const bool wasEmpty = IsSpEmptyState();
    const PoolRef<Npc> self(this);
    Actor::OnSkillDie(skillCtx);
    if (!self) return;  // the scripts hear of it, and may have it disappear at once
    if (!wasEmpty) appModCom->ChangeBati(this, true, engine::zero3);
    OnDieEffect();
    if (bodyCrushed) {
        OnDieBodyCrush();
        dieDuration = env.RegdollDeathFinishTime;
    } else {
        if (CanLockInDead()) manager->ShowEffect(UID, effectCapturable);
        const engine::Animator* animator = helper ? helper->Animator() : nullptr;
        if (isDungeonBoss && animator && animator->IsEnabled()) {
            const engine::AnimatorStateInfo state = animator->CurrentState(0);
            // The length is taken only if the animator is already in its death state; in another
            // state it would be the length of the wrong animation, and the default stays.
            if (state.nameHash == engine::AnimatorHash("death")) dieDuration = state.length;
        }
    }
    // Comes last, when dieDuration has its final value.
    if (isDungeonBoss) game::CallFight("OnDungeonBossDie", dieDuration);
}

void Npc::OnDieEffect() {
    if (deadEffect) {
        EffectManager::Instance()->CreateEffectWithoutSkill(deadEffect->GetDeathEffect(), UID, UID);
    }
}

void Npc::OnDieBodyCrush() {
    // The clearing is forced, so a boss that was announced also reports that it has disappeared.
    ClearAppearance(true);
    EffectManager* effects = EffectManager::Instance();
    if (deadEffect) {
        effects->CreateEffectWithoutSkill(deadEffect->GetExplodeEffect(), UID, 0);
    } else {
        effects->CreateEffectWithoutSkill(effectCrushed, UID, 0);
    }
}

void Npc::OnServerDead() {
    if (detailData && LevelManager::Instance()->IsDungeonBoss(detailData->npc_template_id)) {
        game::CallFight("OnDungeonBossDeadServer");
    }
}

// --- Warnings

void Npc::ShowAlert(const VoskStaticDataSpellEle* spell, float time, uint32_t target_id, int, int) {
    // Old warnings go before any check, so a spell that shows none still ends the one before it.
    HideAlert();
    if (npcType != NPC_TYPE::ELITE_MONSTER && npcType != NPC_TYPE::BOSS) return;
    if (spell->maxTargetCount < 1) {
        LogMgr::LogAlertFormat("Boss 技能{0} MaxTargetCount<1", spell->Id);
        return;
    }
    const auto explain = [&](std::string_view format) {
        LogMgr::LogAlertFormat(format, spell->Id, static_cast<int>(spell->effectRelationship),
                               static_cast<int>(spell->lockType),
                               static_cast<int>(spell->targetRelationship));
    };
    const bool hurtsEnemies = spell->effectRelationship == EffectRelationship::spertEnemy;
    // A spell with a single target marks that target instead of the ground, and only if it hurts
    // an enemy it is locked on.
    if (spell->maxTargetCount == 1) {
        if (!hurtsEnemies || spell->lockType != LockType::spltCharacter ||
            spell->targetRelationship != TargetRelationship::sptrtEnemy) {
            return explain("Boss 技能{0}条件不满足，不显示锁定效果: effectR {1}, lockType {2}, targetR {3}");
        }
        Actor* target = EntityManager::Instance()->FindActor(target_id);
        if (!target) return;
        // The alert sits on the target but carries this NPC's UID, by which HideAlert finds it
        // again.
        target->AlertCom()->AddAlert(UID, ::AlertCom::Effect_Lock, engine::one3, 1);
        lockAlertTargetUid = target_id;
        return;
    }
    engine::Vec3 scale;
    // The scale is filled only when AreaMarker runs. In the other case the marker is 0 and the
    // method returns before either is used.
    const int marker = hurtsEnemies ? AreaMarker(*spell, scale) : 0;
    if (hurtsEnemies && !marker) {
        LogMgr::LogAlertFormat("Boss 技能{0}条件不满足，不显示预警效果: RangeType {1}", spell->Id,
                               static_cast<int>(spell->rangeType));
        return;
    }
    if (!hurtsEnemies || !IsAimedAtEnemies(*spell)) {
        return explain("Boss 技能{0}条件不满足，不显示预警效果: effectR {1}, lockType {2}, targetR {3}");
    }
    alertCom->AddAlert(UID, marker, scale, time);
}

void Npc::HideAlert() {
    // The exchange forgets the target at once, so a repeated call doesn't look for it again. The
    // ground marker is removed in either case.
    if (const uint32_t locked = std::exchange(lockAlertTargetUid, 0)) {
        if (Actor* target = EntityManager::Instance()->FindActor(locked))
            target->AlertCom()->RemoveAlert(UID);
    }
    alertCom->RemoveAlert(UID);
}
