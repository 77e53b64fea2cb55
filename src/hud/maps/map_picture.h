#pragma once
// The picture of a level on its way to whoever shows it. Only the last one that was asked for counts, and it is kept until
// then.

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/ref.h"
#include "resources/loaders/sprite_loader.h"

namespace engine {
class RawImage;
}

class MapPicture {
  public:
    ~MapPicture() { Release(); }

    // None for an empty path. A second image may show the same picture. Another level's goes at once.
    void Show(std::string_view path, engine::RawImage* image, engine::RawImage* second = nullptr);
    void Release();

  private:
    std::string path_;
    std::shared_ptr<Corvel::TextureLoader> mapImageLoader;
    std::shared_ptr<const bool> request_;  // ends with the next one
};
