#pragma once
// Loads one picture for a window: a sprite by its name out of a sheet, or a texture. A picture file, and a sprite that
// is an asset of its own, have one sprite, named like the file.
//     loader_ = Corvel::SpriteLoader::Load("Assets/UI/Icons.sheet", "sword", [](bool isOk, const auto& sprite) {...});

#include "engine/gfx/texture.h"
#include "engine/ui/sprite.h"
#include "resources/loaders/bridge_loader.h"

namespace Corvel {

class SpriteLoader : public BridgeLoader {
  public:
    static constexpr std::string_view typeName = "SpriteLoader";
    using Delegate = engine::Callback<void(bool, const std::shared_ptr<engine::Sprite>&)>;

    // Hold it until Release. None for an empty path.
    static std::shared_ptr<SpriteLoader> Load(std::string_view assetPath, std::string_view spriteName,
                                              Delegate callback = {});
    void AddSpriteCallback(Delegate callback);
    static std::string_view NameOf(std::string_view assetPath);  // of the only sprite of a file

  protected:
    std::string AssetPath() const override;
    LoadedObject Take(const std::shared_ptr<engine::Asset>& asset) const override;
    std::string_view TypeName() const override { return typeName; }
};

class TextureLoader : public BridgeLoader {
  public:
    static constexpr std::string_view typeName = "TextureLoader";
    using Delegate = engine::Callback<void(bool, const std::shared_ptr<engine::Texture>&)>;

    static std::shared_ptr<TextureLoader> Load(std::string_view path, Delegate callback = {});

  protected:
    LoadedObject Take(const std::shared_ptr<engine::Asset>& asset) const override;
    std::string_view TypeName() const override { return typeName; }
};

}  // namespace Corvel
