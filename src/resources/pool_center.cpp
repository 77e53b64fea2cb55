/*
 * Hands out pooled instances by group and asset path. A request goes from the centre to a group,
 * which keeps one entry for each path; the entry makes a sub-pool once its template has loaded and
 * then spawns an instance for each waiting handle, in order. A release runs the other way: the
 * entry despawns the instance, and the group returns the handle to the object pool. Where there is
 * no centre, a handle loads through PoolAssetManager instead. Callbacks and hooks may release a
 * handle in the middle of these steps, so a PoolRef is kept across such calls and tested
 * afterwards.
 */
#include "resources/pool_center.h"

#include <algorithm>

#include "core/log.h"
#include "data/game_data.h"
#include "engine/base/guard.h"
#include "engine/scene/scene_object.h"
#include "engine/script/binder.h"
#include "facade/manager_names.h"
#include "resources/pool_asset_manager.h"

namespace {

constexpr std::string_view leaveScene = "LeaveScene";

// Null as long as the static data isn't there; SettingsFor and QueryGroup then go on with a size
// of 0.
const EnvVar* Tuning() {
    const VoskStaticDataCenter* data = game::Data();
    return data ? data->envVar.Get() : nullptr;
}

}  // namespace

// --- Handles

void PoolInsRef::Null() {
    callback = {};
    instance = nullptr;
    target = {};
    request = nullptr;
    // Released is also the state in which a new handle starts, and CanLoad accepts no other.
    alreadyReleased = true;
}

void PoolInsRef::Init(PoolPrefab* entry, InstantiateCallback call) {
    callback = std::move(call);
    instance = nullptr;
    target = entry;
    alreadyReleased = false;
}

bool PoolInsRef::CanLoad(const std::string& assetPath) const {
    // A fresh handle and one that went back to the object pool both count as released, so IsPooled
    // has to tell them apart. Init clears the flag, which is why a handle can't take a second load
    // while it holds the first.
    if (alreadyReleased && !IsPooled()) return true;
    engine::LogError(
        "{0}: its PoolInsRef {1}", assetPath,
        IsPooled() ? "was released; take a new one" : "holds something else; release that first");
    return false;
}

void PoolInsRef::StartLoad(const std::string& assetPath, InstantiateCallback call) {
    if (auto* center = AppFacade::Instance()->GetManager<PoolCenter>(Vosk::ManagerName::PoolCenter))
        return center->QueryGroup(PoolCenter::Group::General)->LoadRef(this, assetPath, std::move(call));
    PoolAssetManager* assets = PoolAssetManager::Instance();
    if (!CanLoad(assetPath)) return;
    Init(nullptr, std::move(call));
    // LoadAsset may call back before it returns, and that callback may release this handle. So the
    // request is stored only if self still stands and isn't released; otherwise it is given back
    // at once, since no later Release would find it.
    const PoolRef<PoolInsRef> self = this;
    const auto loaded =
        assets->LoadAsset(PoolType::UI, assetPath, [self](bool, engine::SceneObject* instance) {
            if (self && instance) self->OnInstantiated(instance->GetTransform());
        });
    if (self && !alreadyReleased) {
        request = loaded;
    } else {
        assets->UnloadAsset(loaded);  // the callback has released it
    }
}

void PoolInsRef::OnInstantiated(engine::Transform* transform) {
    instance = transform;
    const InstantiateCallback call = callback;  // it may release this handle
    if (!call) return;
    engine::CallGuarded("A callback of a pooled instance", [&] { call(this, transform); });
}

void PoolInsRef::Release(bool) {
    if (alreadyReleased) {
        LogMgr::LogWarning("ref already released");
        return;
    }
    // The entry does the whole way back, up to the deletion of this handle, so nothing may follow
    // it here.
    if (target) return target->ReleaseRef(this, instance.Get(), false);
    // Both are taken out before Delete, because the handle's OnDelete clears its fields.
    const auto loaded = std::exchange(request, nullptr);
    const engine::Ref<engine::Transform> shown = instance;
    Vosk::ObjectPool<PoolInsRef>::Instance()->Delete(this);
    PoolAssetManager* assets = PoolAssetManager::Instance();
    // PoolAssetPlus::ForgetRequest sets TheAsset to null when the instance goes back or is
    // destroyed. An instance that went that way isn't unloaded again by its pointer; the request
    // is handed over instead.
    if (loaded && assets && loaded->TheAsset) {
        assets->Unload(loaded->TemplateName, loaded->TheAsset.Get());  // with what hangs on it
    } else if (loaded && assets) {
        assets->UnloadAsset(loaded);
    } else if (shown) {
        shown->Owner()->Destroy();  // its pool has gone
    }
}

std::string PoolInsRef::AssetName() const {
    if (target) return target->AssetName();
    return request ? request->TemplateName : std::string();
}

// --- Templates

void PoolPrefab::Null() {
    assetRef = {};
    tasks.clear();
    owner = nullptr;
    poolPrefab = nullptr;
}

void PoolPrefab::Init(PoolGroup* group, const std::string& assetPath) {
    owner = group;
    // The asset may come after ReleaseTemplates has deleted this entry, hence the PoolRef. The
    // path travels along because assetRef isn't set yet if the answer comes inside QueryAsset, and
    // AssetName would be empty.
    const auto take = [self = PoolRef(this), assetPath](const std::shared_ptr<engine::Asset>& loaded) {
        if (self) self->TakeTemplate(assetPath, loaded);
    };
    assetRef = AssetCenter::Instance()->QueryAsset(assetPath, take);
}

std::string PoolPrefab::AssetName() const {
    return assetRef && assetRef->target ? assetRef->target->assetName : std::string();
}

engine::SpawnPool::Settings PoolPrefab::SettingsFor(std::string_view path, const EnvVar* tuning) {
    int size = 0;
    if (tuning) {
        const auto& sizes = tuning->SpecPoolCacheSize;
        // The first entry whose prefix fits wins, so a longer prefix has to stand before a shorter
        // one that it begins with.
        const auto own = std::find_if(sizes.begin(), sizes.end(), [&](const EnvVar::PoolSizeDef& entry) {
            return path.starts_with(entry.assetPathStartString);
        });
        size = own != sizes.end() ? own->size : tuning->DefualtPoolCacheSize;
    }
    // A tenth of the size is preloaded, but at least one, and twice that is the limit for culling.
    // A size of 50 gives 5 and 10; a size of 7, or 0 without tuning, gives 1 and 2.
    const int preload = std::max(size / 10, 1);
    return {.preloadAmount = preload, .cullDespawned = true, .cullAbove = 2 * preload, .cullDelay = 2};
}

void PoolPrefab::TakeTemplate(const std::string& assetPath, const std::shared_ptr<engine::Asset>& loaded) {
    const auto source = std::dynamic_pointer_cast<engine::Template>(loaded);
    // Anything but a template with a root ends here with poolPrefab still null, so AddTask goes on
    // queuing handles for this path.
    if (!source || !source->root) {
        LogMgr::ErrorParam(LogMgr::Critical, "pool object is not a gameobject:{0}", assetPath);
        return;
    }
    // The sub-pool is made before poolPrefab is set. A request for the same path that comes while
    // instances are being made is therefore queued by AddTask and served by the loop below.
    owner->QueryPoolImp()->CreateSubPool(source, SettingsFor(assetPath, Tuning()));
    poolPrefab = source;
    while (!tasks.empty()) {
        // The batch is swapped out of tasks, because a callback may release a handle and
        // ReleaseRef erases from that vector. A handle released before its turn tests as empty and
        // is skipped.
        for (const PoolRef<PoolInsRef>& handle : std::exchange(tasks, {})) {
            if (handle) Call(handle.Get());
        }
        if (!tasks.empty()) {
            LogMgr::WarningParam(LogMgr::Critical, "detected tasks modified while call cb {0}", source->name);
        }
    }
}

void PoolPrefab::AddTask(PoolInsRef* handle) {
    if (poolPrefab) {
        Call(handle);
    } else {
        tasks.emplace_back(handle);
    }
}

void PoolPrefab::Call(PoolInsRef* handle) {
    const PoolRef<PoolInsRef> use = handle;
    engine::SpawnPool* pool = owner->QueryPoolImp();
    // DestroyPool drops the group's pool but keeps its entries, so a template that is already
    // loaded may have to be registered again.
    if (!pool->HasSubPool(poolPrefab.get()))  // the group's pool is a new one
        pool->CreateSubPool(poolPrefab, SettingsFor(AssetName(), Tuning()));
    engine::SceneObject* instance = pool->Spawn(poolPrefab);
    if (!instance) return;
    if (use) {
        handle->OnInstantiated(instance->GetTransform());
    } else {
        pool->Despawn(instance);  // a hook of the instance has let go of it
    }
}

void PoolPrefab::ReleaseRef(PoolInsRef* handle, engine::Transform* instance, bool) {
    const PoolRef<PoolInsRef> use = handle;
    // Despawning comes before the handle is deleted, and its hooks may release the same handle;
    // `use` then keeps it from being returned twice.
    if (instance) owner->QueryPoolImp()->Despawn(instance->Owner());
    if (!use) return;  // a hook of the instance was faster
    // A handle released before its template came is still queued here, and without this it would
    // stay in the list.
    std::erase(tasks, use);
    owner->ReleaseRef(handle);
}

bool PoolPrefab::Recyle() {
    return poolPrefab && owner->QueryPoolImp()->DestroyIdle(poolPrefab.get());
}

void PoolPrefab::Release() {
    if (assetRef) assetRef->Release();
}

engine::Routine PoolPrefab::OnLoadCo() {
    constexpr engine::WaitSeconds waitCo{1};
    for (const PoolRef<PoolInsRef>& handle : std::vector(tasks)) {
        if (handle) Call(handle.Get());
        co_await waitCo;
    }
    tasks.clear();
}

engine::Routine PoolPrefab::CallDelay(PoolRef<PoolInsRef> handle) {
    co_await engine::NextFrame();
    if (handle) Call(handle.Get());
}

// --- Groups

engine::SpawnPool* PoolGroup::QueryPoolImp() {
    // A pool is looked up by its name before one is made, as CreatePool logs an error when the
    // centre already has an object of that name.
    if (!poolImp) poolImp = engine::SpawnPool::Find(PoolCenter::PoolNameToGamObjectName(groupName));
    if (!poolImp) poolImp = center->CreatePool(groupName);
    return poolImp.Get();
}

PoolPrefab* PoolGroup::QueryPoolPrefab(const std::string& assetPath) {
    if (PoolPrefab* const* known = poolMap.Find(assetPath)) return *known;
    PoolPrefab* entry = Vosk::ObjectPool<PoolPrefab>::Instance()->New();
    poolMap.Add(assetPath, entry);  // first: making instances may ask for the same path
    entry->Init(this, assetPath);
    return entry;
}

PoolRef<PoolInsRef> PoolGroup::CreateRef(const std::string& assetPath, InstantiateCallback callback) {
    const PoolRef<PoolInsRef> handle = PoolCenter::CreateEmptyRef();
    LoadRef(handle.Get(), assetPath, std::move(callback));
    return handle;
}

void PoolGroup::LoadRef(PoolInsRef* handle, const std::string& assetPath, InstantiateCallback callback) {
    if (!handle->CanLoad(assetPath)) return;
    PoolPrefab* entry = QueryPoolPrefab(assetPath);
    // Init has to come before AddTask, which spawns and calls back at once when the template is
    // there; by then the callback and the target must be in place.
    handle->Init(entry, std::move(callback));
    entry->AddTask(handle);
}

void PoolGroup::ReleaseRef(PoolInsRef* handle) {
    // Handles may be let go after the object pool itself has gone, and Instance isn't asked for
    // then.
    if (Vosk::ObjectPool<PoolInsRef>::IsInstanceExist())
        Vosk::ObjectPool<PoolInsRef>::Instance()->Delete(handle);
}

void PoolGroup::DespawnAll() {
    if (poolImp) poolImp->DespawnAll();
}

void PoolGroup::DestroyPool() {
    if (!poolImp) return;
    center->DestroyPool(poolImp.Get());
    poolImp = nullptr;
}

void PoolGroup::ReleaseTemplates() {
    for (const auto& [path, entry] : poolMap) {
        // Release needs assetRef, which deleting the entry clears, so the order matters. Handles
        // still in use lose their target with the entry, and their own Release then destroys the
        // instance instead of despawning it.
        entry->Release();
        Vosk::ObjectPool<PoolPrefab>::Instance()->Delete(entry);
    }
    poolMap.Clear();
}

void PoolGroup::RecyleAll() {
    for (const auto& [path, entry] : poolMap) entry->Recyle();
}

// --- The centre

void PoolCenter::Created() {
    // Removing first keeps it to one registration should Created run again.
    RemoveMessage(this, {&leaveScene, 1});
    RegisterMessage(this, {&leaveScene, 1});
}

void PoolCenter::OnMessage(IMessage& message) {
    if (message.Name() == leaveScene) RecyleAllGroups();
}

// Windows may hold instances for longer.
void PoolCenter::Destroyed() {
    for (const auto& [group, pool] : groups) pool->ReleaseTemplates();
}

PoolGroup* PoolCenter::QueryGroup(Group group) {
    std::unique_ptr<PoolGroup>& known = groups[group];
    if (!known) {
        const EnvVar* tuning = Tuning();
        known = std::make_unique<PoolGroup>(this, group, tuning ? tuning->DefualtPoolCacheSize : 0);
    }
    return known.get();
}

std::string PoolCenter::PoolNameToGamObjectName(Group group) {
    // Indexed by the value of the enum, from Scene at 0 to Hud at 5, so a new group needs its name
    // at the same position.
    constexpr const char* names[] = {"Scene", "Character", "UI", "Effect", "General", "Hud"};
    return names[static_cast<size_t>(group)];
}

engine::SpawnPool* PoolCenter::CreatePool(Group group) {
    const std::string name = PoolNameToGamObjectName(group);
    if (Owner()->Find(name)) LogMgr::ErrorParam(LogMgr::Resource, "Pool Object already exist:{0}", name);
    engine::SceneObject* object = engine::SceneObject::Create(name, Owner());
    object->SurviveSceneChanges();
    return object->AddComponent<engine::SpawnPool>();
}

void PoolCenter::DestroyPool(engine::SpawnPool* pool) {
    // The object is found by name among the centre's own, so a null pool or one that lives
    // elsewhere trips the assertion and isn't destroyed.
    engine::SceneObject* object = pool ? Owner()->Find(pool->Owner()->name) : nullptr;
    LogMgr::AssertParam(LogMgr::Resource, object, "Pool Object not found:{0}", Owner()->name);
    if (object) object->DestroyNow();  // so that nobody finds it by its name any more
}

void PoolCenter::RecyleAllGroups() {
    for (const auto& [group, pool] : groups) {
        if (group != Group::Hud) pool->RecyleAll();
    }
}

PoolInsRef* PoolCenter::CreateEmptyRef() {
    return Vosk::ObjectPool<PoolInsRef>::Instance()->New();
}

void BindPoolInsRef(engine::script::Binder& binder) {
    using T = PoolInsRef;
    // A script's handle comes from CreateEmptyRef and so passes CanLoad once. The false after
    // Release is the default of forceRemove, as in the C++ declaration.
    binder.Class<T>("PoolInsRef")
        .Factory([] { return PoolCenter::CreateEmptyRef(); })
        .Methods<&T::StartLoad>()
        .TakesNil()
        .Method(
            "Release", [](T& self, bool forceRemove) { self.Release(forceRemove); }, false)
        .Property("AlreadyReleased", &T::AlreadyReleased)
        .Property("Transform", &T::Transform)
        .Property("AssetName", &T::AssetName);
}
