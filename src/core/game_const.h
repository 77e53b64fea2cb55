#pragma once
// The client's fixed values.

#include <set>
#include <string>
#include <string_view>

struct GameConst {
    // Asset paths and names
    static constexpr std::string_view ManifestAssetName = "AssetBundleManifest";
    static constexpr std::string_view luaUniBundleName = "lua";
    static constexpr std::string_view shaderUniBundleName = "Shaders";

    // File names
    static constexpr std::string_view bundleFileGroupName = "bundlefiles.txt";  // the bundle catalogue
    static constexpr std::string_view fileListFileName = "files.txt";   // what the update server offers
    static constexpr std::string_view versionFileName = "version.txt";  // a VoskBuildInfo

    // Folders whose files each get a bundle of their own.
    static const std::set<std::string, std::less<>> BigFilePath;
};
