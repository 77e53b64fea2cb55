/*
 * Tells the engine's type builder which fields the level export components have, and works out the
 * box that a level covers. Each Describe passes a list of member pointers and keeps no state of
 * its own. The only calculation is GetSceneBounds, which reads the two corner markers anew on each
 * call.
 */
#include "tools/levels/parse_scene.h"

#include "data/env_var.h"
#include "engine/gfx/texture.h"
#include "engine/scene/template.h"
#include "world/events/sound_triggers.h"
#include "world/records/map_info.h"

// The members are template arguments, so renaming or removing one breaks the build here, whereas a
// new member that isn't added to the list compiles without any notice.
void ParseLight::Describe(engine::TypeBuilder<ParseLight>& type) {
    using L = ParseLight;
    type.Fields<&L::MainLightPrefab, &L::SecondLightPrefab, &L::PortraitLightPrefab, &L::makeupLightPrefab,
                &L::SkyColor, &L::EquatorColor, &L::GroundColor, &L::PersonAmbient, &L::PersonAmbientScale,
                &L::FillLightOffset, &L::FillLightPower, &L::FLColor, &L::EnablePP, &L::PPLutTexture>();
}

void ParsePostProcess::Describe(engine::TypeBuilder<ParsePostProcess>& type) {
    using P = ParsePostProcess;
    type.Fields<&P::LUT, &P::RedAdjust, &P::GreenAdjust, &P::BlueAdjust, &P::BrightnessAdjust>();
}

// Follows the declaration order of the class and names each of its data members, which makes the
// two lists easy to compare after a change.
void ParseScene::Describe(engine::TypeBuilder<ParseScene>& type) {
    using S = ParseScene;
    type.Fields<&S::exportSceneNamePattern, &S::hitPositionLogFilePath, &S::ShowGizmo, &S::ShowDistanceGizmo,
                &S::Comment, &S::runTargetsPoint, &S::lightConfig, &S::LAConfig, &S::SAConfig, &S::isPlane,
                &S::planeSurfix, &S::planeBound, &S::startCorner, &S::endCorner, &S::workingAltitude,
                &S::FogHeight, &S::FogHorizontal, &S::envVar, &S::layerRoot, &S::spawnRoot, &S::spawnPCRoot,
                &S::eventAreaRoot, &S::doodadRoot, &S::arrivalRoot, &S::departureRoot, &S::localInfoRoot,
                &S::localTeleportRoutes, &S::patrolRoot, &S::reviveTo, &S::questPointsRoot,
                &S::allQuestPointRoots, &S::aiSweepLineRoot, &S::dynamicBlockPointerRoot,
                &S::serverMapFlagDirector, &S::manualBlockModifiers, &S::customPointsRoot, &S::needDestroy,
                &S::persistPrefabs, &S::persistRoot, &S::copySurfix, &S::exportPath,
                &S::manualPreloadNPCIndex, &S::manualBlockInfoList, &S::BlockWidth, &S::BlockDepth,
                &S::BlockHeight, &S::BlockHalfWidth, &S::BlockHalfDepth, &S::BlockHalfHeight,
                &S::CamViewWidth, &S::CamViewDepth, &S::CamViewHeight>();
}

engine::Bounds ParseScene::GetSceneBounds() const {
    // Both are needed before either is dereferenced. With one corner missing the result is a
    // default Bounds, not a box that reaches from the other corner to the origin.
    if (!startCorner || !endCorner) return {};
    const engine::Vec3 start = startCorner->Position(), end = endCorner->Position();
    // Minimum and maximum are taken for each axis by itself. Corners at (10, 0, -5) and (-2, 8,
    // 20) give a box from (-2, 0, -5) to (10, 8, 20), though neither marker stands at either of
    // these points.
    return engine::Bounds::FromCorners(glm::min(start, end), glm::max(start, end));
}

void ParseSceneBatch::Describe(engine::TypeBuilder<ParseSceneBatch>& type) {
    type.Fields<&ParseSceneBatch::LAConfig, &ParseSceneBatch::SAConfig, &ParseSceneBatch::targets>();
}

void ParseSceneGroup::ExportConfig::Describe(engine::TypeBuilder<ExportConfig>& type) {
    using C = ExportConfig;
    type.Fields<&C::LAScene, &C::LDScene, &C::SAScene, &C::parseSceneName>();
}

void ParseSceneGroup::Describe(engine::TypeBuilder<ParseSceneGroup>& type) {
    type.Fields<&ParseSceneGroup::config>();
}

// ExportConfig in the parameter is looked up inside ParseSceneLAGroup, so it means this class's
// own struct and not the one of the same name in ParseSceneGroup.
void ParseSceneLAGroup::ExportConfig::Describe(engine::TypeBuilder<ExportConfig>& type) {
    type.Fields<&ExportConfig::LAScene, &ExportConfig::LDScene, &ExportConfig::parseSceneName>();
}

void ParseSceneLAGroup::Describe(engine::TypeBuilder<ParseSceneLAGroup>& type) {
    type.Fields<&ParseSceneLAGroup::config>();
}

void ParseSceneAll::SceneGroup::Describe(engine::TypeBuilder<SceneGroup>& type) {
    using G = SceneGroup;
    type.Fields<&G::LAScene, &G::backupLAScene, &G::PiliangLAScene, &G::PiliangLDScenes>();
}

void ParseSceneAll::Describe(engine::TypeBuilder<ParseSceneAll>& type) {
    type.Fields<&ParseSceneAll::includingLA, &ParseSceneAll::allScenes>();
}

void XrbPosShow::Describe(engine::TypeBuilder<XrbPosShow>& type) {
    type.Fields<&XrbPosShow::parseScene>();
}

void LightmapExporter::LightmapSetting::Describe(engine::TypeBuilder<LightmapSetting>& type) {
    using S = LightmapSetting;
    type.Fields<&S::mode, &S::lightMapFarPath, &S::lightMapNearPath>();
}
