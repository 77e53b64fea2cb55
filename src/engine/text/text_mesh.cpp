/*
 * Turns a string into a mesh of textured quads in the object's own space and keeps it until
 * something changes. Setters, enabling and a rebuilt font just set a dirty flag through MarkDirty;
 * the layout itself runs in Rebuild when WorldBounds is next called. PartCount and Shape read the
 * mesh without looking at the flag, so the bounds have to be asked for before drawing to get the
 * current text.
 */
#include "engine/text/text_mesh.h"

#include "engine/base/text.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/text.h"

namespace engine {

void TextMesh::Describe(TypeBuilder<TextMesh>& type) {
    type.Fields<&TextMesh::text_, &TextMesh::font_, &TextMesh::color_, &TextMesh::fontSize_,
                &TextMesh::height_, &TextMesh::anchor_>(fieldReadOnly);
}

// Laid out when its box is next asked for.
void TextMesh::MarkDirty() {
    isDirty_ = true;
    BoundsChanged();
}

void TextMesh::SetText(std::string_view text) {
    if (text_ == text) return;
    text_ = text;
    MarkDirty();
}

void TextMesh::SetColor(const engine::Color& color) {
    if (color_ == color) return;
    color_ = color;
    MarkDirty();
}

void TextMesh::SetFont(std::shared_ptr<Font> font) {
    const bool on = IsActiveAndEnabled();
    // The callback hangs on a font only while this is active and enabled, so it leaves the old
    // font before the pointer changes. Enabled and Disabled keep the same pairing.
    if (on && font_) font_->onRebuilt.Remove(onFontRebuilt_);
    font_ = font ? std::move(font) : Text::DefaultFont();
    if (on && font_) font_->onRebuilt.Add(onFontRebuilt_);
    MarkDirty();
}

void TextMesh::Enabled() {
    if (!font_) font_ = Text::DefaultFont();
    if (font_) font_->onRebuilt.Add(onFontRebuilt_);
    MarkDirty();
    Super::Enabled();
}

void TextMesh::Disabled() {
    if (font_) font_->onRebuilt.Remove(onFontRebuilt_);
    Super::Disabled();
}

Bounds TextMesh::WorldBounds() const {
    if (isDirty_) const_cast<TextMesh*>(this)->Rebuild();
    return mesh_ ? mesh_->GetBounds().Transformed(GetTransform()->LocalToWorld())
                 : Bounds{GetTransform()->Position(), zero3};
}

void TextMesh::Rebuild() {
    // Cleared first, so a MarkDirty during the layout isn't lost but leads to another one.
    isDirty_ = false;
    mesh_ = nullptr;
    if (!font_ || fontSize_ <= 0) return;
    TextLayout layout;
    layout.Build(ToUtf16(text_), {.font = font_,
                                  .fontSize = fontSize_,
                                  .color = color_,
                                  .alignment = anchor_,
                                  .wraps = false,
                                  .truncates = false});
    MeshData data;
    const std::vector<UiVertex>& vertices = layout.Vertices();
    for (size_t i = 0; i + 7 < vertices.size(); i += 4) {
        if (vertices[i].position == vertices[i + 2].position) continue;
        const auto first = static_cast<uint32_t>(data.positions.size());
        for (size_t k = i; k < i + 4; ++k) {
            const Color32& color = vertices[k].color;
            // The layout works in pixels: with fontSize_ 32 and height_ 1, 32 pixels become 1
            // unit.
            data.positions.push_back(vertices[k].position * (height_ / static_cast<float>(fontSize_)));
            data.uv.push_back(vertices[k].uv);
            data.colors.push_back(std::bit_cast<uint32_t>(color));
        }
        for (const uint32_t corner : {0, 1, 2, 2, 3, 0}) data.indices.push_back(first + corner);
    }
    if (data.positions.empty()) return;
    mesh_ = Mesh::Create(data);
    TakeMaterial();
}

void TextMesh::TakeMaterial() {
    // fontMaterial_ remembers what was set here last. While that is still in place it follows the
    // font; a material given from outside stays and just gets the font's texture.
    if (SharedMaterials().empty() || SharedMaterials().front() == fontMaterial_) {
        fontMaterial_ = font_->GetMaterial();
        SetSharedMaterials({fontMaterial_});
    } else {
        OwnMaterial()->SetTexture("_MainTex", font_->GetTexture());
    }
}

}  // namespace engine
