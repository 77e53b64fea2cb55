/*
 * Answers whether, from where and how the player interacts with NPCs and doodads, and shows the
 * marker on a locked target. Table rows and the entity's state settle most questions; the fight
 * scripts are asked for readiness and told of talks, captures and target changes. Doodads are
 * instead operated by the controlled actor. The one shared state is the count of marker loads
 * under way, which Warmup raises and IsWarmupFinished reads.
 */
#include "entity/strategies/interact_strategy.h"

#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "data/schema/npcs.h"
#include "data/schema/spells.h"
#include "effects/base_effect.h"
#include "entity/model/doodad.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "resources/pool_asset_manager.h"
#include "ui/ui_manager.h"
#include "world/game.h"

namespace {

// NPCs with this monsterType get no marker when they are locked.
constexpr int unmarkedMonster = 6000;
int warmupCount = 0;

const SEffectItem* MarkerOf(int id) {
    const auto* row = game::Row(&VoskStaticDataCenter::effectXXXTable, id);
    return row ? row->effectItem.Get() : nullptr;
}

void StopMoving() {
    Actor* controlled = game::Controlled();
    if (controlled && controlled->IsActiveMoving()) controlled->ForceStopCurrentCommand();
}

// No answer from the scripts counts as a no.
bool CanAiOperate(uint32_t uid) {
    const auto answer = game::CallFight("IsAiCanOperationThis", uid);
    return !answer.empty() && answer[0].As<bool>();
}

}  // namespace

// Death is tested first, so a dead entity has the capture range even for a mounted player.
float InteractStrategy::DefaultInteractRange(Entity* entity) {
    const EnvVar& env = game::Env();
    if (entity->IsDeadByServer()) return env.CaptureTriggerRange;
    MainRole* player = game::PlayerRole();
    return player && player->HasMount() ? env.NpcInteractionRange : env.DefaultInteractRange;
}

void InteractStrategy::SetTargetShow(Entity*, bool) {
    LogMgr::LogWarning("set target show: not implement");
}

void InteractStrategyActor::Interact(Entity*) {
    StopMoving();
    LogMgr::LogWarning("npc interact not implement");
}

// The entity must be an Actor, as the cast is unchecked. Without a proxy no marker is drawn, but
// the scripts still hear of the target.
void InteractStrategyActor::SetTargetShow(Entity* entity, bool flag) {
    auto* actor = static_cast<Actor*>(entity);
    const SEffectItem* friendly = MarkerOf(FriendVfxId);
    const SEffectItem* hostile = MarkerOf(MonsterVfxId);
    if (ActorProxy* body = actor->Proxy()) {
        // Both markers go, whichever was shown, because the actor may have changed sides since. So
        // at most one is left afterwards, and a repeated call doesn't stack them.
        body->DeleteEffect(friendly);
        body->DeleteEffect(hostile);
        const auto* npc = dynamic_cast<Npc*>(actor);
        if (flag && !actor->IsDead() && !(npc && npc->monsterType == unmarkedMonster)) {
            // A radius of 0.5 gives a scale of 0.32, and a radius of 1 gives 0.64.
            const engine::Vec3 scale(0.32f * body->radius / 0.5f);  // the marker is made for a radius of 0.5
            body->AddEffect(
                actor, actor->IsFriend() ? friendly : hostile,
                [scale](BaseEffect* effect) {
                    // The scale goes on the first child, not on the effect's root. An effect that
                    // is missing or has no children is left alone.
                    const engine::SceneObject* object = effect ? effect->gameObject() : nullptr;
                    if (object && !object->Children().empty()) {
                        object->Children()[0]->GetTransform()->SetLocalScale(scale);
                    }
                },
                true);
        }
    }
    game::CallFight("SetTargetAndShow", flag, entity->UID);
}

// Loads the hostile marker's prefab and hands the object straight back to the pool manager. With
// no marker or an empty path the count stays 0, so the warm-up is finished at once.
void InteractStrategyActor::Warmup() {
    warmupCount = 0;
    const SEffectItem* marker = MarkerOf(MonsterVfxId);
    if (!marker || marker->prefabPath.empty()) return;
    ++warmupCount;
    PoolAssetManager::Instance()->Load(marker->prefabPath,
                                       [path = marker->prefabPath](bool, engine::SceneObject* object) {
                                           if (object) PoolAssetManager::Instance()->Unload(path, object);
                                           // Counted down after a failed load as well, or the
                                           // warm-up would never finish.
                                           --warmupCount;
                                       });
}

bool InteractStrategyActor::IsWarmupFinished() {
    return warmupCount <= 0;
}

// --- NPCs

bool InteractStrategyNpc::CanInteract(Entity* entity, bool isTouch) {
    const auto* npc = static_cast<Npc*>(entity);
    // For an NPC that can be locked in death this alone decides, whatever its type: yes, but not
    // by touch.
    if (npc->CanLockInDead()) return !isTouch;
    return npc->npcType == NPC_TYPE::NPC && !npc->IsDeadByServer();
}

void InteractStrategyNpc::Interact(Entity* entity) {
    StopMoving();
    const auto* npc = static_cast<Npc*>(entity);
    // An open dialogue window blocks a second talk request. What remains is a capture, and that
    // only for an NPC that can be locked in death.
    if (npc->IsDeadByServer() || UIManager::Instance()->IsOpen("DialogueWindow")) {
        if (npc->CanLockInDead()) game::CallFight("TriggerCapture", entity->UID);
    } else {
        game::CallFight("SendInteractNpc", entity->UID);
    }
}

bool InteractStrategyNpc::IsInteractReady(Entity* entity) {
    if (!entity->IsDeadByServer()) return InteractStrategyActor::IsInteractReady(entity);
    return static_cast<Npc*>(entity)->CanLockInDead() && CanAiOperate(entity->UID);
}

// --- Doodads

bool InteractStrategyDoodad::CanInteract(Entity* entity, bool isTouch) {
    return !isTouch && !entity->IsDead();
}

float InteractStrategyDoodad::InteractRange(Entity* entity) {
    const auto* row = static_cast<Doodad*>(entity)->DoodadEle();
    return row ? row->radius : DefaultInteractRange(entity);
}

void InteractStrategyDoodad::Interact(Entity* entity) {
    const auto* row = static_cast<Doodad*>(entity)->DoodadEle();
    // The reaction is passed on only for a doodad without operation time whose secondType isn't 1.
    // With operationTime 0 and secondType 2 it goes along; with operationTime 3 the doodad is
    // still operated, but with null.
    const bool reacts = row && row->operationTime <= 0 && row->secondType != 1;
    if (Actor* controlled = game::Controlled()) {
        controlled->OperateDoodad(entity->UID, reacts ? row->react.Get() : nullptr);
    }
}

bool InteractStrategyDoodad::IsInteractReady(Entity* entity) {
    return CanAiOperate(entity->UID);
}
