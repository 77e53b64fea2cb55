// "X.light.json" names a scene. The light that reaches its surfaces becomes two pictures: "X.light", what
// comes from all around, and "X.shadow", what gets through of the main light.

#include "engine/base/format.h"
#include "engine/base/path_text.h"
#include "engine/gfx/lightmap_baker.h"
#include "engine/reflect/json.h"
#include "pack/conversion.h"
#include "pack/level_trees.h"

namespace {

constexpr int smallestSize = 16, largestSize = 4096;
constexpr int lightmapQuality = 92;  // soft shades would show steps

struct LightSource : engine::LightmapBakeSettings {
    std::string scene;
    static void Describe(engine::TypeBuilder<LightSource>& type) {
        type.Name("LightSource").Base<engine::LightmapBakeSettings>().Fields<&LightSource::scene>();
    }
};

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
    engine::LightmapBaker baker(source);
    if (!AddLevel(source.scene, assets, baker))
        return conversion.Fail(file, engine::Format("{0}: there is no such scene", source.scene));
    const engine::LightmapBaker::Baked baked = baker.Bake(error);
    if (!error.empty()) return conversion.Fail(file, error);
    const std::string name(engine::WithoutEnding(conversion.path));
    conversion.Add(conversion.path, "Texture", engine::EncodeJpeg(baked.color, lightmapQuality));
    conversion.Add(name + ".shadow", "Texture", engine::EncodeJpeg(baked.shadowMask, lightmapQuality));
}
