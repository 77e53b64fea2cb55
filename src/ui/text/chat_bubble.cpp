/*
 * Breaks a message into lines and fits the bubble around them. TakeSpans turns the message into
 * plain text and keeps each marker as a span; BreakLine measures that text and notes where lines
 * begin; GetTextLine then puts message and markers together again with the breaks in them. Until
 * then every place is an index into the unbroken plain text, so one break doesn't shift another.
 * GetTextLine also leaves the broken plain text in strForCalculateWidth, from which SetText takes
 * the width.
 */
#include "ui/text/chat_bubble.h"

#include <algorithm>

#include "core/log.h"
#include "engine/base/text.h"
#include "engine/script/binder.h"
#include "ui/text/chat_markup.h"
#include "ui/text/rich_link_text.h"
#include "ui/text/text_helper.h"
#include "ui/widgets/ui_helper.h"

void ChatBubble::Describe(engine::TypeBuilder<ChatBubble>& type) {
    using T = ChatBubble;
    type.Fields<&T::text, &T::textLimitWidth, &T::bg, &T::bgOverSizeHeight, &T::bgOverSizeWidth,
                &T::defaultChatBubble, &T::chatBubbleBg, &T::currentChatBubbleUrl, &T::item,
                &T::itemOverSizeHeight, &T::textLineHeight, &T::emojiLineHeight, &T::isMain>();
}

// --- Widths

float ChatBubble::GetStrWidth(const std::string& str, const CalculateStrWidthCallback& callback) const {
    return MeasureFirstLine(engine::ToUtf16(str), callback);
}

float ChatBubble::MeasureFirstLine(std::u16string_view line,
                                   const CalculateStrWidthCallback& callback) const {
    // The callback isn't called either, so without a text component BreakLine finds no breaks.
    if (!text) return 0;
    line = line.substr(0, line.find(u'\n'));
    int32_t width = 0;
    // Signed, because the callback may set the index back; one that ends up below 0 stops the
    // measuring.
    for (int32_t i = 0; i >= 0 && static_cast<size_t>(i) < line.size(); ++i) {
        const auto at = static_cast<size_t>(i);
        const auto isHalf = [&](size_t place, char16_t first) {
            return place < line.size() && (line[place] & 0xFC00) == first;
        };
        // A pair of halves is one character, D83D and DE00 giving 1F600. Its width is added at the
        // first half; the second adds nothing but still gets its callback.
        if (isHalf(at, 0xD800) && isHalf(at + 1, 0xDC00)) {
            width +=
                TextHelper::Advance(*text, 0x10000 + ((line[at] & 0x3FFu) << 10) + (line[at + 1] & 0x3FFu));
        } else if (!isHalf(at, 0xDC00)) {  // which came with its first half
            width += TextHelper::Advance(*text, line[at]);
        }
        if (callback) callback(i, width);
    }
    return static_cast<float>(width);
}

// --- Lines

// The message as it is measured, with blanks for emoji and the bare text of links and coloured spans.
std::u16string ChatBubble::TakeSpans(const std::string& message, std::vector<Span>& spans) const {
    // Blanks that take up the room of an emoji while the text is measured.
    const std::u16string placeholder(isMain ? 8 : 7, u' ');
    std::u16string plain;
    size_t done = 0;
    chat_markup::marker.ForEach(message, [&](const MarkupMatch& match) {
        plain += engine::ToUtf16(std::string_view(message).substr(done, match.begin - done));
        done = match.end;
        std::string markup = message.substr(match.begin, match.end - match.begin);
        const std::optional<int32_t> kind = chat_markup::KindOf(match);
        const size_t start = plain.size();
        if (kind == RichLinkText::Emoji) {
            plain += placeholder;
            spans.push_back({SpanKind::Emoji, std::move(markup), start, plain.size(), {}});
        } else if (kind == RichLinkText::Href || kind == RichLinkText::Color) {
            const bool isLink = kind == RichLinkText::Href;
            const std::vector<std::string_view> parts = engine::Split(match.groups[1], ';');
            // The second part is the text that is shown. A marker without one is logged and stays
            // in the text as it was typed, without a span.
            if (parts.size() < 2) {
                LogMgr::ErrorParam(
                    LogMgr::UI,
                    isLink ? "ChatBubble parse error HREF {0}" : "ChatBubble parse error COLOR {0}", message);
                plain += engine::ToUtf16(markup);
                return;
            }
            plain += engine::ToUtf16(parts[1]);
            spans.push_back(
                {isLink ? SpanKind::Href : SpanKind::Color, std::move(markup), start, plain.size(), {}});
        } else if (!kind) {
            plain += engine::ToUtf16(markup);
        }
    });
    // Without spans the message is taken whole, markers of other kinds included.
    if (spans.empty()) return engine::ToUtf16(message);
    return plain + engine::ToUtf16(std::string_view(message).substr(done));
}

// Where in the plain text lines begin, but for those that begin within a link or a coloured span: these the span gets.
std::vector<size_t> ChatBubble::BreakLine(std::u16string_view plain, std::vector<Span>& spans) const {
    std::vector<size_t> breaks;
    size_t lineStart = 0, next = 0;
    // With a limit of 30 and letters 10 wide, "abcdef" reaches 30 at "c", which begins the second
    // line, and again at "e": the breaks are 2 and 4.
    MeasureFirstLine(plain, [&](int32_t& index, int32_t& width) {
        const auto at = static_cast<size_t>(index);
        const bool isSecondHalf = (plain[at] & 0xFC00) == 0xDC00;
        // Reaching the limit is already too wide. The first character of a line stays whatever its
        // width, or the loop would never get past it, and a pair of halves isn't torn apart.
        if (width < textLimitWidth || at == lineStart || isSecondHalf)
            return;  // one too wide has its own line
        while (next < spans.size() && spans[next].end <= at) ++next;
        // Only a span that began before this place counts; a line that begins right with a marker
        // is broken in front of it. With the limit reached at 13, an emoji from 10 to 17 moves the
        // break to 10, while a link there gets it inside, at 13.
        Span* span = next < spans.size() && spans[next].start < at ? &spans[next] : nullptr;
        const size_t place = span && span->kind == SpanKind::Emoji ? span->start : at;
        if (place <= lineStart) return;  // an emoji wider than the bubble
        (span && span->kind != SpanKind::Emoji ? span->breaks : breaks).push_back(place);
        lineStart = at;
        width = 0;
        --index;  // measured again, now as the first of its line
    });
    return breaks;
}

std::string ChatBubble::MarkupOf(const Span& span, std::u16string_view plain) {
    if (span.breaks.empty()) return span.markup;
    std::u16string content(plain.substr(span.start, span.end - span.start));
    // From the last to the first, so that an insertion doesn't move the places still to come.
    for (size_t i = span.breaks.size(); i-- > 0;) content.insert(span.breaks[i] - span.start, 1, u'\n');
    // The shown text lies between the first ';' and the next one, or the closing bracket:
    // "[n#a;hello]" with a break after three letters gets it between "hel" and "lo".
    const size_t from = span.markup.find(';') + 1;
    const size_t until = std::min(span.markup.find(';', from), span.markup.size() - 1);
    return span.markup.substr(0, from) + engine::ToUtf8(content) + span.markup.substr(until);
}

int32_t ChatBubble::GetTextLine(std::string& message) {
    std::vector<Span> spans;
    const std::u16string plain = TakeSpans(message, spans);
    const std::vector<size_t> breaks = BreakLine(plain, spans);

    // Breaks within spans are kept apart for MarkupOf, but the measured text and the number of
    // lines need both kinds.
    std::vector<size_t> all = breaks;
    for (const Span& span : spans) all.insert(all.end(), span.breaks.begin(), span.breaks.end());
    std::ranges::sort(all);
    strForCalculateWidth = plain;
    for (size_t i = all.size(); i-- > 0;) strForCalculateWidth.insert(all[i], 1, u'\n');

    message.clear();
    size_t done = 0;
    auto nextBreak = breaks.begin();
    const auto copyUntil = [&](size_t end) {
        // A break right at the start of a span is written here, in front of its marker. Both lists
        // run in the order of the text, so one pass is enough.
        for (; nextBreak != breaks.end() && *nextBreak <= end; ++nextBreak) {
            message += engine::ToUtf8(std::u16string_view(plain).substr(done, *nextBreak - done)) + '\n';
            done = *nextBreak;
        }
        message += engine::ToUtf8(std::u16string_view(plain).substr(done, end - done));
        done = end;
    };
    for (const Span& span : spans) {
        copyUntil(span.start);
        message += MarkupOf(span, plain);
        done = span.end;
    }
    copyUntil(plain.size());
    // Counts the breaks put in here, not those the message brought along.
    return static_cast<int32_t>(all.size()) + 1;
}

// --- The bubble

int32_t ChatBubble::SetText(const std::string& message, const std::string& spriteName) {
    // A copy, since GetTextLine writes the breaks into what it is given.
    std::string shown = message;
    const int32_t lines = GetTextLine(shown);
    if (text) text->SetText(shown);
    if (bg) {
        // The width is that of the first line as broken. The height comes from the text component,
        // which therefore must have its new text before this.
        bg->SetSizeDelta({MeasureFirstLine(strForCalculateWidth, {}) + bgOverSizeWidth,
                          GetTextHeight() + bgOverSizeHeight});
    }
    ShowSkin(spriteName);
    return lines;
}

void ChatBubble::ShowSkin(const std::string& spriteName) {
    if (!chatBubbleBg) return;
    const bool isCustom = !spriteName.empty();
    if (defaultChatBubble) defaultChatBubble->SetEnabled(!isCustom);
    chatBubbleBg->Owner()->SetActive(isCustom);
    // The same skin isn't set again. The switches above come first, as they have to be right in
    // either case.
    if (spriteName == currentChatBubbleUrl) return;
    currentChatBubbleUrl = spriteName;
    if (isCustom) UIHelper::SetIconImage(chatBubbleBg.Get(), spriteName);
}

float ChatBubble::GetTextHeight() const {
    return text ? text->PreferredHeight() : 0;
}

float ChatBubble::GetItemHeight(const std::string& message) {
    // Measuring really shows the message. The current skin is passed on, because SetText without a
    // name would go back to the default one, as UpdateTextContent does.
    SetText(message, std::string(currentChatBubbleUrl));
    return bg ? bg->Size().y : GetTextHeight();
}

float ChatBubble::UpdateTextContent(const std::string& message) {
    SetText(message);
    return GetTextHeight();
}

void BindChatBubble(engine::script::Binder& binder) {
    using T = ChatBubble;
    binder.Class<T>()
        .Method("SetText", &T::SetText, std::string())
        .Method("GetTextLine",
                [](T& self, std::string message) {
                    // The script gets the broken text back as a second result beside the number of
                    // lines.
                    const int32_t lines = self.GetTextLine(message);
                    return std::tuple(lines, message);
                })
        .Method("GetStrWidth", [](const T& self, const std::string& str) { return self.GetStrWidth(str); })
        .Methods<&T::GetTextHeight, &T::GetItemHeight, &T::UpdateTextContent>();
}
