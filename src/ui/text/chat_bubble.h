#pragma once
// A chat message in its bubble. The message is broken into lines that fit the bubble, never within an emoji; where a
// line ends in the middle of a link or of coloured text, the break goes into that marker. Then the bubble is sized to
// the text and gets its skin. Lengths count UTF-16 units.

#include <functional>

#include "engine/ui/image.h"
#include "engine/ui/text.h"

class ChatBubble : public engine::Component {
    TARN_TYPE(ChatBubble, engine::Component, "ChatBubble")
  public:
    static void Describe(engine::TypeBuilder<ChatBubble>& type);

    engine::Ref<engine::Text> text;
    int32_t textLimitWidth = 30;
    engine::Ref<engine::RectTransform> bg;
    float bgOverSizeHeight = 0, bgOverSizeWidth = 28;
    engine::Ref<engine::Image> defaultChatBubble;
    engine::Ref<engine::Transform> chatBubbleBg;  // the custom skin
    std::string currentChatBubbleUrl;
    engine::Ref<engine::RectTransform> item;  // this and the next three are the scripts' own
    float itemOverSizeHeight = 0, textLineHeight = 18, emojiLineHeight = 45;
    bool isMain = false;  // a bubble of the main window, where emoji take more room

    // All give the number of lines.
    int32_t SetText(const std::string& message, const std::string& spriteName = {});
    int32_t GetTextLine(std::string& message);  // which gets its breaks

    // Of the first line. The callback may change both the index that it was called for and the width up to there.
    using CalculateStrWidthCallback = std::function<void(int32_t& index, int32_t& width)>;
    float GetStrWidth(const std::string& str, const CalculateStrWidthCallback& callback = {}) const;
    float GetTextHeight() const;
    float GetItemHeight(const std::string& message);
    float UpdateTextContent(const std::string& message);

  private:
    enum class SpanKind : uint8_t { Emoji, Href, Color };
    struct Span {
        SpanKind kind;
        std::string markup;
        size_t start, end;           // in the plain text
        std::vector<size_t> breaks;  // within it, places in the plain text
    };

    float MeasureFirstLine(std::u16string_view line, const CalculateStrWidthCallback& callback) const;
    std::u16string TakeSpans(const std::string& message, std::vector<Span>& spans) const;
    std::vector<size_t> BreakLine(std::u16string_view plain, std::vector<Span>& spans) const;
    static std::string MarkupOf(const Span& span, std::u16string_view plain);
    void ShowSkin(const std::string& spriteName);

    std::u16string strForCalculateWidth;  // with all breaks
};
