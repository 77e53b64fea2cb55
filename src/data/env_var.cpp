/*
 * Describes the tuning record and its helper records to the engine's type system, converts angles
 * between radians and the server's direction units, and reports assets that the record names by
 * path. Each record has a Describe that hands its name and member pointers to a TypeBuilder; the
 * big one for EnvVar lists fields whose types are the smaller records. The two angle conversions
 * share the field divisionFor2PI, so they stay inverse to each other, up to rounding, whatever
 * value it holds. Nothing here changes the record itself.
 */
#include "data/env_var.h"

#include <cmath>

// One description serves both ppParamInSoul and ppParamInNormal, which are two values of this
// type. The name has no "EnvVar." in front because the struct stands outside the class.
void UberPPParam::Describe(engine::TypeBuilder<UberPPParam>& type) {
    type.Name("UberPPParam");
    type.Fields<&UberPPParam::BloomThreshold, &UberPPParam::BloomIntensity, &UberPPParam::BloomThresholdColor,
                &UberPPParam::ColorAdjustR, &UberPPParam::ColorAdjustG, &UberPPParam::ColorAdjustB,
                &UberPPParam::ColorAdjustBrightness>();
}

// The entry type of EnvVar's MaterialLookupTable, a list that pairs a shader's name with a
// material.
void MaterialLookupUnit::Describe(engine::TypeBuilder<MaterialLookupUnit>& type) {
    type.Name("MaterialLookupUnit");
    type.Fields<&MaterialLookupUnit::shaderName, &MaterialLookupUnit::material>();
}

// The name given to the builder is a plain string with a dot for the nesting, so renaming the
// struct in C++ leaves it as it was.
void EnvVar::TransferPair::Describe(engine::TypeBuilder<TransferPair>& type) {
    type.Name("EnvVar.TransferPair").Fields<&TransferPair::fromProp, &TransferPair::toProp>();
}

// These five fields bear the same names as five fields of EnvVar itself. The qualified member
// pointers keep the two sets apart, so a change to one set does not carry over to the other.
void EnvVar::DissolveConfig::Describe(engine::TypeBuilder<DissolveConfig>& type) {
    type.Name("EnvVar.DissolveConfig");
    type.Fields<&DissolveConfig::dissolveMaterial, &DissolveConfig::dissolveCurve,
                &DissolveConfig::dissolveDura, &DissolveConfig::dissolvePropName,
                &DissolveConfig::dissolveTexTransferName>();
}

void EnvVar::PCColliderParam::Describe(engine::TypeBuilder<PCColliderParam>& type) {
    type.Name("EnvVar.PCColliderParam")
        .Fields<&PCColliderParam::center, &PCColliderParam::height, &PCColliderParam::radius>();
}

void EnvVar::PoolSizeDef::Describe(engine::TypeBuilder<PoolSizeDef>& type) {
    type.Name("EnvVar.PoolSizeDef").Fields<&PoolSizeDef::assetPathStartString, &PoolSizeDef::size>();
}

// Nests a whole PoolAssetConfig beside its path, so this description covers only the pairing and
// not the fields inside config.
void EnvVar::PoolAssetConfigWithPath::Describe(engine::TypeBuilder<PoolAssetConfigWithPath>& type) {
    type.Name("EnvVar.PoolAssetConfigWithPath")
        .Fields<&PoolAssetConfigWithPath::path, &PoolAssetConfigWithPath::config>();
}

// Unlike the records above, this one sets no name here: the class gives "EnvVar" to TARN_TYPE in
// its declaration. The list is kept by hand in the order of the declaration. Removing or renaming
// a member breaks the build here, but a new member compiles without being listed and then stays
// undescribed.
void EnvVar::Describe(engine::TypeBuilder<EnvVar>& type) {
    type.Fields<
        &EnvVar::meterPerServerUnit, &EnvVar::meterPerServerGrid, &EnvVar::divisionFor2PI,
        &EnvVar::playbackCamName, &EnvVar::playbackAimName, &EnvVar::switchingCameraDelay,
        &EnvVar::switchingCameraVelocity, &EnvVar::cameraFOVChangeSpeed,
        &EnvVar::IKSolverWeightSwitchDuration, &EnvVar::CameraOnFinalBossPushPullDistance,
        &EnvVar::CameraOnFinalBossPushSpeed, &EnvVar::CameraOnFinalBossPullSpeed, &EnvVar::bati_silver_power,
        &EnvVar::bati_silver_color, &EnvVar::bati_gold_power, &EnvVar::bati_gold_color,
        &EnvVar::BasicSoulMaterial, &EnvVar::BasicSoulBreakMaterial, &EnvVar::CharacterSoulBreakMaterial,
        &EnvVar::SoulFriendColor, &EnvVar::SoulEnemyColor, &EnvVar::SoulSelfColor, &EnvVar::SoulBatiIntensity,
        &EnvVar::SoulNormalIntensity, &EnvVar::SoulBatiAlpha, &EnvVar::SoulNormalAlpha,
        &EnvVar::BatiFadeDuration, &EnvVar::BatiExplodePoint, &EnvVar::BatiExpandCurve,
        &EnvVar::BatiExplodeCurve, &EnvVar::RoleBatiBreakDuration, &EnvVar::RoleBatiBreakMoveLength,
        &EnvVar::RoleBatiBreakCurve, &EnvVar::RoleBatiBreakHurt, &EnvVar::SoulDetectRange1,
        &EnvVar::SoulDetectRange2, &EnvVar::SoulDetectRange3, &EnvVar::SoulDoodadDetectRange,
        &EnvVar::ppParamInSoul, &EnvVar::ppParamInNormal, &EnvVar::GhostShapeMaterial,
        &EnvVar::CoveredOutlineMaterial, &EnvVar::hitRimCurve, &EnvVar::hitRimDura,
        &EnvVar::hitRimPowPropName, &EnvVar::grayMaterial, &EnvVar::SoulMaterial, &EnvVar::DummySoulMaterial,
        &EnvVar::PCSoulMaterial, &EnvVar::dissolveMaterial, &EnvVar::dissolveCurve, &EnvVar::dissolveDura,
        &EnvVar::dissolvePropName, &EnvVar::dissolveTexTransferName, &EnvVar::dissolveConfig,
        &EnvVar::transparentByXRaySightShader, &EnvVar::transparentByXRaySightChangeFloatStartValue,
        &EnvVar::transparentByXRaySightChangeFloatEndValue, &EnvVar::transparentByXRaySightChangeSpeed,
        &EnvVar::transparentByXRaySightChangeFloatName, &EnvVar::transparentByXRaySightChangeHeightValue,
        &EnvVar::transparentByXRaySightChangeHeightName, &EnvVar::portraitLightActiveDistance,
        &EnvVar::portraitLightIntensityActivePercent, &EnvVar::portraitLightIntensityActiveTime,
        &EnvVar::fakeShadow, &EnvVar::PublicLevelPreloadAssets, &EnvVar::standardCube,
        &EnvVar::standardSphere, &EnvVar::standardBlock, &EnvVar::DefualtPoolCacheSize,
        &EnvVar::maxScreenHeight, &EnvVar::minScreenHeight, &EnvVar::pcCollider, &EnvVar::SpecPoolCacheSize,
        &EnvVar::PreLoadHudNames, &EnvVar::CanVisiableCount, &EnvVar::SlowLoadAssetMilliSecondPerFrame,
        &EnvVar::ExpectedFrameRate, &EnvVar::AcceptableFrameRate, &EnvVar::uwaGotPrefab,
        &EnvVar::AssetPriorityMost, &EnvVar::AssetPriorityLeast, &EnvVar::LevelUpSpellId,
        &EnvVar::TeleStudioSimulationTreasureSocket, &EnvVar::ImageGrayWithBlendColor, &EnvVar::ImageGray,
        &EnvVar::ImageGrayNew, &EnvVar::ImageAlphaAdd, &EnvVar::MapDecoPath, &EnvVar::poolConfig,
        &EnvVar::preCachedActorProxyNumber, &EnvVar::preCachedDoodadProxyNumber,
        &EnvVar::preCachedMissleProxyNumber, &EnvVar::preCachedDropItemProxyNumber,
        &EnvVar::preCachedCorpseItemNumber, &EnvVar::LostTargetTime, &EnvVar::LockTargetValidRadius,
        &EnvVar::RecordFrameCnt, &EnvVar::CheckUnusual, &EnvVar::UnusualAngle, &EnvVar::UsePathfindNavMesh,
        &EnvVar::SpellIdNotStopAutoTask, &EnvVar::MaxTargetDistance, &EnvVar::DefaultInteractRange,
        &EnvVar::FixedInteractRange, &EnvVar::NpcInteractionRange, &EnvVar::NpcTargetDefaultRange,
        &EnvVar::CaptureTriggerRange, &EnvVar::ContinueAttackRange, &EnvVar::ContinueAttackSpaceTime,
        &EnvVar::ShakeV, &EnvVar::ShakeDuration, &EnvVar::ShakeMagnitude, &EnvVar::RoleGetItemDistance,
        &EnvVar::DropItemPrefabPath, &EnvVar::DropItemDelayTime, &EnvVar::DropItemScaleValue,
        &EnvVar::DropItemHudHeight, &EnvVar::DropItemCurveSpeed, &EnvVar::DropItemCurveHeight,
        &EnvVar::DropItemRingStartRadius, &EnvVar::DropItemRingRadiusStep, &EnvVar::DropItemRingItemNumber,
        &EnvVar::DropItemRingItemNumberStep, &EnvVar::DropItemLocalEventDelayTime,
        &EnvVar::DropItemDelayPickTime, &EnvVar::DropItemDelayDungeonAndQuest, &EnvVar::ButtonDisabledColor,
        &EnvVar::TextDisabledColor, &EnvVar::TalkWwiseVolume, &EnvVar::NotTalkWwiseVolume,
        &EnvVar::MaxWwiseEventNum, &EnvVar::WwiseEventLifeTime, &EnvVar::AkInitializer, &EnvVar::deadUpForce,
        &EnvVar::deadHorizontalForce, &EnvVar::RegdollDeathFinishTime, &EnvVar::DeadRagdollRate,
        &EnvVar::BloomMaxDistance, &EnvVar::BloomMinDistance, &EnvVar::MinBloomIntensityInNormal,
        &EnvVar::MinBloomIntensityInSoul, &EnvVar::MountSoulMaterial, &EnvVar::MaterialLookupTable,
        &EnvVar::DissolveSpeed, &EnvVar::DissolveTime, &EnvVar::DissolveEdgeColor,
        &EnvVar::DissolveTransition, &EnvVar::AnimationCrossFadeFixedTime, &EnvVar::VisibleRoleNum_High,
        &EnvVar::VisibleRoleNum_Middle, &EnvVar::VisibleRoleNum_Low, &EnvVar::delayDestroyWindowTime,
        &EnvVar::newServerAgeDay, &EnvVar::isEnableMultipleCanvasRoot, &EnvVar::hurtColors, &EnvVar::hurtTxts,
        &EnvVar::mainRolehurtColors>();
}

// The result is not wrapped to one turn: with 8192 divisions a full turn gives 8192, not 0, and a
// negative angle gives a negative count. The angle must be finite and its count must fit an int,
// since the cast is undefined otherwise.
int EnvVar::Radian2Div(float r) const {
    // Rounding comes before the cast because the cast alone cuts towards zero: 1 radian is about
    // 1303.8 units, which becomes 1304 instead of 1303. nearbyint follows the current
    // floating-point rounding mode, so ties go to even only under the default one.
    return static_cast<int>(std::nearbyint(divisionFor2PI * r / (2 * engine::pi)));
}

// Takes counts outside one turn too and returns the matching larger or negative angle. An angle
// sent through Radian2Div and back moves by up to half a unit, about 0.0004 radians with 8192
// divisions.
float EnvVar::Div2Radian(int div) const {
    // With 8192 divisions, 2048 gives 2 * 2048 * pi / 8192, a quarter turn. The count becomes a
    // float first, so the division keeps its fraction; divisionFor2PI must not be zero.
    return 2 * static_cast<float>(div) * engine::pi / divisionFor2PI;
}

// Adds to the caller's collection and removes nothing from it. Materials, shaders and templates
// held by pointer are not reported here, only paths kept as text.
void EnvVar::ReportAssetPath(AssetPaths& assets) const {
    // The path is empty until data fills it, and the check keeps an empty entry out of the
    // collection.
    if (!DropItemPrefabPath.empty()) assets.insert(DropItemPrefabPath);
    // An empty list adds nothing, so a record with its initial values reports no paths at all.
    assets.insert(PublicLevelPreloadAssets.begin(), PublicLevelPreloadAssets.end());
}
