/*
 * Both methods first bring the map to its new state and only then call Release on what was taken
 * out.
 */
#include "ui/widgets/ui_image_container.h"

#include <utility>

void UIImageContainer::AddImageLoader(int32_t instanceId, Loader loader) {
    const Loader before = std::exchange(imageLoaderMap[instanceId], std::move(loader));
    if (before) before->Release();
}

void UIImageContainer::Destroyed() {
    const auto loaders = std::exchange(imageLoaderMap, {});
    for (const auto& [image, loader] : loaders) {
        if (loader) loader->Release();
    }
}
