#pragma once
// On the trigger of a level's block: when the player's sight first touches it, everything in it is asked for.
// It stays until the level is left.

#include <vector>

#include "engine/physics/trigger_listener.h"
#include "engine/scene/component.h"

class InstanceLoader;
class MapLoader;
struct BlockNode;

class BlockLoader : public engine::Component, public engine::TriggerListener {
    TARN_TYPE(BlockLoader, engine::Component, "BlockLoader")
  public:
    void Set(const BlockNode& node, MapLoader& loader);

    void LoadAllInstances();
    void UnloadAllInstances();
    void ManualLoad();
    void ForceUnloadAllInstances();

    void TriggerEntered(engine::Collider& other) override;
    void TriggerLeft(engine::Collider& other) override;

  private:
    void ClearLoaders(bool isForce);

    const BlockNode* blockNode = nullptr;
    engine::Ref<MapLoader> mapLoader;
    std::vector<InstanceLoader*> loaders_;  // on which it holds a reference
    int refCount_ = 0;
    bool loadCalled = false;
};
