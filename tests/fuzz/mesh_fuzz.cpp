/*
 * Loads the input as a mesh and, if it is accepted, adds up the vertex data that its parts refer
 * to through their indices. A refused input is a normal outcome.
 */
#include "engine/base/console.h"
#include "engine/engine_types.h"
#include "engine/gfx/mesh.h"

namespace {

class NoAssets : public engine::AssetSource {
  public:
    std::shared_ptr<engine::Asset> LoadAsset(std::string_view) override { return nullptr; }
};

}  // namespace

// A packed mesh: what is taken can be read to its ends.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    engine::RegisterEngineTypes();
    engine::console::SetPrinted(engine::LogKind::Exception);
    const std::vector<uint8_t> bytes(data, data + size);
    NoAssets none;
    const auto asset = engine::LoadPacked("Mesh", {"fuzz", bytes, nullptr}, none);
    if (!asset) return 0;
    const auto& mesh = static_cast<const engine::Mesh&>(*asset);
    float sum = 0;
    for (const engine::MeshPart& part : mesh.Parts()) {
        // Neither the part's range nor the index is checked here, so the loader must have turned
        // away meshes where they go too far.
        for (uint32_t index : mesh.Indices().subspan(part.firstIndex, part.indexCount)) {
            sum += mesh.Positions()[index].x;
            if (mesh.Has(engine::VertexPart::Weights)) sum += mesh.Weights()[index].w;
        }
    }
    return sum == 0.125f ? -1 : 0;  // so that the reading isn't left out
}
