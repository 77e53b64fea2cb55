/*
 * Turns HTML into a flat list of titles, headings, texts and pictures, in the order of the page.
 * Reader walks through the text once: words gather in words_ until a tag that isn't in-line ends
 * the part, and kind_ says what the gathered words are. Scripts, styles, the page's title and
 * comments are skipped. Broken HTML gives no error: whatever lacks its end reaches to the end of
 * the text.
 */
#include "launcher/platform/plain_page.h"

#include <algorithm>
#include <array>

#include "engine/base/text.h"

namespace {

using Kind = PagePart::Kind;

// Checked before each step of Read, so the last step may go a little beyond them.
constexpr size_t mostParts = 200, mostPictures = 10, mostBytes = 60'000;

constexpr std::string_view blanks = " \t\r\n\f";

// Its name in small letters, and what stands behind that.
struct Tag {
    std::string name;
    std::string_view rest;
};

// The search starts at 1 so that the slash of an end tag stays in the name: "/H1" gives "/h1",
// while "br/" gives "br" with "/" as the rest. The rest is a view into the page and lives no
// longer than that.
Tag ReadTag(std::string_view text) {
    const size_t end = std::min(text.find_first_of(" \t\r\n\f/", 1), text.size());
    return {engine::ToLower(text.substr(0, end)), text.substr(end)};
}

// A quoted value may hold a ">".
size_t EndOfTag(std::string_view html, size_t at) {
    for (char quote = 0; at < html.size(); ++at) {
        const char c = html[at];
        if (quote) {
            if (c == quote) quote = 0;
        } else if (c == '"' || c == '\'') {
            quote = c;
        } else if (c == '>') {
            return at;
        }
    }
    return html.size();
}

// Gives the value of the first attribute with this name, without its quotes, or nothing. For `
// alt=x src="a.png"` and "src" it passes over alt and gives a.png. Character entities are left as
// they are; the caller resolves them.
std::string_view Attribute(std::string_view rest, std::string_view name) {
    while (!rest.empty()) {
        rest.remove_prefix(std::min(rest.find_first_not_of(" \t\r\n\f/"), rest.size()));
        const size_t nameEnd = std::min(rest.find_first_of(" \t\r\n\f="), rest.size());
        const std::string_view found = rest.substr(0, nameEnd);
        rest.remove_prefix(std::min(rest.find_first_not_of(blanks, nameEnd), rest.size()));
        // An attribute without a value, such as "hidden"; the next name already stands at the
        // front.
        if (!rest.starts_with('=')) continue;
        rest.remove_prefix(std::min(rest.find_first_not_of(blanks, 1), rest.size()));
        const bool isQuoted = rest.starts_with('"') || rest.starts_with('\'');
        // A quoted value ends at the same kind of quote, so it may hold blanks and the other kind.
        // Without a closing quote it takes all that is left.
        const size_t end =
            std::min(isQuoted ? rest.find(rest[0], 1) : rest.find_first_of(blanks), rest.size());
        const std::string_view value = rest.substr(isQuoted, end - isQuoted);
        rest.remove_prefix(std::min(end + 1, rest.size()));
        if (engine::EqualsIgnoringCase(found, name)) return value;
    }
    return {};
}

// One character written as "&name;" or "&#number;". What isn't known stands for itself.
void AppendEntity(std::string& text, std::string_view name) {
    constexpr std::pair<std::string_view, std::string_view> known[] = {
        {"amp", "&"}, {"lt", "<"}, {"gt", ">"}, {"quot", "\""}, {"apos", "'"}, {"nbsp", " "}};
    for (const auto& [entity, character] : known) {
        if (name == entity) {
            text += character;
            return;
        }
    }
    if (name.starts_with('#')) {
        // Numbers below that of a blank are control characters and stay written out; 65 gives "A".
        if (const auto number = engine::ParseNumber<uint16_t>(name.substr(1)); number && *number >= ' ') {
            return engine::AppendCharacter(text, *number);
        }
    }
    text.append("&").append(name).append(";");
}

// Resolves entities in a single pass, so what they produce isn't read again: "&amp;lt;" becomes
// "&lt;" and not "<". A "&" without a ";" within ten characters, itself included, is an ordinary
// character.
std::string ReadWords(std::string_view html) {
    constexpr size_t longestEntity = 10;
    std::string text;
    for (size_t at = 0; at < html.size(); ++at) {
        const size_t end = html[at] == '&' ? html.substr(at, longestEntity).find(';') : html.npos;
        if (end != html.npos) {
            AppendEntity(text, html.substr(at + 1, end - 1));
            at += end;
        } else {
            text += html[at];
        }
    }
    return text;
}

class Reader {
  public:
    explicit Reader(std::string_view html) : html_(html) {}

    std::vector<PagePart> Read() {
        for (size_t at = 0; at < html_.size() && parts_.size() < mostParts && bytes_ < mostBytes;) {
            if (html_[at] != '<') {
                const size_t end = std::min(html_.find('<', at), html_.size());
                AddWords(html_.substr(at, end - at));
                at = end;
            } else if (html_.substr(at).starts_with("<!--")) {
                // The text has at least the four characters of "<!--" here, so the subtraction
                // can't wrap. Without "-->" the sum is the text's size, which ends the loop.
                at = std::min(html_.find("-->", at), html_.size() - 3) + 3;
            } else {
                const size_t end = EndOfTag(html_, at);
                const Tag tag = ReadTag(html_.substr(at + 1, end - at - 1));
                at = end + 1;
                if (tag.name == "script" || tag.name == "style" || tag.name == "title") {
                    // What is inside may hold "<" without meaning a tag, so it is jumped over and
                    // not parsed.
                    at = FindEnd(tag.name, at);
                } else {
                    Take(tag);
                }
            }
        }
        // Words after the last tag are still waiting in words_.
        EndPart();
        return std::move(parts_);
    }

  private:
    // Gives the place of the "</" itself, so that Read handles the end tag like any other. Without
    // one, npos - 2 is still beyond the text and the minimum gives its size.
    size_t FindEnd(std::string_view name, size_t at) const {
        do {
            at = html_.find("</", at);
        } while (at != html_.npos && !engine::EqualsIgnoringCase(html_.substr(at += 2, name.size()), name));
        return std::min(at - 2, html_.size());
    }

    // Only blanks between two words count, and only as one.
    void AddWords(std::string_view text) {
        for (const char c : ReadWords(text.substr(0, mostBytes))) {
            if (blanks.find(c) == blanks.npos) {
                // The blank is written only when another word follows, so none stands at the start
                // or end of a part. hasBlank_ outlives the call: in "one <b>two</b>" the blank
                // comes before the tag and the word after it.
                if (hasBlank_ && !words_.empty()) words_ += ' ';
                words_ += c;
            }
            hasBlank_ = blanks.find(c) != blanks.npos;
        }
    }

    // Closes the gathered words under the present kind_. Without words it adds nothing, so tags
    // that follow one another leave no empty parts.
    void EndPart() {
        bytes_ += words_.size();
        if (!words_.empty()) parts_.push_back({kind_, std::exchange(words_, {})});
        hasBlank_ = false;
    }

    void Take(const Tag& tag) {
        constexpr std::array inLine = {"a", "b", "i", "u", "em", "strong", "span", "font", "small", "code"};
        const std::string_view name = std::string_view(tag.name).substr(tag.name.starts_with('/'));
        // These stand within a sentence, which must not be torn apart.
        if (std::ranges::find(inLine, name) != inLine.end()) return;
        // Has to come before kind_ changes: the words so far belong to the old kind, and they come
        // before a picture.
        EndPart();
        const bool isEnd = name.size() < tag.name.size();
        if (name == "img") {
            const std::string_view source = Attribute(tag.rest, "src");
            if (!source.empty() && pictures_++ < mostPictures) {
                parts_.push_back({Kind::Picture, ReadWords(source)});
            }
        } else if (name == "h1") {
            kind_ = isEnd ? Kind::Text : Kind::Title;
        } else if (name.size() == 2 && name[0] == 'h' && name[1] >= '2' && name[1] <= '6') {
            kind_ = isEnd ? Kind::Text : Kind::Heading;
        } else if (name == "li" && !isEnd) {
            // The bullet waits as if it were a first word followed by a blank, so "<li>Sword"
            // becomes "· Sword".
            words_ = "·";
            hasBlank_ = true;
        }
    }

    std::string_view html_;
    std::vector<PagePart> parts_;
    Kind kind_ = Kind::Text;
    std::string words_;
    bool hasBlank_ = false;
    size_t bytes_ = 0, pictures_ = 0;
};

}  // namespace

std::vector<PagePart> ReadPage(std::string_view html) {
    return Reader(html).Read();
}
