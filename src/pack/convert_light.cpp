// "X.light.json" names a scene. The light that reaches its surfaces becomes two pictures: "X.light", what
// comes from all around, and "X.shadow", what gets through of the main light.

#include "engine/base/format.h"
#include "engine/gfx/lightmap_baker.h"
#include "engine/reflect/json.h"
#include "engine/scene/template.h"
#include "pack/conversion.h"
#include "pack/source_assets.h"
#include "world/streaming/map_node.h"

namespace {

constexpr int smallestSize = 16, largestSize = 4096;
constexpr int pictureQuality = 92;  // soft shades would show steps

struct LightSource : engine::LightmapBakeSettings {
    std::string scene;
    static void Describe(engine::TypeBuilder<LightSource>& type) {
        type.Name("LightSource").Base<engine::LightmapBakeSettings>().Fields<&LightSource::scene>();
    }
};

std::shared_ptr<engine::Template> LoadTree(SourceAssets& assets, std::string_view path) {
    return std::dynamic_pointer_cast<engine::Template>(assets.LoadAsset(path));
}

// What streams in throws its shadows, too. What is missing is named where the scene is packed.
void AddInstances(const MapNode& map, SourceAssets& assets, engine::LightmapBaker& baker) {
    for (const InstanceNode& node : map.insNodes) {
        const auto tree = LoadTree(assets, node.prefabPath);
        if (!tree) continue;
        const engine::Matrix place = engine::TransformMatrix(node.position, node.rotation, node.scale);
        baker.Add(*tree->root, place * tree->root->GetTransform()->WorldToLocal());
    }
}

}  // namespace

void ConvertLight(Conversion& conversion) {
    const SourceFile& file = conversion.files[0];
    const auto text = conversion.Read(file);
    if (!text) return;
    LightSource source;
    std::string error;
    if (!engine::FromJson(text->Text(), source, error)) return conversion.Fail(file, error);
    if (source.size < smallestSize || source.size > largestSize) {
        return conversion.Fail(file, engine::Format("size must be {0} to {1}", smallestSize, largestSize));
    }
    SourceAssets assets(conversion);
    const auto scene = LoadTree(assets, source.scene);
    if (!scene) return conversion.Fail(file, engine::Format("{0}: there is no such scene", source.scene));
    engine::LightmapBaker baker(source);
    baker.Add(*scene->root);
    scene->root->ForEachComponent<MapNode>([&](MapNode* map) { AddInstances(*map, assets, baker); }, true);
    const engine::LightmapBaker::Baked baked = baker.Bake(error);
    if (!error.empty()) return conversion.Fail(file, error);
    const std::string name = conversion.path.substr(0, conversion.path.rfind('.'));
    conversion.Add(conversion.path, "Texture", engine::EncodeJpeg(baked.color, pictureQuality));
    conversion.Add(name + ".shadow", "Texture", engine::EncodeJpeg(baked.shadowMask, pictureQuality));
}
