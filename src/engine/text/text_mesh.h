#pragma once
// A text that stands in the world: numbers over a fighter's head. It takes the same markup as texts in
// windows and is laid out again before it is next drawn.

#include "engine/gfx/renderer.h"
#include "engine/text/text_layout.h"

namespace engine {

class TextMesh : public Renderer {
    TARN_TYPE(TextMesh, Renderer, "TextMesh")
  public:
    static void Describe(TypeBuilder<TextMesh>& type);

    const std::string& GetText() const { return text_; }
    void SetText(std::string_view text);
    const engine::Color& GetColor() const { return color_; }
    void SetColor(const engine::Color& color);
    void SetFont(std::shared_ptr<Font> font);  // none: the default one

    Bounds WorldBounds() const override;
    void Enabled() override;
    void Disabled() override;
    void FieldsLoaded() override { MarkDirty(); }

  protected:
    size_t PartCount() const override { return mesh_ ? 1 : 0; }
    DrawShape Shape(size_t part) const override { return mesh_->Shape(part); }

  private:
    void MarkDirty();
    void Rebuild();
    void TakeMaterial();

    std::string text_;
    std::shared_ptr<Font> font_;
    engine::Color color_;
    int fontSize_ = 32;                             // pixels; more is sharper
    float height_ = 1;                              // of the font size, in the world
    TextAnchor anchor_ = TextAnchor::MiddleCenter;  // the place of the text that is at the object's
    std::shared_ptr<Mesh> mesh_;
    std::shared_ptr<Material> fontMaterial_;  // drawn with, unless it was given another one
    bool isDirty_ = true;
    // Made once: numbers come and go all the time in a fight.
    const Callback<void()> onFontRebuilt_{this, &TextMesh::MarkDirty};
};

}  // namespace engine
