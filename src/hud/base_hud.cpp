#include "hud/base_hud.h"

#include "resources/pool_asset_manager.h"

void BaseHud::HandleHudDestroy() {
    const std::string asset = std::exchange(HudAssetName, {});
    PoolAssetManager* pool = PoolAssetManager::Instance();
    if (!asset.empty() && pool) pool->Unload(asset, Owner());
}
