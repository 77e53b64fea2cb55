#include "hud/base_hud.h"

#include "resources/pool_asset_manager.h"

int BaseHud::InstanceHudId() const {
    return static_cast<int>(Owner()->InstanceId());
}

void BaseHud::HandleHudDestroy() {
    const std::string asset = std::exchange(HudAssetName, {});
    PoolAssetManager* pool = PoolAssetManager::Instance();
    if (!asset.empty() && pool) pool->Unload(asset, Owner());
}
