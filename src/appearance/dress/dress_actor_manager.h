#pragma once
// Knows every display actor by an id, so that skills and effects find it as they find those of the world.

#include "core/i_module_initable.h"
#include "core/pool.h"
#include "core/singleton.h"
#include "engine/reflect/enum.h"

class DressActor;
class DressActorProxy;
struct SyncEntityData;

class DressActorManager : public VoskSingleton<DressActorManager>, public IModuleInitable {
    TARN_TYPE(DressActorManager, VoskSingleton, "DressActorManager")
  public:
    // Who shows it. Each has ids of its own, so their own numbers can't meet.
    TARN_CLASS_ENUM(DressActorUseType, int32_t, Normal, TeleStudio, MapBlockEventArea)

    static uint32_t GenerateId(uint32_t uid, DressActorUseType useType);
    static bool IsValidId(uint32_t id) { return id != noId; }

    // Also makes the id the actor's UID.
    void RegisterProxy(uint32_t uid, DressActorProxy* proxy, DressActorUseType useType);
    void ChangeActorID(uint32_t uid, DressActorProxy* proxy, DressActorUseType useType);
    void UnregisterProxy(uint32_t id);
    DressActorProxy* GetLoadedProxy(uint32_t id) const;
    DressActor* GetLoadedActor(uint32_t id) const;

    // For the scripts: shows a role below `parent`, where it can be turned by dragging, in place of the one that was
    // shown with that id. It goes with `parent`.
    void LoadEntity(const SyncEntityData* data, engine::Transform* parent);
    void UnloadEntity(uint32_t id);

    engine::Routine Init() override;
    double InitProgress() const override { return progress; }
    void Started() override;
    void Update() override;

  private:
    static constexpr uint32_t noId = 0xFFFFFFFF;
    static constexpr uint32_t sceneIds = 100;  // without the game, the scene's proxies are numbered from here

    std::unordered_map<uint32_t, engine::Ref<DressActorProxy>> _loadedProxyMap;
    std::vector<engine::Ref<DressActorProxy>> _loadedProxies;
    std::unordered_map<uint32_t, PoolRef<DressActor>> _ownActors;  // that LoadEntity has made
    bool isGaming = false;
    double progress = 0;
};
