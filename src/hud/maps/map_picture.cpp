/*
 * Loads a level's picture into one or two images and drops any result that comes after a newer
 * request or a Release.
 */
#include "hud/maps/map_picture.h"

#include "engine/ui/image.h"

using engine::RawImage;
using engine::Ref;

void MapPicture::Show(std::string_view path, RawImage* image, RawImage* second) {
    Release();
    // The same path keeps its texture on screen while it loads again, without a blank moment.
    if (path != path_) {
        if (image) image->SetTexture(nullptr);
        if (second) second->SetTexture(nullptr);
    }
    path_ = path;
    if (path.empty()) return;
    request_ = std::make_shared<const bool>();
    // Nothing rather than the picture of another level, should this one be missing.
    const auto arrived = [request = std::weak_ptr(request_), image = Ref(image), second = Ref(second)](
                             bool, const std::shared_ptr<engine::Texture>& texture) {
        // Release and the next Show drop request_, the only strong reference, so this one expires.
        if (request.expired()) return;
        if (image) image->SetTexture(texture);
        if (second) second->SetTexture(texture);
    };
    mapImageLoader = Corvel::TextureLoader::Load(path, arrived);
}

void MapPicture::Release() {
    request_ = nullptr;
    if (const auto loader = std::exchange(mapImageLoader, nullptr)) loader->Release();
}
