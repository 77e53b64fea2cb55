/*
 * Turns a loaded asset into the one picture a window asked for. SpriteLoader packs asset path and
 * sprite name into one url, so the sprites of a sheet have loaders of their own; AssetPath and
 * Take split it again. The script bindings go through script_loads, which counts what scripts
 * hold.
 */
#include "resources/loaders/sprite_loader.h"

#include "engine/asset/asset_loader.h"
#include "engine/base/path_text.h"
#include "engine/base/text.h"
#include "engine/script/binder.h"
#include "engine/ui/sprite_sheet.h"
#include "resources/loaders/log.h"
#include "resources/loaders/script_loads.h"

namespace Corvel {

// --- Sprites

std::shared_ptr<SpriteLoader> SpriteLoader::Load(std::string_view assetPath, std::string_view spriteName,
                                                 Delegate callback) {
    // Checked here, since the joined url has at least its colon and would pass AutoNew's own
    // check.
    if (assetPath.empty()) return nullptr;
    return AutoNew<SpriteLoader>(engine::Format("{0}:{1}", assetPath, spriteName),
                                 HandOn(std::move(callback)));
}

void SpriteLoader::AddSpriteCallback(Delegate callback) {
    AddCallback(HandOn(std::move(callback)));
}

std::string_view SpriteLoader::NameOf(std::string_view assetPath) {
    return engine::StemOf(assetPath);
}

std::string SpriteLoader::AssetPath() const {
    // The last colon splits: Assets/UI/Icons.sheet:sword gives Assets/UI/Icons.sheet, so a path
    // may hold colons but a sprite name may not.
    return Url().substr(0, Url().rfind(':'));
}

LoadedObject SpriteLoader::Take(const std::shared_ptr<engine::Asset>& asset) const {
    const std::string path = AssetPath(), spriteName = Url().substr(path.size() + 1);
    std::shared_ptr<engine::Asset> sprite;
    if (const auto sheet = std::dynamic_pointer_cast<engine::SpriteSheet>(asset)) {
        sprite = sheet->Find(spriteName);
    } else if (engine::EqualsIgnoringCase(spriteName, NameOf(path))) {
        // A file that is no sheet has one sprite: Assets/UI/Sword.png answers to sword, while
        // another name leaves null and the error below.
        sprite = engine::TakeAs(asset, engine::TypeOf<engine::Sprite>());
    }
    if (!sprite) Log::Error("{0} has no sprite {1}", path, spriteName);
    return sprite;
}

// --- Textures

std::shared_ptr<TextureLoader> TextureLoader::Load(std::string_view path, Delegate callback) {
    return AutoNew<TextureLoader>(path, HandOn(std::move(callback)));
}

LoadedObject TextureLoader::Take(const std::shared_ptr<engine::Asset>& asset) const {
    const auto texture = std::dynamic_pointer_cast<engine::Texture>(asset);
    if (!texture) Log::Error("{0} is no texture", Url());
    return texture;
}

}  // namespace Corvel

void BindPictureLoaders(engine::script::Binder& binder) {
    using namespace Corvel;
    // Release is bound on the base for both loaders; it gives back no more than Taken has counted,
    // so a bound Load must pass its result through Taken.
    binder.Class<AbstractResourceLoader>("Corvel.AbstractResourceLoader")
        .Method("Release", [](AbstractResourceLoader& loader) { script_loads::Release(loader); });
    binder.Class<SpriteLoader>("Corvel.SpriteLoader")
        .Base<AbstractResourceLoader>()
        .StaticMethod(
            "Load",
            [](std::string_view path, std::string_view name, SpriteLoader::Delegate callback) {
                return script_loads::Taken(SpriteLoader::Load(path, name, std::move(callback)));
            },
            SpriteLoader::Delegate());
    binder.Class<TextureLoader>("Corvel.TextureLoader")
        .Base<AbstractResourceLoader>()
        .StaticMethod(
            "Load",
            [](std::string_view path, TextureLoader::Delegate callback) {
                return script_loads::Taken(TextureLoader::Load(path, std::move(callback)));
            },
            TextureLoader::Delegate());
}
