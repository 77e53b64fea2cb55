#pragma once
// One placed thing of a streamed level. Blocks that hold it count as references; with the last one it goes.

#include <memory>

#include "engine/base/ref.h"
#include "resources/loaders/asset_file_loader.h"
#include "world/streaming/map_node.h"

class MapLoader;

class InstanceLoader {
  public:
    InstanceLoader(const InstanceNode& node, MapLoader& mapLoader) : node_(node), mapLoader_(mapLoader) {}

    bool Load();  // true when this began to load it
    void Unload(bool forceClear);
    bool IsLoaded() const { return refCount_ > 0; }
    int Id() const { return node_.instanceId; }

  private:
    void Place(const std::shared_ptr<engine::Template>& source);
    void ApplyLightmaps();

    const InstanceNode& node_;
    MapLoader& mapLoader_;
    int refCount_ = 0;
    std::shared_ptr<Corvel::AssetFileLoader> assetLoader_;
    uint32_t request_ = 0;  // tells the answer that is waited for from older ones
    engine::Ref<engine::SceneObject> instance_;
};
