#pragma once
// A font whose glyphs are parts of a picture, in its colours: decorated digits, whole words that stand for a
// letter. Other sizes than the one it was drawn for are scaled; bold and italic look the same.

#include "engine/text/font.h"

namespace engine {

class PictureFont : public Font {
    TARN_TYPE(PictureFont, Font, "PictureFont")
  public:
    static void Describe(TypeBuilder<PictureFont>& type);

    struct Letter {
        static void Describe(TypeBuilder<Letter>& type);
        std::string text;   // the character that it stands for
        Rect rect;          // pixels from the picture's lower left
        float advance = 0;  // 0: as wide as the rectangle
        Vec2 offset{0, 0};  // of the rectangle's lower left, from the pen on the baseline
    };
    std::shared_ptr<Texture> texture;
    float size = 32;    // the font size that the picture was drawn for
    float ascent = 32;  // pixels above the baseline
    float lineHeight = 36;
    std::vector<Letter> letters;

    const Glyph& GetGlyph(char32_t character, int pixelSize, FontStyle style) override;
    float Advance(char32_t character, int pixelSize, FontStyle style) override {
        return GetGlyph(character, pixelSize, style).advance;
    }
    float Ascent(int pixelSize) const override { return ascent * ScaleFor(pixelSize); }
    float LineHeight(int pixelSize) const override { return lineHeight * ScaleFor(pixelSize); }
    const std::shared_ptr<Texture>& GetTexture() override { return texture; }

  private:
    float ScaleFor(int pixelSize) const { return size > 0 ? static_cast<float>(pixelSize) / size : 1; }

    std::unordered_map<uint64_t, Glyph> scaled_;
};

}  // namespace engine
