/*
 * Lets the player edit text that a separate text component shows. Selection or a click gives
 * focus; from then on UpdateSelected reads the frame's typing, which goes through Replace and
 * Validate to ChangeUnits, where the UTF-16 working copy units_ and its UTF-8 twin text_ change
 * together. caret_ and anchor_ are places between units, and what lies between them is marked.
 * ShowText puts the text on show, scrolled by firstShown_ while a single line has focus, and
 * LateUpdate derives the caret or the marking from the finished layout.
 */
#include "engine/ui/input_field.h"

#include <algorithm>
#include <cmath>

#include "engine/base/console.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "engine/platform/input.h"
#include "engine/platform/window.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/screen_points.h"

namespace engine {

namespace {

// Half a blink: the caret shows this long, then hides as long.
constexpr double blinkSeconds = 0.85;
constexpr size_t longestText = 65536;  // nothing a player types is longer; a paste may be

// Characters beyond U+FFFF take two units, a high one and then a low one. Cuts and caret steps in
// this code keep such a pair together.
bool IsHigh(char16_t unit) {
    return unit >= 0xD800 && unit < 0xDC00;
}
bool IsLow(char16_t unit) {
    return unit >= 0xDC00 && unit < 0xE000;
}
bool IsDigit(char16_t unit) {
    return unit >= u'0' && unit <= u'9';
}
// Setting bit 0x20 turns a capital into its small letter, so one range covers both: 0x51 for Q
// becomes 0x71 for q.
bool IsLetter(char16_t unit) {
    return (unit | 0x20) >= u'a' && (unit | 0x20) <= u'z';
}

// Half a pair that got through alone would be no character.
std::u16string WholePairs(std::u16string_view units) {
    std::u16string whole;
    for (size_t i = 0; i < units.size(); ++i) {
        const bool isPair = IsHigh(units[i]) && i + 1 < units.size() && IsLow(units[i + 1]);
        // Adds the high half and steps on to the low one, which the next line adds.
        if (isPair) whole += units[i++];
        if (isPair || (!IsHigh(units[i]) && !IsLow(units[i]))) whole += units[i];
    }
    return whole;
}

// The marked part of the text, or the caret between two units.
class CaretGraphic : public Graphic {
    TARN_TYPE(CaretGraphic, Graphic, "InputFieldCaret")
  public:
    void FillMesh(UiMesh& mesh) override {
        for (const Rect& rect : rects) mesh.AddQuad(rect, {0, 0, 0, 0}, GetColor());
    }
    // In canvas units, in the space of the text component; LateUpdate fills them.
    std::vector<Rect> rects;
};

}  // namespace

void InputField::Describe(TypeBuilder<InputField>& type) {
    type.Fields<&InputField::textComponent_, &InputField::placeholder_>()
        .Fields<&InputField::text_, &InputField::characterLimit_, &InputField::contentType_>(fieldReadOnly)
        .Fields<&InputField::lineType_, &InputField::selectionColor_, &InputField::caretColor_,
                &InputField::caretWidth_>();
}

InputField::InputField() {
    // HandleEvent also answers Select, Deselect and PointerDown, which have to be named by the
    // base class.
    AlsoHandle({UiEventKind::PointerClick, UiEventKind::BeginDrag, UiEventKind::Drag, UiEventKind::EndDrag,
                UiEventKind::Submit, UiEventKind::UpdateSelected});
}

void InputField::FieldsLoaded() {
    // Loading fills text_ alone; without this the first edit would start from an empty working
    // copy.
    units_ = ToUtf16(text_);
}

void InputField::Enabled() {
    Super::Enabled();
    if (textComponent_) textComponent_->SetMarkup(false);  // what is typed shows as it is
    ShowText();
}

void InputField::Disabled() {
    // Ends a running edit first, so that text input stops and onEndEdit still comes.
    Deactivate();
    Super::Disabled();
}

// --- The text

char16_t InputField::Validate(char16_t unit, int place) {
    // Returns the unit to insert, or 0 to refuse it. Tabs and control characters are refused for
    // all content types; a line break passes here unless the field has a single line.
    if (unit == u'\t' || (unit < 32 && unit != u'\n') || unit == 127) return 0;
    if (unit == u'\n' && lineType_ == LineType::SingleLine) return 0;
    // A minus passes only at the very front, and only while the text doesn't begin with one.
    const bool isSign = unit == u'-' && place == 0 && !units_.starts_with(u'-');
    switch (contentType_) {
        case ContentType::IntegerNumber:
            if (!IsDigit(unit) && !isSign) return 0;
            break;
        case ContentType::DecimalNumber:
            if (!IsDigit(unit) && !isSign && (unit != u'.' || units_.find(u'.') != std::u16string::npos))
                return 0;
            break;
        case ContentType::Alphanumeric:
            if (!IsDigit(unit) && !IsLetter(unit)) return 0;
            break;
        default:
            break;
    }
    // The listener has the last word on what passed so far: it may refuse with 0 or put another
    // unit in its place. It sees the text from before the whole insertion.
    return onValidateInput ? onValidateInput(text_, place, unit) : unit;
}

// Brings the units, their UTF-8 form, the caret and the display into step. Equal text returns
// early and tells nobody.
void InputField::ChangeUnits(std::u16string units, bool tell) {
    size_t limit = characterLimit_ > 0 ? static_cast<size_t>(characterLimit_) : longestText;
    if (units.size() > limit) {
        if (characterLimit_ <= 0) LogWarning("{0} takes {1} characters at most", Owner()->Path(), limit);
        // A cut between the halves of a pair drops the first half as well: with a limit of 5 and a
        // high unit at index 4, four units stay.
        if (limit > 0 && IsHigh(units[limit - 1])) --limit;
        units.resize(limit);
    }
    if (units == units_) return;
    units_ = std::move(units);
    text_ = ToUtf8(units_);
    // Text set from code may be shorter than where the caret stood.
    caret_ = std::clamp(caret_, 0, Length());
    anchor_ = std::clamp(anchor_, 0, Length());
    ShowText();
    // Last, when everything agrees, because a listener may set the text again.
    if (tell) onValueChanged(text_);
}

void InputField::SetText(std::string_view text) {
    ChangeUnits(ToUtf16(text), true);
}
void InputField::SetTextSilently(std::string_view text) {
    ChangeUnits(ToUtf16(text), false);
}

void InputField::SetCharacterLimit(int limit) {
    // Negative limits become 0, which means none but longestText. Text already too long is cut at
    // once.
    characterLimit_ = std::max(0, limit);
    ChangeUnits(units_, true);
}

void InputField::SetContentType(ContentType type) {
    // The text already there stays as it is; the type governs what is inserted from now on. It is
    // shown anew because a password appears as stars.
    contentType_ = type;
    ShowText();
}

std::u16string InputField::Selected() const {
    const int from = std::min(caret_, anchor_);
    return units_.substr(static_cast<size_t>(from), static_cast<size_t>(std::abs(caret_ - anchor_)));
}

// Puts text in place of the marked part, or at the caret when nothing is marked. Typing, pasting
// and erasing all come through here; erasing inserts nothing.
void InputField::Replace(std::u16string_view inserted) {
    const int from = std::min(caret_, anchor_), until = std::max(caret_, anchor_);
    std::u16string accepted;
    for (char16_t unit : inserted) {
        // Spares validating a huge paste to its end.
        if (accepted.size() > longestText) break;
        // The place counts accepted units only: from 3, with two taken so far, the next would land
        // at 5.
        if (const char16_t taken = Validate(unit, from + static_cast<int>(accepted.size())))
            accepted += taken;
    }
    accepted = WholePairs(accepted);
    if (characterLimit_ > 0) {
        // The marked part makes room: a limit of 10, a text of 8 and 3 marked leave 5.
        const int room = std::max(0, characterLimit_ - (Length() - (until - from)));
        if (static_cast<int>(accepted.size()) > room) accepted.resize(static_cast<size_t>(room));
        // The cut may have left the first half of a pair at the end.
        if (!accepted.empty() && IsHigh(accepted.back())) accepted.pop_back();
    }
    std::u16string changed = units_;
    changed.replace(static_cast<size_t>(from), static_cast<size_t>(until - from), accepted);
    // Set before ChangeUnits, which shows the caret and tells the listeners.
    caret_ = anchor_ = from + static_cast<int>(accepted.size());
    ChangeUnits(std::move(changed), true);
}

// --- Focus

void InputField::Activate() {
    if (isFocused_ || !IsActiveAndEnabled() || !IsInteractable()) return;
    isFocused_ = true;
    focusedSince_ = Time::RealExact();
    // Two opposite corners give the field's rectangle on the screen, which goes along with the
    // request for text input.
    const std::array<Vec3, 4> corners = RectOf(Owner())->WorldCorners();
    const Canvas* canvas = CanvasOf(Owner());
    const Camera* camera = canvas ? canvas->WorldCamera() : nullptr;
    const Vec2 low = WorldToScreenPoint(corners[0], camera), high = WorldToScreenPoint(corners[2], camera);
    Window::StartTextInput({low.x, low.y, high.x - low.x, high.y - low.y});
    ShowCaret();
}

void InputField::Deactivate() {
    if (!isFocused_) return;
    // Cleared first, so that a listener of onEndEdit that gets here again finds nothing to do.
    isFocused_ = false;
    composition_.clear();
    anchor_ = caret_;
    // Without focus the text shows from its beginning again.
    firstShown_ = 0;
    Window::StopTextInput();
    ShowText();
    onEndEdit(text_);
}

void InputField::Select(int anchor, int caret) {
    anchor_ = std::clamp(anchor, 0, Length());
    caret_ = std::clamp(caret, 0, Length());
    ShowText();
}

void InputField::HandleEvent(UiEventKind kind, UiEvent& event) {
    Super::HandleEvent(kind, event);
    switch (kind) {
        case UiEventKind::Select:
            Activate();
            break;
        case UiEventKind::Deselect:
            Deactivate();
            break;
        case UiEventKind::PointerDown:
            // Sets caret and anchor together. A drag that follows moves the caret alone, so the
            // marking runs from the place of the press.
            if (isFocused_) MoveCaret(PlaceAt(event), false);
            break;
        case UiEventKind::PointerClick:
            Activate();
            break;  // a tap after the keyboard was put away
        case UiEventKind::Drag:
            if (isFocused_) MoveCaret(PlaceAt(event), true);
            break;
        case UiEventKind::UpdateSelected:
            // Noted before reading, since Enter or Escape may end the focus in ReadKeys; that
            // frame's keys count as taken all the same.
            event.tookKeys = isFocused_;
            if (isFocused_) ReadKeys();
            break;
        case UiEventKind::Submit:
            if (!isFocused_) Activate();
            break;
        default:
            break;
    }
}

// --- Keys

void InputField::ReadKeys() {
    const Input& input = Input::Get();
    // Text still being composed is no part of units_; it is only shown at the caret.
    if (std::u16string composition = ToUtf16(input.Composition()); composition != composition_) {
        composition_ = std::move(composition);
        ShowText();
    }
    for (const InputEvent& event : input.Typing()) {
        // An earlier event of the same frame may have ended the edit, and the rest is then not for
        // this field.
        if (!isFocused_) return;
        if (event.kind == InputEvent::Kind::Text) {
            Replace(ToUtf16(event.text));
        } else if (!composition_.empty()) {
            continue;  // the input method has the keys
        } else if (event.withControl) {
            PressShortcut(event.key);
        } else {
            Press(event.key, event.withShift);
        }
    }
}

void InputField::PressShortcut(Key key) {
    const bool takes = key == Key::C || key == Key::X;
    if (key == Key::A) Select(0, Length());
    // A password isn't copied, and without a marked part the clipboard keeps what it has.
    if (takes && contentType_ != ContentType::Password && caret_ != anchor_) {
        Window::SetClipboard(ToUtf8(Selected()));
    }
    // After the copy, because this removes the marked text.
    if (key == Key::X && caret_ != anchor_) Replace({});
    if (key == Key::V) Replace(ToUtf16(Window::Clipboard()));
}

void InputField::Submit() {
    const Ref<InputField> self(this);
    // The edit ends first, so onEndEdit comes before onSubmit. Its listener may destroy the field,
    // which the reference finds out.
    Deactivate();
    if (self) onSubmit(std::string(text_));  // a listener may empty the field
}

void InputField::Press(Key key, bool selecting) {
    // A marked part is erased whole and the given place ignored; otherwise the stretch up to that
    // place is marked first. Backspace after "abc" moves the anchor from 3 to 2 and removes the c.
    // At the text's edge both stay equal and nothing happens.
    const auto erase = [&](int to) {
        if (caret_ == anchor_) anchor_ = to;
        if (caret_ != anchor_) Replace({});
    };
    switch (key) {
        case Key::Backspace:
            return erase(PlaceBefore(caret_));
        case Key::Delete:
            return erase(PlaceAfter(caret_));
        case Key::Left:
            return MoveCaret(PlaceBefore(caret_), selecting);
        case Key::Right:
            return MoveCaret(PlaceAfter(caret_), selecting);
        case Key::Up:
            return MoveCaret(PlaceOnOtherLine(-1), selecting);
        case Key::Down:
            return MoveCaret(PlaceOnOtherLine(1), selecting);
        case Key::Home:
            return MoveCaret(0, selecting);
        case Key::End:
            return MoveCaret(Length(), selecting);
        case Key::Enter:
        case Key::KeypadEnter:
            // Only MultiLineNewline writes a line break; the other line types submit.
            return lineType_ == LineType::MultiLineNewline ? Replace(u"\n") : Submit();
        case Key::Escape:
            // What was typed stays.
            return Deactivate();
        default:
            break;
    }
}

// Steps over a pair as one character: with a letter and a pair before it, place 3 leads to 1.
int InputField::PlaceBefore(int place) const {
    if (place <= 0) return 0;
    return place > 1 && IsLow(units_[static_cast<size_t>(place - 1)]) &&
                   IsHigh(units_[static_cast<size_t>(place - 2)])
               ? place - 2
               : place - 1;
}

int InputField::PlaceAfter(int place) const {
    if (place >= Length()) return Length();
    return place + 1 < Length() && IsHigh(units_[static_cast<size_t>(place)]) &&
                   IsLow(units_[static_cast<size_t>(place + 1)])
               ? place + 2
               : place + 1;
}

void InputField::MoveCaret(int place, bool selecting) {
    caret_ = std::clamp(place, 0, Length());
    if (!selecting) anchor_ = caret_;
    // Restarts the blink, so the caret is visible right after a move.
    focusedSince_ = Time::RealExact();
    ShowText();
}

// Keeps the caret's horizontal position, going to the first place on the other line that is at
// least as far right. Above the first line it gives the start of the text, below the last its end.
int InputField::PlaceOnOtherLine(int lines) const {
    if (!textComponent_) return caret_;
    const TextLayout& layout = textComponent_->Layout();
    const int count = static_cast<int>(layout.Lines().size());
    int line = 0;
    while (line + 1 < count && layout.Lines()[static_cast<size_t>(line + 1)].first <= caret_) ++line;
    const int other = line + lines;
    if (other < 0) return 0;
    if (other >= count || caret_ >= static_cast<int>(layout.Characters().size())) return Length();
    const float x = layout.Characters()[static_cast<size_t>(caret_)].x;
    int place = layout.Lines()[static_cast<size_t>(other)].first;
    // The last place that still belongs to the line: if the next one begins at 6, it is 5.
    const int end = other + 1 < count ? layout.Lines()[static_cast<size_t>(other + 1)].first - 1 : Length();
    while (place < end && layout.Characters()[static_cast<size_t>(place)].x < x) ++place;
    return place;
}

int InputField::PlaceAt(const UiEvent& event) const {
    if (!textComponent_) return Length();
    const auto local = ScreenToLocalPoint(*textComponent_->Rectangle(), event.position, event.PressCamera());
    const TextLayout& layout = textComponent_->Layout();
    if (!local || layout.Lines().empty()) return Length();
    // The layout counts in pixels: at 2 pixels per unit, 30 units are 60.
    const Vec2 pixel = *local * textComponent_->PixelsPerUnit();
    size_t line = 0;
    // Heights grow upwards, so a line's bottom is its top less its height. With a top of 0 and a
    // height of 20, a point at -25 is on a later line. A point below them all takes the last.
    while (line + 1 < layout.Lines().size() &&
           pixel.y < layout.Lines()[line].top - layout.Lines()[line].height)
        ++line;
    int place = layout.Lines()[line].first;
    const int end = line + 1 < layout.Lines().size() ? layout.Lines()[line + 1].first - 1
                                                     : static_cast<int>(layout.Characters().size()) - 1;
    while (place < end) {
        const TextLayout::Character& character = layout.Characters()[static_cast<size_t>(place)];
        // The nearer side of a character wins: one at 10 and 8 wide gets the caret before it for
        // 13, after it for 15.
        if (pixel.x < character.x + character.width / 2) break;
        ++place;
    }
    // The layout begins at the first unit shown, so the scrolled-off part is added back.
    return std::min(firstShown_ + place, Length());
}

// --- What is seen

// A text longer than its line moves along.
void InputField::KeepCaretInView(std::u16string_view shown) {
    const TextSettings settings = textComponent_->SettingsFor({0, 0});
    const float room = textComponent_->Rectangle()->Size().x;
    // The composition stands at the caret and must be in view to its end; what follows doesn't
    // matter.
    const auto until = static_cast<size_t>(caret_) + composition_.size();
    const auto fits = [&](int first) {
        TextLayout layout;
        const auto from = static_cast<size_t>(first);
        return layout.PreferredWidth(shown.substr(from, until - from), settings) <= room;
    };
    // A caret left of the visible part pulls the start back to itself. Otherwise the start stays
    // while the caret fits, so the text doesn't shift at each step.
    firstShown_ = std::min(firstShown_, caret_);
    if (fits(firstShown_)) return;
    // Halves the range to find the smallest start that fits. With the caret at 8 and 5 as the
    // answer it tries 4, which is too wide, then 6 and 5, which fit.
    for (int last = caret_; firstShown_ < last;) {
        const int middle = (firstShown_ + last) / 2;
        if (fits(middle)) {
            last = middle;
        } else {
            firstShown_ = middle + 1;
        }
    }
    // Starting at a low half would show a broken character.
    if (firstShown_ > 0 && firstShown_ < Length() && IsLow(units_[static_cast<size_t>(firstShown_)]))
        ++firstShown_;
}

void InputField::ShowText() {
    if (placeholder_) placeholder_->SetEnabled(units_.empty() && composition_.empty());
    if (!textComponent_) return;
    std::u16string shown = units_;
    // One star for each unit, not each character, so that places in the shown text and in units_
    // stay the same.
    if (contentType_ == ContentType::Password) shown.assign(units_.size(), u'*');
    shown.insert(static_cast<size_t>(caret_), composition_);
    if (lineType_ == LineType::SingleLine && isFocused_) {
        KeepCaretInView(shown);
        shown.erase(0, static_cast<size_t>(firstShown_));
    }
    textComponent_->SetText(ToUtf8(shown));
    ShowCaret();
}

void InputField::ShowCaret() {
    if (!textComponent_) return;
    if (!caretGraphic_) {
        // The caret's object is made at the first focus and kept from then on.
        if (!isFocused_) return;
        SceneObject* object = SceneObject::Create("Input Caret", textComponent_->Owner());
        object->AddComponent<RectTransform>()->FillParent();
        // Filling the text's rectangle with the same pivot gives both the same local coordinates,
        // so places in the layout hold for the caret.
        RectOf(object)->SetPivot(textComponent_->Rectangle()->Pivot());
        auto* made = object->AddComponent<CaretGraphic>();
        // It lies over the text and must not be what a pointer hits.
        made->raycastTarget = false;
        caretGraphic_ = made;
    }
    caretGraphic_->MarkVerticesDirty();
}

void InputField::LateUpdate() {
    // The cast holds because ShowCaret alone sets this reference, to a CaretGraphic.
    auto* graphic = static_cast<CaretGraphic*>(caretGraphic_.Get());
    if (!graphic || !textComponent_) return;  // the text may have gone without its object
    const TextLayout& layout = textComponent_->Layout();
    const bool marked = caret_ != anchor_;
    // Marked text doesn't blink. A caret left alone for 1 second is hidden, and after 2 seconds,
    // 0.3 into the next round, it shows again.
    const bool visible = isFocused_ && (marked || std::fmod(Time::RealExact() - focusedSince_,
                                                            blinkSeconds * 2) < blinkSeconds);
    std::vector<Rect> rects;
    const float scale = textComponent_->PixelsPerUnit();
    // From places in the text to places in the layout: caret 7, with 2 units scrolled off and 3
    // being composed, stands at 8.
    const int shownCaret = caret_ - firstShown_ + static_cast<int>(composition_.size()),
              shownAnchor = marked ? anchor_ - firstShown_ : shownCaret;
    const int from = std::min(shownCaret, shownAnchor), until = std::max(shownCaret, shownAnchor);
    const int last = static_cast<int>(layout.Characters().size()) - 1;
    for (size_t l = 0; visible && l < layout.Lines().size(); ++l) {
        const TextLayout::Line& line = layout.Lines()[l];
        const bool isLast = l + 1 == layout.Lines().size();
        const int end = isLast ? last : layout.Lines()[l + 1].first - 1;
        const int first = std::max(from, line.first), stop = std::min(until, end);
        // Skips lines beside the marked part and keeps both indices within the layout; stop is
        // negative when the part has scrolled off to the left.
        if (first > stop || first > last || stop < 0) continue;
        const float left = layout.Characters()[static_cast<size_t>(first)].x,
                    right = layout.Characters()[static_cast<size_t>(stop)].x;
        // Layout pixels are divided by the scale, while caretWidth_ is in units already. At a
        // scale of 2, a marking from 20 to 60 is 20 wide.
        const float width = marked ? (right - left) / scale : caretWidth_;
        rects.push_back({left / scale, (line.top - line.height) / scale, width, line.height / scale});
        // A bare caret stands on one line only, whereas a marking may go on.
        if (!marked) break;
    }
    // Runs each frame, but the mesh is rebuilt only when the caret moved, blinked or the marking
    // changed.
    if (rects == graphic->rects) return;
    graphic->rects = std::move(rects);
    graphic->SetColor(marked ? selectionColor_ : caretColor_);
    graphic->MarkVerticesDirty();
}

}  // namespace engine
