/*
 * Builds rain meshes at random and hands them out in turn. PreGenerateMesh replaces the whole
 * stock with results of GenerateMesh, and GetPreGennedMesh walks round that stock. SetRainParams
 * rebuilds the stock at once, while ResetParams changes only the numbers, so existing meshes stay
 * as they are until PreGenerateMesh runs again. Falling speed and lowest height do not enter the
 * meshes.
 */
#include "effects/parts/rain_manager.h"

#include <algorithm>

#include "engine/base/console.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/quality.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/transform.h"

using engine::Vec2;
using engine::Vec3;

void RainManager::Describe(engine::TypeBuilder<RainManager>& type) {
    using R = RainManager;
    type.Fields<&R::minYPosition, &R::numberOfParticles, &R::areaSize, &R::areaHeight, &R::fallingSpeed,
                &R::particleSize, &R::flakeRandom, &R::preGenerateMeshes, &R::meshCount>();
}

namespace {

constexpr int mostDrops = 20000, mostMeshes = 32;  // far more than any rain needs, made in a moment

// The third level's name tells above which level rain is dense.
bool IsDense() {
    const auto names = engine::Quality::Names();
    // With fewer than three levels, or a name that is not a number, rain is not dense.
    const auto limit = names.size() > 2 ? engine::ParseNumber<int>(names[2]) : std::nullopt;
    return limit && engine::Quality::Level() > *limit;
}

}  // namespace

std::shared_ptr<engine::Mesh> RainManager::GenerateMesh() const {
    engine::Random& random = engine::Random::Get();
    const engine::Camera* camera = engine::Camera::Main();
    // The quads are spread along the camera's right at the time of building; a later turn of the
    // camera does not change them.
    const Vec3 right = camera ? camera->GetTransform()->Right() : engine::right3;
    // Halved before the limit applies: 401 gives 200 when not dense, and a negative number gives
    // no drops.
    const int drops = std::clamp(IsDense() ? numberOfParticles : numberOfParticles / 2, 0, mostDrops);
    engine::MeshData mesh;
    for (int i = 0; i < drops; ++i) {
        const float a = random.Value(), b = random.Value(), c = random.Value(), longer = random.Value();
        // The origin is the middle of the box's floor: with the defaults, x and z run from -20 to
        // 20 and y from 0 to 15.
        const Vec3 place(areaSize * (a - 0.5f), areaHeight * b, areaSize * (c - 0.5f));
        // Both are half extents. A particleSize of 0.2 gives a width of 0.086 and a height of 0.4,
        // up to 0.6 with a flakeRandom of 0.1.
        const Vec3 side = right * (particleSize * 0.215f), up(0, particleSize + longer * flakeRandom, 0);
        // One random pair for all four corners, so it stays constant across a drop.
        const float x = 4 * random.Range(-2.0f, 2.0f), y = random.Range(-1.0f, 1.0f);
        const auto first = static_cast<uint32_t>(mesh.positions.size());
        for (const Vec3& corner :
             {place - side - up, place + side - up, place + side + up, place - side + up}) {
            mesh.positions.push_back(corner);
            mesh.normals.push_back(Vec3(0));
            mesh.uv2.push_back({x, y});
        }
        for (const Vec2& corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) mesh.uv.push_back(corner);
        // Two triangles share the diagonal from corner 0 to 2; `first` shifts them to this drop's
        // own vertices.
        for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) mesh.indices.push_back(first + corner);
    }
    return engine::Mesh::Create(mesh);
}

void RainManager::PreGenerateMesh() {
    preGenerateMeshes.clear();
    // Only warns; the limits themselves are applied in the loop below and in GenerateMesh.
    if (numberOfParticles > mostDrops || meshCount > mostMeshes) {
        engine::LogWarning("{0} makes {1} meshes of {2} drops at most", Owner()->name, mostMeshes, mostDrops);
    }
    for (int i = 0; i < std::min(meshCount, mostMeshes); ++i) preGenerateMeshes.push_back(GenerateMesh());
}

void RainManager::SetRainParams(int count, float lowest, float size, float height, float speed, float drop,
                                float random) {
    numberOfParticles = count;
    minYPosition = lowest;
    areaSize = size;
    areaHeight = height;
    fallingSpeed = speed;
    particleSize = drop;
    flakeRandom = random;
    PreGenerateMesh();
}

void RainManager::ResetParams() {
    // A new object supplies the defaults, so they are written only in the header. meshCount is not
    // reset.
    const RainManager fresh;
    numberOfParticles = fresh.numberOfParticles;
    minYPosition = fresh.minYPosition;
    areaSize = fresh.areaSize;
    areaHeight = fresh.areaHeight;
    fallingSpeed = fresh.fallingSpeed;
    particleSize = fresh.particleSize;
    flakeRandom = fresh.flakeRandom;
}

std::shared_ptr<engine::Mesh> RainManager::GetPreGennedMesh() {
    if (preGenerateMeshes.empty()) return nullptr;
    // Three meshes come as 0, 1, 2, 0 and so on.
    return preGenerateMeshes[preGenerateIndex++ % preGenerateMeshes.size()];
}
