/*
 * Estimates what scene objects cost to draw, and records what the renderer really did.
 * MakeFromGameObject picks an object's renderers, measures each mesh and returns an InstanceLoad,
 * whose methods add up draws and load; a MapLoadPool keeps such results by instance id.
 * RealtimeSkillLoad works apart from this: BeginSnap takes a base, Update raises the peaks frame
 * by frame, and EndSnap stores the difference. The other types mostly hold data and describe their
 * fields.
 */
#include "tools/levels/load_analyser.h"

#include <algorithm>

#include "core/log.h"
#include "engine/animation/skin_binding.h"
#include "engine/base/time.h"
#include "engine/gfx/device.h"
#include "engine/gfx/lod_group.h"
#include "engine/gfx/skinned_renderer.h"
#include "engine/script/binder.h"
#include "engine/ui/stored_listener.h"

namespace TarnGame::Analyser {

namespace {

constexpr size_t batchedVertices = 300;  // fewer than that

using Renderers = std::vector<engine::Ref<engine::Renderer>>;

// Those of the finest level of detail that has any, else all that are active.
Renderers FindRenderers(const engine::SceneObject& object) {
    Renderers found;
    object.ForEachComponent<engine::LodGroup>([&](const engine::LodGroup* group) {
        for (const engine::LodLevel& level : group->levels) {
            // Once something is found, later levels and later groups are passed over. If level 0
            // is empty and level 1 has three renderers, those three are the result and level 2
            // isn't looked at, so one object isn't counted at several levels of detail.
            if (found.empty()) found = level.renderers;
        }
    });
    if (found.empty())
        object.ForEachComponent<engine::Renderer>(
            [&](engine::Renderer* shown) { found.emplace_back(shown); });
    return found;
}

// Fills in what both kinds of load share; the caller adds canBatch or Bones. Three indices make a
// triangle, so 36 give 12. Only the first material counts, and the id 0 stands for a missing one.
template <class Load>
Load Measure(const engine::Renderer& renderer, const engine::Mesh& mesh) {
    Load load;
    load.Triangle = static_cast<int>(mesh.Indices().size() / 3);
    const auto& materials = renderer.SharedMaterials();
    load.MaterialId = materials.empty() || !materials[0] ? 0 : materials[0]->InstanceId();
    load.castShadow = renderer.castsShadows;
    return load;
}

}  // namespace

void RendererLoad::Describe(engine::TypeBuilder<RendererLoad>& type) {
    using L = RendererLoad;
    type.Fields<&L::Triangle, &L::canBatch, &L::MaterialId, &L::castShadow>();
}

void StaticMeshRendererLoad::Describe(engine::TypeBuilder<StaticMeshRendererLoad>& type) {
    type.Name("TarnGame.Analyser.StaticMeshRendererLoad").Base<RendererLoad>();
}

void SkinnedMeshRendererLoad::Describe(engine::TypeBuilder<SkinnedMeshRendererLoad>& type) {
    type.Base<RendererLoad>().Fields<&SkinnedMeshRendererLoad::Bones>();
}

void InstanceLoad::Describe(engine::TypeBuilder<InstanceLoad>& type) {
    using L = InstanceLoad;
    type.Fields<&L::Id, &L::Name, &L::staticRenderLoad, &L::skinRenderLoad>();
}

// A static mesh that can be batched adds no draw of its own, because it shares one with others of
// its material; MergeBatchedMaterialIds reports those materials. A shadow is one more draw in
// either case. A batched mesh with a shadow, an unbatched one without and a skinned one with a
// shadow give 1 + 1 + 2 = 4.
int InstanceLoad::DrawCount() const {
    int count = 0;
    for (const auto& load : staticRenderLoad) count += (load.canBatch ? 0 : 1) + (load.castShadow ? 1 : 0);
    for (const auto& load : skinRenderLoad) count += 1 + (load.castShadow ? 1 : 0);
    return count;
}

// A mesh that casts a shadow is drawn a second time for it, so its load counts twice: 100 becomes
// 200. Unlike in DrawCount, batching saves nothing here, since the geometry must still be
// processed.
int InstanceLoad::LoadCount() const {
    int count = 0;
    for (const auto& load : staticRenderLoad) count += load.GetLoad() * (load.castShadow ? 2 : 1);
    for (const auto& load : skinRenderLoad) count += load.GetLoad() * (load.castShadow ? 2 : 1);
    return count;
}

// Adds to the caller's set without clearing it, so one set can be passed through many instances.
// Ten batched meshes with the same material then leave a single id.
void InstanceLoad::MergeBatchedMaterialIds(std::set<int>& ids) const {
    for (const auto& load : staticRenderLoad) {
        if (load.canBatch) ids.insert(load.MaterialId);
    }
}

// Renderers without a mesh, and those that are neither skinned nor plain mesh renderers, add
// nothing. An object without usable renderers still gives a result with its id and name, but with
// empty lists.
InstanceLoad MapLoadPool::MakeFromGameObject(const engine::SceneObject& object) {
    InstanceLoad measured{.Id = object.InstanceId(), .Name = object.name};
    for (const auto& renderer : FindRenderers(object)) {
        if (const auto* skinned = engine::As<engine::SkinnedRenderer>(renderer.Get())) {
            if (!skinned->GetMesh()) continue;
            auto load = Measure<SkinnedMeshRendererLoad>(*skinned, *skinned->GetMesh());
            const auto* binding = skinned->GetComponent<engine::SkinBinding>();
            if (binding && binding->GetSkin())
                load.Bones = static_cast<int>(binding->GetSkin()->bones.size());
            measured.skinRenderLoad.push_back(load);
        } else if (const auto* plain = engine::As<engine::MeshRenderer>(renderer.Get())) {
            if (!plain->GetMesh()) continue;
            auto load = Measure<StaticMeshRendererLoad>(*plain, *plain->GetMesh());
            // A mesh with a lightmap, which has an index of 0 or more, is never counted as
            // batched. Of the others, one with 299 vertices is and one with 300 isn't.
            load.canBatch = plain->lightmapIndex < 0 && plain->GetMesh()->VertexCount() < batchedVertices;
            measured.staticRenderLoad.push_back(load);
        }
    }
    return measured;
}

// Adds to what the pool already holds. If an id comes again, in the same list or in a later call,
// the last load replaces the earlier one.
void MapLoadPool::Init(const std::vector<InstanceLoad>& loads) {
    for (const InstanceLoad& load : loads) instLoadMap.insert_or_assign(load.Id, load);
}

// Copies the load out on success; if the id is unknown, the caller's load stays untouched.
bool MapLoadPool::QueryInstanceLoad(int id, InstanceLoad& load) const {
    const auto found = instLoadMap.find(id);
    if (found == instLoadMap.end()) return false;
    load = found->second;
    return true;
}

void MapResLoad::Describe(engine::TypeBuilder<MapResLoad>& type) {
    using L = MapResLoad;
    type.Fields<&L::xCount, &L::zCount, &L::bounds, &L::blockNodes, &L::loads>();
}

void GridLoad::Describe(engine::TypeBuilder<GridLoad>& type) {
    type.Fields<&GridLoad::mapDrawCall, &GridLoad::mapTriangle, &GridLoad::instNames>();
}

void LoadDisplay::Describe(engine::TypeBuilder<LoadDisplay>& type) {
    type.Fields<&LoadDisplay::data>();
}

void AnalyseSceneGroup::ExportConfig::Describe(engine::TypeBuilder<ExportConfig>& type) {
    using C = ExportConfig;
    type.Fields<&C::LAScene, &C::LDScene, &C::sceneId, &C::parseSceneName>();
}

void AnalyseSceneGroup::Describe(engine::TypeBuilder<AnalyseSceneGroup>& type) {
    type.Fields<&AnalyseSceneGroup::config>();
}

void TotalLoad::Describe(engine::TypeBuilder<TotalLoad>& type) {
    using L = TotalLoad;
    type.Fields<&L::allLoads, &L::referenecDrawCall, &L::referenecTriangle, &L::drawCallRoot,
                &L::triangleRoot>();
    engine::MayBeStored<L, &L::SwitchDrawCallRoot, &L::SwitchTriangleRoot>();
}

void TotalLoad::Created() {
    LogMgr::Log("Test");
}

void TotalLoad::Switch(const engine::Ref<engine::SceneObject>& root) {
    if (root) root->SetActive(!root->IsActive());
}

void StatsSnapshot::Describe(engine::TypeBuilder<StatsSnapshot>& type) {
    using S = StatsSnapshot;
    type.Fields<&S::batch, &S::drawCall, &S::triangles, &S::frameTime>();
}

void RealtimeSkillLoad::Describe(engine::TypeBuilder<RealtimeSkillLoad>& type) {
    type.Fields<&RealtimeSkillLoad::snapshots, &RealtimeSkillLoad::recording>(engine::fieldRuntime |
                                                                              engine::fieldReadOnly);
}

// Gives nothing while the device isn't ready, and the callers must allow for that. The unscaled
// time is taken so that slow motion in the game doesn't distort the frame time.
std::optional<StatsSnapshot> RealtimeSkillLoad::MakeSnapshot() {
    if (!engine::Device::IsReady()) return std::nullopt;
    const engine::FrameStatistics& frame = engine::Device::LastFrame();
    return StatsSnapshot{frame.batches, frame.drawCalls, frame.triangles, engine::Time::UnscaledDelta()};
}

// Calling this again during a recording drops the peaks so far and starts from a new base. If no
// base can be taken now, EndSnap will store nothing.
void RealtimeSkillLoad::BeginSnap() {
    baseLoad = MakeSnapshot();
    highestLoad.reset();
    recording = true;
}

void RealtimeSkillLoad::Update() {
    const std::optional<StatsSnapshot> now = recording ? MakeSnapshot() : std::nullopt;
    if (!now) return;
    if (!highestLoad) highestLoad = now;
    // Each value has its own peak, so the result needn't match any single frame: 10 batches with
    // 5000 triangles and then 12 with 4000 give 12 and 5000.
    highestLoad->batch = std::max(highestLoad->batch, now->batch);
    highestLoad->drawCall = std::max(highestLoad->drawCall, now->drawCall);
    highestLoad->triangles = std::max(highestLoad->triangles, now->triangles);
    highestLoad->frameTime = std::max(highestLoad->frameTime, now->frameTime);
}

// Stores how far the peaks rose above the base: 40 batches at the start and 55 at the peak give
// 15. Without an Update in between there is no peak and nothing is stored. Since both are cleared
// afterwards, a second call adds no duplicate.
void RealtimeSkillLoad::EndSnap() {
    if (baseLoad && highestLoad) {
        snapshots.push_back({highestLoad->batch - baseLoad->batch, highestLoad->drawCall - baseLoad->drawCall,
                             highestLoad->triangles - baseLoad->triangles,
                             highestLoad->frameTime - baseLoad->frameTime});
    }
    recording = false;
    baseLoad.reset();
    highestLoad.reset();
}

}  // namespace TarnGame::Analyser

void BindLoadAnalyser(engine::script::Binder& binder) {
    using namespace TarnGame::Analyser;
    binder.Class<InstanceLoad>().Properties<&InstanceLoad::DrawCount, &InstanceLoad::LoadCount>();
    binder.Class<MapLoadPool>("TarnGame.Analyser.MapLoadPool")
        .StaticMethod(
            "MakeFromGameObject",
            +[](engine::SceneObject& object) { return MapLoadPool::MakeFromGameObject(object); });
    binder.Class<RealtimeSkillLoad>().Methods<&RealtimeSkillLoad::BeginSnap, &RealtimeSkillLoad::EndSnap>();
}
