/*
 * Carries entity marks through three places: radarElementLoaderList while they load,
 * radarMapEntityElementMap while they are in use, and wastedElementQueue, by template, once their
 * target has gone. A new request takes a waiting mark before it loads another, so instances go
 * back to the pool only in ClearRadarMapElements or CancelLoad. Marks of the level take a simpler
 * road: they are listed at once, get their transform when the load arrives and stay until cleared.
 * They need a bound controller with an elementsRoot beforehand, while entity marks can load
 * without one and move under its root at a later refresh. CustomLateUpdate hands both groups to
 * the controller for placing.
 */
#include "hud/maps/radar_map_manager.h"

#include "core/bind_singleton.h"
#include "core/game_const.h"
#include "core/log.h"
#include "data/schema/windows.h"
#include "engine/base/time.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "hud/maps/radar_map_controller.h"
#include "ui/ui_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

// Which template marks somebody on the radar; empty for those who have no mark.
std::string_view TemplateFor(Actor& actor) {
    // An Npc is decided wholly in the switch, so the last line is reached only by other actors.
    // There a Role gets the enemy mark unless it is a friend; friends get nothing here, as
    // ShowRadarMapTeamMemberElement names their template itself.
    if (const auto* npc = dynamic_cast<const Npc*>(&actor)) {
        switch (npc->npcType) {
            case NPC_TYPE::NPC:
                return npc->isShowInMap ? "RadarMapNeutralElement" : "";
            case NPC_TYPE::MONSTER:
                return "RadarMapEnemyElement";
            case NPC_TYPE::BOSS:
                return "RadarMapBossElement";
            default:
                return "";
        }
    }
    return dynamic_cast<const Role*>(&actor) && !actor.IsFriend() ? "RadarMapEnemyElement" : "";
}

}  // namespace

// Entity marks under another root move to the new controller's root at their next refresh. Nothing
// in this class moves the marks of the level, which keep the root they were loaded for.
void RadarMapManager::BindRadarMapCtrl(RadarMapController* ctrl) {
    radarMapCtrl = ctrl;
}

// --- Of the level

void RadarMapManager::ShowDeparturePointElements() {
    const auto points = LevelManager::Instance()->ListAllDeparturePoints();
    if (!points) return;
    for (const engine::Vec3& point : *points) {
        const auto element = std::make_shared<RadarMapElement>();
        element->pos = point;
        CreateRadarMapStaticElement(element, "RadarMapDepartureElement");
    }
}

void RadarMapManager::ShowSafeAreaPointElements() {
    const std::vector<BoxArea>* areas = LevelManager::Instance()->GetFlaggedAreas();
    if (!areas) return;
    for (const BoxArea& area : *areas) {
        if (area.layer != MapGridLayer::SafeArea) continue;
        const auto element = std::make_shared<RadarMapRectElement>();
        element->InitSize(area.max, area.min);
        CreateRadarMapStaticElement(element, "RadarMapSafeAreaElement");
    }
}

void RadarMapManager::CreateRadarMapStaticElement(const std::shared_ptr<RadarMapElement>& element,
                                                  const std::string& templateName) {
    const auto* row = game::Row(&VoskStaticDataCenter::uiTable, templateName);
    if (!row || !radarMapCtrl || !radarMapCtrl->elementsRoot) {
        return LogMgr::LogError("CreateRadarMapStaticElement no uiData or no radarMapCtrl");
    }
    // Arrival may come after ClearMapStaticElements or after the radar has gone. The shared
    // pointer keeps the element alive until then, and the root is tested again before use.
    const auto arrived = [element, root = radarMapCtrl->elementsRoot](bool, engine::SceneObject* object) {
        if (!object || !root) return;
        object->GetTransform()->SetLocalScale(engine::one3);
        object->SetParent(root->Owner(), false);
        object->SetActive(false);
        element->InitTargetTransform(object->GetTransform());
    };
    mapStaticElements.push_back(element);
    loadRadarMapStaticElementMap.push_back(
        PoolAssetManager::Instance()->LoadAsset(PoolType::UI, row->prefabPath, {this, arrived}));
}

void RadarMapManager::ClearMapStaticElements() {
    // The list is emptied before the first unload, so a call that comes back here meanwhile finds
    // nothing to unload twice.
    for (const PoolAssetLoadStatePtr& request : std::exchange(loadRadarMapStaticElementMap, {})) {
        PoolAssetManager::Instance()->UnloadAsset(request);
    }
    mapStaticElements.clear();
}

// --- Of somebody

void RadarMapManager::ShowRadarMapTeamMemberElement(uint32_t roleUid) {
    const MainRole* player = game::PlayerRole();
    // The player has no mark of his own as a team member. With no player yet, the others still get
    // theirs.
    if (player && player->UID == roleUid) return;
    if (!EntityManager::Instance()->FindActorProxy(roleUid)) {
        return LogMgr::LogAlertFormat("ShowRadarMapElement aim target proxy roleUid {0} is null", roleUid);
    }
    CreateRadarMapElement(roleUid, "RadarMapFriendElement");
}

void RadarMapManager::ShowRadarMapElement(uint32_t uid, Actor* actor) {
    if (!EntityManager::Instance()->FindProxy(uid)) {
        return LogMgr::LogAlertFormat("ShowRadarMapElement aim target proxy {0} is null", uid);
    }
    if (!actor) return LogMgr::ErrorParam(LogMgr::General, "ShowRadarMapElement params actor is null !!!");
    const std::string_view templateName = TemplateFor(*actor);
    if (!templateName.empty()) CreateRadarMapElement(uid, std::string(templateName));
}

// Scripts may call this directly with a template of their choice, without the proxy check of the
// Show methods; Register makes up for that. A uid that already has a mark keeps it even if another
// template is asked for, so changing the look takes a HideRadarMapElement first.
void RadarMapManager::CreateRadarMapElement(uint32_t uid, const std::string& templateName) {
    if (radarMapEntityElementMap.Contains(uid)) return;
    const auto* row = game::Row(&VoskStaticDataCenter::uiTable, templateName);
    const PoolAssetLoadStatePtr* loading = radarElementLoaderList.Find(uid);
    // Asking twice for the same prefab lets the first load go on. If the friend mark is asked for
    // while the enemy mark of that uid still loads from another prefab, the enemy load is
    // cancelled below.
    if (loading && row && (*loading)->TemplateName == row->prefabPath) return;
    CancelLoad(uid);
    auto& waiting = wastedElementQueue[templateName];
    while (!waiting.empty()) {
        // Copied before the pop, which destroys the queue's own pointer.
        const EntityElement element = waiting.front();
        waiting.pop_front();
        if (element->targetTransform) return Register(element, uid);  // else it went with its window
    }
    // Checked only now because a waiting mark can be used without its row.
    if (!row) return;
    const auto arrived = [this, uid, templateName, root = std::string(row->canvasRoot.View())](
                             bool, engine::SceneObject* object) {
        OnElementLoaded(uid, templateName, root, object);
    };
    radarElementLoaderList.Set(
        uid, PoolAssetManager::Instance()->LoadAsset(PoolType::UI, row->prefabPath, {this, arrived}));
}

void RadarMapManager::CancelLoad(uint32_t uid) {
    const PoolAssetLoadStatePtr* found = radarElementLoaderList.Find(uid);
    if (!found) return;
    // A copy, since Remove takes away the entry that found points to. The entry goes first, so the
    // uid counts as not loading by the time the asset is unloaded.
    const PoolAssetLoadStatePtr request = *found;
    radarElementLoaderList.Remove(uid);
    PoolAssetManager::Instance()->UnloadAsset(request);
}

void RadarMapManager::OnElementLoaded(uint32_t uid, const std::string& templateName,
                                      const std::string& canvasRoot, engine::SceneObject* object) {
    // A failed load also gives its request back and frees the uid for another try.
    if (!object) return CancelLoad(uid);
    const engine::Transform* root =
        radarMapCtrl && radarMapCtrl->elementsRoot
            ? radarMapCtrl->elementsRoot.Get()
            : UIManager::Instance()->GetRootTransform(canvasRoot, true, GameConst::Layers::UI);
    const auto element = std::make_shared<RadarMapEntityElement>();
    element->prefabName = templateName;
    // The request passes from the loading list to the element, where ClearRadarMapElements finds
    // it later to return the instance.
    element->request = *radarElementLoaderList.Find(uid);
    radarElementLoaderList.Remove(uid);  // before the object's own script runs, which may ask for anything
    object->name = "uiPrefabName_" + std::to_string(uid);
    object->GetTransform()->SetLocalScale(engine::one3);
    object->SetActive(false);
    object->SetParent(root ? root->Owner() : nullptr, false);
    element->InitTargetTransform(object->GetTransform());
    Register(element, uid);
}

// In its place before it is seen.
void RadarMapManager::Register(const EntityElement& element, uint32_t uid) {
    // The uid comes first because TargetProxy looks the proxy up by it, and the map entry comes
    // before the check because HideRadarMapElement searches there. A target that left during the
    // load thus sends its mark straight to the waiting queue.
    element->SetTargetUID(uid);
    element->HideWindowByTransforming(false);
    radarMapEntityElementMap.Set(uid, element);
    if (element->TargetProxy()) {
        RefreshRadarMapElementPos(element.get());
    } else {
        HideRadarMapElement(uid);
    }
}

// Works at either stage: a load is cancelled, a finished mark is put aside under its template with
// its request still held. A uid with neither is ignored.
void RadarMapManager::HideRadarMapElement(uint32_t uid) {
    CancelLoad(uid);
    const EntityElement* found = radarMapEntityElementMap.Find(uid);
    if (!found) return;
    const EntityElement element = *found;
    radarMapEntityElementMap.Remove(uid);
    element->HideWindowByTransforming(true);
    wastedElementQueue[element->prefabName].push_back(element);
}

void RadarMapManager::RefreshRadarMapElementPos(RadarMapEntityElement* element) const {
    if (!element || !radarMapCtrl) return;
    if (!element->targetTransform) {
        return LogMgr::ErrorParam(LogMgr::General, "RefreshRadarMapElementPos:elementTransform is null !!!");
    }
    engine::SceneObject* mark = element->targetTransform->Owner();
    const EntityProxy* proxy = element->TargetProxy();
    // Without a proxy the mark is only switched off and stays registered until somebody hides it.
    if (!proxy) return mark->SetActive(false);
    const engine::Transform* root = radarMapCtrl->elementsRoot.Get();
    // True for marks that loaded under the canvas root before the radar was bound, or under an
    // earlier controller's root.
    if (root && mark->Parent() != root->Owner()) {
        mark->SetParent(root->Owner(), false);
        mark->SetActive(true);
    }
    element->pos = proxy->GetTransform()->Position();
    radarMapCtrl->RefreshElementPosition(element);
}

// --- All of them

void RadarMapManager::ClearRadarMapElements() {
    // Requests of all three stages are gathered and the containers emptied before the first
    // unload, so nothing that an unload sets off can meet a half-cleared list.
    std::vector<PoolAssetLoadStatePtr> requests;
    for (const auto& [uid, request] : radarElementLoaderList) requests.push_back(request);
    for (const auto& [uid, element] : radarMapEntityElementMap) requests.push_back(element->request);
    for (auto& [name, queue] : wastedElementQueue) {
        for (const EntityElement& element : queue) requests.push_back(element->request);
        queue.clear();
    }
    radarElementLoaderList.Clear();
    radarMapEntityElementMap.Clear();
    for (const PoolAssetLoadStatePtr& request : requests) PoolAssetManager::Instance()->UnloadAsset(request);
    ClearMapStaticElements();
}

void RadarMapManager::CustomLateUpdate() {
    const float now = engine::Time::Now();
    // With refreshCD at 0.05 and frames of 0.03 s, the first frame after a refresh is skipped and
    // the second, at 0.06, refreshes. Without a controller lastRefreshTime stays as it is, so a
    // newly bound radar need not wait for a fresh interval.
    if (!radarMapCtrl || now - lastRefreshTime < refreshCD) return;
    lastRefreshTime = now;
    for (const auto& element : mapStaticElements) radarMapCtrl->RefreshElementPosition(element.get());
    for (const auto& [uid, element] : radarMapEntityElementMap) {
        RefreshRadarMapElementPos(element.get());
        if (!element->targetTransform)
            radarMapEntityElementMap.Remove(uint32_t{uid});  // gone with its window
    }
}

void BindRadarMapManager(engine::script::Binder& binder) {
    using M = RadarMapManager;
    BindSingleton<M>(binder)
        .Properties<&M::RadarMapCtrl>()
        .Methods<&M::BindRadarMapCtrl, &M::UnbindRadarMapCtrl, &M::ShowDeparturePointElements,
                 &M::ShowSafeAreaPointElements, &M::ClearMapStaticElements, &M::ShowRadarMapTeamMemberElement,
                 &M::ShowRadarMapElement, &M::CreateRadarMapElement, &M::HideRadarMapElement,
                 &M::ClearRadarMapElements, &M::CustomLateUpdate>()
        .TakesNil()
        .Methods<&M::CreateRadarMapStaticElement>();
}
