/*
 * Finds one baked shadow mask that can be read by world x and z alone. Find picks the widest
 * renderer in sight that has a mask, checks that its second texture coordinates are a straight
 * function of x and z, and folds mesh, lightmap and object placement into one scale and offset.
 * Any failed check leaves the mask null until a later Find succeeds.
 */
#include "engine/gfx/ground_shade.h"

#include <cmath>

#include "engine/gfx/render_settings.h"
#include "engine/gfx/renderer.h"
#include "engine/gfx/renderer_boxes.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

constexpr float tolerance = 0.005f;  // of the whole picture

const Texture* MaskOf(const Renderer& renderer) {
    const auto& maps = RenderSettings::Get().lightmaps;
    const auto index = static_cast<size_t>(renderer.lightmapIndex);
    return renderer.lightmapIndex >= 0 && index < maps.size() ? maps[index].shadowMask.get() : nullptr;
}

// Whether the coordinate is a straight function of the place: value = place * scale + offset.
bool FindLine(const Mesh& mesh, int axis, int coordinate, float& scale, float& offset) {
    const auto places = mesh.Positions();
    const auto uv = mesh.Uv2();
    if (places.empty() || uv.size() != places.size()) return false;
    size_t low = 0, high = 0;
    for (size_t i = 0; i < places.size(); ++i) {
        if (places[i][axis] < places[low][axis]) low = i;
        if (places[i][axis] > places[high][axis]) high = i;
    }
    const float wide = places[high][axis] - places[low][axis];
    if (wide <= 0) return false;
    // The line goes through the two outermost vertices: x from -5 to 5 with u from 0 to 1 gives
    // scale 0.1 and offset 0.5. The loop below then holds every vertex to it.
    scale = (uv[high][coordinate] - uv[low][coordinate]) / wide;
    offset = uv[low][coordinate] - places[low][axis] * scale;
    for (size_t i = 0; i < places.size(); ++i) {
        if (std::fabs(places[i][axis] * scale + offset - uv[i][coordinate]) > tolerance) return false;
    }
    return true;
}

bool IsUpright(const Matrix& matrix) {
    const float turned = std::fabs(matrix[0].y) + std::fabs(matrix[0].z) + std::fabs(matrix[1].x) +
                         std::fabs(matrix[1].z) + std::fabs(matrix[2].x) + std::fabs(matrix[2].y);
    return turned < 1e-4f && matrix[0].x != 0 && matrix[2].z != 0;
}

}  // namespace

void GroundShade::Find(std::span<Renderer* const> seen) {
    Renderer* ground = nullptr;
    float widest = 0;
    for (Renderer* renderer : seen) {
        if (!MaskOf(*renderer)) continue;
        const Vec3 extents = RendererBoxes::Get().BoxOf(*renderer).extents;
        if (extents.x * extents.z <= widest) continue;
        widest = extents.x * extents.z;
        ground = renderer;
    }
    mask_ = nullptr;
    const auto* drawn = As<MeshRenderer>(ground);
    const Mesh* mesh = drawn ? drawn->GetMesh().get() : nullptr;
    if (!mesh) return;
    // The walk over all vertices is repeated only when the mesh's memory is another one; the weak
    // reference doesn't keep it alive.
    if (known_.lock() != mesh->Memory()) {
        known_ = mesh->Memory();
        isFlat_ = FindLine(*mesh, 0, 0, flat_.x, flat_.z) && FindLine(*mesh, 2, 1, flat_.y, flat_.w);
    }
    const Matrix& toWorld = ground->GetTransform()->LocalToWorld();
    if (!isFlat_ || !IsUpright(toWorld)) return;
    const Vec4& on = ground->lightmapScaleOffset;
    // With mesh scale 0.1 and offset 0.5, lightmap scale 0.5 and offset 0.25, an object twice as
    // large at x 10 gets scale 0.1 * 0.5 / 2 = 0.025 and offset 0.5 - 0.25 = 0.25; world x 10 then
    // gives 0.5.
    const Vec2 scale = Vec2(flat_) * Vec2(on) / Vec2(toWorld[0].x, toWorld[2].z);
    const Vec2 offset = Vec2(flat_.z, flat_.w) * Vec2(on) + Vec2(on.z, on.w);
    place_ = Vec4(scale, offset - scale * Vec2(toWorld[3].x, toWorld[3].z));
    mask_ = MaskOf(*ground);
}

}  // namespace engine
