#pragma once
// A text in a window. Callers speak UTF-8; inside, as in everything that counts characters, it is UTF-16
// units. The markup it understands stands in text_layout.h.

#include <string>

#include "engine/text/text_layout.h"
#include "engine/ui/graphic.h"
#include "engine/ui/layout.h"

namespace engine {

class Text : public Graphic, public LayoutSource {
    TARN_TYPE(Text, Graphic, "Text")
  public:
    static void Describe(TypeBuilder<Text>& type);

    const std::string& GetText() const { return text_; }
    virtual void SetText(std::string_view text);  // an equal text changes nothing

    const std::shared_ptr<Font>& GetFont() const { return font_; }
    void SetFont(std::shared_ptr<Font> font);
    int FontSize() const { return fontSize_; }
    void SetFontSize(int size);
    FontStyle GetFontStyle() const { return fontStyle_; }
    void SetFontStyle(FontStyle style);
    void SetAlignment(TextAnchor alignment);
    void SetLineSpacing(float spacing);
    void SetMarkup(bool on);
    void SetWraps(bool wraps);
    void SetTruncates(bool truncates);

    float PreferredWidth() const;
    float PreferredHeight() const;

    // For whoever draws on top of the text or lays out one of its own the same way.
    TextSettings SettingsFor(const Vec2& extents) const;
    const TextLayout& Layout() const { return layout_; }

    void MarkLayoutDirty() override;
    void FillMesh(UiMesh& mesh) override;
    std::shared_ptr<Texture> MainTexture() const override { return font_ ? font_->GetTexture() : nullptr; }
    bool KeepsToPixels() const override { return true; }
    float MinSize(int) const override { return 0; }
    float PreferredSize(int axis) const override { return axis == 0 ? PreferredWidth() : PreferredHeight(); }
    void FieldsLoaded() override;
    void Enabled() override;
    void Disabled() override;

    // What a text without a font of its own is drawn with. Set once the content is there.
    static void SetDefaultFont(std::shared_ptr<Font> font);
    static const std::shared_ptr<Font>& DefaultFont();

  protected:
    // What is laid out and measured: the text, unless a derived class makes something else of it.
    virtual std::u16string_view ShownUnits() const { return units_; }

  private:
    template <class T>
    void Set(T& field, const T& value);
    void FontRebuilt() { MarkVerticesDirty(); }
    void TakeUnits();
    void ReportOnce(std::string_view fault);

    std::string text_;
    std::u16string units_;
    std::shared_ptr<Font> font_;
    int fontSize_ = 24;
    FontStyle fontStyle_ = FontStyle::Normal;
    TextAnchor alignment_ = TextAnchor::UpperLeft;
    float lineSpacing_ = 1;
    bool richText_ = true, wraps_ = true, truncates_ = true;
    int bestFitMin_ = 0, bestFitMax_ = 0;
    bool hasReported_ = false;
    struct Wishes {
        float width = -1, widthScale = 0;
        float height = -1, heightScale = 0, room = 0;
    };
    mutable Wishes wishes_;  // what was measured last; below 0: not yet
    TextLayout layout_;
};

}  // namespace engine
