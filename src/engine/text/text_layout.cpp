/*
 * Turns a string into positioned quads in steps that hand on shared state. Parse makes one unit
 * for each UTF-16 unit, Measure gives them widths, BreakLines cuts them into lines whose tops
 * count down from 0, and PlaceLines moves those lines into the rectangle and emits vertices.
 * LayOut runs the first three in that order, which they need, since each reads what the one before
 * it left. Build adds the search for a fitting size and the placing; the preferred sizes stop
 * after LayOut, so they replace units and lines but leave the vertices alone.
 */
#include "engine/text/text_layout.h"

#include <algorithm>
#include <cmath>
#include <string>

namespace engine {

namespace {

// These bound the size after scaling, largestInMarkup the size before it: <size=300> at scale 3
// becomes 200, then 600, and ends as 512.
constexpr int fewestPixels = 1, mostPixels = 512;
constexpr float largestInMarkup = 200;  // markup may come from other players

bool IsHighSurrogate(char16_t unit) {
    return unit >= 0xD800 && unit < 0xDC00;
}
bool IsLowSurrogate(char16_t unit) {
    return unit >= 0xDC00 && unit < 0xE000;
}

// Chinese, Japanese and Korean break between any two characters...
bool BreaksAnywhere(char32_t c) {
    // Stopping at 0xD800 keeps lone surrogates out, which CharacterAt passes on as they are.
    return (c >= 0x2E80 && c < 0xD800) || (c >= 0xF900 && c < 0xFB00) || (c >= 0xFF00 && c < 0xFFF0) ||
           c >= 0x20000;
}

// ...but these don't begin a line, and an opening bracket doesn't end one.
bool CantBeginLine(char32_t c) {
    // Since this outweighs a blank before it, the sign in "50 %" stays with its number.
    constexpr std::u32string_view closing = U"、。，．・：；？！）］｝〕〉》」』】”’…—～%,.:;?!)]}";
    return closing.find(c) != std::u32string_view::npos;
}
bool CantEndLine(char32_t c) {
    constexpr std::u32string_view opening = U"（［｛〔〈《「『【“‘([{";
    return opening.find(c) != std::u32string_view::npos;
}

std::string ToAscii(std::u16string_view text) {
    std::string ascii;
    // One char for each unit; the '?' can't complete a tag's name, so foreign letters never pass
    // for markup.
    for (char16_t unit : text) ascii += unit < 128 ? static_cast<char>(unit) : '?';
    return ascii;
}

// The value of `name=` inside a tag, up to the next blank.
std::string Attribute(std::string_view tag, std::string_view name) {
    size_t at = 0;
    while ((at = tag.find(name, at)) != std::string_view::npos) {
        const size_t value = at + name.size();
        // The name must follow a blank or begin the tag, and '=' must follow it, so "size" isn't
        // found inside "name=size" or "oversize=3".
        if (value < tag.size() && tag[value] == '=' && (at == 0 || tag[at - 1] == ' ')) {
            const size_t end = tag.find_first_of(" /", value);
            return std::string(tag.substr(value + 1, end == std::string_view::npos ? end : end - value - 1));
        }
        at = value;
    }
    return {};
}

float NumberOr(const std::string& text, float otherwise) {
    char* end = nullptr;
    const float number = std::strtof(text.c_str(), &end);
    // The whole text has to be a number: "12px", "inf" and an empty value all give the fallback.
    return !text.empty() && *end == 0 && std::isfinite(number) ? number : otherwise;
}

// <quad size=42 width=1>: a place for a picture. Its length in the text is 0 when none begins there.
struct QuadTag {
    size_t length = 0;
    float size = 0, width = 0;  // the width as a share of the size
};

QuadTag ReadQuad(std::u16string_view text, size_t at, int fontSize) {
    constexpr size_t longest = 256;
    if (!text.substr(at).starts_with(u"<quad ")) return {};
    const size_t end = text.find(u'>', at);
    // Longer tags count as plain text, however they go on.
    if (end == std::u16string_view::npos || end - at >= longest) return {};
    const std::string tag = ToAscii(text.substr(at + 1, end - at - 1));
    const float size = NumberOr(Attribute(tag, "size"), static_cast<float>(fontSize));
    const float width = NumberOr(Attribute(tag, "width"), 1);
    return {end + 1 - at, std::clamp(size, 0.0f, largestInMarkup), std::clamp(width, 0.0f, 100.0f)};
}

// The bounds check comes before the look at the next unit, so a high surrogate at the text's end
// is no pair.
bool IsPair(std::u16string_view text, size_t at) {
    return IsHighSurrogate(text[at]) && at + 1 < text.size() && IsLowSurrogate(text[at + 1]);
}

char32_t CharacterAt(std::u16string_view text, size_t at) {
    if (text[at] == u'\t') return U' ';
    if (!IsPair(text, at)) return text[at];
    // Each half carries ten bits: 0xD83D and 0xDE00 give 0x10000 + 0xF400 + 0x200 = U+1F600.
    return 0x10000 + ((static_cast<char32_t>(text[at]) - 0xD800) << 10) + (text[at + 1] - 0xDC00u);
}

// Works on bits, so it needs Normal to be 0, Bold 1, Italic 2 and BoldAndItalic 3.
FontStyle With(FontStyle style, FontStyle added) {
    return static_cast<FontStyle>(static_cast<int>(style) | static_cast<int>(added));
}

}  // namespace

// The tag that begins at `at`, applied to the running style. Returns its length, 0 when it is no markup.
size_t TextLayout::ParseTag(std::u16string_view text, size_t at, const TextSettings& settings) {
    constexpr size_t longestTag = 128;
    // Looks only at the 128 units from '<' on, so a text full of stray '<' isn't searched to its
    // end for each of them.
    const size_t end = text.substr(0, at + longestTag).find(u'>', at);
    if (end == std::u16string_view::npos) return 0;
    const std::string tag = ToAscii(text.substr(at + 1, end - at - 1));
    const size_t length = end + 1 - at;
    if (tag.starts_with('/')) {
        const std::string_view closed = std::string_view(tag).substr(1);
        const char16_t kind = closed == "b"       ? u'b'
                              : closed == "i"     ? u'i'
                              : closed == "size"  ? u's'
                              : closed == "color" ? u'c'
                                                  : u'\0';
        // Tags close strictly from the inside out: in <b><i>x</b> the end tag doesn't match the
        // open <i> and stays visible text.
        if (kind == 0 || open_.empty() || open_.back().kind != kind) return 0;
        style_ = open_.back().before;
        open_.pop_back();
        return length;
    }
    // Kept whole, so that the end tag restores size, colour and style at once. Every refusal below
    // returns before style_ changes.
    const Unit before = style_;
    if (tag == "b") {
        style_.style = With(style_.style, FontStyle::Bold);
    } else if (tag == "i") {
        style_.style = With(style_.style, FontStyle::Italic);
    } else if (tag.starts_with("size=")) {
        const float size = NumberOr(tag.substr(5), 0);
        if (size <= 0) return 0;
        style_.size =
            std::clamp(static_cast<int>(std::lround(std::min(size, largestInMarkup) * settings.scale)),
                       fewestPixels, mostPixels);
    } else if (tag.starts_with("color=")) {
        std::string name = tag.substr(6);
        if (name.size() > 2 && name.front() == '"' && name.back() == '"')
            name = name.substr(1, name.size() - 2);
        const std::optional<Color> color = ParseColor(name);
        if (!color) return 0;
        style_.color = *color;
    } else {
        return 0;
    }
    // The first letter tells the tags apart: b, i, s or c, the same letters that an end tag is
    // turned into above.
    open_.push_back({static_cast<char16_t>(tag[0]), before});
    return length;
}

void TextLayout::Parse(std::u16string_view text, const TextSettings& settings, int fontSize) {
    units_.clear();
    open_.clear();
    // The base style, which every unit copies. Its character and width are 0, so quads have no
    // character and markup has no width.
    style_ = {0,
              Kind::Glyph,
              settings.style,
              settings.color,
              std::clamp(static_cast<int>(std::lround(static_cast<float>(fontSize) * settings.scale)),
                         fewestPixels, mostPixels),
              0};
    // Adds units that take no room, so that indices into units_ stay indices into the text.
    const auto hide = [this](size_t length) {
        Unit hidden = style_;
        hidden.kind = Kind::Markup;
        units_.resize(units_.size() + length, hidden);
        return length;
    };
    for (size_t i = 0; i < text.size();) {
        const bool mayBeTag = settings.richText && text[i] == u'<';
        // Quads are tried first because ParseTag doesn't know them and would leave them as text.
        if (const QuadTag tag = mayBeTag ? ReadQuad(text, i, fontSize) : QuadTag(); tag.length > 0) {
            Unit quad = style_;
            quad.kind = Kind::Quad;
            quad.size = std::max(1, static_cast<int>(std::lround(tag.size * settings.scale)));
            // With size=42, width=1.5 and scale 2 the picture is 84 pixels high and 126 wide.
            quad.width = static_cast<float>(quad.size) * tag.width;
            units_.push_back(quad);
            // The picture takes the unit of '<'; the rest of its tag is hidden.
            i += 1 + hide(tag.length - 1);
        } else if (const size_t length = mayBeTag ? ParseTag(text, i, settings) : 0) {
            i += hide(length);
        } else {
            Unit unit = style_;
            unit.character = CharacterAt(text, i);
            if (text[i] == u'\n') unit.kind = Kind::Break;
            // Hidden, so that "\r\n" breaks the line once.
            if (text[i] == u'\r') unit.kind = Kind::Markup;
            if (unit.character == U' ' || unit.character == U'\u3000') unit.kind = Kind::Blank;
            units_.push_back(unit);
            // The second half of a surrogate pair gets a hidden unit: the first one holds the
            // whole character.
            i += 1 + (IsPair(text, i) ? hide(1) : 0);
        }
    }
}

// Asks for advances only, so the sizes that BestFit tries needn't be drawn. Quads have their width
// from Parse; breaks and markup keep 0.
void TextLayout::Measure(const TextSettings& settings) {
    for (Unit& unit : units_) {
        if (unit.kind != Kind::Glyph && unit.kind != Kind::Blank) continue;
        unit.width = settings.font->Advance(unit.character, unit.size, unit.style);
    }
}

// Width of the units from `first` up to, but without, `last`. Markup and breaks at the end are
// skipped as well, so a blank before an end tag hangs over too.
float TextLayout::WidthOf(int first, int last) const {
    while (last > first && units_[static_cast<size_t>(last - 1)].kind != Kind::Glyph &&
           units_[static_cast<size_t>(last - 1)].kind != Kind::Quad) {
        --last;  // blanks at a line's end hang over
    }
    float width = 0;
    for (int i = first; i < last; ++i) width += units_[static_cast<size_t>(i)].width;
    return width;
}

// Closes the line that begins where the last one ended; `next` is the first unit of the one after it.
void TextLayout::EndLine(const TextSettings& settings, int next) {
    Line& line = lines_.back();
    int size = 0;
    for (int i = line.first; i < next; ++i) {
        const Unit& unit = units_[static_cast<size_t>(i)];
        // A break counts with its size, which gives an empty line its height.
        if (unit.kind != Kind::Markup) size = std::max(size, unit.size);
    }
    // Nothing but markup, or nothing at all: the line's first unit gives the size, and after a
    // final line break the style in which the text ended.
    if (size == 0)
        size = line.first < static_cast<int>(units_.size()) ? units_[static_cast<size_t>(line.first)].size
                                                            : style_.size;
    line.height = std::round(settings.font->LineHeight(size) * settings.lineSpacing);
    // Opens the next line right below. The push may move the lines, so `line` is void after it.
    lines_.push_back({next, line.top - line.height, 0});
}

// Greedy: fills a line until something visible passes `room`, then goes back to the last allowed
// break. With units 10 wide and room for 50, "aaa bbb" passes it at the second b; the line ends
// before the first b, and the new one starts with a width of 20.
void TextLayout::BreakLines(const TextSettings& settings, float room) {
    lines_.assign(1, {0, 0, 0});
    const int count = static_cast<int>(units_.size());
    float width = 0;
    int breakAt = -1;      // the last place where the line may end
    char32_t before = 0;   // the last character, whatever markup stands between
    bool hasWord = false;  // something to see stands in the line
    for (int i = 0; i < count; ++i) {
        const Unit& unit = units_[static_cast<size_t>(i)];
        if (unit.kind == Kind::Markup) continue;
        if (unit.kind == Kind::Break) {
            EndLine(settings, i + 1);
            width = 0;
            breakAt = -1;
            before = 0;
            hasWord = false;
            continue;
        }
        width += unit.width;
        // Blanks add to the width but never wrap by themselves; only the next visible unit can.
        if (unit.kind == Kind::Blank) {
            before = unit.character;
            continue;
        }
        const bool mayBreak = (before == U' ' || before == U'\u3000' || BreaksAnywhere(unit.character) ||
                               BreaksAnywhere(before) || unit.kind == Kind::Quad) &&
                              !CantBeginLine(unit.character) && !CantEndLine(before);
        // Without hasWord, blanks at the line's start would allow a break that leaves a line with
        // nothing to see.
        if (hasWord && mayBreak) breakAt = i;
        before = unit.character;
        // hasWord also lets each line keep at least one visible unit, even one wider than the
        // room.
        if (settings.wraps && width > room && hasWord) {
            const int next = breakAt >= 0 ? breakAt : i;  // a word wider than the line breaks where it must
            EndLine(settings, next);
            width = 0;
            // What stands between the break and this unit moves along to the new line, so its
            // width is counted anew.
            for (int k = next; k <= i; ++k) width += units_[static_cast<size_t>(k)].width;
            breakAt = -1;
        }
        hasWord = true;
    }
    EndLine(settings, count);
    // EndLine has opened one line too many. At least one always remains, even for an empty text,
    // and callers rely on that when they use lines_.back().
    lines_.pop_back();
}

void TextLayout::AddGlyph(const Unit& unit, float x, float baseline, const TextSettings& settings) {
    // Blanks, breaks and markup keep this empty box but still give four vertices, so unit i begins
    // at vertex 4 * i.
    Rect box{x, baseline, 0, 0}, uv;
    if (unit.kind == Kind::Glyph) {
        // This may draw the glyph and so change the font's generation, which Build watches.
        const Glyph& glyph = settings.font->GetGlyph(unit.character, unit.size, unit.style);
        box = {x + glyph.box.x, baseline + glyph.box.y, glyph.box.width, glyph.box.height};
        uv = glyph.uv;
    } else if (unit.kind == Kind::Quad) {
        box = {x, baseline, unit.width, static_cast<float>(unit.size)};
    }
    vertices_.push_back({{box.x, box.Top(), 0}, unit.color, {uv.x, uv.Top()}});
    vertices_.push_back({{box.Right(), box.Top(), 0}, unit.color, {uv.Right(), uv.Top()}});
    vertices_.push_back({{box.Right(), box.y, 0}, unit.color, {uv.Right(), uv.y}});
    vertices_.push_back({{box.x, box.y, 0}, unit.color, {uv.x, uv.y}});
}

void TextLayout::PlaceLines(const TextSettings& settings) {
    const Vec2 size = settings.extents * settings.scale;
    // The rectangle's lower left as seen from the pivot: 400 by 200 pixels with the pivot at 0.5,
    // 0.5 gives -200, -100.
    const Vec2 corner = -settings.pivot * size;
    size_t shown = lines_.size();
    if (settings.truncates) {
        // Drops lines from the end until the rest fits; half a pixel is allowed for rounding.
        while (shown > 0 &&
               lines_.front().top - (lines_[shown - 1].top - lines_[shown - 1].height) > size.y + 0.5f)
            --shown;
        // A single line that is a little too high for its rectangle is still better seen than not.
        if (shown == 0 && !lines_.empty() && size.y > 0) shown = 1;
    }
    const float height = shown == 0 ? 0 : -(lines_[shown - 1].top - lines_[shown - 1].height);
    // With the corner at -100, a height of 200 and 60 pixels of lines in the middle: 100 - 140 *
    // 0.5 = 30, so the lines reach from 30 down to -30.
    const float top = std::round(corner.y + size.y - (size.y - height) * AlignmentOf(settings.alignment, 1));
    const int count = static_cast<int>(units_.size());
    for (size_t l = 0; l < shown; ++l) {
        Line& line = lines_[l];
        const int next = l + 1 < lines_.size() ? lines_[l + 1].first : count;
        int largest = 1;
        for (int i = line.first; i < next; ++i) {
            if (units_[static_cast<size_t>(i)].kind != Kind::Markup)
                largest = std::max(largest, units_[static_cast<size_t>(i)].size);
        }
        line.top += top;
        // The largest size sets the baseline for the whole line, so that mixed sizes stand on one.
        const float baseline = std::round(line.top - settings.font->Ascent(largest));
        float x =
            std::round(corner.x + (size.x - WidthOf(line.first, next)) * AlignmentOf(settings.alignment, 0));
        for (int i = line.first; i < next; ++i) {
            const Unit& unit = units_[static_cast<size_t>(i)];
            characters_.push_back({x, unit.width});
            AddGlyph(unit, x, baseline, settings);
            x += unit.width;
        }
        // The closing entry marks the place after the last shown unit.
        if (l + 1 == shown) {
            characters_.push_back({x, 0});
            for (int i = 0; i < 4; ++i) vertices_.push_back({{x, baseline, 0}, style_.color, {0, 0}});
        }
    }
    // Has to come before the resize, which drops the line whose first unit is read here.
    visibleCount_ = shown < lines_.size() ? lines_[shown].first : count;
    lines_.resize(shown);
}

void TextLayout::LayOut(std::u16string_view text, const TextSettings& settings, int fontSize) {
    Parse(text, settings, fontSize);
    Measure(settings);
    BreakLines(settings, settings.extents.x * settings.scale + 0.5f);
}

// Halves the range between the sizes, taking it that whatever is larger than a size that fails
// fails too. From 10 to 20 with 14 as the largest that fits, it tries 15, 12, 13 and 14. The
// smallest is returned even when it doesn't fit.
int TextLayout::BestFit(std::u16string_view text, const TextSettings& settings) {
    int low = std::max(1, settings.bestFitMin), high = std::max(low, settings.bestFitMax);
    while (low < high) {
        // Rounded up, or 10 and 11 would give 10 again and again without an end.
        const int size = (low + high + 1) / 2;
        LayOut(text, settings, size);
        bool fits = -(lines_.back().top - lines_.back().height) <= settings.extents.y * settings.scale + 0.5f;
        for (size_t l = 0; fits && l < lines_.size(); ++l) {
            const int next = l + 1 < lines_.size() ? lines_[l + 1].first : static_cast<int>(units_.size());
            // Wrapped lines can still be too wide, by a single wide unit, and unwrapped ones at
            // any time.
            fits = WidthOf(lines_[l].first, next) <= settings.extents.x * settings.scale + 0.5f;
        }
        (fits ? low : high) = fits ? size : size - 1;
    }
    return low;
}

void TextLayout::Build(std::u16string_view text, const TextSettings& settings) {
    lines_.clear();
    characters_.clear();
    vertices_.clear();
    visibleCount_ = 0;
    if (!settings.font) return;
    // New glyphs may make the font's texture grow or start anew, which voids the places of those before them.
    const int fontSize = settings.bestFitMax > 0 ? BestFit(text, settings) : settings.fontSize;
    uint32_t generation;
    do {
        generation = settings.font->Generation();
        // Needed in every round, since PlaceLines has moved the lines' tops and may have cut lines
        // off.
        LayOut(text, settings, fontSize);
        characters_.clear();
        vertices_.clear();
        PlaceLines(settings);
    } while (generation != settings.font->Generation());
}

float TextLayout::PreferredWidth(std::u16string_view text, const TextSettings& settings) {
    if (!settings.font) return 0;
    TextSettings open = settings;
    // Now only line breaks in the text end a line, whatever the settings say.
    open.wraps = false;
    LayOut(text, open, settings.fontSize);
    float widest = 0;
    for (size_t l = 0; l < lines_.size(); ++l) {
        const int next = l + 1 < lines_.size() ? lines_[l + 1].first : static_cast<int>(units_.size());
        widest = std::max(widest, WidthOf(lines_[l].first, next));
    }
    // Rounded up in pixels before going back to the rectangle's units: 100.3 at scale 2 gives 101
    // / 2 = 50.5. The scale must not be 0.
    return std::ceil(widest) / settings.scale;
}

float TextLayout::PreferredHeight(std::u16string_view text, const TextSettings& settings) {
    if (!settings.font) return 0;
    LayOut(text, settings, settings.fontSize);
    // Tops begin at 0 and fall, so the last line's bottom, negated, is the height of all. Best fit
    // plays no part here.
    return std::ceil(-(lines_.back().top - lines_.back().height)) / settings.scale;
}

}  // namespace engine
