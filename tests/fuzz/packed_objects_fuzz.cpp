#include "engine/base/console.h"
#include "engine/scene/world.h"
#include "stored_types.h"

namespace {

class NoOthers : public engine::AssetSource {
    std::shared_ptr<engine::Asset> LoadAsset(std::string_view) override { return nullptr; }
};

}  // namespace

// A template or a data asset out of a bundle. What loads can also be used.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    RegisterStoredTypes();
    engine::console::SetPrinted(engine::LogKind::Exception);
    const engine::PackedAsset packed{"fuzz", {data, size}, nullptr};
    NoOthers others;
    if (const auto tree = engine::LoadPacked("Template", packed, others)) {
        static_cast<engine::Template&>(*tree).Instantiate();
        engine::World::Get().Clear();
    }
    engine::LoadPacked("Data", packed, others);
    return 0;
}
