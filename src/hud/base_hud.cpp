/*
 * Gives the asset back to the pool, emptying its name first so that a second call unloads nothing.
 */
#include "hud/base_hud.h"

#include "resources/pool_asset_manager.h"

void BaseHud::HandleHudDestroy() {
    const std::string asset = std::exchange(HudAssetName, {});
    if (!asset.empty()) PoolAssetManager::Instance()->Unload(asset, Owner());
}
