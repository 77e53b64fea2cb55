#pragma once
// Lays out a text: finds its markup, breaks and aligns its lines, and gives the quads of its glyphs. All
// counts and indices are UTF-16 units. Every unit has four vertices in the order top left, top right, bottom
// right, bottom left, also those of markup and blanks, whose quads are empty; four closing ones stand at the
// end. Positions are pixels from the rectangle's pivot, y up: `scale` pixels for each unit of the rectangle.
// They are whole, so nobody has to adjust them to the screen.
//
// Markup: <b>, <i>, <size=30>, <color=#RRGGBB[AA] or name>, each with its end, and <quad name=x size=42
// width=1>, which keeps a place free for a picture. What isn't markup stays as text; an end that is missing
// is the text's end.

#include <memory>
#include <string_view>
#include <vector>

#include "engine/text/font.h"
#include "engine/text/text_anchor.h"
#include "engine/text/ui_mesh.h"

namespace engine {

struct TextSettings {
    std::shared_ptr<Font> font;
    int fontSize = 14;
    float scale = 1;
    FontStyle style = FontStyle::Normal;
    Color color;
    TextAnchor alignment = TextAnchor::UpperLeft;
    float lineSpacing = 1;
    bool richText = true;
    bool wraps = true;      // else lines run beyond the rectangle
    bool truncates = true;  // lines below the rectangle are left out; else they run beyond it
    Vec2 extents{0, 0};     // the rectangle's size, in its own units
    Vec2 pivot{0, 0};
    int bestFitMin = 0, bestFitMax = 0;  // the largest size between them that fits; 0: the font size as it is
};

class TextLayout {
  public:
    struct Line {
        int first;  // unit
        float top;  // pixels, as the vertices
        float height;
    };
    struct Character {
        float x;      // pixels, left edge
        float width;  // 0 for markup
    };

    void Build(std::u16string_view text, const TextSettings& settings);

    const std::vector<UiVertex>& Vertices() const { return vertices_; }
    const std::vector<Line>& Lines() const { return lines_; }
    const std::vector<Character>& Characters() const { return characters_; }  // one more than there are units
    bool HasOpenMarkup() const { return !open_.empty(); }
    int VisibleCount() const { return visibleCount_; }  // units before the text was cut off

    // What the text wants, in the rectangle's units; the height for the width in the settings when it wraps.
    float PreferredWidth(std::u16string_view text, const TextSettings& settings);
    float PreferredHeight(std::u16string_view text, const TextSettings& settings);

  private:
    enum class Kind : uint8_t { Markup, Glyph, Blank, Break, Quad };
    struct Unit {
        char32_t character;
        Kind kind;
        FontStyle style;
        Color32 color;
        int size;     // pixels
        float width;  // pixels
    };

    void Parse(std::u16string_view text, const TextSettings& settings, int fontSize);
    size_t ParseTag(std::u16string_view text, size_t at, const TextSettings& settings);
    void Measure(const TextSettings& settings);
    void BreakLines(const TextSettings& settings, float room);
    void EndLine(const TextSettings& settings, int next);
    float WidthOf(int first, int last) const;
    void PlaceLines(const TextSettings& settings);
    void AddGlyph(const Unit& unit, float x, float baseline, const TextSettings& settings);
    int BestFit(std::u16string_view text, const TextSettings& settings);
    void LayOut(std::u16string_view text, const TextSettings& settings, int fontSize);

    struct OpenTag {
        char16_t kind;
        Unit before;
    };
    std::vector<Unit> units_;
    std::vector<OpenTag> open_;
    Unit style_{};
    std::vector<Line> lines_;
    std::vector<Character> characters_;
    std::vector<UiVertex> vertices_;
    int visibleCount_ = 0;
};

}  // namespace engine
