#pragma once
// On every instance that PoolAssetManager hands out: what it was made from, and which other instances are
// attached below it.

#include "resources/pool_asset_manager.h"

class PoolAssetPlus : public engine::Component {
    TARN_TYPE(PoolAssetPlus, engine::Component, "PoolAssetPlus")
  public:
    const std::string& URL() const { return url; }
    bool Spawned() const { return spawned; }  // taken from the pool and not given back
    uint32_t Turn() const { return turn; }    // grows each time that it is taken

    void OnSpawn(std::string_view path, PoolAssetLoadStatePtr state);
    void OnDespawn();  // gives back what is attached
    void AddChild(PoolAssetPlus* plus);
    void RemoveChild(PoolAssetPlus* plus);
    bool HasChildren() const { return !poolAssets.empty(); }
    void RemoveSpawned();

    void Destroyed() override;

  private:
    void ForgetRequest();

    std::vector<engine::Ref<PoolAssetPlus>> poolAssets;
    std::string url;
    bool spawned = false;
    uint32_t turn = 0;
    PoolAssetLoadStatePtr loadState;
};
