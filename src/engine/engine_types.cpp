#include "engine/engine_types.h"

#include "engine/asset/asset_bundle.h"
#include "engine/asset/asset_bundle_manifest.h"
#include "engine/scene/template.h"

namespace engine {

void RegisterEngineTypes() {
    RegisterTypes<SceneObject, Transform>();
    RegisterTypes<TextAsset, Template, AssetBundle, AssetBundleManifest>();
}

}  // namespace engine
