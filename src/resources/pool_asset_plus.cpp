/*
 * Keeps track of the pooled instances attached to one another. When an instance is despawned, its
 * children go back through PoolAssetManager; when it is destroyed while still spawned, the whole
 * subtree is struck from the manager's books instead. Both ways clear the load state's pointer to
 * the instance.
 */
#include "resources/pool_asset_plus.h"

#include <algorithm>

#include "core/log.h"
#include "core/upper_rooms.h"

void PoolAssetPlus::OnSpawn(std::string_view path, PoolAssetLoadStatePtr state) {
    url = path;
    spawned = true;
    ++turn;
    loadState = std::move(state);
}

void PoolAssetPlus::ForgetRequest() {
    if (loadState) loadState->TheAsset = nullptr;
}

void PoolAssetPlus::OnDespawn() {
    spawned = false;
    // The loop runs over a local list, so a call that changes poolAssets on the way can't upset
    // it.
    const std::vector<engine::Ref<PoolAssetPlus>> attached = std::move(poolAssets);
    poolAssets.clear();
    for (size_t i = 0; i < attached.size(); ++i) {
        if (attached[i]) {
            PoolAssetManager::Instance()->Unload(attached[i]->url, attached[i]->Owner());
        } else {
            LogMgr::LogAlertFormat("{0} child pool asset {1} is null, not release correctly", Owner()->name,
                                   i);
        }
    }
    ForgetRequest();
}

void PoolAssetPlus::AddChild(PoolAssetPlus* plus) {
    if (std::find(poolAssets.begin(), poolAssets.end(), engine::Ref<PoolAssetPlus>(plus)) ==
        poolAssets.end()) {
        poolAssets.emplace_back(plus);
    }
}

void PoolAssetPlus::RemoveChild(PoolAssetPlus* plus) {
    const auto child = std::find(poolAssets.begin(), poolAssets.end(), engine::Ref<PoolAssetPlus>(plus));
    if (child != poolAssets.end()) poolAssets.erase(child);
}

void PoolAssetPlus::RemoveSpawned() {
    spawned = false;
    const std::vector<engine::Ref<PoolAssetPlus>> attached = std::move(poolAssets);
    poolAssets.clear();
    for (size_t i = 0; i < attached.size(); ++i) {
        if (attached[i]) {
            // Children go first and each does the same for its own, so the deepest are struck off
            // before their parents.
            attached[i]->RemoveSpawned();
        } else {
            LogMgr::LogAlertFormat("{0} child pool asset {1} is null, not release correctly", Owner()->name,
                                   i);
        }
    }
    ForgetRequest();
    if (PoolAssetManager::IsInstanceExist()) PoolAssetManager::Instance()->RemoveSpawned(Owner());
}

void PoolAssetPlus::Destroyed() {
    // An instance that was given back, has no path or goes down with the game needs no cleaning
    // up.
    if (!spawned || url.empty() || upper_rooms::isQuitting) return;
    LogMgr::LogWarningFormat("{0} is destroyed not correctly, please fix", url);
    RemoveSpawned();
}
