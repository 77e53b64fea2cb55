/*
 * Hands out instances of templates and takes them back for reuse. Spawn takes an idle instance or
 * makes one, lists it as spawned, activates it unless told not to, and then tells its listeners;
 * Despawn tells them first and deactivates afterwards. Sub-pools are keyed by the address of their
 * template, and instances_ leads from an instance's id to that address, so an object alone is
 * enough to find its sub-pool. Hooks may call back into the pool at many points, so lists are
 * changed before hooks run and lookups are repeated after them.
 */
#include "engine/scene/spawn_pool.h"

#include <algorithm>
#include <utility>

#include "engine/base/console.h"
#include "engine/scene/world.h"

namespace engine {

namespace {

std::vector<Ref<SpawnPool>> pools;

// They may take their objects out of the tree.
void Tell(const SceneObject* instance, void (SpawnListener::*what)()) {
    std::vector<Ref<Component>> listeners;
    // Inactive ones are included, since with lazyActive the instance may still be inactive when it
    // is told.
    instance->ForEachComponent<Component>(
        [&listeners](Component* component) {
            if (As<SpawnListener>(component)) listeners.emplace_back(component);
        },
        true);
    for (const Ref<Component>& component : listeners) {
        if (component) component->CallGuarded([&] { (As<SpawnListener>(component.Get())->*what)(); });
    }
}

// Drops entries whose object is gone along with the one asked for.
void Remove(std::vector<Ref<SceneObject>>& list, const SceneObject* instance) {
    std::erase_if(list, [instance](const Ref<SceneObject>& known) { return !known || known == instance; });
}

}  // namespace

SpawnPool* SpawnPool::Find(std::string_view name) {
    std::erase_if(pools, [](const Ref<SpawnPool>& pool) { return !pool; });
    for (const Ref<SpawnPool>& pool : pools) {
        // Compares the object's present name, so renaming it renames the pool. Of two with the
        // same name the one created first is found.
        if (pool->Owner()->name == name) return pool.Get();
    }
    return nullptr;
}

SpawnPool* SpawnPool::Create(std::string_view name) {
    if (SpawnPool* known = Find(name)) return known;
    return SceneObject::Create(name)->AddComponent<SpawnPool>();
}

void SpawnPool::Created() {
    pools.push_back(this);
}
void SpawnPool::Destroyed() {
    std::erase(pools, Ref<SpawnPool>(this));
}

void SpawnPool::CreateSubPool(const std::shared_ptr<Template>& source, const Settings& settings) {
    // A known source keeps its settings. Spawn comes here with default ones, so others must be
    // given before the first Spawn.
    if (!source || HasSubPool(source.get())) return;
    SubPool& pool = pools_[source.get()];
    // Keeps the template alive as long as the sub-pool, and with it the address that serves as
    // key.
    pool.source = source;
    pool.settings = settings;
    for (int i = 0; i < settings.preloadAmount; ++i) {
        if (SceneObject* instance = Make(pool)) pool.idle.emplace_back(instance);
    }
}

// Below the group, and inactive whatever the group is, so that no hook runs before the instance is wanted.
SceneObject* SpawnPool::Make(SubPool& pool) {
    if (!pool.source->root) return nullptr;
    const bool isActive = pool.source->root->IsActive();
    // The copy takes over the root's flag, so the root is off while it is copied and gets its own
    // state back afterwards.
    pool.source->root->SetActive(false);
    SceneObject* instance = pool.source->Instantiate(Owner());
    pool.source->root->SetActive(isActive);
    instances_[instance->InstanceId()] = pool.source.get();
    return instance;
}

SceneObject* SpawnPool::Spawn(const std::shared_ptr<Template>& source, bool lazyActive, SceneObject* parent) {
    if (!source) return nullptr;
    CreateSubPool(source, {});
    SubPool& pool = pools_[source.get()];
    // Destroyed instances must not count towards the limit: with a limit of 3 and one of three
    // destroyed, another can be made.
    std::erase_if(pool.spawned, [](const Ref<SceneObject>& known) { return !known; });
    SceneObject* instance = nullptr;
    // Takes the one returned last and drops those that have died while idle.
    while (!instance && !pool.idle.empty()) {
        instance = pool.idle.back().Get();
        pool.idle.pop_back();
    }
    if (!instance) {
        // Asked only when nothing idle is left; a limit of 0 or less means none.
        if (pool.settings.limit > 0 && static_cast<int>(pool.spawned.size()) >= pool.settings.limit) {
            LogWarning("{0}: all {1} instances are in use", source->name, pool.settings.limit);
            return nullptr;
        }
        instance = Make(pool);
        if (!instance) return nullptr;
    }
    // Listed before any hook runs, so that a hook can already send it back. The parent comes
    // before the activation, so that hooks see the instance in its place.
    pool.spawned.emplace_back(instance);
    if (parent) instance->SetParent(parent, false);
    if (!lazyActive) instance->SetActive(true);
    Tell(instance, &SpawnListener::Spawned);
    return instance;
}

SpawnPool::SubPool* SpawnPool::PoolOf(const SceneObject* instance) {
    const auto source = instance ? instances_.find(instance->InstanceId()) : instances_.end();
    const auto pool = source != instances_.end() ? pools_.find(source->second) : pools_.end();
    return pool != pools_.end() ? &pool->second : nullptr;
}

bool SpawnPool::Despawn(SceneObject* instance) {
    const Ref<SceneObject> self = instance;
    SubPool* pool = PoolOf(self.Get());
    // Off the list first: its hooks may send it back once more.
    if (!pool || std::erase(pool->spawned, self) == 0) return false;
    Tell(instance, &SpawnListener::Despawned);
    instance->SetActive(false);
    instance->SetParent(Owner(), false);
    // Looked up again, because a hook may have deleted the sub-pool and left the old pointer
    // dangling.
    pool = PoolOf(self.Get());
    if (!pool) {  // a hook ended the sub-pool, or the instance
        instances_.erase(instance->InstanceId());
        instance->DestroyNow();
        return true;
    }
    pool->idle.push_back(self);
    // One cull at a time is pending: ten returns within the delay lead to one call. The captured
    // address is only a key, so Cull does nothing if the sub-pool is gone by then.
    if (pool->settings.cullDespawned && !std::exchange(pool->willCull, true)) {
        CallLater(pool->settings.cullDelay, [this, source = pool->source.get()] { Cull(source); });
    }
    return true;
}

void SpawnPool::DespawnAll() {
    // Copied first, since Despawn takes entries off the lists that are being read.
    std::vector<Ref<SceneObject>> all;
    for (const auto& [source, pool] : pools_) all.insert(all.end(), pool.spawned.begin(), pool.spawned.end());
    for (const Ref<SceneObject>& instance : all) Despawn(instance.Get());
}

// The object lives on, but the pool no longer knows it, and Despawn refuses it. Its id goes last
// because PoolOf needs it.
void SpawnPool::Forget(SceneObject* instance) {
    if (SubPool* pool = PoolOf(instance)) {
        Remove(pool->spawned, instance);
        Remove(pool->idle, instance);
    }
    if (instance) instances_.erase(instance->InstanceId());
}

bool SpawnPool::DestroyIdle(const Template* source) {
    const auto pool = pools_.find(source);
    if (pool == pools_.end()) return false;
    // Taken out of the pool before the hooks of DestroyNow run, so that they can't change the list
    // being walked.
    const std::vector<Ref<SceneObject>> idle = std::move(pool->second.idle);
    pool->second.idle.clear();
    for (const Ref<SceneObject>& instance : idle) {
        if (!instance) continue;
        instances_.erase(instance->InstanceId());
        instance->DestroyNow();
    }
    // True even if nothing was idle; DeleteSubPool relies on this to tell an unknown source from
    // an empty list.
    return true;
}

void SpawnPool::DeleteSubPool(const Template* source) {
    if (!DestroyIdle(source)) return;
    // Off the map before its instances are destroyed, so a hook finds no sub-pool to return them
    // to; the local copy holds the template until the end.
    const SubPool pool = std::move(pools_[source]);
    pools_.erase(source);
    for (const Ref<SceneObject>& instance : pool.spawned) {
        if (!instance) continue;
        instances_.erase(instance->InstanceId());
        instance->DestroyNow();
    }
}

int SpawnPool::IdleCount(const Template* source) const {
    const auto pool = pools_.find(source);
    return pool == pools_.end() ? 0 : static_cast<int>(pool->second.idle.size());
}

// The longest idle go first.
void SpawnPool::Cull(const Template* source) {
    const auto found = pools_.find(source);
    if (found == pools_.end()) return;
    SubPool& pool = found->second;
    pool.willCull = false;
    const auto kept = static_cast<size_t>(std::max(0, pool.settings.cullAbove));
    const size_t all = pool.idle.size() + pool.spawned.size();
    // With cullAbove 5, 3 idle and 4 spawned, 7 - 5 = 2 go; with 9 spawned the surplus is 7, but
    // only the 3 idle can go. The comparison keeps the unsigned difference from wrapping.
    const size_t surplus = std::min(pool.idle.size(), all > kept ? all - kept : 0);
    for (size_t i = 0; i < surplus; ++i) {
        if (!pool.idle[i]) continue;
        instances_.erase(pool.idle[i]->InstanceId());
        // Only queues the destruction, so the list keeps its places until the erase below.
        pool.idle[i]->Destroy();
    }
    pool.idle.erase(pool.idle.begin(), pool.idle.begin() + static_cast<std::ptrdiff_t>(surplus));
}

}  // namespace engine
