#pragma once
// How expensive the things of a level are to draw: triangles, draw calls and shadows of each model, and what a skill
// adds to a frame.

#include <optional>
#include <set>

#include "engine/base/ordered_map.h"
#include "engine/scene/component.h"
#include "world/streaming/map_node.h"

namespace TarnGame::Analyser {

struct RendererLoad {
    static void Describe(engine::TypeBuilder<RendererLoad>& type);
    int Triangle = 0;
    bool canBatch = false;  // drawn together with others of its material
    int MaterialId = 0;     // 0: none
    bool castShadow = false;

    int GetLoad() const { return Triangle; }
};

struct StaticMeshRendererLoad : RendererLoad {
    static void Describe(engine::TypeBuilder<StaticMeshRendererLoad>& type);
};

struct SkinnedMeshRendererLoad : RendererLoad {
    static void Describe(engine::TypeBuilder<SkinnedMeshRendererLoad>& type);
    int Bones = 0;
};

// One model in its place.
struct InstanceLoad {
    static void Describe(engine::TypeBuilder<InstanceLoad>& type);
    int Id = 0;
    std::string Name;
    std::vector<StaticMeshRendererLoad> staticRenderLoad;
    std::vector<SkinnedMeshRendererLoad> skinRenderLoad;

    int DrawCount() const;  // without what can be batched, but with its shadows
    int LoadCount() const;  // triangles; those that cast shadows count twice
    // What can be batched takes one draw call for each material, over all models that share the set.
    void MergeBatchedMaterialIds(std::set<int>& ids) const;
};

class MapLoadPool {
  public:
    static InstanceLoad MakeFromGameObject(const engine::SceneObject& object);
    void Init(const std::vector<InstanceLoad>& loads);
    bool QueryInstanceLoad(int id, InstanceLoad& load) const;

    engine::HashMap<int, InstanceLoad> instLoadMap;
};

// --- Results for a level, kept on its objects

class MapResLoad : public engine::Component {
    TARN_TYPE(MapResLoad, engine::Component, "TarnGame.Analyser.MapResLoad")
  public:
    static void Describe(engine::TypeBuilder<MapResLoad>& type);
    int xCount = 0, zCount = 0;  // cells
    engine::Bounds bounds;
    std::vector<BlockNode> blockNodes;
    std::vector<InstanceLoad> loads;
};

class GridLoad : public engine::Component {
    TARN_TYPE(GridLoad, engine::Component, "TarnGame.Analyser.GridLoad")
  public:
    static void Describe(engine::TypeBuilder<GridLoad>& type);
    int mapDrawCall = 0, mapTriangle = 0;
    std::vector<std::string> instNames;
};

class LoadDisplay : public engine::Component {
    TARN_TYPE(LoadDisplay, engine::Component, "TarnGame.Analyser.LoadDisplay")
  public:
    static void Describe(engine::TypeBuilder<LoadDisplay>& type);
    engine::Ref<GridLoad> data;
};

class AnalyseSceneGroup : public engine::Component {
    TARN_TYPE(AnalyseSceneGroup, engine::Component, "TarnGame.Analyser.AnalyseSceneGroup")
  public:
    struct ExportConfig {
        static void Describe(engine::TypeBuilder<ExportConfig>& type);
        std::string LAScene, LDScene;  // paths of the level artists' and the designers' scenes
        int sceneId = 0;
        std::string parseSceneName;
    };
    static void Describe(engine::TypeBuilder<AnalyseSceneGroup>& type);
    ExportConfig config;
};

// A level's two figures, each with the objects that show it.
class TotalLoad : public engine::Component {
    TARN_TYPE(TotalLoad, engine::Component, "TarnGame.Analyser.TotalLoad")
  public:
    static void Describe(engine::TypeBuilder<TotalLoad>& type);
    std::vector<engine::Ref<MapResLoad>> allLoads;
    int referenecDrawCall = 300;
    int referenecTriangle = 400000;

    void SetDrawCallRoot(engine::SceneObject* root) { drawCallRoot = root; }
    void SetTriangleRoot(engine::SceneObject* root) { triangleRoot = root; }
    void SwitchDrawCallRoot() { Switch(drawCallRoot); }
    void SwitchTriangleRoot() { Switch(triangleRoot); }

    void Created() override;

  private:
    static void Switch(const engine::Ref<engine::SceneObject>& root);

    engine::Ref<engine::SceneObject> drawCallRoot, triangleRoot;
};

// --- Frames

struct StatsSnapshot {
    static void Describe(engine::TypeBuilder<StatsSnapshot>& type);
    int batch = 0, drawCall = 0, triangles = 0;
    float frameTime = 0;  // seconds
};

// What the most expensive frame between BeginSnap and EndSnap took beyond the one before.
class RealtimeSkillLoad : public engine::Component {
    TARN_TYPE(RealtimeSkillLoad, engine::Component, "TarnGame.Analyser.RealtimeSkillLoad")
  public:
    static void Describe(engine::TypeBuilder<RealtimeSkillLoad>& type);
    std::vector<StatsSnapshot> snapshots;
    bool recording = false;

    void BeginSnap();
    void EndSnap();
    static std::optional<StatsSnapshot> MakeSnapshot();  // of the last frame; none where nothing is drawn

    void Update() override;

  private:
    std::optional<StatsSnapshot> baseLoad, highestLoad;
};

}  // namespace TarnGame::Analyser
