/*
 * Loads the input as a navigation mesh and asks each of its layers for nearest spots, a path,
 * raycasts and slides. The answers don't matter, only that each query comes back.
 */
#include "engine/base/console.h"
#include "engine/engine_types.h"
#include "engine/navigation/navigation_mesh.h"

namespace {

class NoAssets : public engine::AssetSource {
  public:
    std::shared_ptr<engine::Asset> LoadAsset(std::string_view) override { return nullptr; }
};

}  // namespace

// A navigation mesh: what is taken can be walked on, whatever its numbers say.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using engine::Vec3;
    engine::RegisterEngineTypes();
    engine::console::SetPrinted(engine::LogKind::Exception);
    const std::vector<uint8_t> bytes(data, data + size);
    NoAssets none;
    const auto asset = engine::LoadPacked("Navigation", {"fuzz", bytes, nullptr}, none);
    if (!asset) return 0;
    std::vector<Vec3> corners;
    for (const auto& layer : static_cast<const engine::NavigationMesh&>(*asset).Layers()) {
        constexpr uint32_t all = engine::Navigation::allAreas;
        // The two spots are used below without asking whether anything was found, so the queries
        // have to cope with a failed search too.
        const engine::NavigationSpot from = layer->Nearest({-3, 0, -3}, 100, all);
        const engine::NavigationSpot to = layer->Nearest({3, 1, 3}, 1e9f, all);
        layer->FindPath(from, to, all, corners);
        layer->Raycast(from, to.position, all);
        // Aims far away, so that the ray is likely to run off the mesh.
        layer->Raycast(to, {1000, 0, -1000}, all);
        layer->Slide(from, from.position + Vec3(1, 0, 0), all);
        layer->Slide(to, from.position, all);
    }
    return 0;
}
