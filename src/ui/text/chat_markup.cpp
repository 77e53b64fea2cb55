/*
 * Finds the chat's markers and two kinds of tags with searches written by hand. Each finder looks
 * from a given place on and gives the next match with its range and groups, or nothing. The groups
 * are views into the searched text, so they are good only as long as that text lives; Matches
 * copies them into strings.
 */
#include "ui/text/chat_markup.h"

#include <algorithm>

#include "engine/base/text.h"

using Text = std::string_view;

// Blanks beyond ASCII count as well, such as the no-break space and the wide 0x3000, so each of
// them ends the target of a link.
bool IsBlank(char32_t c) {
    return (c >= 9 && c <= 13) || c == 0x20 || c == 0x85 || c == 0xA0 || c == 0x1680 ||
           (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F ||
           c == 0x3000;
}

std::vector<std::vector<std::string>> MarkupPattern::Matches(const std::string& text) const {
    std::vector<std::vector<std::string>> matches;
    ForEach(text, [&](const MarkupMatch& match) {
        std::vector<std::string>& parts = matches.emplace_back();
        parts.push_back(text.substr(match.begin, match.end - match.begin));
        for (Text group : match.groups) {
            // A group that the finder left unset has no data and is dropped, while one that
            // matched nothing stays as an empty string: "[5#a]" gives "[5#a]", "5" and "a".
            if (group.data()) parts.emplace_back(group);
        }
    });
    return matches;
}

namespace chat_markup {

namespace {

size_t SkipDigits(Text text, size_t at) {
    while (at < text.size() && text[at] >= '0' && text[at] <= '9') ++at;
    return at;
}

// "42", ".5", "1.5" or "50%"; its end, or npos.
size_t SkipSize(Text text, size_t at) {
    const size_t whole = SkipDigits(text, at);
    size_t end = whole;
    if (whole < text.size() && text[whole] == '.') {
        end = SkipDigits(text, whole + 1);
        // A point needs digits after it, so "1." is no size.
        if (end == whole + 1) return Text::npos;
    }
    if (end == at) return Text::npos;
    return end < text.size() && text[end] == '%' ? end + 1 : end;
}

// Passes npos on, so that a chain of these needs just one check at its end.
size_t Skip(Text text, size_t at, Text expected) {
    return at != Text::npos && text.substr(at).starts_with(expected) ? at + expected.size() : Text::npos;
}

std::optional<MarkupMatch> FindMarker(Text text, size_t from) {
    for (size_t begin = text.find('[', from); begin != Text::npos; begin = text.find('[', begin + 1)) {
        const size_t kind = begin + 1;
        // Both the minus and the digits may be missing: "[#x]" is a marker too, though KindOf
        // finds no number in it.
        const size_t kindEnd = SkipDigits(text, kind < text.size() && text[kind] == '-' ? kind + 1 : kind);
        if (kindEnd >= text.size() || text[kindEnd] != '#') continue;
        const size_t payload = kindEnd + 1;
        // The search starts one further on, so a bracket right after the '#' is content: "[1#]]"
        // has the payload "]".
        const size_t close = text.find(']', payload + 1);  // there is something in it
        // No bracket closes from here on, so a later opening can't succeed either.
        if (close == Text::npos) return {};
        size_t end = close;
        while (end < text.size() && text[end] == ']') ++end;  // all but the last belong to the payload
        // For "[1#a]]]" the payload is "a]]", and the match ends after the last bracket.
        return MarkupMatch{
            begin, end, {text.substr(kind, kindEnd - kind), text.substr(payload, end - 1 - payload), {}}};
    }
    return {};
}

std::optional<MarkupMatch> FindQuadTag(Text text, size_t from) {
    constexpr Text opening = "<quad name=", sizeName = " size=", widthName = " width=";
    const size_t begin = text.find(opening, from);
    if (begin == Text::npos) return {};
    const size_t name = begin + opening.size();
    // The name has at least one character and may itself contain " size=", so each place is tried
    // until the rest fits. A later opening needn't be tried: what fits after it would have fitted
    // after this one.
    for (size_t at = text.find(sizeName, name + 1); at != Text::npos; at = text.find(sizeName, at + 1)) {
        const size_t size = at + sizeName.size(), sizeEnd = SkipSize(text, size);
        const size_t width = Skip(text, sizeEnd, widthName);
        size_t widthEnd = width == Text::npos ? width : SkipSize(text, width);
        while (widthEnd < text.size() && text[widthEnd] == ' ') ++widthEnd;
        const size_t end = Skip(text, widthEnd, "/>");
        if (end == Text::npos) continue;
        return MarkupMatch{begin,
                           end,
                           {text.substr(name, at - name), text.substr(size, sizeEnd - size),
                            text.substr(width, widthEnd - width)}};
    }
    return {};
}

std::optional<MarkupMatch> FindLinkTag(Text text, size_t from) {
    constexpr Text opening = "<a href=", closing = "</a>";
    for (size_t begin = text.find(opening, from); begin != Text::npos;
         begin = text.find(opening, begin + 1)) {
        const size_t payload = begin + opening.size();
        size_t end = payload;
        for (size_t next = end; next < text.size() && text[next] != '>'; end = next) {
            // Read by whole characters, since a blank may take several bytes. At a blank, end
            // stays in front of it, and the check below turns the tag down.
            if (IsBlank(engine::ReadCharacter(text, next))) break;
        }
        if (end == payload || end >= text.size() || text[end] != '>') continue;
        const size_t content = end + 1, contentEnd = text.find(closing, content);
        // Without a closing tag after this place there is none for later openings either.
        if (contentEnd == Text::npos) return {};
        return MarkupMatch{begin,
                           contentEnd + closing.size(),
                           {text.substr(payload, end - payload), text.substr(content, contentEnd - content),
                            text.substr(contentEnd, closing.size())}};
    }
    return {};
}

}  // namespace

// Each finder goes by the expression beside it, so a change to one belongs in the other as well.
const MarkupPattern marker{R"(\[(\-{0,1}\d{0,})#(.+?\]*)\])", FindMarker};
const MarkupPattern quadTag{R"(<quad name=(.+?) size=(\d*\.?\d+%?) width=(\d*\.?\d+%? *)/>)", FindQuadTag};
const MarkupPattern linkTag{R"(<a href=([^>\n\s]+)>(.*?)(</a>))", FindLinkTag};

std::optional<int32_t> KindOf(const MarkupMatch& match) {
    // Meant for matches of marker, whose first group is what stands before the '#'; the first
    // group of the tags is a name or a target.
    return engine::ParseNumber<int32_t>(match.groups[0]);
}

}  // namespace chat_markup
