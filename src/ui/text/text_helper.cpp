/*
 * Measures and shortens texts by the advances of their characters, and sets colour, alignment and
 * indent of a text for the scripts. Measuring goes through Advance, one decoded character at a
 * time, and StripLengthWithSuffix cuts only what is too wide. Button colouring keeps its two
 * colours in a TextShowController on the text's object, added at the first call.
 */
#include "ui/text/text_helper.h"

#include <cmath>

#include "core/log.h"
#include "data/game_data.h"
#include "engine/base/text.h"
#include "engine/script/binder.h"
#include "ui/text/text_show_controller.h"

int32_t TextHelper::Advance(const engine::Text& text, char32_t character) {
    const std::shared_ptr<engine::Font>& font = text.GetFont() ? text.GetFont() : engine::Text::DefaultFont();
    if (!font) return 0;
    // Each advance is rounded before it is added, so widths are sums of whole units and may differ
    // a little from the engine's own measure.
    return static_cast<int32_t>(std::lround(font->Advance(character, text.FontSize(), text.GetFontStyle())));
}

int32_t TextHelper::CalculateLengthOfText(const engine::Text& text, std::string_view message) {
    int32_t width = 0;
    for (size_t at = 0; at < message.size();) width += Advance(text, engine::ReadCharacter(message, at));
    return width;
}

std::string TextHelper::StripLength(const engine::Text& text, std::string_view input, int32_t maxWidth) {
    int32_t width = 0;
    for (size_t at = 0; at < input.size();) {
        const size_t begin = at;
        // ReadCharacter moves at behind the character it reads. Cutting at begin or at at
        // therefore never splits one.
        const int32_t advance = Advance(text, engine::ReadCharacter(input, at));
        if (width + advance > maxWidth) {
            // The room left is compared with what would stick out. With a maximum of 100 and a
            // width of 95, an advance of 10 leaves 5 against 5 and is kept; 11 leaves 5 against 6
            // and is dropped.
            const bool mostlyFits = maxWidth - width >= width + advance - maxWidth;
            return std::string(input.substr(0, mostlyFits ? at : begin));
        }
        width += advance;
    }
    return std::string(input);
}

std::string TextHelper::StripLengthWithSuffix(const engine::Text* text, const std::string& input,
                                              const std::string& suffix, int32_t maxWidth) {
    if (!text || CalculateLengthOfText(*text, input) <= maxWidth) return input;
    // The suffix takes its share first: 100 with a suffix of 24 leaves 76 for the input. If the
    // suffix is the wider one, the rest is negative, StripLength gives nothing and the suffix
    // stands alone.
    return StripLength(*text, input, std::max(maxWidth, 0) - CalculateLengthOfText(*text, suffix)) + suffix;
}

void TextHelper::SetTextColorWithButtonEnable(engine::Text* text, const engine::Button* button) {
    if (!text || !button) {
        LogMgr::ErrorParam(LogMgr::UI, "SetTextColorWithButtonEnable ==》text or button is null");
        return;
    }
    auto* colors = text->GetComponent<TextShowController>();
    if (!colors) {
        colors = text->Owner()->AddComponent<TextShowController>();
        // The present colour is taken as the enabled one only when the controller is new; on later
        // calls the text may already have the disabled colour.
        colors->color1 = text->GetColor();
        const VoskStaticDataCenter* center = game::Data();
        const EnvVar* tuning = center ? center->envVar.Get() : nullptr;
        if (tuning) colors->color2 = tuning->TextDisabledColor;
    }
    colors->SetButtonTextColor(button->Interactable());
}

void TextHelper::TextColor(engine::Text* text, float r, float g, float b, float a) {
    if (text) text->SetColor({r / 255, g / 255, b / 255, a / 255});
}

void TextHelper::TextAlignment(engine::Text* text, int32_t alignment) {
    constexpr engine::TextAnchor anchors[] = {engine::TextAnchor::LowerLeft, engine::TextAnchor::UpperCenter,
                                              engine::TextAnchor::UpperRight};
    // Any other number leaves the alignment as it is.
    if (text && alignment >= 0 && alignment < 3) text->SetAlignment(anchors[alignment]);
}

std::string TextHelper::TextRetract(const std::string& str) {
    return str.empty() ? str : "\u3000\u3000" + str;
}

void BindTextHelper(engine::script::Binder& binder) {
    using T = TextHelper;
    // TextRetract goes through a lambda because a script may pass nil, which a string reference
    // can't hold; nil gives an empty string.
    binder.Class<T>("TextHelper")
        .Methods<&T::StripLengthWithSuffix, &T::SetTextColorWithButtonEnable, &T::TextColor,
                 &T::TextAlignment>()
        .StaticMethod("TextRetract",
                      [](const std::optional<std::string>& str) { return T::TextRetract(str.value_or("")); })
        .TakesNil();
}
