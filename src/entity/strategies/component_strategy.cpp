/*
 * Fills an entity with what the static tables say about its kind. Each OnStaticDataAssigned casts
 * the entity, puts its proxy on the creature layer and, for roles, NPCs and pets, has the friend
 * state worked out. Roles, NPCs and doodads then take values from their table row; a missing row
 * is logged, and what depends on it is skipped. The casts are unchecked, so the caller must pair
 * each strategy with its own kind of entity.
 */
#include "entity/strategies/component_strategy.h"

#include "appearance/animation/animator_state_com.h"
#include "combat/skills/skill_monitor.h"
#include "combat/timeline/timeline_assets.h"
#include "core/game_const.h"
#include "core/log.h"
#include "data/schema/characters.h"
#include "data/schema/npcs.h"
#include "effects/parts/death_effect_config.h"
#include "engine/animation/animator.h"
#include "entity/components/operation_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/doodad.h"
#include "entity/model/npc.h"
#include "entity/model/role.h"
#include "entity/proxies/entity_proxy.h"
#include "entity/strategies/friend_strategy.h"
#include "world/game.h"

namespace {

// Takes the PK mode of this moment; a later change of mode needs another update.
void AssignFriendState(Actor& actor) {
    if (FriendStrategy* strategy = actor.FriendStrategy()) {
        strategy->UpdateFriendState(&actor, SkillMonitor::Instance()->PKMode);
    } else {
        LogMgr::LogAlert("friend strategy is null!");
    }
}

// How far above its feet the camera looks at a role.
float LookAtHeight(Role& role, const VoskStaticDataClassEle& row) {
    // A transformation goes before a mount: a role with both gets the height of the NPC it has
    // turned into, or its own standing height if that NPC is unknown.
    if (role.IsTransforming()) {
        const int npcId = role.TransformNpcId();
        if (const auto* npc = game::Row(&VoskStaticDataCenter::npcTable, npcId)) return npc->height;
        LogMgr::ErrorParam(LogMgr::Character, "NPC.UID not found {0}", npcId);
        return row.cameraLookAtOffsetStand;
    }
    if (!role.HasMount()) return row.cameraLookAtOffsetStand;
    // The details can't be null here, since the caller returns before this call if they are.
    const int mountId = role.DetailData()->mount_monster_id;
    const auto* mount = game::Row(&VoskStaticDataCenter::mountTable, mountId);
    if (!mount) LogMgr::ErrorParam(LogMgr::Character, "mountEle == null, id={0}", mountId);
    // The mount adds to the sitting height: 1.2 with a mount offset of 0.5 gives 1.7. An unknown
    // mount adds nothing.
    return row.cameraLookAtOffsetSit + (mount ? mount->cameraLookAtOffset : 0);
}

}  // namespace

// Does nothing for an entity that has no proxy.
void ComponentStrategy::AssignLayer(EntityProxy* proxy, int layer) {
    if (proxy) proxy->Owner()->SetLayer(layer);
}

void ComponentStrategyRole::OnStaticDataAssigned(Entity* entity) {
    auto* role = static_cast<Role*>(entity);
    AssignLayer(role->EntityProxy(), GameConst::Layers::Creature);
    AssignFriendState(*role);
    // Layer and friend state are set by now, even for a role without details; the camera height
    // and soul level are not.
    if (!role->DetailData()) {
        LogMgr::ErrorParam(LogMgr::Character, "detail is null");
        return;
    }
    const int classId = role->DetailData()->role_class;
    if (const auto* row = game::Row(&VoskStaticDataCenter::classTable, classId)) {
        role->SetCameraLookAtOffset({0, LookAtHeight(*role, *row), 0});
    } else {
        LogMgr::ErrorParam(LogMgr::Character, "role class not found {0}", classId);
    }
    // Reached even when the class row is missing, which costs the role only its camera height.
    role->SetSoulLevel(0);
}

void ComponentStrategyNpc::OnStaticDataAssigned(Entity* entity) {
    auto* npc = static_cast<Npc*>(entity);
    // Missing details become id 0 and go through the same lookup as any other id.
    const int id = npc->DetailData() ? npc->DetailData()->npc_template_id : 0;
    const VoskStaticDataNPC* row = game::Row(&VoskStaticDataCenter::npcTable, id);
    // Returns before anything is changed, so an NPC without a row keeps its layer and its previous
    // values.
    if (!row) {
        LogMgr::ErrorParam(LogMgr::Character, "npc data not find: {0}", id);
        return;
    }
    AssignLayer(npc->EntityProxy(), GameConst::Layers::Creature);
    npc->npcType = static_cast<NPC_TYPE>(row->npcType);
    npc->bornAction = row->bornAction;
    npc->spawnAction = row->spawnAction.Get();
    npc->forceId = row->forceId;
    npc->monsterType = row->monsterType;
    npc->bigBati = row->bigBati;
    npc->smallBati = row->smallBati;
    npc->npcClassType = row->npcClassType;
    // Several columns hold ids or numbers of which only the sign matters here: any positive one
    // turns the flag on.
    npc->soulCatchable = row->auraOnTransform > 0;
    npc->BossView = row->bossView;
    npc->isShowInMap = row->firstType == 1;
    npc->deadEffect = row->deadEffect.Get();
    npc->npcGuildID = row->npcGuildID;
    npc->captureable = row->captureID > 0;
    npc->needTweenRotate = row->needTweenRotate > 0;
    npc->hasDeadForm = !row->deadAppearanceId.empty();
    // Comes after the fields above, so whatever the friend strategy reads of them belongs to this
    // row and not to an earlier use of the entity.
    AssignFriendState(*npc);
    npc->SetSoulLevel(row->soulLevel);
    if (row->noSelect == 1) npc->OperationCom()->AddCtrlFlag(CHAR_CONTROL_FLAG::ccfNoSelected, false);
    // Null for an NPC that has no row in this table.
    npc->questStateInfo = game::Row(&VoskStaticDataCenter::npcQuestStateTable, id);

    // Bound to this use of the entity, and equal for a second assignment, which then changes nothing.
    AnimatorStateCom* states = npc->AnimStateCom();
    // Only a boss reports the end of its death state. The empty first callback is the one for
    // entering, as the spawn pair below shows.
    if (npc->npcType == NPC_TYPE::BOSS) {
        states->RegisterCallback(engine::AnimatorHash("death"), {},
                                 PoolCallback<void(int)>(npc, &Npc::OnDeathStateLeft));
    }
    states->RegisterCallback(engine::AnimatorHash("spawn"),
                             PoolCallback<void(int)>(npc, &Npc::OnSpawnStateEntered),
                             PoolCallback<void(int)>(npc, &Npc::OnSpawnStateLeft));
}

// Needs no table row, and uses only what every Actor has, so the cast goes no further than that.
void ComponentStrategyPet::OnStaticDataAssigned(Entity* entity) {
    auto* pet = static_cast<Actor*>(entity);
    AssignLayer(pet->EntityProxy(), GameConst::Layers::Creature);
    AssignFriendState(*pet);
}

void ComponentStrategyDoodad::OnStaticDataAssigned(Entity* entity) {
    auto* doodad = static_cast<Doodad*>(entity);
    const int id = doodad->AppearData() ? doodad->AppearData()->doodad_template_id : 0;
    const auto* row = game::Row(&VoskStaticDataCenter::doodadTable, id);
    if (!row) LogMgr::ErrorParam(LogMgr::Character, "doodad data not find: {0}", id);
    // Set before the check for the row, so a doodad unknown to the table still gets its layer.
    AssignLayer(doodad->EntityProxy(), GameConst::Layers::Creature);
    if (!row) return;
    // Only the value 1 adds a flag. The two are independent, so a doodad can be both invisible and
    // impossible to select.
    if (row->invisible == 1) doodad->OperationCom()->AddCtrlFlag(CHAR_CONTROL_FLAG::ccfInvisible, false);
    if (row->noSelect == 1) doodad->OperationCom()->AddCtrlFlag(CHAR_CONTROL_FLAG::ccfNoSelected, false);
}
