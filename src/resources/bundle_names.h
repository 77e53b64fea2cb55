#pragma once
// Which bundle holds an asset, and how that bundle is called, by rules over texts alone. The packer lays the
// bundles out by them and VoskBundleCenter finds them again, so it has these operations as its own. The MD5
// form is the one on Android. Main thread only.

#include <string>
#include <string_view>

#include "engine/base/ordered_map.h"
#include "engine/platform/platform.h"

class BundleNames {
  public:
    static constexpr std::string_view fileEnd = ".resource";

    static std::string MakeBunldeFileName(std::string_view bundleName, bool toMD5);

    // The file of a bundle is called by the bundle's name and its hash: "lua_<hash>.resource". The name may
    // hold dots and underscores of its own.
    struct FileName {
        std::string name, hash;
    };
    static std::string MakeFileName(std::string_view name, std::string_view hash);
    static FileName SplitFileName(std::string_view file);  // without a hash when it is no such file's name

    // `assetName` is the asset's path ("Assets/GameRoot/Effect/Fire/Spark.mat").
    static std::string MappingAssetToBundle(bool forceMD5, std::string_view assetName, bool& isShader);
    static std::string MappingAssetToBundleOld(bool forceMD5, std::string_view assetName, bool& isShader);
    static std::string GetPlatformResourcePath(engine::Platform pf);

    static inline engine::HashMap<std::string, std::string> MD5LookupTable;  // plain name to MD5 form
};
