/*
 * Turns the first touch of a collider on the sight layer into requests for all instances of a
 * block. The requests go to the map loader, which queues them, and the loaders it returns are kept
 * as references to give back. Set has to run first: without a map loader nothing is asked for.
 */
#include "world/streaming/block_loader.h"

#include "camera/camera_manager.h"
#include "core/game_const.h"
#include "core/log.h"
#include "engine/physics/collider.h"
#include "world/streaming/map_loader.h"

namespace {

bool IsSight(const engine::Collider& other) {
    return other.Owner()->Layer() == GameConst::Layers::SightRange;
}

bool IsZooming() {
    if (!CameraManager::Instance()->IsPlayerCameraManuallyScaling()) return false;
    LogMgr::WarningParam(LogMgr::Map, "OnTriggerExit on IsPlayerCameraScaling");
    return true;
}

}  // namespace

void BlockLoader::Set(const BlockNode& node, MapLoader& loader) {
    blockNode = &node;
    mapLoader = &loader;
}

void BlockLoader::TriggerEntered(engine::Collider& other) {
    // An entry during zooming leaves loadCalled false, so a later one can still load the block.
    if (!IsSight(other) || IsZooming()) return;
    if (!loadCalled) ManualLoad();
}

void BlockLoader::TriggerLeft(engine::Collider& other) {
    if (IsSight(other)) IsZooming();
}

void BlockLoader::ManualLoad() {
    loadCalled = true;
    LoadAllInstances();
}

void BlockLoader::LoadAllInstances() {
    if (!mapLoader) return;
    // Only the step from 0 to 1 asks; a second call just raises the count to 2, and the references
    // go with the second unload.
    if (refCount_++ != 0) return;
    for (const int id : blockNode->insIds) {
        if (InstanceLoader* loader = mapLoader->LoadInstance(id)) loaders_.push_back(loader);
    }
}

void BlockLoader::UnloadAllInstances() {
    if (refCount_ == 0) {
        LogMgr::WarningParam(LogMgr::Map, "unload block loader {0} with zero ref-count", Owner()->name);
    } else if (--refCount_ == 0) {
        ClearLoaders(false);
    }
}

void BlockLoader::ForceUnloadAllInstances() {
    ClearLoaders(true);
    refCount_ = 0;
}

void BlockLoader::ClearLoaders(bool isForce) {
    for (InstanceLoader* loader : std::exchange(loaders_, {})) {
        if (mapLoader) mapLoader->UnloadInstance(*loader, isForce);
    }
}
