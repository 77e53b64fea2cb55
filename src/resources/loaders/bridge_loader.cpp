/*
 * Loads in two stages: an AssetFileLoader brings the asset, then Take makes the result from it.
 * The inner loader is held until disposal.
 */
#include "resources/loaders/bridge_loader.h"

namespace Corvel {

void BridgeLoader::Init(const std::string& url, const LoaderArgs& args) {
    AbstractResourceLoader::Init(url, args);
    const auto self = std::static_pointer_cast<BridgeLoader>(shared_from_this());
    bridge_ = AssetFileLoader::Load(AssetPath(), [self](bool, const LoadedObject& result) {
        const auto asset = std::dynamic_pointer_cast<engine::Asset>(result);
        self->OnFinish(asset ? self->Take(asset) : nullptr);
    });
    // Without an inner loader no callback would come, so the load is finished here.
    if (!bridge_) OnFinish(nullptr);
}

void BridgeLoader::DoDispose() {
    if (bridge_) bridge_->Release(IsBeenReleaseNow());
    bridge_ = nullptr;
}

}  // namespace Corvel
