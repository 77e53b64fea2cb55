#pragma once
// A field to type into, by keyboard, input method or the phone's on-screen keyboard. Positions and limits
// count UTF-16 units; a pair of surrogates is never taken apart. Everything that enters the text, typed,
// pasted or composed, goes through the content type, the character filter and the limit. Setting the text
// from code raises the change event when it differs.

#include <string>

#include "engine/platform/input.h"
#include "engine/reflect/enum.h"
#include "engine/ui/selectable.h"
#include "engine/ui/text.h"

namespace engine {

class InputField : public Selectable {
    TARN_TYPE(InputField, Selectable, "InputField")
  public:
    static void Describe(TypeBuilder<InputField>& type);
    InputField();

    TARN_CLASS_ENUM(ContentType, uint8_t, Standard, IntegerNumber, DecimalNumber, Alphanumeric, Password)
    TARN_CLASS_ENUM(LineType, uint8_t, SingleLine, MultiLineSubmit, MultiLineNewline)

    const std::string& GetText() const { return text_; }
    void SetText(std::string_view text);
    void SetTextSilently(std::string_view text);
    int CharacterLimit() const { return characterLimit_; }  // 0: none
    void SetCharacterLimit(int limit);
    void SetContentType(ContentType type);

    bool IsFocused() const { return isFocused_; }
    void Activate();    // takes the keyboard
    void Deactivate();  // gives it back and ends the edit
    void Select(int anchor, int caret);
    void MoveTextEnd() { Select(Length(), Length()); }

    Event<const std::string&> onValueChanged;
    Event<const std::string&> onEndEdit;
    Event<const std::string&> onSubmit;  // after that one, when the player ended the edit with Enter
    // Asked for every unit that is about to enter, with the text and the place; answers what enters instead,
    // 0 for nothing.
    Callback<char16_t(const std::string&, int, char16_t)> onValidateInput;

    void HandleEvent(UiEventKind kind, UiEvent& event) override;
    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;
    void FieldsLoaded() override;

  private:
    int Length() const { return static_cast<int>(units_.size()); }
    char16_t Validate(char16_t unit, int place);
    void Replace(std::u16string_view inserted);  // puts it in place of the selection
    void ChangeUnits(std::u16string units, bool tell);
    std::u16string Selected() const;
    void ReadKeys();
    void Press(Key key, bool selecting);
    void Submit();
    void PressShortcut(Key key);
    void MoveCaret(int place, bool selecting);
    int PlaceBefore(int place) const;
    int PlaceAfter(int place) const;
    int PlaceAt(const UiEvent& event) const;
    int PlaceOnOtherLine(int lines) const;
    void KeepCaretInView(std::u16string_view shown);
    void ShowText();
    void ShowCaret();

    Ref<Text> textComponent_;
    Ref<Graphic> placeholder_;
    std::string text_;
    std::u16string units_, composition_;
    int characterLimit_ = 0;
    ContentType contentType_ = ContentType::Standard;
    LineType lineType_ = LineType::SingleLine;
    Color selectionColor_{0.66f, 0.81f, 1, 0.75f}, caretColor_{0.2f, 0.2f, 0.2f, 1};
    float caretWidth_ = 2;
    int caret_ = 0, anchor_ = 0;
    int firstShown_ = 0;  // of a single line longer than the field
    bool isFocused_ = false;
    double focusedSince_ = 0;
    Ref<Graphic> caretGraphic_;
};

}  // namespace engine
