#pragma once
// What whoever builds the bundles is told: a component, so that it is kept and edited like everything else.

#include <memory>
#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "launcher/build_info.h"
#include "resources/lua_required_assets.h"
#include "tools/art/art_protos.h"  // ShaderViriantConfig

class VoskStaticDataCenter;

// The partner that a build is made for.
TARN_ENUM(SdkPlatform, int32_t, Partner0, Partner1, Partner2)

class VoskAssetbundleBuilder : public engine::Component {
    TARN_TYPE(VoskAssetbundleBuilder, engine::Component, "VoskAssetbundleBuilder")
  public:
    static void Describe(engine::TypeBuilder<VoskAssetbundleBuilder>& type);
    VoskAssetbundleBuilder();

    SdkPlatform platform = SdkPlatform::Partner0;
    std::string outputPath;  // folders
    std::string manifestBackupPath;
    std::string addonPackagePath;
    std::string miniPackgePath;
    engine::Ref<VoskStaticDataCenter> staticDataCenter;
    std::vector<std::shared_ptr<engine::Asset>> SceneIn1stPkg;
    std::string publishPath;
    bool forceRebuild = false;
    VoskBuildInfo buildInfo;
    std::shared_ptr<engine::Asset> dependenceCheckTarget;
    std::vector<std::shared_ptr<engine::Asset>> dependenceCheckArray;  // what it depends on
    VoskLuaRequiredAssetsInfo luaAssets;
    std::vector<ShaderViriantConfig> shaderViriantConfigs;
    std::vector<std::string> sceneClassification;

    // Application ids and titles of the builds for players, for the test server and for testing a package. Those that
    // aren't stored come from the settings of the same names.
    std::string packName, packName_testserver, packName_testpack;
    std::string apkName, apkName_testserver, apkName_testpack;
};
