/*
 * Declares components that are nearly pure data: apart from the Describe functions, GetSceneBounds
 * is the only method. ParseScene holds the settings of one level. ParseSceneBatch refers to such
 * components directly, while the two group classes name their scenes by strings, and ParseSceneAll
 * ties groups together by reference. Scene objects and components are held through Ref, templates
 * and textures through shared_ptr, which shares their ownership.
 */
#pragma once
// What the tools that export a level are told in the scenes in which it is made: what goes where, with which lights
// and sizes, and which scenes belong together. Designers' scenes ("LD"), level artists' ("LA") and those with the
// sounds ("SA") are named by their paths.

#include <memory>
#include <string>
#include <vector>

#include "engine/gfx/render_settings.h"  // LightmapMode
#include "engine/scene/scene_object.h"

// The references below only name these classes, so code that reaches through them has to include
// the headers that define them.
class EnvVar;
class LevelArtistConfig;
class MapInfoBase;
class MapInfoBoxArea;
class MapInfoIndexGroup;
class MapInfoServerMapFlagConfig;
class SoundArtistConfig;

namespace engine {
// A shared_ptr member may name an incomplete type, since its deleter is fixed when the pointer is
// first given its object.
class Template;
class Texture;
}  // namespace engine

// The lights and colours that the level's map loader brings.
class ParseLight : public engine::Component {
    TARN_TYPE(ParseLight, engine::Component, "ParseLight")
  public:
    static void Describe(engine::TypeBuilder<ParseLight>& type);
    std::shared_ptr<engine::Template> MainLightPrefab, SecondLightPrefab, PortraitLightPrefab,
        makeupLightPrefab;
    // These have no initialiser here, unlike the numbers below, so they start as whatever Color's
    // default constructor makes them.
    engine::Color SkyColor, EquatorColor, GroundColor, PersonAmbient;
    float PersonAmbientScale = 0, FillLightOffset = 0, FillLightPower = 0;
    engine::Color FLColor;
    bool EnablePP = false;
    std::shared_ptr<engine::Texture> PPLutTexture;
};

class ParsePostProcess : public engine::Component {
    TARN_TYPE(ParsePostProcess, engine::Component, "ParsePostProcess")
  public:
    static void Describe(engine::TypeBuilder<ParsePostProcess>& type);
    std::shared_ptr<engine::Texture> LUT;
    float RedAdjust = 0, GreenAdjust = 0, BlueAdjust = 0, BrightnessAdjust = 0;
};

// Has no fields, so the list of these in ParseScene can tell nothing but how many entries it has.
struct ManuallyBlockInfo {};

// One level.
class ParseScene : public engine::Component {
    TARN_TYPE(ParseScene, engine::Component, "ParseScene")
  public:
    static void Describe(engine::TypeBuilder<ParseScene>& type);
    using Marker = engine::Ref<MapInfoBase>;

    std::string exportSceneNamePattern, hitPositionLogFilePath;
    bool ShowGizmo = false, ShowDistanceGizmo = false;
    std::string Comment;
    engine::Vec2 runTargetsPoint{0};

    engine::Ref<ParseLight> lightConfig;
    engine::Ref<LevelArtistConfig> LAConfig;
    engine::Ref<SoundArtistConfig> SAConfig;

    bool isPlane = false;  // a part of a level that only some players see
    std::string planeSurfix;
    engine::Ref<MapInfoBoxArea> planeBound;

    // GetSceneBounds sorts each axis separately, so the markers may also be swapped on one axis
    // and not on the others.
    engine::Ref<engine::Transform> startCorner, endCorner;  // opposite ones, in any order
    float workingAltitude = 0;

    float FogHeight = 0, FogHorizontal = 0;
    engine::Ref<EnvVar> envVar;

    // What the markers lie under
    Marker layerRoot, spawnRoot, spawnPCRoot, eventAreaRoot, doodadRoot, arrivalRoot, departureRoot,
        localInfoRoot, localTeleportRoutes, patrolRoot;
    engine::Ref<MapInfoIndexGroup> reviveTo;
    Marker questPointsRoot;
    // Separate from questPointsRoot above; setting one doesn't fill the other.
    std::vector<Marker> allQuestPointRoots;
    Marker aiSweepLineRoot;
    engine::Ref<engine::SceneObject> dynamicBlockPointerRoot;
    engine::Ref<MapInfoServerMapFlagConfig> serverMapFlagDirector;
    Marker manualBlockModifiers, customPointsRoot;

    // Refers to objects in a scene, whereas persistPrefabs shares ownership of templates.
    std::vector<engine::Ref<engine::SceneObject>> needDestroy;
    std::vector<std::shared_ptr<engine::Template>> persistPrefabs;
    engine::Ref<engine::SceneObject> persistRoot;

    std::string copySurfix, exportPath;
    std::vector<int> manualPreloadNPCIndex;
    std::vector<ManuallyBlockInfo> manualBlockInfoList;

    float BlockWidth = 0, BlockDepth = 0, BlockHeight = 0;
    // Stored by themselves and not derived from the full sizes: changing BlockWidth leaves
    // BlockHalfWidth as it was, so both have to be set.
    float BlockHalfWidth = 0, BlockHalfDepth = 0, BlockHalfHeight = 0;
    float CamViewWidth = 0, CamViewDepth = 0, CamViewHeight = 0;

    engine::Bounds GetSceneBounds() const;  // empty without both corners
};

// The two configs here are references of their own beside those in each target's ParseScene;
// setting them changes nothing in the targets.
class ParseSceneBatch : public engine::Component {
    TARN_TYPE(ParseSceneBatch, engine::Component, "ParseSceneBatch")
  public:
    static void Describe(engine::TypeBuilder<ParseSceneBatch>& type);
    engine::Ref<LevelArtistConfig> LAConfig;
    engine::Ref<SoundArtistConfig> SAConfig;
    std::vector<engine::Ref<ParseScene>> targets;
};

// One set of scene paths goes with any number of parse scene names, as parseSceneName is a list
// here.
class ParseSceneGroup : public engine::Component {
    TARN_TYPE(ParseSceneGroup, engine::Component, "ParseSceneGroup")
  public:
    struct ExportConfig {
        static void Describe(engine::TypeBuilder<ExportConfig>& type);
        std::string LAScene, LDScene, SAScene;
        std::vector<std::string> parseSceneName;
    };
    static void Describe(engine::TypeBuilder<ParseSceneGroup>& type);
    ExportConfig config;
};

// Differs from ParseSceneGroup in its config, which has no sound scene and a single parse scene
// name. The two ExportConfig structs are unrelated types and can't be assigned to each other.
class ParseSceneLAGroup : public engine::Component {
    TARN_TYPE(ParseSceneLAGroup, engine::Component, "ParseSceneLAGroup")
  public:
    struct ExportConfig {
        static void Describe(engine::TypeBuilder<ExportConfig>& type);
        std::string LAScene, LDScene;
        std::string parseSceneName;
    };
    static void Describe(engine::TypeBuilder<ParseSceneLAGroup>& type);
    ExportConfig config;
};

class ParseSceneAll : public engine::Component {
    TARN_TYPE(ParseSceneAll, engine::Component, "ParseSceneAll")
  public:
    struct SceneGroup {
        static void Describe(engine::TypeBuilder<SceneGroup>& type);
        std::string LAScene, backupLAScene;
        // Unlike the strings above, this and the next member refer to group components, whose own
        // configs hold the paths. There is one LA group but a list of the others.
        engine::Ref<ParseSceneLAGroup> PiliangLAScene;
        std::vector<engine::Ref<ParseSceneGroup>> PiliangLDScenes;
    };
    static void Describe(engine::TypeBuilder<ParseSceneAll>& type);
    bool includingLA = false;
    std::vector<SceneGroup> allScenes;
};

class XrbPosShow : public engine::Component {
    TARN_TYPE(XrbPosShow, engine::Component, "XrbPosShow")
  public:
    static void Describe(engine::TypeBuilder<XrbPosShow>& type);
    engine::Ref<ParseScene> parseScene;
};

// Has no fields or Describe of its own; the data sits in the nested component, which is registered
// under the dotted name.
class LightmapExporter : public engine::Component {
    TARN_TYPE(LightmapExporter, engine::Component, "LightmapExporter")
  public:
    class LightmapSetting : public engine::Component {
        TARN_TYPE(LightmapSetting, engine::Component, "LightmapExporter.LightmapSetting")
      public:
        static void Describe(engine::TypeBuilder<LightmapSetting>& type);
        engine::LightmapMode mode = engine::LightmapMode::Color;
        // Despite their names, both lists hold the textures themselves, and share ownership of
        // them for as long as this component holds them.
        std::vector<std::shared_ptr<engine::Texture>> lightMapFarPath, lightMapNearPath;  // colour, direction
    };
};
