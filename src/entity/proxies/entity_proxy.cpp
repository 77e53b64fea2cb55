/*
 * Holds what the scene objects of entities have in common: their place in the level, a trigger
 * collider, one overhead node for each type, and their effects. Subclasses supply Show, Hide and
 * GetEntity, whose base versions just log. The collider follows showed, visible and the entity's
 * death, and is brought up to date by RefreshCollider. An effect is first a request in
 * effectsLoading and moves to effectsLoaded when it arrives. BeforeDestroy gives up the listeners,
 * the target lock and the effects before the proxy goes to another owner.
 */
#include "entity/proxies/entity_proxy.h"

#include "appearance/assembly/appearance_xx_com.h"
#include "combat/skills/skill_command.h"
#include "combat/skills/skill_contexts.h"
#include "combat/skills/skill_monitor.h"
#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "effects/base_effect.h"
#include "effects/effect_manager.h"
#include "effects/performance_manager.h"
#include "engine/physics/collider.h"
#include "entity/commands/move_passive_command.h"
#include "entity/model/actor.h"
#include "hud/nodes/hud_node.h"
#include "hud/nodes/hud_node_manager.h"
#include "world/level_manager.h"

void EntityProxy::Created() {
    occupiedHuds = {};
}

void EntityProxy::Destroyed() {
    BeforeDestroy();
}

void EntityProxy::Reset() {
    showed = false;
    // visibleDirty starts as true so that the first SetVisible refreshes the collider even if the
    // value doesn't change.
    visible = visibleDirty = hudNodeVisible = true;
    RefreshCollider();
}

void EntityProxy::Show() {
    LogMgr::LogWarningFormat("entity proxy show not implement: {0}", Owner()->name);
}

void EntityProxy::Hide() {
    LogMgr::LogWarningFormat("entity proxy hide not implement: {0}", Owner()->name);
}

Entity* EntityProxy::GetEntity() {
    LogMgr::LogWarning("entity GetEntity() not implement");
    return nullptr;
}

// --- Place

void EntityProxy::ResetPosition(int x, int y, int face_direction) {
    const LevelManager* level = LevelManager::Instance();
    bool hit = false;
    engine::Vec3 place = level->InterpreterFrom(x, y, true, &hit);
    // A point for which the level reports no hit is replaced by the nearest walkable one, so the
    // entity isn't left where it can't walk.
    if (!hit) place = level->FindNearestWalkablePointInCurrentScene(place);
    UpdatePosition(place, 0, false);
    SetFaceDirection(face_direction);
}

void EntityProxy::ApplyPosition(engine::Vec3 pos) {
    GetTransform()->SetPosition(pos);
    if (!debugCommand) return;
    if (LevelManager::Instance()->OutofBound(pos)) LogMgr::LogError("Out of bound");
    const Entity* entity = GetEntity();
    LogMgr::LogAlertFormat("entity {0} set position: {1}", entity ? entity->UID : 0, pos);
}

// The base version moves there at once and ignores the other two parameters; the result tells the
// caller that the position was taken.
bool EntityProxy::UpdatePosition(engine::Vec3 nextPos, float, bool) {
    ApplyPosition(nextPos);
    return true;
}

void EntityProxy::SetFaceDirection(int angle) {
    LevelManager::Instance()->DivisionToTransform(angle, GetTransform());
}

bool EntityProxy::CheckDistance(engine::Vec3 other, float range) const {
    const engine::Vec3 way = other - GetTransform()->Position();
    // Height doesn't count, and comparing squares saves the root. An offset of (3, 10, 4) gives 9
    // + 16 = 25, which is just within a range of 5.
    return way.x * way.x + way.z * way.z <= range * range;
}

bool EntityProxy::CheckDistance(const EntityProxy* other, float range) const {
    return other && CheckDistance(other->GetTransform()->Position(), range);
}

engine::Vec3 EntityProxy::GetTargetDistancePoint(engine::Vec3 target, float rangeX, float rangeZ) const {
    const engine::Vec3 place = GetTransform()->Position();
    // The point lies on this proxy's side of the target, for each axis by itself. Standing at x =
    // 2 with the target at x = 10 and rangeX 3, it gets 7; equal coordinates take the positive
    // side.
    return {target.x + (place.x < target.x ? -rangeX : rangeX), target.y,
            target.z + (place.z < target.z ? -rangeZ : rangeZ)};
}

engine::Vec3 EntityProxy::GetTargetPosBetweenNpc(engine::Vec3 target, float length) const {
    // Normalized with the height still in it and flattened afterwards, so a difference in height
    // shortens the way on the ground: an offset of (3, 4, 0) with length 5 ends 3 away from the
    // target.
    const engine::Vec3 way = engine::Normalized(GetTransform()->Position() - target) * length;
    return target + engine::Vec3(way.x, 0, way.z);
}

// --- Collider and visibility

void EntityProxy::SetVisible(bool value) {
    // The exchange stands first so that it runs on each call. After the ||, a changed value would
    // skip it and leave visibleDirty set.
    const bool refresh = std::exchange(visibleDirty, false) || value != visible;
    visible = value;
    if (refresh) RefreshCollider();
}

void EntityProxy::RefreshCollider() {
    if (!collider) return;
    const Entity* entity = GetEntity();
    // A proxy without an entity counts as alive, so showed and visible alone decide for it.
    collider->SetEnabled(showed && visible && (!entity || !entity->IsDeadByServer()));
}

// Sets the collider past the conditions of RefreshCollider; the next refresh decides anew and may
// undo it.
void EntityProxy::SetCollider(bool enable) {
    if (collider) collider->SetEnabled(enable);
}

void EntityProxy::UpdateCollider(ColliderType colliderType, engine::Vec3 center, float newHeight,
                                 float newRadius, std::string_view name) {
    if (!collider) collider = GetComponent<engine::Collider>();
    const bool isCapsule = colliderType == ColliderType::Capsule;
    auto* capsule = isCapsule ? dynamic_cast<engine::CapsuleCollider*>(collider.Get()) : nullptr;
    // Only a capsule that is to remain a capsule is kept and reshaped. A box is removed and built
    // again, even for another box.
    if (collider && !capsule) collider->DestroyNow();
    if (isCapsule) {
        if (!capsule) capsule = Owner()->AddComponent<engine::CapsuleCollider>();
        capsule->SetShape(center, newRadius, newHeight);
        collider = capsule;
    } else {
        auto* box = Owner()->AddComponent<engine::BoxCollider>();
        box->SetShape(center, {2 * newRadius, newHeight, 2 * newRadius});
        collider = box;
    }
    collider->SetTrigger(true);
    proxyName = name;
    height = newHeight;
    radius = newRadius;
    if (const Entity* entity = GetEntity()) roleUid = entity->UID;
    // A new collider knows nothing of the current state, so it has to be switched on or off once
    // it is in place.
    RefreshCollider();
}

void EntityProxy::UpdateVisible(bool) {
    Entity* entity = GetEntity();
    if (!entity || !showed) return;
    SetVisible(entity->IsVisible());
    // The collider goes by IsVisible alone, while the model and the effects also need
    // IsVisibleAfterOptimized. An entity held back by this second check alone keeps its collider
    // on.
    const bool shows = visible && entity->IsVisibleAfterOptimized();
    if (AppearanceXXCom* looks = entity->AppXXCom()) shows ? looks->Show() : looks->Hide();
    shows ? ShowEffects() : HideEffects();
}

// --- Overhead nodes

void EntityProxy::OccupyHud(TarnGame::HudNode* node) {
    if (!node) return;
    const auto type = static_cast<size_t>(node->hudNodeType);
    if (type >= occupiedHuds.size()) return;
    TarnGame::HudNode* old = occupiedHuds[type].Get();
    // The new node takes the place before the old one is hidden. Should hiding the old one lead to
    // UnOccupyHud, that finds another node there and leaves it.
    occupiedHuds[type] = node;
    if (!old || old == node) return;
    LogMgr::WarningParam(LogMgr::Critical, "OccupyHud occupied hud is not null {0}", type);
    HudNodeManager::Instance()->HideHudNode(old);
}

// A node that another one has replaced leaves that one's place alone.
void EntityProxy::UnOccupyHud(TarnGame::HudNode* node) {
    if (!node) return;
    const auto type = static_cast<size_t>(node->hudNodeType);
    if (type >= occupiedHuds.size()) return;
    if (!occupiedHuds[type]) {
        LogMgr::ErrorParam(LogMgr::Critical, "UnOccupyHud occupied hud is null {0}", type);
    } else if (occupiedHuds[type] == node) {
        occupiedHuds[type] = nullptr;
    }
}

void EntityProxy::ReleaseAllOccupiedHud() {
    HudNodeManager* huds = HudNodeManager::Instance();
    for (size_t i = occupiedHuds.size(); i-- > 0;) huds->HideHudNode(occupiedHuds[i].Get());
}

// Forgets the nodes without hiding them, unlike ReleaseAllOccupiedHud, and logs each one that was
// still there.
void EntityProxy::ForceClearOccupiedHud() {
    for (size_t i = 0; i < occupiedHuds.size(); ++i) {
        if (occupiedHuds[i]) {
            LogMgr::LogWarningFormat("ForceClearOccupiedHud occupied hud is not null {0}", i);
        }
        occupiedHuds[i] = nullptr;
    }
}

TarnGame::HudNode* EntityProxy::GetHudNode(HudNodeType type) const {
    const auto index = static_cast<size_t>(type);
    return index < occupiedHuds.size() ? occupiedHuds[index].Get() : nullptr;
}

// --- Effects

void EntityProxy::AddEffect(Entity* entity, const SEffectItem* effectItem, OnEffectAdded callback,
                            bool ignoreVisible) {
    if (!entity || !effectItem) return;
    if (!ignoreVisible && !PerformanceManager::Instance()->NeedPlayEffect(entity)) return;
    // The number tells two requests for the same prefab apart, so that a callback removes its own
    // entry and not the other's.
    const uint32_t request = ++lastRequest_;
    // Entered before OnEffect is called, because a callback that ran within that call would
    // otherwise find no entry and throw its effect away.
    effectsLoading.push_back({request, effectItem->prefabPath});
    const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
    cast->Init(0, entity->UID, entity->UID, 0);
    cast->playMode = GetSkillPlayMode();
    EffectManager::Instance()->OnEffect(
        effectItem, cast.Get(), nullptr, {},
        [self = engine::Ref<EntityProxy>(this), request, ignoreVisible, callback = std::move(callback),
         owner = PoolRef<Entity>(entity)](BaseEffect* effect) {
            // erase_if returns how many entries it removed: 1 while the request stands, 0 once
            // DeleteEffect or BeforeDestroy has withdrawn it. An effect that comes too late is
            // deleted without telling the caller. A load that gave no effect still reaches the
            // callback, with null.
            const bool isWanted = self && std::erase_if(self->effectsLoading, [&](const auto& load) {
                                      return load.request == request;
                                  });
            if (effect && !isWanted) {
                effect->DeleteEffect(false);
                return;
            }
            if (effect) {
                self->effectsLoaded.push_back(effect);
                effect->belongTo = self.Get();
                effect->ignoresSettings = ignoreVisible;
                // Only an actor's come back with its model.
                const bool isAway = dynamic_cast<const Actor*>(owner.Get()) && !self->showed;
                // An effect whose owner is away or not visible is kept in the list but switched
                // off, for ShowEffects to bring back. ignoreVisible lifts just the performance
                // check, not the owner's own visibility.
                const bool isShown =
                    !owner ||
                    (!isAway && owner->IsVisible() &&
                     (ignoreVisible || PerformanceManager::Instance()->NeedPlayEffect(owner.Get())));
                if (!isShown && effect->gameObject()) effect->gameObject()->SetActive(false);
            }
            if (callback) callback(effect);
        });
}

void EntityProxy::DeleteEffect(const SEffectItem* effectItem, bool forceDelete) {
    if (!effectItem) return;
    const auto loading = std::find_if(effectsLoading.begin(), effectsLoading.end(),
                                      [&](const auto& load) { return load.path == effectItem->prefabPath; });
    // A request that is still loading goes first, and nothing else is deleted then. With one copy
    // loaded and another loading, the first call withdraws the loading one and a second call
    // deletes the loaded one.
    if (loading != effectsLoading.end()) {
        effectsLoading.erase(loading);
        return;
    }
    const auto loaded =
        std::find_if(effectsLoaded.begin(), effectsLoaded.end(), [&](const BaseEffect* effect) {
            return effect->EffectEle() && effect->EffectEle()->prefabPath == effectItem->prefabPath;
        });
    if (loaded != effectsLoaded.end()) (*loaded)->DeleteEffect(forceDelete);
}

// An effect that isn't listed is ignored. BeforeDestroy needs this, since it empties the list
// before it deletes the effects.
void EntityProxy::RemoveEffect(BaseEffect* effect) {
    const auto found = std::find(effectsLoaded.begin(), effectsLoaded.end(), effect);
    if (found != effectsLoaded.end()) effectsLoaded.erase(found);
}

void EntityProxy::ShowEffects() {
    if (!showed || !visible) return;  // they come back with the model
    // Asked once for the entity; when the answer is no, effects added with ignoreVisible are still
    // switched on.
    const bool showsAll = PerformanceManager::Instance()->NeedPlayEffect(GetEntity());
    for (const BaseEffect* effect : effectsLoaded) {
        if (effect->gameObject() && (showsAll || effect->ignoresSettings))
            effect->gameObject()->SetActive(true);
    }
}

void EntityProxy::HideEffects() {
    for (const BaseEffect* effect : effectsLoaded) {
        if (effect->gameObject()) effect->gameObject()->SetActive(false);
    }
}

// --- Life

void EntityProxy::SetRunningCommand(Command* command) {
    // A cast that fails gives null, so a command of one kind clears the pointer to the other, and
    // null or any other command clears both.
    runningSkillCommand = dynamic_cast<SkillCommand*>(command);
    runningMovePassiveCommand = dynamic_cast<MovePassiveCommand*>(command);
}

void EntityProxy::BeforeDestroy() {
    if (upper_rooms::isQuitting) return;
    // Sent before the listeners are cleared in the next step, or nobody would hear of it.
    TriggerProxyEvent(ProxyEventType::Destroy);
    onProxyEvents.Clear();  // the next owner is nobody that they asked for
    // Not by its UID, which one that is only shown in a movie or a window may share, or lack.
    const Entity* entity = GetEntity();
    if (entity && entity == SkillMonitor::Instance()->LockedTarget())
        SkillMonitor::Instance()->LostLockTarget(0);
    // Without their entries, effects that are still on their way are deleted by the callback in
    // AddEffect when they arrive.
    effectsLoading.clear();
    // Each takes itself off the list.
    for (BaseEffect* effect : std::exchange(effectsLoaded, {})) effect->DeleteEffect(false);
}
