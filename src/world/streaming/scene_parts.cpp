#include "world/streaming/scene_parts.h"

#include "engine/gfx/material.h"
#include "engine/gfx/shader_library.h"
#include "engine/scene/scene_object.h"
#include "resources/loaders/asset_file_loader.h"

void AutoLOD::Describe(engine::TypeBuilder<AutoLOD>& type) {
    type.Fields<&AutoLOD::lowMaterial, &AutoLOD::targetRenderer, &AutoLOD::selfRenderer>();
}

void AutoLOD::Started() {
    if (!selfRenderer) return;
    selfRenderer->SetSharedMaterials(lowMaterial);
    selfRenderer->SetEnabled(true);
    if (!targetRenderer) return;
    selfRenderer->lightmapIndex = targetRenderer->lightmapIndex;
    selfRenderer->lightmapScaleOffset = targetRenderer->lightmapScaleOffset;
    selfRenderer->realtimeLightmapIndex = targetRenderer->realtimeLightmapIndex;
    selfRenderer->realtimeLightmapScaleOffset = targetRenderer->realtimeLightmapScaleOffset;
    selfRenderer->usesLightProbes = targetRenderer->usesLightProbes;
    selfRenderer->castsShadows = targetRenderer->castsShadows;
    selfRenderer->receivesShadows = targetRenderer->receivesShadows;
}

void LightMapKeeper::Describe(engine::TypeBuilder<LightMapKeeper>& type) {
    using K = LightMapKeeper;
    type.Fields<&K::lightMapIndex, &K::ligthtMapScaleOffset, &K::realTimeLightMapIndex,
                &K::realTimeLigthtMapScaleOffset, &K::uv2Data>();
}

void LightMapKeeper::Started() {
    auto* renderer = GetComponent<engine::MeshRenderer>();
    if (!renderer) return;
    renderer->lightmapIndex = lightMapIndex;
    renderer->lightmapScaleOffset = ligthtMapScaleOffset;
    renderer->realtimeLightmapIndex = realTimeLightMapIndex;
    renderer->realtimeLightmapScaleOffset = realTimeLigthtMapScaleOffset;
    Corvel::AssetFileLoader::RefreshMaterialsShaders(*renderer);
    const auto& materials = renderer->SharedMaterials();
    if (!materials.empty() && materials[0]) materials[0]->SetKeyword("TL_LIGHTMAP_ON", true);
}
