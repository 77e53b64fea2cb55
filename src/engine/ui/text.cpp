/*
 * Keeps a text as UTF-8 and as UTF-16 units and turns it, with its font and settings, into quads
 * for the mesh. Setters pass over equal values and mark the graphic dirty; the layout itself is
 * done later, when FillMesh or a measurement asks for it. Drawing uses the text's own layout_,
 * measuring one that all texts share. Measured sizes stay in wishes_ until the text, the layout or
 * the scale changes. The font's onRebuilt is listened to only while the text is enabled.
 */
#include "engine/ui/text.h"

#include "engine/base/console.h"
#include "engine/base/text.h"
#include "engine/scene/scene_object.h"
#include "engine/tween/tween.h"

namespace engine {

namespace {

std::shared_ptr<Font>& TheDefaultFont() {
    static auto* font = new std::shared_ptr<Font>;  // texts may go after static objects do
    return *font;
}

// Keeps its room from text to text.
TextLayout& Measuring() {
    static auto* layout = new TextLayout;
    return *layout;
}

}  // namespace

// A text that took the earlier default when it was enabled keeps it, and nothing is marked dirty
// here.
void Text::SetDefaultFont(std::shared_ptr<Font> font) {
    TheDefaultFont() = std::move(font);
}

const std::shared_ptr<Font>& Text::DefaultFont() {
    return TheDefaultFont();
}

void Text::Describe(TypeBuilder<Text>& type) {
    type.Fields<&Text::text_, &Text::font_, &Text::fontSize_, &Text::fontStyle_, &Text::alignment_,
                &Text::lineSpacing_>(fieldReadOnly)
        .Field("supportRichText", &Text::richText_, fieldReadOnly)
        .Fields<&Text::wraps_, &Text::truncates_, &Text::bestFitMin_, &Text::bestFitMax_>(fieldReadOnly);
}

template <class T>
void Text::Set(T& field, const T& value) {
    if (field == value) return;
    field = value;
    MarkAllDirty();
}

void Text::SetText(std::string_view text) {
    if (text_ == text) return;
    text_ = text;
    // The units must follow text_ at once, since layout and measuring read only them.
    TakeUnits();
    MarkAllDirty();
}

void Text::TakeUnits() {
    wishes_ = {};
    constexpr char16_t replacement = 0xFFFD;
    units_ = ToUtf16(text_);
    // A U+FFFD that stands in the units but not in the text came from the conversion; one that was
    // written into the text is no fault.
    if (units_.find(replacement) != std::u16string::npos && text_.find("\uFFFD") == std::string::npos)
        ReportOnce("its text isn't valid UTF-8");
}

// The same fault would come again with every change.
void Text::ReportOnce(std::string_view fault) {
    // Both faults share the flag, so one text logs at most one of them.
    if (!hasReported_) LogWarning("{0}: {1}", Owner()->Path(), fault);
    hasReported_ = true;
}

void Text::FieldsLoaded() {
    // Loading fills text_ without SetText, so the units are made here, before the base class goes
    // on.
    TakeUnits();
    Super::FieldsLoaded();
}

void Text::SetFont(std::shared_ptr<Font> font) {
    if (font_ == font) return;
    const bool on = IsActiveAndEnabled();
    // The old font must be left before font_ is overwritten. A text that isn't active listens to
    // no font; Enabled adds it later.
    if (on && font_) font_->onRebuilt.Remove(this, &Text::FontRebuilt);
    font_ = std::move(font);
    if (on && font_) font_->onRebuilt.Add(this, &Text::FontRebuilt);
    MarkAllDirty();
}

void Text::Enabled() {
    // The default is stored as the text's own font, so that MainTexture and the subscription below
    // use the same one.
    if (!font_) font_ = DefaultFont();
    if (font_) font_->onRebuilt.Add(this, &Text::FontRebuilt);
    Super::Enabled();
}

void Text::Disabled() {
    if (font_) font_->onRebuilt.Remove(this, &Text::FontRebuilt);
    Super::Disabled();
}

void Text::SetFontSize(int size) {
    Set(fontSize_, size);
}
void Text::SetFontStyle(FontStyle style) {
    Set(fontStyle_, style);
}
void Text::SetAlignment(TextAnchor alignment) {
    Set(alignment_, alignment);
}
void Text::SetLineSpacing(float spacing) {
    Set(lineSpacing_, spacing);
}
void Text::SetMarkup(bool on) {
    Set(richText_, on);
}
void Text::SetWraps(bool wraps) {
    Set(wraps_, wraps);
}
void Text::SetTruncates(bool truncates) {
    Set(truncates_, truncates);
}

// The caller chooses the extents: FillMesh gives the rectangle's size, PreferredHeight only its
// width, PreferredWidth none at all.
TextSettings Text::SettingsFor(const Vec2& extents) const {
    return {.font = font_ ? font_ : DefaultFont(),
            .fontSize = fontSize_,
            .scale = PixelsPerUnit(),
            .style = fontStyle_,
            .color = GetColor(),
            .alignment = alignment_,
            .lineSpacing = lineSpacing_,
            .richText = richText_,
            .wraps = wraps_,
            .truncates = truncates_,
            .extents = extents,
            .pivot = Rectangle() ? Rectangle()->Pivot() : Vec2(0),
            .bestFitMin = bestFitMin_,
            .bestFitMax = bestFitMax_};
}

void Text::MarkLayoutDirty() {
    wishes_ = {};
    Super::MarkLayoutDirty();
}

// Layouts ask for all texts beside the one that changed, and several times. The width is that of one line, so
// it holds for any rectangle.
float Text::PreferredWidth() const {
    const float scale = PixelsPerUnit();
    if (wishes_.width < 0 || wishes_.widthScale != scale) {
        // The shared layout is used so that measuring leaves layout_ alone, which Layout() hands
        // out as it was last drawn.
        wishes_.width = Measuring().PreferredWidth(ShownUnits(), SettingsFor({0, 0}));
        wishes_.widthScale = scale;
    }
    return wishes_.width;
}

float Text::PreferredHeight() const {
    const float scale = PixelsPerUnit(), room = Rectangle() ? Rectangle()->Size().x : 0;
    // Width matters to the height only when lines wrap: going from 200 to 180 measures a wrapping
    // text again, while another keeps its height.
    if (wishes_.height < 0 || wishes_.heightScale != scale || (wraps_ && wishes_.room != room)) {
        wishes_.height = Measuring().PreferredHeight(ShownUnits(), SettingsFor({room, 0}));
        wishes_.heightScale = scale;
        wishes_.room = room;
    }
    return wishes_.height;
}

void Text::FillMesh(UiMesh& mesh) {
    // Unlike the measuring methods, this needs a rectangle.
    const TextSettings settings = SettingsFor(Rectangle()->Size());
    layout_.Build(ShownUnits(), settings);
    if (layout_.HasOpenMarkup()) {
        bool isTypedOut = false;  // the end may still come
        // Any tween on this text counts as one that may be typing it out, so an open tag is
        // reported only when there is none.
        Tween::ForEach(this, [&](Tween&) { isTypedOut = true; });
        if (!isTypedOut) ReportOnce("markup in its text has no end");
    }
    const std::vector<UiVertex>& vertices = layout_.Vertices();
    for (size_t i = 0; i + 7 < vertices.size(); i += 4) {
        UiVertex quad[4];
        for (size_t k = 0; k < 4; ++k) {
            quad[k] = vertices[i + k];
            // The layout works in pixels, the mesh in units: at a scale of 2, a position of 30
            // becomes 15.
            quad[k].position /= settings.scale;
        }
        mesh.AddQuad(quad);
    }
}

}  // namespace engine
