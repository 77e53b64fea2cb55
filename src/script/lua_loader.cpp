/*
 * Collects bundles with scripts and finds a script's text in them. Both ways of adding a bundle
 * end in AddOpened, which files it under a short key in lower case. SearchBundles then goes
 * through the bundles until one yields a text, and GameLuaLoader chooses by beZip between them and
 * the ordinary files.
 */
#include "script/lua_loader.h"

#include <algorithm>

#include "core/app_const.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/folder.h"
#include "engine/base/path_text.h"
#include "engine/base/text.h"
#include "launcher/util.h"
#include "resources/vosk_bundle_center.h"

namespace {

std::string Without(std::string text, std::string_view part) {
    // Searches on from the same place, where the rest of the text has moved up. The part must not
    // be empty, or the loop would never end.
    for (size_t at = text.find(part); at != std::string::npos; at = text.find(part, at))
        text.erase(at, part.size());
    return text;
}

}  // namespace

namespace Velder {

LuaLoader::LuaLoader() {
    beZip = AppConst::LuaBundleMode;
}

void LuaLoader::AddBundleFromCenter(std::string_view bundleName) {
    AddOpened(bundleName, VoskBundleCenter::Instance()->Director().GetInstantBundle(bundleName));
}

void LuaLoader::AddBundle(std::string_view bundleName) {
    const std::string path = Util::DataPath() + engine::ToLower(bundleName);
    if (engine::FileExists(path)) AddOpened(bundleName, engine::AssetBundle::Open(path));
}

void LuaLoader::AddOpened(std::string_view bundleName, std::shared_ptr<engine::AssetBundle> bundle) {
    // "lua/Game.resource" becomes "game". The parts are cut before the letters are lowered, so
    // "Lua/Game.resource" becomes "lua/game".
    const std::string key = Without(Without(std::string(bundleName), "lua/"), ".resource");
    if (bundle) AddSearchBundle(engine::ToLower(key), std::move(bundle));
}

void LuaLoader::ClearSearchBundles() {
    searchFolders_.clear();
    // Unloaded while the map still lists them.
    for (const auto& [key, bundle] : zipMap_) bundle->Unload(true);
    zipMap_.Clear();
}

std::optional<std::string> LuaLoader::SearchBundles(std::string_view name) const {
    std::string fullName = WithExtension(name);
    // "Logic/Game" looks for "/logic/game.lua.bytes". The slash keeps "Game" from matching
    // "mygame.lua.bytes"; the asset names have to be in lower case to match.
    const std::string ending = "/" + engine::ToLower(fullName) + ".bytes";
    for (const auto& [key, bundle] : zipMap_) {
        const auto assets = bundle->AssetNames();
        const auto found =
            std::ranges::find_if(assets, [&](const std::string& asset) { return asset.ends_with(ending); });
        if (found != assets.end()) fullName = *found;
        if (std::optional<std::string> text = TextOf(*bundle, fullName)) return text;
    }
    return std::nullopt;
}

std::string LuaLoader::WithExtension(std::string_view name) {
    // "Main" becomes "Main.lua", while "Main.lua" stays as it is.
    return std::string(name) + (engine::EndingOf(name).empty() ? ".lua" : "");
}

std::optional<std::string> LuaLoader::TextOf(engine::AssetBundle& bundle, std::string_view fullName) {
    const auto asset = bundle.Load<engine::TextAsset>(fullName);
    // A copy, so the text outlives the asset. Nothing means that the search goes on in the next
    // bundle.
    return asset ? std::optional(std::string(asset->Text())) : std::nullopt;
}

}  // namespace Velder

std::optional<std::string> GameLuaLoader::ReadFile(std::string_view name) {
    return beZip ? SearchBundles(name) : LuaLoader::ReadFile(name);
}
