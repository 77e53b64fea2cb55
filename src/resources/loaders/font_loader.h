#pragma once
// Loads a font by its path; the callback gets none for any other asset.

#include "engine/text/font.h"
#include "resources/loaders/bridge_loader.h"

namespace Corvel {

class FontLoader : public BridgeLoader {
  public:
    static constexpr std::string_view typeName = "FontLoader";
    static std::shared_ptr<FontLoader> Load(std::string_view path, LoaderDelgate callback = {});

  protected:
    LoadedObject Take(const std::shared_ptr<engine::Asset>& asset) const override {
        return std::dynamic_pointer_cast<engine::Font>(asset);
    }
    std::string_view TypeName() const override { return typeName; }
};

}  // namespace Corvel
