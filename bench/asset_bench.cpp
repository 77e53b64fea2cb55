// Loading a window of 300 objects out of its packed form, against making the same objects in code.

#include <benchmark/benchmark.h>

#include "engine/asset/object_compiler.h"
#include "engine/asset/object_reader.h"
#include "engine/base/format.h"
#include "engine/engine_types.h"
#include "engine/scene/world.h"
#include "engine/ui/image.h"

namespace {

using namespace engine;

// Each of the 100 rows is an object with two children, which makes the 300 objects on both sides.
// One benchmark reads them from bytes that were compiled once and kept; the other creates them by
// calls and includes taking them down again in its time.
constexpr int rows = 100;

const std::vector<uint8_t>& PackedWindow() {
    static const std::vector<uint8_t> packed = [] {
        RegisterEngineTypes();
        std::string source = R"({ "size": [640, 480], "children": [)";
        for (int i = 0; i < rows; ++i) {
            // Only {0} and {1} are places to fill; the other braces belong to the JSON. {0} is the
            // comma between rows, left empty for row 0.
            source += Format(R"({0}{ "name": "row{1}", "pos": [{1}, 40], "size": [300, 40], "Image": {},)",
                             i == 0 ? "" : ",", i);
            source +=
                R"("children": [ { "name": "label", "size": [200, 30], "Image": { "color": "#ff8000" } },
                         { "name": "btn", "Image": {} } ] })";
        }
        return CompileObjects(source + "] }", "Window.prefab", true).bytes;
    }();
    return packed;
}

// The reader needs a source for other assets. The window refers to none, so null is answer enough.
class NoOthers : public AssetSource {
    std::shared_ptr<Asset> LoadAsset(std::string_view) override { return nullptr; }
};

void LoadWindow(benchmark::State& state) {
    const PackedAsset packed{"Window.prefab", PackedWindow(), nullptr};
    NoOthers others;
    for (auto _ : state) benchmark::DoNotOptimize(LoadTemplate(packed, others));
}
BENCHMARK(LoadWindow);

SceneObject* MakeObject(const std::string& name, SceneObject* parent) {
    SceneObject* object = SceneObject::Create(name, parent);
    object->AddComponent<RectTransform>()->SetSizeDelta({200, 30});
    object->AddComponent<Image>();
    return object;
}

void MakeWindowInCode(benchmark::State& state) {
    for (auto _ : state) {
        const std::unique_ptr<SceneObject> window = SceneObject::CreateDetached("Window");
        for (int i = 0; i < rows; ++i) {
            SceneObject* row = MakeObject("row", window.get());
            MakeObject("label", row);
            MakeObject("btn", row);
        }
        // Each `MakeObject` call swaps one transform, so 300 would pile up with every round if
        // they weren't removed here.
        World::Get().DestroyMarked();  // the plain transforms that were replaced
    }
}
BENCHMARK(MakeWindowInCode);

}  // namespace
