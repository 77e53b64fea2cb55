#pragma once
// The frozen mesh of a dead body, which dissolves and then goes back to the EntityManager's queue.

#include <string>
#include <vector>

#include "data/env_var.h"
#include "engine/base/maths.h"
#include "engine/scene/component.h"

namespace engine {
class Material;
class Mesh;
class MeshFilter;
class MeshRenderer;
}  // namespace engine

class CorpseItem : public engine::Component {
    TARN_TYPE(CorpseItem, engine::Component, "CorpseItem")
  public:
    float duration = 0;
    float deleteTime = 0;  // game time
    std::shared_ptr<engine::Material> targetMaterial;
    std::vector<EnvVar::TransferPair>
        transfer;  // textures of the body that the dissolving material takes over
    std::string materialPropName;
    engine::Curve animCurve;
    engine::Ref<engine::MeshRenderer> meshRenderer;
    engine::Ref<engine::MeshFilter> meshFilter;
    std::shared_ptr<engine::Mesh> meshToDelete;

    void ManuallyStart();
    void ReleaseCreatedAssets();

    void Update() override;
    void Destroyed() override;
};
