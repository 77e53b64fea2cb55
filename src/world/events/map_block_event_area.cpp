/*
 * Keeps the list of bodies inside an area and passes entering, leaving, time and the loading of
 * the target on to one processor. Physics reports come in through TriggerEntered and TriggerLeft,
 * are filtered by IsCaredCollider, and every removal from the list goes through Leave. A
 * processor's callback may end the area while it is still at work, so isOver_ is checked again
 * after such calls. DoDestroy sets that flag for good, and the processor hears nothing after it.
 */
#include "world/events/map_block_event_area.h"

#include "core/game_const.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "engine/base/time.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene_object.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "world/events/local_event_processer.h"
#include "world/game.h"
#include "world/level_manager.h"

void EventAreaInfo::Describe(engine::TypeBuilder<EventAreaInfo>& type) {
    using E = EventAreaInfo;
    type.Fields<&E::caredTarget, &E::caredIntParam, &E::eventType, &E::eventId, &E::paramStr1, &E::paramId1,
                &E::paramId2, &E::paramId3, &E::paramId4, &E::floatParams, &E::muteEnter, &E::muteLeave,
                &E::infinite, &E::imbedObject, &E::paramPosition>();
}

void MapBlockEventArea::Describe(engine::TypeBuilder<MapBlockEventArea>& type) {
    type.Fields<&MapBlockEventArea::eventInfo, &MapBlockEventArea::targetObject,
                &MapBlockEventArea::driveTargetInstId>();
}

MapBlockEventArea::MapBlockEventArea() : serialId(serialIdCounter++) {}
// Defined here because destroying the unique_ptr needs the full LocalEventProcesser, which the
// header only declares.
MapBlockEventArea::~MapBlockEventArea() = default;

// An area that was ended before it started makes no processor. Otherwise owner is set before
// OnInit, which may already ask it for the target, and a target that is there by now is reported
// last, when the processor has been set up.
void MapBlockEventArea::Started() {
    if (isOver_) return;
    processer = MakeProcesser(eventInfo.eventType);
    if (!processer) return;
    processer->owner = this;
    processer->OnInit(eventInfo);
    if (driveTargetInstId != 0)
        LevelManager::Instance()->RegisterInstanceLoadCareSet(driveTargetInstId, this);
    if (GetTargetObject()) processer->OnTargetLoaded();
}

void MapBlockEventArea::Update() {
    // A body goes without a word when it is taken out of the level.
    for (const auto& object : std::vector(enteredObjects)) {
        // The loop runs over a copy because Leave erases from the list. The flag is checked for
        // each body, since an earlier one's leaving may have ended the area.
        if (!isOver_ && !(object && object->IsActiveInHierarchy())) Leave(object.Get());
    }
    if (processer && !isOver_) processer->OnUpdate(engine::Time::Delta(), eventInfo);
}

// A directly referenced object goes before the instance id; an id of 0 means that there is none.
engine::SceneObject* MapBlockEventArea::GetTargetObject() const {
    if (targetObject) return targetObject.Get();
    return driveTargetInstId != 0 ? LevelManager::Instance()->FindLoadedInstance(driveTargetInstId) : nullptr;
}

bool MapBlockEventArea::IsCaredCollider(const engine::Collider& other) const {
    const engine::SceneObject* object = other.Owner();
    if (object->Layer() != GameConst::Layers::Creature) return false;
    if (eventInfo.caredTarget == EventAreaInfo::CaredTarget::Player) {
        const MainRole* player = game::PlayerRole();
        const ActorProxy* body = player ? player->Proxy() : nullptr;
        // Only the one object that the proxy names as its event collider counts, so other
        // colliders of the player's body don't enter a second time.
        return body && body->EventCollider() == object;
    }
    if (eventInfo.caredTarget != EventAreaInfo::CaredTarget::IndexedNPC) return false;
    const auto* body = object->GetComponent<ActorProxy>();
    const auto* npc = body ? dynamic_cast<const Npc*>(body->Actor()) : nullptr;
    if (!npc || !npc->DetailData() || npc->DetailData()->npc_template_id != eventInfo.caredIntParam)
        return false;
    LogMgr::LogAlertFormat("该事件只对该类型的npc起作用 {0}", eventInfo.caredIntParam);
    return true;
}

void MapBlockEventArea::TriggerEntered(engine::Collider& other) {
    if (isOver_ || !IsCaredCollider(other)) return;
    // There is one player, whose body may have gone and come back since the last frame.
    if (eventInfo.caredTarget == EventAreaInfo::CaredTarget::Player) LeaveAll();
    // LeaveAll may have run a callback that ended the area, so the check at the top no longer
    // holds.
    if (isOver_) return;
    // Who is inside is recorded even with muteEnter, which silences only the callback.
    entered = true;
    enteredObjects.emplace_back(other.Owner());
    if (processer && !eventInfo.muteEnter) processer->OnEnter(eventInfo);
}

void MapBlockEventArea::TriggerLeft(engine::Collider& other) {
    if (!isOver_ && IsCaredCollider(other)) Leave(other.Owner());
}

// The entry and the flag are cleared before OnLeave runs. If that call leads to DoDestroy, it
// finds entered false and doesn't send OnLeave a second time.
void MapBlockEventArea::Leave(engine::SceneObject* object) {
    const auto found = std::find(enteredObjects.begin(), enteredObjects.end(), object);
    if (found == enteredObjects.end()) return;  // what was told of another has had him leave already
    enteredObjects.erase(found);
    entered = false;
    // Last, since what is told may have the level left, and with it this area once more.
    if (processer && !eventInfo.muteLeave) processer->OnLeave(eventInfo);
}

void MapBlockEventArea::LeaveAll() {
    for (const auto& object : std::vector(enteredObjects)) {
        if (!isOver_) Leave(object.Get());
    }
}

// It hears nothing more of who is inside.
void MapBlockEventArea::Disabled() {
    if (!upper_rooms::isQuitting) LeaveAll();
}

void MapBlockEventArea::DoDestroy() {
    // The exchange lets only the first call through and marks the area as over before any
    // callback, so a call that comes back here returns at once. The flag is set even without a
    // processor, which also keeps a later Started from making one.
    if (std::exchange(isOver_, true) || !processer) return;
    if (entered) processer->OnLeave(eventInfo);
    processer->OnDestroy(eventInfo);
    SetEnabled(false);
}

void MapBlockEventArea::OnInstanceLoaded(int) {
    if (processer && !isOver_) processer->OnTargetLoaded();
}

void MapBlockEventArea::OnInstanceUnloaded(int) {
    if (processer && !isOver_) processer->OnTargetUnloaded();
}
