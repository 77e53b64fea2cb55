#pragma once
// Instances of templates by asset path, used again instead of being made and destroyed. Each group of them
// has a spawn pool of its own. Whoever asks gets a handle, and the instance in a callback, which runs inside
// the call when the template is there already:
//     const PoolRef<PoolInsRef> handle = GameHelper::GetPoolCenter()->QueryGroup(PoolCenter::Group::Effect)
//         ->CreateRef(path, [](PoolInsRef* handle, engine::Transform* instance) { ... });
//     ...
//     if (handle) handle->Release();
// Only the facade's own start-up adds the centre. Main thread only.

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/ordered_map.h"
#include "engine/scene/routine.h"
#include "engine/scene/spawn_pool.h"
#include "engine/scene/template.h"
#include "facade/base.h"
#include "resources/asset_center.h"

class EnvVar;
class PoolCenter;
class PoolGroup;
class PoolInsRef;
class PoolPrefab;
struct PoolAssetLoadState;

using InstantiateCallback = engine::Callback<void(PoolInsRef*, engine::Transform*)>;

class PoolInsRef : public RenewObject {
  public:
    void Init(PoolPrefab* entry, InstantiateCallback call);
    // Out of the General pool, or through PoolAssetManager where there is no pool centre.
    void StartLoad(const std::string& assetPath, InstantiateCallback call);
    bool CanLoad(const std::string& assetPath) const;  // else the log tells
    void OnInstantiated(engine::Transform* transform);
    // Gives the instance back, and the handle too: it isn't to be used afterwards.
    void Release(bool forceRemove = false);

    bool AlreadyReleased() const { return alreadyReleased; }
    engine::Transform* Transform() const { return instance.Get(); }  // null until there is one
    std::string AssetName() const;

    void Reset() override { Null(); }
    void OnDelete() override { Null(); }

  private:
    void Null();

    InstantiateCallback callback;
    engine::Ref<engine::Transform> instance;
    PoolRef<PoolPrefab> target;                   // none once the centre has gone
    std::shared_ptr<PoolAssetLoadState> request;  // in place of `target`
    bool alreadyReleased = true;
};

// One template of a group, kept for good once somebody has asked for it.
class PoolPrefab : public RenewObject {
  public:
    void Init(PoolGroup* group, const std::string& assetPath);
    void AddTask(PoolInsRef* handle);  // now, or when the template has come
    void Call(PoolInsRef* handle);
    void ReleaseRef(PoolInsRef* handle, engine::Transform* instance, bool forceRemove);
    bool Recyle();   // destroys what is idle; false while there is no template
    void Release();  // lets go of the asset
    std::string AssetName() const;

    engine::Routine OnLoadCo();  // serves those who wait one a second
    engine::Routine CallDelay(PoolRef<PoolInsRef> handle);

    // How the idle instances of the template at that path are kept.
    static engine::SpawnPool::Settings SettingsFor(std::string_view path, const EnvVar* tuning);

    void Reset() override { Null(); }
    void OnDelete() override { Null(); }

  private:
    void TakeTemplate(const std::string& assetPath, const std::shared_ptr<engine::Asset>& loaded);
    void Null();

    PoolRef<AssetRef> assetRef;
    std::vector<PoolRef<PoolInsRef>> tasks;  // in the order of their coming
    PoolGroup* owner = nullptr;
    std::shared_ptr<engine::Template> poolPrefab;
};

class PoolCenter : public Velder::View {
    TARN_TYPE(PoolCenter, View, "PoolCenter")
  public:
    enum class Group : int32_t { Scene = 0, Character = 1, UI = 2, Effect = 3, General = 4, Hud = 5 };

    PoolGroup* QueryGroup(Group group);
    static std::string PoolNameToGamObjectName(Group group);
    engine::SpawnPool* CreatePool(Group group);
    void DestroyPool(engine::SpawnPool* pool);
    void RecyleAllGroups();  // on leaving a scene; what the HUD keeps ready stays
    static PoolInsRef* CreateEmptyRef();

    void Created() override;
    void OnMessage(IMessage& message) override;
    void Destroyed() override;

  private:
    std::map<Group, std::unique_ptr<PoolGroup>> groups;
};

class PoolGroup {
  public:
    PoolGroup(PoolCenter* center, PoolCenter::Group group, int cacheSize)
        : groupName(group), center(center), cacheSize(cacheSize) {}

    PoolCenter::Group GroupName() const { return groupName; }
    engine::SpawnPool* PoolImp() { return QueryPoolImp(); }
    engine::SpawnPool* QueryPoolImp();
    PoolPrefab* QueryPoolPrefab(const std::string& assetPath);

    // None when the callback has released it already.
    PoolRef<PoolInsRef> CreateRef(const std::string& assetPath, InstantiateCallback callback);
    static PoolInsRef* CreateEmptyRef() { return PoolCenter::CreateEmptyRef(); }
    void LoadRef(PoolInsRef* handle, const std::string& assetPath, InstantiateCallback callback);
    void ReleaseRef(PoolInsRef* handle);

    void DespawnAll();
    void DestroyPool();
    void RecyleAll();
    void ReleaseTemplates();  // at the end

  private:
    PoolCenter::Group groupName;
    engine::Ref<engine::SpawnPool> poolImp;
    PoolCenter* center;  // owns it
    int cacheSize;       // of templates without a size of their own, when the group was made
    engine::OrderedMap<std::string, PoolPrefab*> poolMap;  // by asset path
};
