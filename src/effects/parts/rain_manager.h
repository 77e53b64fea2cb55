#pragma once
// A box of falling rain as still meshes, a quad for each drop; their material moves them.

#include "engine/gfx/mesh.h"
#include "engine/scene/component.h"

class RainManager : public engine::Component {
    TARN_TYPE(RainManager, engine::Component, "RainManager")
  public:
    static void Describe(engine::TypeBuilder<RainManager>& type);
    float minYPosition = 0;
    int numberOfParticles = 400;  // at the higher quality levels
    float areaSize = 40;
    float areaHeight = 15;
    float fallingSpeed = 23;
    float particleSize = 0.2f;
    float flakeRandom = 0.1f;  // by which drops may be longer
    std::vector<std::shared_ptr<engine::Mesh>> preGenerateMeshes;
    int meshCount = 3;

    std::shared_ptr<engine::Mesh> GenerateMesh() const;
    void PreGenerateMesh();
    void SetRainParams(int numberOfParticles, float minYPosition, float areaSize, float areaHeight,
                       float fallingSpeed, float particleSize, float flakeRandom);
    void ResetParams();
    std::shared_ptr<engine::Mesh> GetPreGennedMesh();  // in turn; none without any

  private:
    size_t preGenerateIndex = 0;
};
