#pragma once
// The markup of chat lines. Between players it travels as markers, "[kind#payload]": [0#name] an emoji,
// [1#type;text;colour;info] a link, [2#colour;text] coloured text. Before it is drawn a marker becomes a tag such as
// "<quad name=smile size=42 width=1/>" or "<a href=payload>text</a>". Lines come from other players, so everything here
// takes any text, in time that grows with its length.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

bool IsBlank(char32_t character);  // of any script

struct MarkupMatch {
    size_t begin = 0, end = 0;   // bytes
    std::string_view groups[3];  // into the text that was searched
};

// One form of the markup. Scripts read its regular expression and its matches; the search itself is written out.
struct MarkupPattern {
    std::string_view expression;
    std::optional<MarkupMatch> (*find)(std::string_view text, size_t from);

    // In order, without overlap; call(match).
    template <class F>
    void ForEach(std::string_view text, F&& call) const {
        for (std::optional<MarkupMatch> match = find(text, 0); match; match = find(text, match->end))
            call(*match);
    }
    std::vector<std::vector<std::string>> Matches(
        const std::string& text) const;  // each whole, then its groups
};

namespace chat_markup {

extern const MarkupPattern marker;   // kind, payload
extern const MarkupPattern quadTag;  // name, size, width
extern const MarkupPattern linkTag;  // payload, text, closing tag

std::optional<int32_t> KindOf(const MarkupMatch& match);  // none when it is no number

}  // namespace chat_markup
