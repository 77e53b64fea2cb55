#pragma once
// Small services on texts in windows, most of them for the scripts. Widths are in the units of the font at the text's
// own size; a missing text is left alone.

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {
class Button;
class Text;
}  // namespace engine

struct TextHelper {
    static int32_t CalculateLengthOfText(const engine::Text& text, std::string_view message);
    // As much of the input as fits into the width. The last character may reach beyond it by up to its half.
    static std::string StripLength(const engine::Text& text, std::string_view input, int32_t maxWidth);
    static std::string StripLengthWithSuffix(const engine::Text* text, const std::string& input,
                                             const std::string& suffix, int32_t maxWidth);

    static void SetTextColorWithButtonEnable(engine::Text* text, const engine::Button* button);
    static void TextColor(engine::Text* text, float r, float g, float b, float a);  // each 0 to 255
    static void TextAlignment(engine::Text* text,
                              int32_t alignment);            // 0 to 2: lower left, upper centre, upper right
    static std::string TextRetract(const std::string& str);  // begins a Chinese paragraph

    // Units to the next character, as the font has it.
    static int32_t Advance(const engine::Text& text, char32_t character);
};
