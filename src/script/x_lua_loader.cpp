#include "script/x_lua_loader.h"

#include <algorithm>

#include "core/app_const.h"
#include "core/log.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/folder.h"
#include "engine/base/text.h"
#include "resources/vosk_bundle_center.h"
#include "script/util.h"

namespace {

constexpr std::string_view scriptFolders[] = {"Assets/Lua/", "Assets/Lua/Game/quick/", "Assets/Lua/Protos/"};

std::string Without(std::string text, std::string_view part) {
    for (size_t at = text.find(part); at != std::string::npos; at = text.find(part, at))
        text.erase(at, part.size());
    return text;
}

std::string WithExtension(std::string_view name) {
    const std::string_view file = name.substr(name.rfind('/') + 1);
    return std::string(name) + (file.find('.') == std::string_view::npos ? ".lua" : "");
}

std::optional<std::string> TextOf(engine::AssetBundle& bundle, std::string_view fullName) {
    const auto asset = bundle.Load<engine::TextAsset>(fullName);
    return asset ? std::optional(std::string(asset->Text())) : std::nullopt;
}

}  // namespace

XLuaLoader::XLuaLoader() {
    beZip = TarnGame::AppConst::LuaBundleMode;
}

std::string XLuaLoader::KeyOf(std::string_view bundleName) {
    return engine::ToLower(Without(Without(std::string(bundleName), "lua/"), ".resource"));
}

void XLuaLoader::AddBundleFromCenter(std::string_view bundleName) {
    if (auto bundle = VoskBundleCenter::Instance()->Director().GetInstantBundle(bundleName)) {
        AddSearchBundle(KeyOf(bundleName), std::move(bundle));
    }
}

void XLuaLoader::AddBundle(std::string_view bundleName) {
    const std::string path = TarnGame::Util::DataPath() + engine::ToLower(bundleName);
    if (!engine::FileExists(path)) return;
    if (auto bundle = engine::AssetBundle::Open(path)) AddSearchBundle(KeyOf(bundleName), std::move(bundle));
}

void XLuaLoader::ClearSearchBundles() {
    searchFolders_.clear();
    for (const auto& [key, bundle] : zipMap_) bundle->Unload(true);
    zipMap_.Clear();
    localSearchPath.clear();
}

std::optional<std::string> XLuaLoader::ReadFile(std::string_view name) {
    return beZip ? ReadFromBundles(name) : FileLoader::ReadFile(name);
}

void XLuaLoader::BuildIndex() {
    for (std::string_view folder : scriptFolders) localSearchPath.push_back({engine::ToLower(folder), {}});
    for (const auto& [key, bundle] : zipMap_) {
        for (const std::string& asset : bundle->AssetNames()) {
            for (LocalSearchPathConfig& folder : localSearchPath) {
                if (!asset.starts_with(folder.prefix)) continue;
                folder.files.emplace(asset.substr(folder.prefix.size()),
                                     LocalSearchPathConfig::Script{asset, bundle});
            }
        }
    }
}

std::optional<std::string> XLuaLoader::ReadFromBundles(std::string_view name) {
    if (localSearchPath.empty()) BuildIndex();
    const std::string file = WithExtension(name);
    const std::string wanted = engine::ToLower(file) + ".bytes";
    for (const LocalSearchPathConfig& folder : localSearchPath) {
        const auto script = folder.files.find(wanted);
        if (script != folder.files.end()) return TextOf(*script->second.bundle, script->second.fullName);
    }
    LogMgr::ErrorParam(LogMgr::Editor, "{0} not in fast", file);
    return SearchBundles(file);
}

std::optional<std::string> XLuaLoader::SearchBundles(std::string fullName) {
    const std::string ending = "/" + engine::ToLower(fullName) + ".bytes";
    for (const auto& [key, bundle] : zipMap_) {
        const auto& assets = bundle->AssetNames();
        const auto found =
            std::ranges::find_if(assets, [&](const std::string& asset) { return asset.ends_with(ending); });
        if (found != assets.end()) fullName = *found;
        if (std::optional<std::string> text = TextOf(*bundle, fullName)) return text;
    }
    return {};
}

std::optional<std::string> GameLuaLoader::ReadFile(std::string_view name) {
    return beZip ? SearchBundles(WithExtension(name)) : FileLoader::ReadFile(name);
}
