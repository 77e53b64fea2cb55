#include "script/x_lua_loader.h"

#include "core/app_const.h"
#include "core/log.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/text.h"

namespace {

constexpr std::string_view scriptFolders[] = {"Assets/Lua/", "Assets/Lua/Game/quick/", "Assets/Lua/Protos/"};

}  // namespace

XLuaLoader::XLuaLoader() {
    beZip = TarnGame::AppConst::LuaBundleMode;
}

void XLuaLoader::ClearSearchBundles() {
    LuaLoader::ClearSearchBundles();
    localSearchPath.clear();  // it leads into the closed bundles
}

std::optional<std::string> XLuaLoader::ReadFile(std::string_view name) {
    return beZip ? ReadFromBundles(name) : LuaLoader::ReadFile(name);
}

void XLuaLoader::BuildIndex() {
    for (std::string_view folder : scriptFolders) {
        localSearchPath.emplace_back().prefix = engine::ToLower(folder);
    }
    for (const auto& [key, bundle] : zipMap_) {
        for (const std::string& asset : bundle->AssetNames()) {
            for (LocalSearchPathConfig& folder : localSearchPath) {
                if (!asset.starts_with(folder.prefix)) continue;
                const std::string file = asset.substr(folder.prefix.size());
                folder.fileToFullTable.emplace(file, asset);
                folder.fileToBundleTable.emplace(file, bundle);
            }
        }
    }
}

std::optional<std::string> XLuaLoader::ReadFromBundles(std::string_view name) {
    if (localSearchPath.empty()) BuildIndex();
    const std::string file = WithExtension(name);
    const std::string wanted = engine::ToLower(file) + ".bytes";
    for (const LocalSearchPathConfig& folder : localSearchPath) {
        const auto fullName = folder.fileToFullTable.find(wanted);
        const auto bundle = folder.fileToBundleTable.find(wanted);
        if (fullName == folder.fileToFullTable.end() || bundle == folder.fileToBundleTable.end()) continue;
        return TextOf(*bundle->second, fullName->second);
    }
    LogMgr::ErrorParam(LogMgr::Editor, "{0} not in fast", file);
    return SearchBundles(file);
}
