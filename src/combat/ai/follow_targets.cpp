/*
 * Drives two composite goals that keep replacing their front subgoal: a march that walks to a
 * point and fights on the way, and a member following the team's leader. Each Update first runs
 * the subgoals, then looks at the type of the front one to decide whether to go on, swap it or
 * choose anew. The march starts itself again whenever its subgoals finish or fail, and completes
 * when the level changes. The follower goes back to CheckActivation when nothing is left to do,
 * and there picks a jump, a walk or a fight from the leader's scene and position.
 */
#include "combat/ai/follow_targets.h"

#include "combat/ai/ai_manager_x.h"
#include "combat/ai/move_targets.h"
#include "combat/ai/place_beside.h"
#include "combat/quests/team_manager.h"
#include "combat/skills/skill_monitor.h"
#include "core/log.h"
#include "data/schema/maps.h"
#include "engine/base/random.h"
#include "engine/base/time.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::Time;
using engine::Vec3;

namespace {

constexpr float checkInterval = 0.1f;
constexpr float MaxDistanceBetweenLeader = 4;  // metres
constexpr float BesideLeader = 2;

TeamManager& Team() {
    return *TeamManager::Instance();
}

void Tell(std::string_view text) {
    game::CallFight("ShowTips", text);
}

}  // namespace

// --- Marching

bool AITarget_March::CheckIfReach() const {
    // A zero destination means that there is none, so the march counts as arrived and fights where
    // he stands.
    return destination == Vec3(0) || IsOwnerNear(destination, game::Env().FixedInteractRange);
}

void AITarget_March::Activate() {
    AITarget::Activate();
    sceneIdWhenActivate = LevelManager::Instance()->CurSceneTempId;
    // Forgetting the last approach lets the next enemy be walked to even if he stands where the
    // former one did.
    approached.reset();
    if (CheckIfReach()) {
        // A fight in front that merely found nobody is tried again instead of having a second one
        // pushed onto it.
        if (!AITarget_AutoBattle::TryAgain(Front())) Push<AITarget_AutoBattle>(battleMode, templateId);
    } else {
        Push<AITarget_MoveTo>(destination, AbortType::None, 0, maxRange);
    }
}

AITarget::Status AITarget_March::Update() {
    ActivateIfInactive();
    if (LevelManager::Instance()->CurSceneTempId != sceneIdWhenActivate) return status = Status::completed;
    status = UpdateTargets();
    // Neither an arrival nor a failed walk ends the march: Activate chooses between fighting and
    // walking again.
    if (isComplete() || hasFailed()) Activate();
    if (!isActive()) return status;
    if (auto* battle = dynamic_cast<AITarget_AutoBattle*>(Front())) {
        WatchBattle(*battle);
    } else if (dynamic_cast<AITarget_MoveTo*>(Front())) {
        // The rest time belongs to one fight and mustn't carry over into the next.
        recheckTimer = 0;
        if (marchMode != MarchMode::NeverAttack) LookForEnemy();
    }
    return status;
}

void AITarget_March::LookForEnemy() {
    EntityManager& entities = *EntityManager::Instance();
    const float range = SkillMonitor::Instance()->maxInteractRange;
    const Actor* enemy = entities.FindEnemyRoleNearBy(range);
    if (!enemy && battleMode != BattleMode::Explicit) {
        // A hostile player is preferred; NPCs are searched only if none is near. The template
        // narrows the search in Npc mode alone, and 0 is passed otherwise.
        enemy = entities.FindEnemyNpcNearby(battleMode == BattleMode::Npc ? templateId : 0, range, false);
    }
    if (!enemy || !enemy->Proxy()) return;
    const Vec3 place = enemy->Proxy()->GetTransform()->Position();
    // At the destination he fights without walking up first, as he does once the enemy is within
    // 2.5.
    if (CheckIfReach() || IsOwnerNear(place, 2.5f)) {
        RemoveAllTargets();
        Push<AITarget_AutoBattle>(battleMode, templateId);
    } else if (!approached || engine::HorizontalDistance(*approached, place) > 1) {
        // Remembering the place keeps this from pushing a new walk on every update; the enemy must
        // have moved more than 1 away from it first.
        approached = place;
        Push<AITarget_MoveTo>(place, AbortType::None, 0, 2);
    }
}

void AITarget_March::WatchBattle(AITarget_AutoBattle& battle) {
    // Any moment of fighting sets the timer back to 0, so only a full second of unbroken rest
    // counts.
    recheckTimer = battle.IsBattleIdle() ? recheckTimer + Time::Delta() : 0;
    if (recheckTimer < 1) return;
    recheckTimer = 0;
    if (CheckIfReach()) return;
    // The resting fight is marked to end, and Activate then pushes the walk onwards. At the
    // destination neither happens and the fight stays.
    battle.needStop = true;
    Activate();
}

// --- After the leader

bool AITarget_FollowLeader::IsLeaderAttacking() const {
    // A time of 0 means that no attack is known; otherwise the last one must be at most a second
    // old.
    const float last = Team().LeaderLastAttackTime();
    return last > 0 && Time::Now() - last <= 1;
}

bool AITarget_FollowLeader::IsLeaderAround(float range) const {
    const Vec3 place = Team().GetLeaderPos();
    // A zero position means that it is unknown, which counts as not around.
    return place != Vec3(0) && IsOwnerNear(place, range);
}

bool AITarget_FollowLeader::IsLeaderInScene() const {
    const LevelManager* levels = LevelManager::Instance();
    const int scene = Team().GetLeaderSceneId();
    const auto* map = game::Row(&VoskStaticDataCenter::mapTable, scene);
    // Maps of this type run in several lines, so the same map isn't enough: the line must match as
    // well.
    const bool isOtherLine = map && map->sceneType == ENUM_SCENE_TYPE::estLine &&
                             levels->CurSceneId != Team().GetLeaderSceneSubId();
    return scene == levels->CurSceneTempId && !isOtherLine;
}

// Against bosses and elites he fights the very one that the leader attacks; for other monsters any
// of the same kind will do. If the target isn't a known NPC, nothing is pushed and a later look
// tries again.
void AITarget_FollowLeader::HelpLeader() {
    const uint32_t target = Team().LeaderLastTarget();
    auto* npc = target ? dynamic_cast<Npc*>(EntityManager::Instance()->FindActor(target)) : nullptr;
    if (!npc || !npc->DetailData()) return;
    const NPC_TYPE type = npc->npcType;
    if (type == NPC_TYPE::BOSS || type == NPC_TYPE::ELITE_MONSTER || type == NPC_TYPE::NEW_ELITE_MONSTER) {
        SkillMonitor::Instance()->LockTarget(npc);
        Push<AITarget_AutoBattle>(BattleMode::Explicit, 0);
    } else {
        Push<AITarget_AutoBattle>(BattleMode::Npc, npc->DetailData()->npc_template_id);
    }
}

void AITarget_FollowLeader::Activate() {
    AITarget::Activate();
    elapsed = 0;
    CheckActivation();
    game::CallFight("UpdateFollowingState", true);
    AIManagerX::Instance()->ShowAutoTip(true, this);
}

void AITarget_FollowLeader::Terminate() {
    AIManagerX::Instance()->ShowAutoTip(false, this);
    game::CallFight("UpdateFollowingState", false);
    AITarget_Composite::Terminate();
}

// Chooses the next subgoal when there is none. Being in the leader's scene comes first; otherwise
// the map's FollowJump decides: 0 lets everybody jump, 2 only members of the leader's guild, and 1
// nobody.
void AITarget_FollowLeader::CheckActivation() {
    if (!Team().IsTeamLeaderAvailable() || !owner) return;
    const int scene = Team().GetLeaderSceneId(), line = Team().GetLeaderSceneSubId();
    const auto* map = game::Row(&VoskStaticDataCenter::mapTable, scene);
    const int followJump = map ? map->FollowJump : 0;
    if (IsLeaderInScene()) return FollowInScene(followJump);
    if (!map) return;  // not reported yet
    const bool maySeeIt = followJump == 2 && Team().CheckSameGuild(owner->UID, Team().GetLeaderId());
    if (followJump == 0 || maySeeIt) {
        Push<AITarget_JumpScene>(scene, line);
    } else if (followJump == 1 || followJump == 2) {
        Tell("无法前往队长所在场景");
    } else {
        LogMgr::LogWarningFormat("目标地图{0} FollowJump配置出错 {1}，无法跳地图", scene, followJump);
    }
}

void AITarget_FollowLeader::FollowInScene(int followJump) {
    if (followJump == 2) {
        if (Team().CheckSameGuild(owner->UID, Team().GetLeaderId())) return;
    } else if (IsLeaderAround(MaxDistanceBetweenLeader)) {
        // Within 4 he either helps or stays put without a subgoal, and Update asks again at the
        // next look.
        if (IsLeaderAttacking()) HelpLeader();
        return;
    } else if (const Vec3 place = Team().GetLeaderPos(); place != Vec3(0)) {
        return Push<AITarget_MoveTo>(PlaceBeside(*owner.Get(), place, BesideLeader), AbortType::None, 0);
    }
    Tell("无法到达队长位置");
    Fail();
}

AITarget::Status AITarget_FollowLeader::Update() {
    ActivateIfInactive();
    if (hasFailed()) return status;
    status = UpdateTargets();
    elapsed += Time::Delta();
    // A failed fight doesn't fail the following; other failed subgoals do.
    if (hasFailed()) {
        // Nobody is left to fight.
        if (dynamic_cast<AITarget_AutoBattle*>(Front())) return status = Status::active;
        if (dynamic_cast<AITarget_JumpScene*>(Front())) Tell("无法前往队长所在场景");
        return status;
    }
    const bool isAlone = isComplete();
    // Having no subgoal left is normal here, so the goal stays active and waits for the next look.
    if (isAlone) status = Status::active;
    if (elapsed <= checkInterval) return status;
    elapsed = 0;
    if (isAlone) {
        CheckActivation();
    } else if (auto* battle = dynamic_cast<AITarget_AutoBattle*>(Front())) {
        // The present fight is still finished; the flag only keeps him from starting another.
        if (!IsLeaderAttacking()) battle->needStop = true;
    } else if (auto* move = dynamic_cast<AITarget_MoveTo*>(Front())) {
        const Vec3 place = Team().GetLeaderPos();
        // Where he is in another scene says nothing here. And not all members stop at the same distance.
        if (!IsLeaderInScene() ||
            IsLeaderAround(engine::Random::Get().Range(2.0f, MaxDistanceBetweenLeader))) {
            // The limit is drawn anew at each look: at a distance of 3, a draw of 3.4 ends the
            // walk and one of 2.6 lets it go on. A new walk begins only beyond 4, so he doesn't
            // start and stop at every small step of the leader.
            RemoveAllTargets();
        } else if (place != Vec3(0)) {
            // The walk is steered after the moving leader instead of being replaced. With an
            // unknown position it keeps its old destination.
            move->UpdateDestination(PlaceBeside(*owner.Get(), place, BesideLeader));
        }
    }
    return status;
}
