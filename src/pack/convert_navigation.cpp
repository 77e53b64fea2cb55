// "X.nav.json" names templates and scenes, and the walkers for whom their ground is baked.

#include "engine/base/format.h"
#include "engine/navigation/navigation_baker.h"
#include "engine/reflect/json.h"
#include "engine/scene/template.h"
#include "pack/conversion.h"
#include "pack/source_assets.h"

namespace {

// The JSON holds the settings of the bake and the list of sources side by side in one object.
struct NavigationSources : engine::NavigationBakeSettings {
    std::vector<std::string> sources;
    static void Describe(engine::TypeBuilder<NavigationSources>& type) {
        type.Name("NavigationSources")
            .Base<engine::NavigationBakeSettings>()
            .Fields<&NavigationSources::sources>();
    }
};

}  // namespace

void ConvertNavigation(Conversion& conversion) {
    const SourceFile& file = conversion.files[0];
    const auto text = conversion.Read(file);
    if (!text) return;
    NavigationSources settings;
    std::string error;
    if (!engine::FromJson(text->Text(), settings, error)) return conversion.Fail(file, error);
    engine::NavigationBaker baker(settings);
    SourceAssets assets(conversion);
    // All sources go into the same baker, so one navigation mesh comes out for all of them
    // together. The first one that can't be found ends the conversion with nothing added.
    for (const std::string& source : settings.sources) {
        // The cast gives null for a missing asset and also for one of another kind, such as a
        // picture, so one check covers both.
        const auto tree = std::dynamic_pointer_cast<engine::Template>(assets.LoadAsset(source));
        if (!tree)
            return conversion.Fail(file, engine::Format("{0}: there is no such template or scene", source));
        baker.Add(*tree->root);
    }
    // Only after the last Add, as it bakes what the baker has gathered.
    const engine::NavigationMeshData baked = baker.Bake(error);
    if (!error.empty()) return conversion.Fail(file, error);
    conversion.Add(conversion.path, "Navigation", baked.Pack());
}
