/*
 * Makes display actors findable by a number. After Init, lookups go to a map filled by
 * RegisterProxy; before it, to the list of proxies that Started found in the scene. Roles made by
 * LoadEntity are also kept in _ownActors, so that they can be given back even if their scene
 * object is gone. Update watches for that case, and UnloadEntity does the cleaning up for both.
 */
#include "appearance/dress/dress_actor_manager.h"

#include "appearance/dress/dress_actor_proxy.h"
#include "appearance/dress/turntables.h"
#include "core/game_const.h"
#include "core/log.h"
#include "engine/scene/world.h"

// The use type fills the top four bits and the uid the rest: uid 5 with a type of value 2 gives
// 0x20000005. So a uid must stay below 0x10000000 and a type below 16, or ids of different uses
// would collide.
uint32_t DressActorManager::GenerateId(uint32_t uid, DressActorUseType useType) {
    constexpr uint32_t room = 0x10000000;
    if (uid < room) return uid + static_cast<uint32_t>(useType) * room;
    LogMgr::LogError("注册dressactor 的 uid 异常溢出！！！");
    return noId;
}

void DressActorManager::RegisterProxy(uint32_t uid, DressActorProxy* proxy, DressActorUseType useType) {
    if (!proxy) return;
    const uint32_t id = GenerateId(uid, useType);
    if (!IsValidId(id)) return;
    // Creates an empty entry for a new id. An entry whose proxy has since been destroyed counts as
    // empty too and is filled again; a live one is kept and the newcomer refused.
    engine::Ref<DressActorProxy>& place = _loadedProxyMap[id];
    if (place) {
        LogMgr::ErrorParam(LogMgr::Character, "id confict {0}", id);
        return;
    }
    place = proxy;
    if (DressActor* actor = proxy->Actor()) actor->UID = id;
}

void DressActorManager::ChangeActorID(uint32_t uid, DressActorProxy* proxy, DressActorUseType useType) {
    if (!proxy) return;
    const uint32_t id = GenerateId(uid, useType);
    if (!IsValidId(id)) return;
    if (!_loadedProxyMap.contains(id)) {
        LogMgr::ErrorParam(LogMgr::Character, "id not exist {0}", id);
    } else if (DressActor* actor = proxy->Actor()) {
        actor->UID = id;
    }
}

void DressActorManager::UnregisterProxy(uint32_t id) {
    _loadedProxyMap.erase(id);
}

DressActorProxy* DressActorManager::GetLoadedProxy(uint32_t id) const {
    if (isGaming) {
        const auto found = _loadedProxyMap.find(id);
        return found == _loadedProxyMap.end() ? nullptr : found->second.Get();
    }
    // The first test keeps the unsigned subtraction from wrapping round for small ids. The id
    // sceneIds + 3 gives the entry at index 3.
    return id >= sceneIds && id - sceneIds < _loadedProxies.size() ? _loadedProxies[id - sceneIds].Get()
                                                                   : nullptr;
}

DressActor* DressActorManager::GetLoadedActor(uint32_t id) const {
    const DressActorProxy* proxy = GetLoadedProxy(id);
    return proxy ? proxy->Actor() : nullptr;
}

void DressActorManager::LoadEntity(const SyncEntityData* data, engine::Transform* parent) {
    if (!dynamic_cast<const SyncRoleData*>(data)) return;
    const auto id = static_cast<uint32_t>(data->GetTemplateId());
    // The template id serves as key, so loading the same one twice replaces the first role.
    if (_ownActors.contains(id)) UnloadEntity(id);
    DressRole* role = SelfRecycleObjectPool<DressRole>::Instance()->SpawnObject();
    _ownActors[id] = role;
    role->UID = id;
    role->SetDetailData(*data);
    // Without this, DressRole::CheckIdleShow returns false before it tries the animation.
    role->needCheckIdleShow = true;

    engine::SceneObject* object = engine::SceneObject::Create("");
    auto* proxy = object->AddComponent<DressActorProxy>();
    object->AddComponent<Seat>()->EnableSeat = true;
    object->SetParent(parent ? parent->Owner() : nullptr, true);
    object->GetTransform()->SetLocalPosition(engine::Vec3(0));
    proxy->SetActor(role);
    proxy->SetLayer(GameConst::Layers::Actor);
    proxy->Show();
    role->IKLookAtSpecificCamera("Main Camera");
    role->ActivateLookAt(BaseActor::LookAtCondition::Camera, true);
    // Update and UnloadEntity look the proxy up by the key in _ownActors. The id made here with
    // Normal has to equal that key, or Update takes the role for one that lost its place.
    RegisterProxy(role->UID, proxy, DressActorUseType::Normal);
}

void DressActorManager::UnloadEntity(uint32_t id) {
    PoolRef<DressActor> actor;
    // Taken out first as a fallback: if the proxy is gone, this is the only way left to the actor.
    // With a live proxy, the actor on it is used.
    if (const auto own = _ownActors.extract(id)) actor = own.mapped();
    if (DressActorProxy* proxy = GetLoadedProxy(id)) {
        actor = proxy->Actor();
        proxy->Hide();
        proxy->BeforeDestroy();
        proxy->Owner()->Destroy();
    }
    UnregisterProxy(id);
    if (!actor) return;
    actor->OnDelete(0);
    actor->RecycleMe();
}

// A window that closes takes its figures' places along.
void DressActorManager::Update() {
    const auto left = std::find_if(_ownActors.begin(), _ownActors.end(), [this](const auto& own) {
        const auto proxy = _loadedProxyMap.find(own.first);
        return proxy == _loadedProxyMap.end() || !proxy->second;
    });
    // One per call, as unloading removes the entry that left points to; others follow in later
    // updates.
    if (left != _ownActors.end()) UnloadEntity(left->first);
}

engine::Routine DressActorManager::Init() {
    isGaming = true;
    progress = 100;
    co_return;
}

// The numbers follow the order of _loadedProxies, which GetLoadedProxy uses as index, so the list
// must not be sorted or shortened later.
void DressActorManager::Started() {
    if (isGaming) return;
    const auto proxies = engine::World::Get().FindComponents<DressActorProxy>();
    _loadedProxies.assign(proxies.begin(), proxies.end());
    for (size_t i = 0; i < _loadedProxies.size(); ++i) {
        if (DressActor* actor = _loadedProxies[i]->Actor()) actor->UID = sceneIds + static_cast<uint32_t>(i);
    }
}
