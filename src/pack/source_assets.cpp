/*
 * Loads an asset by converting its source on the spot. LoadAsset asks Convert for what the source
 * makes, picks the asset with the wanted path and hands its bytes to the engine, which may come
 * back here for further assets. Two caches keep this finite: loaded_ by asset and converted_ by
 * source file.
 */
#include "pack/source_assets.h"

#include "engine/base/text.h"
#include "engine/gfx/texture.h"
#include "engine/navigation/navigation_mesh.h"

std::shared_ptr<engine::Asset> SourceAssets::LoadAsset(std::string_view path) {
    const std::string wanted = engine::ToLower(path);
    for (const std::string_view picture : {".png", ".jpg", ".sprite"}) {
        if (wanted.ends_with(picture)) return engine::Texture::Missing();
    }
    if (wanted.ends_with(".nav")) return std::make_shared<engine::NavigationMesh>();
    const auto known = loaded_.find(wanted);
    if (known != loaded_.end()) return known->second;
    loaded_[wanted] = nullptr;  // while it loads, for those that refer to each other
    for (const Conversion::Asset& asset : Convert(wanted)) {
        if (engine::ToLower(asset.content.path) != wanted) continue;
        // The bytes are copied into shared memory, and its owner is passed along with the view of
        // them.
        const auto memory = std::make_shared<std::vector<uint8_t>>(asset.content.bytes);
        return loaded_[wanted] = engine::LoadPacked(asset.content.kind, {path, *memory, memory}, *this);
    }
    return nullptr;
}

// What stands in a model goes by its path and a name of its own.
const std::vector<Conversion::Asset>& SourceAssets::Convert(const std::string& asset) {
    static const std::vector<Conversion::Asset> none;
    const SourceFile* file = conversion_.FindSource(asset);
    // Example: for "a/hero.sword.mesh" it tries "a/hero.sword" and then "a/hero", each with .glb
    // before .gltf, and stops at the first source found.
    for (size_t end = asset.rfind('.'); !file && end != std::string::npos && end > asset.rfind('/');
         end = end == 0 ? std::string::npos : asset.rfind('.', end - 1)) {
        for (const std::string_view model : {".glb", ".gltf"}) {
            if (!file) file = conversion_.FindSource(asset.substr(0, end) + std::string(model));
        }
    }
    if (!file) return none;
    const auto known = converted_.find(file->path);
    if (known != converted_.end()) return known->second->assets;
    auto made = std::make_unique<Conversion>(FindConverter(file->path)->assetOf(file->path),
                                             std::vector<SourceFile>{*file}, conversion_.AllSources());
    FindConverter(file->path)->convert(*made);  // its mistakes are named where it is packed
    // Packer's ReportMistakes reads others to find out who is to blame, so what the inner
    // conversion read has to be passed on too.
    conversion_.others.push_back(file->path);
    conversion_.others.insert(conversion_.others.end(), made->others.begin(), made->others.end());
    return converted_.emplace(file->path, std::move(made)).first->second->assets;
}
