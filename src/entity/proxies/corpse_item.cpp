/*
 * Turns a body's material into the dissolving one, moves one float of it along a curve on game
 * time, and hands the corpse to EntityManager at deleteTime. The renderer, target material and
 * transfer list must be set before ManuallyStart.
 */
#include "entity/proxies/corpse_item.h"

#include "engine/base/time.h"
#include "engine/gfx/material.h"
#include "engine/gfx/mesh.h"
#include "engine/gfx/renderer.h"
#include "entity/manager/entity_manager.h"

void CorpseItem::ManuallyStart() {
    const auto material = meshRenderer ? meshRenderer->OwnMaterial() : nullptr;
    if (!material || !targetMaterial) return;
    // Read before the switch, because CopyPropertiesFrom overwrites the material with the target's
    // values; the body's textures go back afterwards under toProp.
    std::vector<std::shared_ptr<engine::Texture>> textures;
    for (const EnvVar::TransferPair& pair : transfer) textures.push_back(material->GetTexture(pair.fromProp));
    const auto mainTexture = material->GetTexture("_MainTex");
    material->SetShader(targetMaterial->GetShader());
    material->CopyPropertiesFrom(*targetMaterial);
    if (mainTexture) material->SetTexture("_MainTex", mainTexture);
    for (size_t i = 0; i < transfer.size(); ++i) material->SetTexture(transfer[i].toProp, textures[i]);
}

void CorpseItem::Update() {
    const float left = deleteTime - engine::Time::Now();
    if (left <= 0) {
        EntityManager::Instance()->ReleaseCorpse(this);
        return;
    }
    const auto material = meshRenderer ? meshRenderer->OwnMaterial() : nullptr;
    if (!material || duration <= 0) return;
    // With duration 2 and 0.5 left, the curve is read at 1 - 0.25 = 0.75. While more than duration
    // is left, the clamp keeps it at 0.
    material->SetFloat(materialPropName, animCurve.Evaluate(1 - std::clamp(left / duration, 0.0f, 1.0f)));
}

void CorpseItem::ReleaseCreatedAssets() {
    if (meshRenderer) meshRenderer->SetSharedMaterials({});
    meshToDelete = nullptr;
    if (meshFilter) meshFilter->SetMesh(nullptr);
}

void CorpseItem::Destroyed() {
    ReleaseCreatedAssets();
}
