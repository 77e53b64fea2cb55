/*
 * Builds the meshes of two kinds of picture from their fields, which are read anew at each call.
 * FillMesh cuts a rectangle larger than the design into a grid of nine quads. ModifyMesh discards
 * the mesh it is given and lays a fan of triangles around a centre vertex.
 */
#include "ui/widgets/image_meshes.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/scene_object.h"

using engine::Rect;
using engine::Vec2;

void RawAdaptiveBgImage::Describe(engine::TypeBuilder<RawAdaptiveBgImage>& type) {
    using T = RawAdaptiveBgImage;
    type.Fields<&T::thickness, &T::fixWidth, &T::fixHeight>();
}

void RawAdaptiveBgImage::FillMesh(engine::UiMesh& mesh) {
    const Rect rect = Rectangle()->LocalRect();
    const Vec2 size(rect.width, rect.height), design(fixWidth, fixHeight);
    if (size.x <= design.x && size.y <= design.y) {
        Super::FillMesh(mesh);
        return;
    }
    // The margin is the room on each side, the border the share of the texture that is stretched.
    // A 1600 by 900 rectangle with the default fields has margins of 160 and 90, so its columns
    // begin at 0, 160 and 1440; the borders are 1/1280 and 1/720.
    const Vec2 corner(rect.x, rect.y), margin = (size - design) * 0.5f, border = thickness / design;
    const Vec2 places[4] = {corner, corner + margin, corner + size - margin, corner + size};
    const Vec2 uvs[4] = {{0, 0}, border, Vec2(1) - border, {1, 1}};
    const auto between = [](const Vec2& low, const Vec2& high) {
        return Rect{low.x, low.y, high.x - low.x, high.y - low.y};
    };
    for (size_t i = 0; i < 3; ++i) {
        for (size_t j = 0; j < 3; ++j) {
            mesh.AddQuad(between({places[i].x, places[j].y}, {places[i + 1].x, places[j + 1].y}),
                         between({uvs[i].x, uvs[j].y}, {uvs[i + 1].x, uvs[j + 1].y}), GetColor());
        }
    }
}

void CircleImageEffect::Describe(engine::TypeBuilder<CircleImageEffect>& type) {
    using T = CircleImageEffect;
    type.Fields<&T::fillperent, &T::fill, &T::thickness, &T::segements, &T::image>();
}

void CircleImageEffect::ModifyMesh(engine::UiMesh& mesh) {
    // Without an image the mesh stays as it was; with `fill` off it is left empty.
    if (!image) return;
    mesh.Clear();
    if (!fill) return;
    constexpr int mostSegments = 1000;
    const int whole = std::clamp(segements, 0, mostSegments);
    // The fraction is dropped: 50 segments filled to 0.33 make 16 rim points.
    const int count = static_cast<int>(static_cast<float>(whole) * engine::Clamp01(fillperent));
    const engine::RectTransform& rect = *image->Rectangle();
    const Vec2 size = rect.Size();
    const Rect uv = image->GetSprite() ? image->GetSprite()->Uv() : Rect();
    const Vec2 middle(uv.x + uv.width / 2, uv.y + uv.height / 2);
    const auto add = [&](const Vec2& place) {
        // The offset from the centre becomes a share of the sprite's area; an empty rectangle
        // would otherwise divide by zero.
        const Vec2 share = size.x > 0 && size.y > 0 ? place / size : Vec2(0);
        mesh.AddVertex(
            {engine::Vec3(place, 0), image->GetColor(), middle + share * Vec2(uv.width, uv.height)});
    };
    add({0, 0});
    // The pivot sets the radius: 0.5 gives half the width, 0 gives no disc.
    const float radius = size.x * rect.Pivot().x;
    for (int k = 0; k < count; ++k) {
        const float angle = static_cast<float>(k) * 2 * engine::pi / static_cast<float>(whole);
        add(radius * Vec2(std::cos(angle), std::sin(angle)));
    }
    // Vertex 0 is the centre and the rim starts at 1. A full circle of four segments gets three
    // triangles here, and the next line closes it with (4, 0, 1).
    for (int k = 1; k < count; ++k) mesh.AddTriangle(k, 0, k + 1);
    if (fillperent >= 1 && count > 0) mesh.AddTriangle(count, 0, 1);
}
