/*
 * Changes the vertices of a text's mesh: one effect adds a quad below the text, the other moves
 * characters sideways. UnderLineEffect measures the box around the laid-out vertices, brings it to
 * the mesh's units and passes the bar to AddUnderline, which borrows the texture coordinates of an
 * underscore. Both effects count on four vertices per character.
 */
#include "ui/text/text_effects.h"

#include <algorithm>

#include "engine/scene/scene_object.h"

using engine::UiVertex;
using engine::Vec2;

void AddUnderline(engine::UiMesh& mesh, const engine::Text& text, const engine::Rect& bar,
                  float interpolation, engine::Color32 color) {
    static auto* layout = new engine::TextLayout;  // keeps its room; texts may go after static objects do
    engine::TextSettings settings = text.SettingsFor(text.Rectangle()->Size());
    settings.truncates = false;
    layout->Build(u"_", settings);
    const std::vector<UiVertex>& glyph = layout->Vertices();
    if (glyph.size() < 4) return;
    // Goes from one corner's uv towards its neighbour's. With 0.2 the top edge runs from 20% to
    // 80% of the glyph's width.
    const auto cut = [&](size_t from, size_t to) {
        return glyph[from].uv + (glyph[to].uv - glyph[from].uv) * interpolation;
    };
    const UiVertex corners[4] = {{{bar.x, bar.Top(), 0}, color, cut(0, 1)},
                                 {{bar.Right(), bar.Top(), 0}, color, cut(1, 0)},
                                 {{bar.Right(), bar.y, 0}, color, cut(2, 3)},
                                 {{bar.x, bar.y, 0}, color, cut(3, 2)}};
    mesh.AddQuad(corners);
}

void UnderLineEffect::Describe(engine::TypeBuilder<UnderLineEffect>& type) {
    using T = UnderLineEffect;
    type.Fields<&T::height, &T::lineColor, &T::text, &T::interpolation, &T::useTextSameColor>();
}

void UnderLineEffect::ModifyMesh(engine::UiMesh& mesh) {
    if (!text || mesh.VertexCount() == 0) return;
    const std::vector<UiVertex>& vertices = text->Layout().Vertices();
    if (vertices.size() < 8) return;  // nothing but the closing ones
    const float scale = text->PixelsPerUnit();
    Vec2 low = vertices[0].position, high = low;
    // Stops before the closing four vertices: of 12, only 0 to 7 widen the box.
    for (size_t i = 0; i + 4 < vertices.size(); ++i) {
        low = glm::min(low, Vec2(vertices[i].position));
        high = glm::max(high, Vec2(vertices[i].position));
    }
    low /= scale;
    high /= scale;
    // This overwrites the field, so the colour set before doesn't come back when useTextSameColor
    // is switched off.
    if (useTextSameColor) lineColor = text->GetColor();
    AddUnderline(mesh, *text, {low.x, low.y - height, high.x - low.x, height}, interpolation, lineColor);
}

void TextCharSpacing::Describe(engine::TypeBuilder<TextCharSpacing>& type) {
    type.Fields<&TextCharSpacing::charSpacing>();
}

void TextCharSpacing::ModifyMesh(engine::UiMesh& mesh) {
    // The first character stays in place, and i / 4 is the index of the character: with a spacing
    // of 2, vertices 8 to 11 move by 4.
    for (int i = 4; i < mesh.VertexCount(); ++i) {
        UiVertex vertex = mesh.Vertex(i);
        vertex.position.x += static_cast<float>(i / 4) * charSpacing;
        mesh.SetVertex(i, vertex);
    }
}
