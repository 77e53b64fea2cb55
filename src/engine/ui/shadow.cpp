/*
 * Puts tinted, shifted copies of a graphic's mesh behind the original. ModifyMesh of either class
 * chooses the shifts, one or four, and AddBehind rebuilds the mesh with them. Setters that really
 * change something, and switching the component on or off, mark the graphic's vertices dirty.
 */
#include "engine/ui/shadow.h"

#include "engine/scene/scene_object.h"
#include "engine/ui/graphic.h"

namespace engine {

void Shadow::Describe(TypeBuilder<Shadow>& type) {
    type.Fields<&Shadow::effectColor_, &Shadow::effectDistance_, &Shadow::useGraphicAlpha_>(fieldReadOnly);
}

void Shadow::Changed() {
    if (auto* graphic = GetComponent<Graphic>()) graphic->MarkVerticesDirty();
}

void Shadow::SetEffectColor(const Color& color) {
    if (effectColor_ == color) return;
    effectColor_ = color;
    Changed();
}

void Shadow::SetEffectDistance(const Vec2& distance) {
    if (effectDistance_ == distance) return;
    effectDistance_ = distance;
    Changed();
}

void Shadow::SetUseGraphicAlpha(bool uses) {
    if (useGraphicAlpha_ == uses) return;
    useGraphicAlpha_ = uses;
    Changed();
}

void Shadow::AddBehind(UiMesh& mesh, std::span<const Vec2> ways) const {
    // The original has to come last to be drawn over its copies, so it is set aside and the mesh
    // is built up again from empty.
    const UiMesh front = mesh;
    mesh.Clear();
    const Color32 plain = effectColor_;
    const auto append = [&](const Vec2* way) {
        const int first = mesh.VertexCount();
        for (UiVertex vertex : front.Vertices()) {
            if (way) {
                // With effect alpha 128 and vertex alpha 128 this gives 128 * 128 / 255 = 64, so a
                // faded graphic casts a fainter shadow.
                const int alpha = useGraphicAlpha_ ? plain.a * vertex.color.a / 255 : plain.a;
                vertex.color = {plain.r, plain.g, plain.b, static_cast<uint8_t>(alpha)};
                vertex.position += Vec3(*way, 0);
            }
            mesh.AddVertex(vertex);
        }
        const std::span<const uint32_t> indices = front.Indices();
        // Indices count from the start of their own copy: with 4 vertices in each, index 0 of the
        // second copy becomes 4.
        for (size_t i = 0; i + 2 < indices.size(); i += 3) {
            mesh.AddTriangle(first + static_cast<int>(indices[i]), first + static_cast<int>(indices[i + 1]),
                             first + static_cast<int>(indices[i + 2]));
        }
    };
    for (const Vec2& way : ways) append(&way);
    append(nullptr);
}

void Shadow::ModifyMesh(UiMesh& mesh) {
    AddBehind(mesh, {&effectDistance_, 1});
}

void Outline::ModifyMesh(UiMesh& mesh) {
    const Vec2 way = EffectDistance();
    // A distance of (1, -1) gives (1, -1), (1, 1), (-1, -1) and (-1, 1); the mesh grows to five
    // times its size.
    const Vec2 corners[] = {way, {way.x, -way.y}, {-way.x, way.y}, -way};
    AddBehind(mesh, corners);
}

}  // namespace engine
