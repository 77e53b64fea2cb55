/*
 * Fills the six ids and titles from the settings while the builder is constructed, and lists the
 * fields that the engine stores for it. The settings are read once for each new builder, so a
 * setting that changes later doesn't reach one that already exists. Nothing is built here: the
 * component only holds the choices.
 */
#include "tools/build/bundle_builder.h"

#include "data/static_data_center.h"
#include "engine/base/settings.h"

VoskAssetbundleBuilder::VoskAssetbundleBuilder()
    : packName(engine::Settings::Text("packName")),
      packName_testserver(engine::Settings::Text("packName_testserver")),
      packName_testpack(engine::Settings::Text("packName_testpack")),
      apkName(engine::Settings::Text("apkName")),
      apkName_testserver(engine::Settings::Text("apkName_testserver")),
      apkName_testpack(engine::Settings::Text("apkName_testpack")) {}

void VoskAssetbundleBuilder::Describe(engine::TypeBuilder<VoskAssetbundleBuilder>& type) {
    using B = VoskAssetbundleBuilder;
    type.Fields<&B::platform, &B::outputPath, &B::manifestBackupPath, &B::addonPackagePath,
                &B::miniPackgePath, &B::staticDataCenter, &B::SceneIn1stPkg, &B::publishPath,
                &B::forceRebuild, &B::buildInfo, &B::dependenceCheckTarget, &B::dependenceCheckArray,
                &B::luaAssets, &B::shaderViriantConfigs, &B::sceneClassification, &B::packName,
                &B::packName_testserver, &B::packName_testpack, &B::apkName, &B::apkName_testserver,
                &B::apkName_testpack>();
}
