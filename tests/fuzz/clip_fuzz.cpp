#include "engine/animation/animation_clip.h"
#include "engine/animation/skeleton.h"
#include "engine/base/console.h"
#include "engine/engine_types.h"
#include "engine/scene/scene_object.h"

namespace {

class NoAssets : public engine::AssetSource {
  public:
    std::shared_ptr<engine::Asset> LoadAsset(std::string_view) override { return nullptr; }
};

}  // namespace

// A packed clip: what is taken can be sampled at any time, also for a skeleton with other bones.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    engine::RegisterEngineTypes();
    engine::console::SetPrinted(engine::LogKind::Exception);
    const std::vector<uint8_t> bytes(data, data + size);
    NoAssets none;
    const auto asset = engine::LoadPacked("Clip", {"fuzz", bytes, nullptr}, none);
    if (!asset) return 0;
    const auto& clip = static_cast<const engine::AnimationClip&>(*asset);
    engine::Pose pose(clip.Bones().size());
    for (const float share : {-1.f, 0.f, 0.37f, 1.f, 2.f}) clip.Sample(clip.Length() * share, pose);
    const auto top = engine::SceneObject::CreateDetached("top");
    engine::SceneObject::Create("arm", top.get());
    if (clip.Bones().size() < 100) clip.For(engine::Skeleton::FromObjects(*top));
    return pose.Position(0).x == 0.125f ? -1 : 0;  // so that the sampling isn't left out
}
