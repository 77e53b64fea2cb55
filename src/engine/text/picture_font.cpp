/*
 * Finds a character's glyph by comparing its UTF-8 text with the listed letters, then scales that
 * letter's rectangle to the asked pixel size and keeps the result, so each pair of character and
 * size is searched for once.
 */
#include "engine/text/picture_font.h"

#include <cmath>

#include "engine/base/text.h"
#include "engine/gfx/texture.h"

namespace engine {

void PictureFont::Letter::Describe(TypeBuilder<Letter>& type) {
    type.Name("PictureFont.Letter").Fields<&Letter::text, &Letter::rect, &Letter::advance, &Letter::offset>();
}

void PictureFont::Describe(TypeBuilder<PictureFont>& type) {
    type.Fields<&PictureFont::texture, &PictureFont::size, &PictureFont::ascent, &PictureFont::lineHeight,
                &PictureFont::letters>();
}

const Glyph& PictureFont::GetGlyph(char32_t character, int pixelSize, FontStyle) {
    const uint64_t key = static_cast<uint64_t>(character) << 16 | static_cast<uint16_t>(pixelSize);
    // The empty glyph is stored before the search, so a miss is remembered too.
    const auto [at, isNew] = scaled_.try_emplace(key);
    Glyph& glyph = at->second;
    if (!isNew || !texture) return glyph;
    std::u16string units;
    // 0xD7C0 is 0xD800 less 0x10000 >> 10: U+1F600 gives 0xD83D, then 0xDE00.
    if (character >= 0x10000) units += static_cast<char16_t>(0xD7C0 + (character >> 10));
    units += static_cast<char16_t>(character >= 0x10000 ? 0xDC00 | (character & 0x3FF) : character);
    const std::string text = ToUtf8(units);
    const auto found = std::find_if(letters.begin(), letters.end(),
                                    [&](const Letter& letter) { return letter.text == text; });
    if (found == letters.end()) return glyph;
    const float scale = ScaleFor(pixelSize);
    const Rect& rect = found->rect;
    const Vec2 whole = texture->Size();
    // Whole advances keep the pen on whole pixels: 25 wide at half scale is 12.5, so 13.
    glyph.advance = std::round((found->advance > 0 ? found->advance : rect.width) * scale);
    glyph.box = {found->offset.x * scale, found->offset.y * scale, rect.width * scale, rect.height * scale};
    glyph.uv = {rect.x / whole.x, rect.y / whole.y, rect.width / whole.x, rect.height / whole.y};
    glyph.isInFont = true;
    return glyph;
}

}  // namespace engine
