/*
 * Paints a map of an area as seen from straight above, lit by the brightest directional light that
 * comes from above the horizon. The Add methods collect world triangles and their surfaces, and
 * Paint then draws these into three height films: solid things, see-through things, and shadow
 * casters slanted along the light. Each film keeps the highest triangle at each spot. Once the
 * films are finished, threads only read them, working out colour, shade and mist for the spots and
 * averaging these into pixels.
 */
#include "engine/gfx/map_painter.h"

#include <atomic>
#include <cmath>
#include <limits>
#include <thread>

#include "engine/gfx/light.h"
#include "engine/gfx/renderer.h"
#include "engine/gfx/triangle_pixels.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

constexpr int spotsToPixel = 2;  // on each side, so that edges are smooth
constexpr float thickestMist = 0.85f;
// Metres, so that a surface doesn't shade itself; more where it is steep
constexpr float aboveSurface = 0.25f;

Color operator*(const Color& a, const Color& b) {
    return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a};
}

// Vertices keep their colours as bytes r, g, b, a.
Color MeanOf(std::span<const uint32_t> colors, std::initializer_list<uint32_t> vertices) {
    Vec4 sum{0};
    for (const uint32_t vertex : vertices) {
        const uint32_t color = colors[vertex];
        sum += Vec4(color & 255, (color >> 8) & 255, (color >> 16) & 255, color >> 24);
    }
    // Scales bytes to 0..1 and averages in one step; the list of vertices must not be empty.
    sum /= 255.0f * static_cast<float>(vertices.size());
    return {sum.x, sum.y, sum.z, sum.w};
}

// Between the four pixels around it. Repeats beyond the edges.
Color PixelAt(const Picture& picture, const Vec2& uv) {
    // Pixel centres lie at halves, hence the 0.5: in a picture 4 wide, 0.5 gives 1.5, an even mix
    // of pixels 1 and 2.
    const Vec2 at = uv * Vec2(picture.width, picture.height) - 0.5f, low = glm::floor(at), share = at - low;
    const auto along = [](float place, int length) {
        // The remainder keeps the index inside even if the repeated float rounds up to the length
        // itself.
        return static_cast<size_t>(Repeat(place, static_cast<float>(length))) % static_cast<size_t>(length);
    };
    const auto pixel = [&](float right, float up) {
        const size_t row = along(low.y + up, picture.height), column = along(low.x + right, picture.width);
        const uint8_t* parts = &picture.pixels[(row * static_cast<size_t>(picture.width) + column) * 4];
        return Vec4(parts[0], parts[1], parts[2], parts[3]);
    };
    const Vec4 sum = glm::mix(glm::mix(pixel(0, 0), pixel(1, 0), share.x),
                              glm::mix(pixel(0, 1), pixel(1, 1), share.x), share.y) /
                     255.0f;
    return {sum.x, sum.y, sum.z, sum.w};
}

}  // namespace

// What is highest at each spot.
struct MapPainter::Film {
    // Lower than any real height, so the first triangle at a spot is always taken, even below
    // zero.
    static constexpr float nothing = -std::numeric_limits<float>::infinity();
    struct Spot {
        float height = nothing;
        uint32_t triangle = 0;
    };
    Film(int w, int h) : width(w), height(h), spots(static_cast<size_t>(w) * static_cast<size_t>(h)) {}
    Vec2 Size() const { return {static_cast<float>(width), static_cast<float>(height)}; }
    const Spot& At(size_t x, size_t y) const { return spots[y * static_cast<size_t>(width) + x]; }

    int width, height;
    std::vector<Spot> spots;
};

MapPainter::MapPainter(const Rect& area, const Vec2& border, int width, int height, FindPicture findPicture)
    : area_(area), border_(border), width_(width), height_(height), findPicture_(std::move(findPicture)) {}

// --- What there is

void MapPainter::AddLight(const Light& light) {
    const Vec3 way = -light.GetTransform()->Forward();
    // Light that comes in level or from below is refused, because the shadow projection divides by
    // the upward part of its direction.
    if (light.kind != Light::Kind::Directional || light.intensity <= intensity_ || way.y <= 0) return;
    intensity_ = light.intensity;
    lightColor_ = light.color;
    toLight_ = way;
}

size_t MapPainter::AddSurface(const MeshRenderer& renderer, size_t part) {
    const auto& materials = renderer.SharedMaterials();
    const Material* material = part < materials.size() ? materials[part].get() : nullptr;
    const auto texture = material ? material->GetTexture("_MainTex") : nullptr;
    // Without a material the part is solid in the default colour. Without a picture, ColorAt uses
    // the colour alone.
    surfaces_.push_back({material ? material->GetColor("_Color") : Color(),
                         texture ? findPicture_(*texture) : nullptr,
                         !material || material->Queue() < Material::transparentQueue, renderer.castsShadows});
    return surfaces_.size() - 1;
}

void MapPainter::AddRenderer(const MeshRenderer& renderer, const Matrix& toWorld) {
    const Mesh* mesh = renderer.GetMesh().get();
    if (!mesh || !renderer.IsEnabled()) return;
    const glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(toWorld)));
    const auto indices = mesh->Indices();
    for (size_t part = 0; part < mesh->Parts().size(); ++part) {
        const size_t surface = AddSurface(renderer, part);
        const MeshPart& range = mesh->Parts()[part];
        // A part's indices are read in threes from its own range, and an incomplete triple at its
        // end is left out.
        for (size_t i = range.firstIndex; i + 2 < range.firstIndex + range.indexCount; i += 3) {
            Triangle& triangle = triangles_.emplace_back();
            triangle.surface = surface;
            for (size_t k = 0; k < 3; ++k) {
                const uint32_t vertex = indices[i + k];
                triangle.corners[k] = Vec3(toWorld * Vec4(mesh->Positions()[vertex], 1));
                // A mesh without normals is lit as if it were flat ground.
                triangle.normals[k] = mesh->Normals().empty() ? up3 : turn * mesh->Normals()[vertex];
                triangle.uv[k] = mesh->Uv().empty() ? Vec2(0) : mesh->Uv()[vertex];
            }
            if (!mesh->Colors().empty()) {
                // The vertex colours are averaged once per triangle, so they don't blend across
                // it.
                triangle.paint = MeanOf(mesh->Colors(), {indices[i], indices[i + 1], indices[i + 2]});
            }
        }
    }
}

// --- What is seen of it

Vec2 MapPainter::ToFilm(const Vec3& place, const Film& film) const {
    // The world's x and z become the film's x and y: in an area from -100 that is 200 wide, x = 50
    // falls on 300 of 400 spots.
    return Vec2((place.x - area_.x) / area_.width, (place.z - area_.y) / area_.height) * film.Size();
}

// With a slant, what is high moves aside by that much for each metre.
void MapPainter::Draw(const Triangle& triangle, const Vec2& slant, Film& film) const {
    Vec2 corners[3];
    float heights[3];
    for (size_t k = 0; k < 3; ++k) {
        const Vec3& corner = triangle.corners[k];
        heights[k] = corner.y;
        // With the slant, points on one light ray land on the same spot: for the direction (0.6,
        // 0.8, 0) the slant is 0.75, so a corner at x = 10 and 4 high moves to 7.
        corners[k] = ToFilm(corner - Vec3(slant.x, 0, slant.y) * corner.y, film);
    }
    // The number comes from the address, so the triangle must be an element of triangles_ and not
    // a copy.
    const auto number = static_cast<uint32_t>(&triangle - triangles_.data());
    ForEachPixel(corners, film.width, film.height, [&](size_t x, size_t y, const Vec2& weights) {
        Film::Spot& spot = film.spots[y * static_cast<size_t>(film.width) + x];
        const float height = Blend(heights, weights);
        if (height > spot.height) spot = {height, number};
    });
}

Color MapPainter::ColorAt(const Triangle& triangle, const Vec2& place, float& sun) const {
    Vec2 corners[3];
    for (size_t k = 0; k < 3; ++k) corners[k] = {triangle.corners[k].x, triangle.corners[k].z};
    const Vec2 weights = WeightsIn(corners, place);
    const Surface& surface = surfaces_[triangle.surface];
    // The cosine between surface and light, which is 1 when it falls straight on and 0 when the
    // surface faces away.
    sun = std::max(glm::dot(Normalized(Blend(triangle.normals, weights)), toLight_), 0.0f);
    const Color color = surface.color * triangle.paint;
    return surface.picture ? color * PixelAt(*surface.picture, Blend(triangle.uv, weights)) : color;
}

// Whether something higher stands between the place and the main light: along it both fall on the same spot.
bool MapPainter::IsInShade(const Film& shades, const Vec3& place, float sun) const {
    // Follows the light down to height 0, which gives the same spot as the slant in Draw.
    const Vec2 at = glm::floor(ToFilm(place - toLight_ * (place.y / toLight_.y), shades));
    // Beyond the film no caster was recorded, so such a place counts as lit.
    if (at != glm::clamp(at, Vec2(0), shades.Size() - 1.0f)) return false;
    // The margin is 0.25 in full light and grows to at most 1.25 on surfaces that the light only
    // grazes.
    return shades.At(static_cast<size_t>(at.x), static_cast<size_t>(at.y)).height >
           place.y + aboveSurface / std::max(sun, 0.2f);
}

Color MapPainter::SpotAt(const Film& solid, const Film& clear, const Film& shades, size_t x, size_t y) const {
    // Taken at the middle of the spot, not at its corner.
    const Vec2 share = (Vec2(x, y) + 0.5f) / solid.Size();
    const Vec2 place(area_.x + share.x * area_.width, area_.y + share.y * area_.height);
    const Film::Spot &ground = solid.At(x, y), &above = clear.At(x, y);
    float sun = 1, height = ground.height;
    Color color = surroundings_.fogColor;
    if (ground.height != Film::nothing) color = ColorAt(triangles_[ground.triangle], place, sun);
    // See-through things count only above the solid ground. The highest one is mixed in by its
    // alpha, and its height and slope then decide the light for the mixed colour.
    if (above.height > ground.height) {
        const Color cover = ColorAt(triangles_[above.triangle], place, sun);
        color = Lerp(color, cover, cover.a);
        height = above.height;
    }
    if (height == Film::nothing) return color;
    // A shadow strength of 0.7 leaves 0.3 of the direct light; the ambient part isn't dimmed.
    if (IsInShade(shades, {place.x, height, place.y}, sun)) sun *= 1 - surroundings_.shadowStrength;
    const Color &around = surroundings_.ambientColor, &sky = surroundings_.ambientSkyTint;
    const auto light = [&](float ambient, float tint, float main) {
        return ambient * tint + main * intensity_ * sun;
    };
    const Color lit =
        color * Color{light(around.r, sky.r, lightColor_.r), light(around.g, sky.g, lightColor_.g),
                      light(around.b, sky.b, lightColor_.b), 1};
    return Lerp(lit, surroundings_.fogColor, MistAt(share));
}

// What lies around the level fades into mist, which begins just before its edge.
float MapPainter::MistAt(const Vec2& share) const {
    // Distance to the nearer edge in units of 1.25 borders: with a border of 0.1 mist begins 0.125
    // from the edge. The lower limit avoids dividing by a border of 0.
    const Vec2 left = glm::min(share, 1.0f - share) / glm::max(border_ * 1.25f, Vec2(0.001f));
    const float way = Clamp01(1 - std::min(left.x, left.y));
    // Eases in and out: halfway through the band this is 0.5 * 0.85 = 0.425.
    return way * way * (3 - 2 * way) * thickestMist;
}

Picture MapPainter::Paint() const {
    const int spotsWide = width_ * spotsToPixel, spotsHigh = height_ * spotsToPixel;
    // Colours get 2 by 2 spots to a pixel, while shadows make do with one.
    Film solid(spotsWide, spotsHigh), clear(spotsWide, spotsHigh), shades(width_, height_);
    const Vec2 slant(toLight_.x / toLight_.y, toLight_.z / toLight_.y);
    for (const Triangle& triangle : triangles_) {
        const Surface& surface = surfaces_[triangle.surface];
        Draw(triangle, Vec2(0), surface.isSolid ? solid : clear);
        // See-through things throw no shadow on the map, whatever their renderer says.
        if (surface.isSolid && surface.castsShadows) Draw(triangle, slant, shades);
    }
    const auto width = static_cast<size_t>(width_), height = static_cast<size_t>(height_);
    Picture picture{width_, height_, std::vector<uint8_t>(width * height * 4)};
    const auto paintRow = [&](size_t y) {
        uint8_t* pixel = &picture.pixels[y * width * 4];
        for (size_t x = 0; x < width; ++x, pixel += 4) {
            Vec3 sum(0);
            for (size_t i = 0; i < spotsToPixel * spotsToPixel; ++i) {
                const Color spot = SpotAt(solid, clear, shades, x * spotsToPixel + i % spotsToPixel,
                                          y * spotsToPixel + i / spotsToPixel);
                // Clamped before averaging, so one overbright spot can't outweigh its neighbours
                // and spoil a smooth edge.
                sum += glm::clamp(Vec3(spot.r, spot.g, spot.b), 0.0f, 1.0f);
            }
            sum *= 255.0f / (spotsToPixel * spotsToPixel);
            // Adding 0.5 rounds to the nearest byte; four white spots give 255.5, which is still
            // cut to 255.
            for (int part = 0; part < 3; ++part) pixel[part] = static_cast<uint8_t>(sum[part] + 0.5f);
            pixel[3] = 255;
        }
    };
    std::atomic<size_t> next = 0;
    std::vector<std::jthread> threads;
    for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency(), 1u); ++i) {
        threads.emplace_back([&] {
            // The counter gives each row to one thread only, so rows are written without a lock.
            for (size_t y; (y = next++) < height;) paintRow(y);
        });
    }
    // Joins the threads, which refer to the local films and picture, before these are returned or
    // destroyed.
    threads.clear();
    return picture;
}

}  // namespace engine
