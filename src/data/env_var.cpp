#include "data/env_var.h"

#include <cmath>

void UberPPParam::Describe(engine::TypeBuilder<UberPPParam>& type) {
    type.Name("UberPPParam");
    type.Field("BloomThreshold", &UberPPParam::BloomThreshold);
    type.Field("BloomIntensity", &UberPPParam::BloomIntensity);
    type.Field("BloomThresholdColor", &UberPPParam::BloomThresholdColor);
    type.Field("ColorAdjustR", &UberPPParam::ColorAdjustR);
    type.Field("ColorAdjustG", &UberPPParam::ColorAdjustG);
    type.Field("ColorAdjustB", &UberPPParam::ColorAdjustB);
    type.Field("ColorAdjustBrightness", &UberPPParam::ColorAdjustBrightness);
}

void MaterialLookupUnit::Describe(engine::TypeBuilder<MaterialLookupUnit>& type) {
    type.Name("MaterialLookupUnit");
    type.Field("shaderName", &MaterialLookupUnit::shaderName)
        .Field("material", &MaterialLookupUnit::material);
}

void EnvVar::TransferPair::Describe(engine::TypeBuilder<TransferPair>& type) {
    type.Name("EnvVar.TransferPair")
        .Field("fromProp", &TransferPair::fromProp)
        .Field("toProp", &TransferPair::toProp);
}

void EnvVar::DissolveConfig::Describe(engine::TypeBuilder<DissolveConfig>& type) {
    type.Name("EnvVar.DissolveConfig");
    type.Field("dissolveMaterial", &DissolveConfig::dissolveMaterial);
    type.Field("dissolveCurve", &DissolveConfig::dissolveCurve);
    type.Field("dissolveDura", &DissolveConfig::dissolveDura);
    type.Field("dissolvePropName", &DissolveConfig::dissolvePropName);
    type.Field("dissolveTexTransferName", &DissolveConfig::dissolveTexTransferName);
}

void EnvVar::PCColliderParam::Describe(engine::TypeBuilder<PCColliderParam>& type) {
    type.Name("EnvVar.PCColliderParam").Field("center", &PCColliderParam::center);
    type.Field("height", &PCColliderParam::height).Field("radius", &PCColliderParam::radius);
}

void EnvVar::PoolSizeDef::Describe(engine::TypeBuilder<PoolSizeDef>& type) {
    type.Name("EnvVar.PoolSizeDef").Field("assetPathStartString", &PoolSizeDef::assetPathStartString);
    type.Field("size", &PoolSizeDef::size);
}

void EnvVar::PoolAssetConfigWithPath::Describe(engine::TypeBuilder<PoolAssetConfigWithPath>& type) {
    type.Name("EnvVar.PoolAssetConfigWithPath").Field("path", &PoolAssetConfigWithPath::path);
    type.Field("config", &PoolAssetConfigWithPath::config);
}

void EnvVar::Describe(engine::TypeBuilder<EnvVar>& type) {
    type.Field("meterPerServerUnit", &EnvVar::meterPerServerUnit);
    type.Field("meterPerServerGrid", &EnvVar::meterPerServerGrid);
    type.Field("divisionFor2PI", &EnvVar::divisionFor2PI);
    type.Field("playbackCamName", &EnvVar::playbackCamName);
    type.Field("playbackAimName", &EnvVar::playbackAimName);
    type.Field("switchingCameraDelay", &EnvVar::switchingCameraDelay);
    type.Field("switchingCameraVelocity", &EnvVar::switchingCameraVelocity);
    type.Field("cameraFOVChangeSpeed", &EnvVar::cameraFOVChangeSpeed);
    type.Field("IKSolverWeightSwitchDuration", &EnvVar::IKSolverWeightSwitchDuration);
    type.Field("CameraOnFinalBossPushPullDistance", &EnvVar::CameraOnFinalBossPushPullDistance);
    type.Field("CameraOnFinalBossPushSpeed", &EnvVar::CameraOnFinalBossPushSpeed);
    type.Field("CameraOnFinalBossPullSpeed", &EnvVar::CameraOnFinalBossPullSpeed);
    type.Field("bati_silver_power", &EnvVar::bati_silver_power);
    type.Field("bati_silver_color", &EnvVar::bati_silver_color);
    type.Field("bati_gold_power", &EnvVar::bati_gold_power);
    type.Field("bati_gold_color", &EnvVar::bati_gold_color);
    type.Field("BasicSoulMaterial", &EnvVar::BasicSoulMaterial);
    type.Field("BasicSoulBreakMaterial", &EnvVar::BasicSoulBreakMaterial);
    type.Field("CharacterSoulBreakMaterial", &EnvVar::CharacterSoulBreakMaterial);
    type.Field("SoulFriendColor", &EnvVar::SoulFriendColor);
    type.Field("SoulEnemyColor", &EnvVar::SoulEnemyColor);
    type.Field("SoulSelfColor", &EnvVar::SoulSelfColor);
    type.Field("SoulBatiIntensity", &EnvVar::SoulBatiIntensity);
    type.Field("SoulNormalIntensity", &EnvVar::SoulNormalIntensity);
    type.Field("SoulBatiAlpha", &EnvVar::SoulBatiAlpha);
    type.Field("SoulNormalAlpha", &EnvVar::SoulNormalAlpha);
    type.Field("BatiFadeDuration", &EnvVar::BatiFadeDuration);
    type.Field("BatiExplodePoint", &EnvVar::BatiExplodePoint);
    type.Field("BatiExpandCurve", &EnvVar::BatiExpandCurve);
    type.Field("BatiExplodeCurve", &EnvVar::BatiExplodeCurve);
    type.Field("RoleBatiBreakDuration", &EnvVar::RoleBatiBreakDuration);
    type.Field("RoleBatiBreakMoveLength", &EnvVar::RoleBatiBreakMoveLength);
    type.Field("RoleBatiBreakCurve", &EnvVar::RoleBatiBreakCurve);
    type.Field("RoleBatiBreakHurt", &EnvVar::RoleBatiBreakHurt);
    type.Field("SoulDetectRange1", &EnvVar::SoulDetectRange1);
    type.Field("SoulDetectRange2", &EnvVar::SoulDetectRange2);
    type.Field("SoulDetectRange3", &EnvVar::SoulDetectRange3);
    type.Field("SoulDoodadDetectRange", &EnvVar::SoulDoodadDetectRange);
    type.Field("ppParamInSoul", &EnvVar::ppParamInSoul);
    type.Field("ppParamInNormal", &EnvVar::ppParamInNormal);
    type.Field("GhostShapeMaterial", &EnvVar::GhostShapeMaterial);
    type.Field("CoveredOutlineMaterial", &EnvVar::CoveredOutlineMaterial);
    type.Field("hitRimCurve", &EnvVar::hitRimCurve);
    type.Field("hitRimDura", &EnvVar::hitRimDura);
    type.Field("hitRimPowPropName", &EnvVar::hitRimPowPropName);
    type.Field("grayMaterial", &EnvVar::grayMaterial);
    type.Field("SoulMaterial", &EnvVar::SoulMaterial);
    type.Field("DummySoulMaterial", &EnvVar::DummySoulMaterial);
    type.Field("PCSoulMaterial", &EnvVar::PCSoulMaterial);
    type.Field("dissolveMaterial", &EnvVar::dissolveMaterial);
    type.Field("dissolveCurve", &EnvVar::dissolveCurve);
    type.Field("dissolveDura", &EnvVar::dissolveDura);
    type.Field("dissolvePropName", &EnvVar::dissolvePropName);
    type.Field("dissolveTexTransferName", &EnvVar::dissolveTexTransferName);
    type.Field("dissolveConfig", &EnvVar::dissolveConfig);
    type.Field("transparentByXRaySightShader", &EnvVar::transparentByXRaySightShader);
    type.Field("transparentByXRaySightChangeFloatStartValue",
               &EnvVar::transparentByXRaySightChangeFloatStartValue);
    type.Field("transparentByXRaySightChangeFloatEndValue",
               &EnvVar::transparentByXRaySightChangeFloatEndValue);
    type.Field("transparentByXRaySightChangeSpeed", &EnvVar::transparentByXRaySightChangeSpeed);
    type.Field("transparentByXRaySightChangeFloatName", &EnvVar::transparentByXRaySightChangeFloatName);
    type.Field("transparentByXRaySightChangeHeightValue", &EnvVar::transparentByXRaySightChangeHeightValue);
    type.Field("transparentByXRaySightChangeHeightName", &EnvVar::transparentByXRaySightChangeHeightName);
    type.Field("portraitLightActiveDistance", &EnvVar::portraitLightActiveDistance);
    type.Field("portraitLightIntensityActivePercent", &EnvVar::portraitLightIntensityActivePercent);
    type.Field("portraitLightIntensityActiveTime", &EnvVar::portraitLightIntensityActiveTime);
    type.Field("fakeShadow", &EnvVar::fakeShadow);
    type.Field("PublicLevelPreloadAssets", &EnvVar::PublicLevelPreloadAssets);
    type.Field("standardCube", &EnvVar::standardCube);
    type.Field("standardSphere", &EnvVar::standardSphere);
    type.Field("standardBlock", &EnvVar::standardBlock);
    type.Field("DefualtPoolCacheSize", &EnvVar::DefualtPoolCacheSize);
    type.Field("maxScreenHeight", &EnvVar::maxScreenHeight);
    type.Field("minScreenHeight", &EnvVar::minScreenHeight);
    type.Field("pcCollider", &EnvVar::pcCollider);
    type.Field("SpecPoolCacheSize", &EnvVar::SpecPoolCacheSize);
    type.Field("PreLoadHudNames", &EnvVar::PreLoadHudNames);
    type.Field("CanVisiableCount", &EnvVar::CanVisiableCount);
    type.Field("SlowLoadAssetMilliSecondPerFrame", &EnvVar::SlowLoadAssetMilliSecondPerFrame);
    type.Field("ExpectedFrameRate", &EnvVar::ExpectedFrameRate);
    type.Field("AcceptableFrameRate", &EnvVar::AcceptableFrameRate);
    type.Field("uwaGotPrefab", &EnvVar::uwaGotPrefab);
    type.Field("AssetPriorityMost", &EnvVar::AssetPriorityMost);
    type.Field("AssetPriorityLeast", &EnvVar::AssetPriorityLeast);
    type.Field("LevelUpSpellId", &EnvVar::LevelUpSpellId);
    type.Field("TeleStudioSimulationTreasureSocket", &EnvVar::TeleStudioSimulationTreasureSocket);
    type.Field("ImageGrayWithBlendColor", &EnvVar::ImageGrayWithBlendColor);
    type.Field("ImageGray", &EnvVar::ImageGray);
    type.Field("ImageGrayNew", &EnvVar::ImageGrayNew);
    type.Field("ImageAlphaAdd", &EnvVar::ImageAlphaAdd);
    type.Field("MapDecoPath", &EnvVar::MapDecoPath);
    type.Field("poolConfig", &EnvVar::poolConfig);
    type.Field("preCachedActorProxyNumber", &EnvVar::preCachedActorProxyNumber);
    type.Field("preCachedDoodadProxyNumber", &EnvVar::preCachedDoodadProxyNumber);
    type.Field("preCachedMissleProxyNumber", &EnvVar::preCachedMissleProxyNumber);
    type.Field("preCachedDropItemProxyNumber", &EnvVar::preCachedDropItemProxyNumber);
    type.Field("preCachedCorpseItemNumber", &EnvVar::preCachedCorpseItemNumber);
    type.Field("LostTargetTime", &EnvVar::LostTargetTime);
    type.Field("LockTargetValidRadius", &EnvVar::LockTargetValidRadius);
    type.Field("RecordFrameCnt", &EnvVar::RecordFrameCnt);
    type.Field("CheckUnusual", &EnvVar::CheckUnusual);
    type.Field("UnusualAngle", &EnvVar::UnusualAngle);
    type.Field("UsePathfindNavMesh", &EnvVar::UsePathfindNavMesh);
    type.Field("SpellIdNotStopAutoTask", &EnvVar::SpellIdNotStopAutoTask);
    type.Field("MaxTargetDistance", &EnvVar::MaxTargetDistance);
    type.Field("DefaultInteractRange", &EnvVar::DefaultInteractRange);
    type.Field("FixedInteractRange", &EnvVar::FixedInteractRange);
    type.Field("NpcInteractionRange", &EnvVar::NpcInteractionRange);
    type.Field("NpcTargetDefaultRange", &EnvVar::NpcTargetDefaultRange);
    type.Field("CaptureTriggerRange", &EnvVar::CaptureTriggerRange);
    type.Field("ContinueAttackRange", &EnvVar::ContinueAttackRange);
    type.Field("ContinueAttackSpaceTime", &EnvVar::ContinueAttackSpaceTime);
    type.Field("ShakeV", &EnvVar::ShakeV);
    type.Field("ShakeDuration", &EnvVar::ShakeDuration);
    type.Field("ShakeMagnitude", &EnvVar::ShakeMagnitude);
    type.Field("RoleGetItemDistance", &EnvVar::RoleGetItemDistance);
    type.Field("DropItemPrefabPath", &EnvVar::DropItemPrefabPath);
    type.Field("DropItemDelayTime", &EnvVar::DropItemDelayTime);
    type.Field("DropItemScaleValue", &EnvVar::DropItemScaleValue);
    type.Field("DropItemHudHeight", &EnvVar::DropItemHudHeight);
    type.Field("DropItemCurveSpeed", &EnvVar::DropItemCurveSpeed);
    type.Field("DropItemCurveHeight", &EnvVar::DropItemCurveHeight);
    type.Field("DropItemRingStartRadius", &EnvVar::DropItemRingStartRadius);
    type.Field("DropItemRingRadiusStep", &EnvVar::DropItemRingRadiusStep);
    type.Field("DropItemRingItemNumber", &EnvVar::DropItemRingItemNumber);
    type.Field("DropItemRingItemNumberStep", &EnvVar::DropItemRingItemNumberStep);
    type.Field("DropItemLocalEventDelayTime", &EnvVar::DropItemLocalEventDelayTime);
    type.Field("DropItemDelayPickTime", &EnvVar::DropItemDelayPickTime);
    type.Field("DropItemDelayDungeonAndQuest", &EnvVar::DropItemDelayDungeonAndQuest);
    type.Field("ButtonDisabledColor", &EnvVar::ButtonDisabledColor);
    type.Field("TextDisabledColor", &EnvVar::TextDisabledColor);
    type.Field("TalkWwiseVolume", &EnvVar::TalkWwiseVolume);
    type.Field("NotTalkWwiseVolume", &EnvVar::NotTalkWwiseVolume);
    type.Field("MaxWwiseEventNum", &EnvVar::MaxWwiseEventNum);
    type.Field("WwiseEventLifeTime", &EnvVar::WwiseEventLifeTime);
    type.Field("AkInitializer", &EnvVar::AkInitializer);
    type.Field("deadUpForce", &EnvVar::deadUpForce);
    type.Field("deadHorizontalForce", &EnvVar::deadHorizontalForce);
    type.Field("RegdollDeathFinishTime", &EnvVar::RegdollDeathFinishTime);
    type.Field("DeadRagdollRate", &EnvVar::DeadRagdollRate);
    type.Field("BloomMaxDistance", &EnvVar::BloomMaxDistance);
    type.Field("BloomMinDistance", &EnvVar::BloomMinDistance);
    type.Field("MinBloomIntensityInNormal", &EnvVar::MinBloomIntensityInNormal);
    type.Field("MinBloomIntensityInSoul", &EnvVar::MinBloomIntensityInSoul);
    type.Field("MountSoulMaterial", &EnvVar::MountSoulMaterial);
    type.Field("MaterialLookupTable", &EnvVar::MaterialLookupTable);
    type.Field("DissolveSpeed", &EnvVar::DissolveSpeed);
    type.Field("DissolveTime", &EnvVar::DissolveTime);
    type.Field("DissolveEdgeColor", &EnvVar::DissolveEdgeColor);
    type.Field("DissolveTransition", &EnvVar::DissolveTransition);
    type.Field("AnimationCrossFadeFixedTime", &EnvVar::AnimationCrossFadeFixedTime);
    type.Field("VisibleRoleNum_High", &EnvVar::VisibleRoleNum_High);
    type.Field("VisibleRoleNum_Middle", &EnvVar::VisibleRoleNum_Middle);
    type.Field("VisibleRoleNum_Low", &EnvVar::VisibleRoleNum_Low);
    type.Field("delayDestroyWindowTime", &EnvVar::delayDestroyWindowTime);
    type.Field("newServerAgeDay", &EnvVar::newServerAgeDay);
    type.Field("isEnableMultipleCanvasRoot", &EnvVar::isEnableMultipleCanvasRoot);
    type.Field("hurtColors", &EnvVar::hurtColors);
    type.Field("hurtTxts", &EnvVar::hurtTxts);
    type.Field("mainRolehurtColors", &EnvVar::mainRolehurtColors);
}

int EnvVar::Radian2Div(float r) const {
    return static_cast<int>(std::nearbyint(divisionFor2PI * r / (2 * engine::pi)));
}

float EnvVar::Div2Radian(int div) const {
    return 2 * static_cast<float>(div) * engine::pi / divisionFor2PI;
}

void EnvVar::ReportAssetPath(AssetPaths& assets) const {
    if (!DropItemPrefabPath.empty()) assets.insert(DropItemPrefabPath);
    assets.insert(PublicLevelPreloadAssets.begin(), PublicLevelPreloadAssets.end());
}
