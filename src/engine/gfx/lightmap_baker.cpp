/*
 * Bakes two pictures for one lightmap: the tinted light of the surroundings and the share of the
 * main light that arrives. AddLight keeps the strongest suitable light, while AddRenderer collects
 * the triangles that block rays and notes a world place and normal for each pixel that a lit
 * triangle covers. All of them must be added before Bake, which builds the ray tree once and then
 * casts rays from the noted spots. Paint spreads that work over threads, which share the spots and
 * the tree for reading only.
 */
#include "engine/gfx/lightmap_baker.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <thread>

#include "engine/base/format.h"
#include "engine/gfx/light.h"
#include "engine/gfx/renderer.h"
#include "engine/gfx/triangle_pixels.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

constexpr float offSurface = 0.02f;  // metres, so that a surface doesn't hide the sky from itself
constexpr float farAway = 400;       // as far as things throw shadows
constexpr float leastSky = 0.35f;    // what comes from around even where no sky is seen

// So many points spread evenly over a disc of radius 1.
template <size_t count>
std::array<Vec2, count> Disc() {
    std::array<Vec2, count> points;
    for (size_t i = 0; i < count; ++i) {
        // The square root gives each point an equal share of the area, and the radius grows with
        // i: of 32 points the first lies at 0.125, the last at about 0.992. MainLightAt relies on
        // this order.
        const float radius = std::sqrt((static_cast<float>(i) + 0.5f) / count),
                    turn = static_cast<float>(i) * 2.399963f;
        points[i] = Vec2(std::cos(turn), std::sin(turn)) * radius;
    }
    return points;
}

// Two directions that stand upright on this one and on each other.
std::pair<Vec3, Vec3> Sides(const Vec3& way) {
    // Up is no use for a direction that is nearly vertical, as their cross product would almost
    // vanish. The direction must have length 1, since the second side isn't normalized.
    const Vec3 first = Normalized(glm::cross(std::abs(way.y) < 0.9f ? up3 : right3, way));
    return {first, glm::cross(way, first)};
}

bool IsSolid(const MeshRenderer& renderer) {
    const auto& materials = renderer.SharedMaterials();
    // The first material decides for the whole renderer, and a missing one counts as solid.
    return materials.empty() || !materials[0] || materials[0]->Queue() < Material::transparentQueue;
}

uint8_t ToByte(float share) {
    return static_cast<uint8_t>(std::lround(Clamp01(share) * 255));
}

}  // namespace

void LightmapBakeSettings::Describe(TypeBuilder<LightmapBakeSettings>& type) {
    using S = LightmapBakeSettings;
    type.Name("LightmapBakeSettings").Fields<&S::lightmap, &S::size, &S::softness, &S::nearness>();
}

// --- What there is

void LightmapBaker::AddLight(const Light& light) {
    // The brightness starts at 0, so a light of no intensity is never taken, and of equally bright
    // ones the first stays.
    if (light.kind != Light::Kind::Directional || !light.castsShadows || light.intensity <= intensity_)
        return;
    intensity_ = light.intensity;
    toLight_ = -light.GetTransform()->Forward();
}

void LightmapBaker::AddRenderer(const MeshRenderer& renderer, const Matrix& toWorld) {
    const Mesh* mesh = renderer.GetMesh().get();
    if (!mesh || !renderer.IsEnabled()) return;
    const bool isLit = renderer.lightmapIndex == settings_.lightmap,
               isInTheWay = renderer.castsShadows && IsSolid(renderer);
    const auto uv = mesh->Uv2();
    if (isLit && (uv.empty() || mesh->Normals().empty())) {
        // The fault is only kept here; Bake reports it and paints nothing. A later fault replaces
        // an earlier one.
        fault_ =
            Format("{0} can't be lit: its mesh has no second texture coordinates", renderer.Owner()->Path());
        return;
    }
    // The size is the same on each call, so spots found for earlier renderers survive.
    spots_.resize(static_cast<size_t>(settings_.size) * static_cast<size_t>(settings_.size));
    const Vec4& on = renderer.lightmapScaleOffset;
    // The inverse transpose keeps normals upright on their surface when the object is scaled
    // unevenly.
    const glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(toWorld)));
    const auto indices = mesh->Indices();
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        Vec3 corners[3], normals[3];
        Vec2 texels[3];
        for (size_t k = 0; k < 3; ++k) {
            const uint32_t vertex = indices[i + k];
            corners[k] = Vec3(toWorld * Vec4(mesh->Positions()[vertex], 1));
            if (!isLit) continue;
            normals[k] = turn * mesh->Normals()[vertex];
            // Scale comes first, then offset: a coordinate of 0.5 with scale 0.25 and offset 0.5
            // lands at 0.625, which is texel 320 of 512.
            texels[k] = (uv[vertex] * Vec2(on) + Vec2(on.z, on.w)) * static_cast<float>(settings_.size);
        }
        // A triangle can block rays without being lit and be lit without blocking, so the two are
        // handled separately.
        if (isInTheWay) triangles_.Add(corners[0], corners[1], corners[2]);
        if (isLit) FindSpots(texels, corners, normals);
    }
}

void LightmapBaker::FindSpots(const Vec2 (&texels)[3], const Vec3 (&corners)[3], const Vec3 (&normals)[3]) {
    ForEachPixel(texels, settings_.size, settings_.size, [&](size_t x, size_t y, const Vec2& weights) {
        // Where triangles overlap in the lightmap, the last one added owns the pixel.
        spots_[y * static_cast<size_t>(settings_.size) + x] = {Blend(corners, weights),
                                                               Normalized(Blend(normals, weights)), true};
    });
}

// --- What reaches it

float LightmapBaker::SkyAt(const Spot& spot) const {
    static const auto points = Disc<32>();
    const auto [right, ahead] = Sides(spot.normal);
    float sum = 0;
    for (const Vec2& point : points) {
        // Lifts the point of the disc onto the half sphere above the surface: 0.6 from the middle
        // gives a height of 0.8. Evenly spread points thus favour directions near the normal. The
        // maximum guards the root against rounding below 0.
        const float up = std::sqrt(std::max(1 - glm::dot(point, point), 0.0f));
        const Vec3 way = right * point.x + ahead * point.y + spot.normal * up;
        sum += triangles_.Reach({spot.place + spot.normal * offSurface, way}, settings_.nearness);
    }
    // Turns summed distances into a share: 16 rays that reach 5 metres and 16 that reach 2.5 give
    // 120 / 160 = 0.75 with a nearness of 5.
    return sum / (settings_.nearness * static_cast<float>(points.size()));
}

float LightmapBaker::MainLightAt(const Spot& spot) const {
    static const auto points = Disc<24>();
    // Without a main light there is no direction to cast rays in, and the mask stays fully lit.
    if (toLight_ == zero3) return 1;
    const auto [right, ahead] = Sides(toLight_);
    // The radius of the light's disc at distance 1: a softness of 2 degrees gives about 0.035.
    const float wide = std::tan(settings_.softness * pi / 180);
    size_t seen = 0;
    for (size_t i = points.size(); i-- > 0;) {
        const Vec3 way = Normalized(toLight_ + (right * points[i].x + ahead * points[i].y) * wide);
        seen += triangles_.IsFree({spot.place + spot.normal * offSurface, way}, farAway);
        // The points of the edge come first: what they agree about holds for the others, too.
        const size_t asked = points.size() - i;
        // With 24 points these are numbers 23 down to 18. If all six are free or all blocked, the
        // other 18 rays are saved; a mixed result needs them all.
        if (asked == 6 && (seen == 0 || seen == asked)) return seen == 0 ? 0.0f : 1.0f;
    }
    return static_cast<float>(seen) / static_cast<float>(points.size());
}

Color LightmapBaker::ColorAt(const Spot& spot) const {
    const Color& around = surroundings_.ambientColor;
    // A level normal gets the plain default colour; the sky tint grows as it turns up, the ground
    // tint as it turns down.
    const Color tint = spot.normal.y > 0 ? Lerp({}, surroundings_.ambientSkyTint, spot.normal.y)
                                         : Lerp({}, surroundings_.ambientGroundTint, -spot.normal.y);
    // Half a sky gives 0.35 + 0.65 * 0.5 = 0.675.
    const float sky = leastSky + (1 - leastSky) * SkyAt(spot);
    return {around.r * tint.r * sky, around.g * tint.g * sky, around.b * tint.b * sky, 1};
}

// A picture with so many spots to a pixel's side. Each pixel takes the first of its spots that is there.
template <class F>
Picture LightmapBaker::Paint(int spotsToPixel, F&& colorAt) const {
    const int size = settings_.size / spotsToPixel;
    Picture picture{size, size,
                    std::vector<uint8_t>(static_cast<size_t>(size) * static_cast<size_t>(size) * 4)};
    const auto spotAt = [&](int x, int y) {
        for (int i = 0; i < spotsToPixel * spotsToPixel; ++i) {
            const int column = x * spotsToPixel + i % spotsToPixel, row = y * spotsToPixel + i / spotsToPixel;
            const Spot& spot = spots_[static_cast<size_t>(row) * static_cast<size_t>(settings_.size) +
                                      static_cast<size_t>(column)];
            if (spot.isLit) return &spot;
        }
        return static_cast<const Spot*>(nullptr);
    };
    // Each thread takes the next row that nobody has yet. No row is given out twice, so the pixels
    // need no lock.
    std::atomic<int> next = 0;
    std::vector<std::jthread> threads;
    // The number of processors may be reported as 0, and one thread must still run.
    for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency(), 1u); ++i) {
        threads.emplace_back([&] {
            for (int y; (y = next++) < size;) {
                uint8_t* pixel = &picture.pixels[static_cast<size_t>(y) * static_cast<size_t>(size) * 4];
                for (int x = 0; x < size; ++x, pixel += 4) {
                    const Spot* spot = spotAt(x, y);
                    // Pixels without a spot keep all four bytes at 0, alpha included, whereas
                    // painted ones get alpha 255.
                    if (!spot) continue;
                    const Color color = colorAt(*spot);
                    pixel[0] = ToByte(color.r);
                    pixel[1] = ToByte(color.g);
                    pixel[2] = ToByte(color.b);
                    pixel[3] = 255;
                }
            }
        });
    }
    // Destroying the threads joins them, so the picture is complete before SpreadColors works on
    // it.
    threads.clear();
    SpreadColors(picture);
    return picture;
}

LightmapBaker::Baked LightmapBaker::Bake(std::string& error) {
    error = fault_;
    const auto isLit = [](const Spot& spot) { return spot.isLit; };
    // This also holds when no renderer was taken and the spots are still empty.
    if (error.empty() && std::none_of(spots_.begin(), spots_.end(), isLit)) {
        error = Format("no MeshRenderer has the lightmapIndex {0}", settings_.lightmap);
    }
    if (!error.empty()) return {};
    triangles_.Build();
    const auto share = [this](const Spot& spot) {
        const float light = MainLightAt(spot);
        return Color{light, light, light, 1};
    };
    // The colours take 2 by 2 spots to a pixel and so have half the side of the mask: 256 against
    // 512 at the default size.
    return {Paint(2, [this](const Spot& spot) { return ColorAt(spot); }), Paint(1, share)};
}

}  // namespace engine
