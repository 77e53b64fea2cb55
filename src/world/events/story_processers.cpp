/*
 * Carries out the events that reach into other systems: departures, quest points, layers,
 * cutscenes and local NPCs. In general OnInit builds what the event needs, OnEnter and OnLeave
 * show it or pass the news on, and OnDestroy gives it back. Some only pass the area's ids to the
 * fight side or the level manager and hold nothing. Effects come through a callback that may
 * outlast its processor, so departures share a pointer with it that is cleared at the end.
 */
#include "world/events/story_processers.h"

#include "appearance/animation/animator_helper_com.h"
#include "appearance/dress/dress_actor.h"
#include "appearance/dress/dress_actor_manager.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "combat/timeline/timeline_assets.h"
#include "core/game_const.h"
#include "cutscene/cut_scene_control.h"
#include "data/schema/quests.h"
#include "data/schema/spells.h"
#include "data/schema/teleports.h"
#include "data/tables/teleport.h"
#include "effects/base_effect.h"
#include "effects/effect_manager.h"
#include "engine/scene/template.h"
#include "entity/manager/entity_manager.h"
#include "resources/pool_asset_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

// Keeps its size in the world whatever the area's scale.
void KeepWorldScale(engine::Transform& transform, const MapBlockEventArea& area) {
    // Works for a direct child with no scaling parent between. An area scaled (2, 0.5, 0) gives
    // the child (0.5, 2, 1): the first two cancel out, and a zero, which has no inverse, is
    // replaced by 1.
    const engine::Vec3 scale = area.GetTransform()->LossyScale();
    const auto inverse = [](float value) { return value != 0 ? 1 / value : 1; };
    transform.SetLocalScale({inverse(scale.x), inverse(scale.y), inverse(scale.z)});
}

}  // namespace

// --- Ways out

LocalEventDepartureProcesser::~LocalEventDepartureProcesser() {
    *self_ = nullptr;
}

// Both effects are looked up and checked before either is loaded, so a missing row or item leaves
// the area with none. Entering and leaving are still passed on then.
void LocalEventDepartureProcesser::OnInit(const EventAreaInfo& info) {
    const auto* row = game::Row(&VoskStaticDataCenter::teleportTable, info.eventId);
    if (!row) return;
    const auto* outer = game::Row(&VoskStaticDataCenter::effectXXXTable, row->VFXID);
    const auto* inner = game::Row(&VoskStaticDataCenter::effectXXXTable, row->TVFXID);
    // One of them alone would go off with whoever leaves.
    if (!outer || !outer->effectItem || !inner || !inner->effectItem) return;
    LoadEffect(outer->effectItem.Get(), false);
    LoadEffect(inner->effectItem.Get(), true);
}

void LocalEventDepartureProcesser::LoadEffect(const SEffectItem* item, bool isInner) {
    // Captures the shared self_ and not this, so the callback can find out whether the processor
    // is still there.
    const auto place = [self = self_, isInner](BaseEffect* effect) {
        if (!effect) return;
        // The processor has ended meanwhile, and nobody else would take the effect, so it is
        // deleted here.
        if (!*self) return effect->DeleteEffect(true);
        const MapBlockEventArea& area = *(*self)->owner;
        (*self)->effects_.emplace_back(effect);
        engine::SceneObject* object = effect->transform()->Owner();
        // Parented first, because the local rotation and scale set below are relative to the area.
        PoolAssetManager::Instance()->AttachToParent(object, area.Owner(), true);
        object->GetTransform()->SetPosition(area.GetTransform()->Position());
        object->GetTransform()->SetLocalRotation(engine::noRotation);
        KeepWorldScale(*object->GetTransform(), area);
        // The one that shows who stands inside is the last child, whichever comes first.
        if (isInner) {
            object->SetActive(false);
            object->SetAsLastSibling();
        } else {
            object->SetSiblingIndex(0);
        }
    };
    EffectManager::Instance()->OnEffect(item, place, SkillPlayMode::InGame);
}

// Relies on the order that LoadEffect gives the children, with the inner effect last. Any other
// child added to the area's object after it would be switched in its place.
void LocalEventDepartureProcesser::ShowLastChild(bool show) const {
    const auto children = owner->Owner()->Children();
    if (!children.empty()) children.back()->SetActive(show);
}

void LocalEventDepartureProcesser::OnEnter(const EventAreaInfo& info) {
    ShowLastChild(true);
    game::CallFight("DepartureTo", info.eventId, info.paramId1, info.paramId2);
}

void LocalEventDepartureProcesser::OnLeave(const EventAreaInfo& info) {
    ShowLastChild(false);
    game::CallFight("LeaveDeparture", info.eventId, info.paramId1);
}

void LocalEventDepartureProcesser::OnDestroy(const EventAreaInfo&) {
    *self_ = nullptr;
    // self_ is cleared before this, so an effect that arrives now deletes itself instead of
    // joining the list. The exchange empties the list first, so a second call finds nothing to
    // delete.
    for (const PoolRef<BaseEffect>& effect : std::exchange(effects_, {})) {
        if (effect) effect->DeleteEffect(true);
    }
}

// --- Quests and layers

void QuestPointProcesser::OnEnter(const EventAreaInfo& info) {
    game::CallFight("EnterQuestPoint", info.eventId);
}

void LayerDefinedAreaProcesser::OnEnter(const EventAreaInfo& info) {
    // Has to be matched by the call in OnLeave with the same eventId, or the level manager would
    // go on taking the player as inside.
    LevelManager::Instance()->EnterLayerDefinedArea(info.eventId);
}

void LayerDefinedAreaProcesser::OnLeave(const EventAreaInfo& info) {
    LevelManager::Instance()->LeaveLayerDefinedArea(info.eventId);
}

// --- Cutscenes

void CutSceneProcesser::OnInit(const EventAreaInfo& info) {
    // Unlike in the animator events, this count goes down on entering.
    remainCount = info.paramId1;
    const auto* row = game::Row(&VoskStaticDataCenter::movieTable, info.paramStr1);
    if (!row) return;
    // Loaded synchronously, so the cutscene is ready before anyone can enter. A missing row,
    // loader or template leaves it null, and OnEnter then only counts. The loader is held until
    // OnDestroy because the template comes from it.
    assetLoader = Corvel::AssetFileLoader::Load(row->path, {}, Corvel::LoaderMode::Sync);
    const auto source = assetLoader ? assetLoader->Asset<engine::Template>() : nullptr;
    if (source) cutscene = source->Instantiate()->GetComponent<CutSceneControl>();
}

void CutSceneProcesser::OnEnter(const EventAreaInfo& info) {
    // With paramId1 at 1, the first entry loads the actors and leaves 0, and the second returns
    // here unless infinite is set.
    if (remainCount <= 0 && !info.infinite) return;
    if (cutscene) cutscene->ManualLoadActors();
    --remainCount;
}

void CutSceneProcesser::OnDestroy(const EventAreaInfo&) {
    if (const auto loader = std::exchange(assetLoader, nullptr)) loader->Release(true);
    if (cutscene) cutscene->DestroyCutscene(false);
    cutscene = nullptr;
}

// --- People to be seen

void LocalEventDressNPCProcesser::OnInit(const EventAreaInfo& info) {
    LocalEventAnimatorBoolProcesser::OnInit(info);
    // Template of the NPC whose presence hides this one; 0 means that none does, and no search is
    // made.
    mutexNpcTemplateId = info.paramId2;
    SyncNpcData data;
    data.npc_template_id = info.paramId1;
    DressNpc* npc = EntityManager::Instance()->SpawnEntity<DressNpc>();
    actor = npc;
    npc->SetDetailData(data);
    // Made as a child of the area, which KeepWorldScale needs in order to cancel the area's scale.
    engine::SceneObject* object = engine::SceneObject::Create("LocalDressNPC", owner->Owner());
    KeepWorldScale(*object->GetTransform(), *owner);
    object->SetLayer(GameConst::Layers::Actor);
    auto* body = object->AddComponent<DressActorProxy>();
    proxy = body;
    npc->SetProxy(body);
    npc->SPEmpty = false;
    npc->NeedSyncLayer = true;
    // The area's serial id tells this body from those of other areas.
    DressActorManager::Instance()->RegisterProxy(static_cast<int>(owner->SerialId()), body,
                                                 DressActorManager::DressActorUseType::MapBlockEventArea);
}

void LocalEventDressNPCProcesser::OnEnter(const EventAreaInfo& info) {
    LocalEventAnimatorBoolProcesser::OnEnter(info);
    entered = true;
    // Looks for the real NPC first, so that what is shown rests on a fresh answer. CheckMutex
    // updates the view only when that answer is new, hence the call after it for a repeated visit.
    CheckMutex(info);
    ValidateVisibility(info);
}

void LocalEventDressNPCProcesser::OnLeave(const EventAreaInfo& info) {
    // Cleared first, since ValidateVisibility reads it and hides the body only when it is false or
    // the real NPC is near.
    entered = false;
    ValidateVisibility(info);
    LocalEventAnimatorBoolProcesser::OnLeave(info);
}

void LocalEventDressNPCProcesser::OnUpdate(float dt, const EventAreaInfo& info) {
    if (!entered || mutexNpcTemplateId == 0) return;
    checkMutexRemain -= dt;
    if (checkMutexRemain > 0) return;
    // Searches about five times a second instead of at every update. The remainder starts at 0, so
    // the first update inside searches at once.
    checkMutexRemain = 0.2f;
    CheckMutex(info);
}

void LocalEventDressNPCProcesser::CheckMutex(const EventAreaInfo& info) {
    const bool exists = mutexNpcTemplateId != 0 &&
                        EntityManager::Instance()->FindTargetNpcNearby(mutexNpcTemplateId, 32, nullptr);
    // The first check counts as new even if it finds nobody, which equals the initial mutexExist.
    // After that, false followed by false changes nothing, and false followed by true hides the
    // body. The exchange stands on the left of the || so that it runs each time.
    const bool isNew = !std::exchange(mutexChecked, true) || exists != mutexExist;
    mutexExist = exists;
    if (isNew) ValidateVisibility(info);
}

void LocalEventDressNPCProcesser::ValidateVisibility(const EventAreaInfo& info) {
    // Either may be gone: OnDestroy empties actor, and proxy is a reference to a component that
    // can be destroyed with its object.
    if (!proxy || !actor) return;
    if (entered && !mutexExist) {
        proxy->Show();
        actor->AnimCom()->OverrideAction("show-loop", info.paramStr1, true);
    } else {
        proxy->Hide();
    }
}

// The area sends OnLeave before this if somebody is still inside, so the body is hidden while
// actor is still set. Emptying actor makes a second call do nothing.
void LocalEventDressNPCProcesser::OnDestroy(const EventAreaInfo&) {
    if (actor) DressActorManager::Instance()->UnloadEntity(actor->UID);
    actor = {};
}
