#pragma once
// Holds the loaders of the pictures that are shown below it, one for each image, and releases them with its window.

#include <map>
#include <memory>

#include "engine/scene/component.h"
#include "resources/loaders/resource_loader.h"

class UIImageContainer : public engine::Component {
    TARN_TYPE(UIImageContainer, engine::Component, "UIImageContainer")
  public:
    using Loader = std::shared_ptr<Corvel::AbstractResourceLoader>;

    // In place of the image's loader before, which is released.
    void AddImageLoader(int32_t instanceId, Loader loader);
    void Destroyed() override;

  private:
    std::map<int32_t, Loader> imageLoaderMap;
};
