#pragma once
// What windows add to input fields: filters against emoji, a counter, a limit by width, a second tap.

#include "engine/ui/input_field.h"
#include "ui/text/unit_patterns.h"

// The characters that an input field refuses: those that match one of its patterns.
class CharacterFilter {
  public:
    void AddPatterns(const std::string& pattern);
    void ClearPatterns();

  protected:
    ~CharacterFilter() = default;
    void Watch(engine::Component& owner, engine::InputField& field);  // with the patterns for emoji added

    std::vector<std::string> patterns;

  private:
    UnitPatterns compiled_;
};

// For a field of its own choice. Two texts show what is typed: `tex` when the edit has ended, `tex1` at once.
class InputDelEmoji : public engine::Component, public CharacterFilter {
    TARN_TYPE(InputDelEmoji, engine::Component, "InputDelEmoji")
  public:
    static void Describe(engine::TypeBuilder<InputDelEmoji>& type);
    void Created() override;

  private:
    engine::Ref<engine::InputField> input;
    engine::Ref<engine::Text> tex, tex1;
};

class FilterInputField : public engine::InputField, public CharacterFilter {
    TARN_TYPE(FilterInputField, engine::InputField, "FilterInputField")
  public:
    static void Describe(engine::TypeBuilder<FilterInputField>& type);
    void Created() override;
};

// Shows how many characters are in the field and how many may be: "12/30".
class InputFieldHelper : public engine::Component {
    TARN_TYPE(InputFieldHelper, engine::Component, "InputFieldHelper")
  public:
    static void Describe(engine::TypeBuilder<InputFieldHelper>& type);
    void Started() override;

  private:
    void ShowCount();

    engine::Ref<engine::InputField> inputField;
    engine::Ref<engine::Text> txtNum;
};

// Lets the player type on and cuts the text when the edit ends, with a word from the scripts. A Chinese character takes
// the room of two Latin ones; only a text of more characters than the limit is cut.
class InputFieldLimitController : public engine::Component {
    TARN_TYPE(InputFieldLimitController, engine::Component, "InputFieldLimitController")
  public:
    static void Describe(engine::TypeBuilder<InputFieldLimitController>& type);

    engine::Ref<engine::InputField> inputField;
    int32_t characterLimit = 0;  // 0: that of the field, and without one no limit

    void Started() override;

  private:
    void TextChanged(const std::string& text);
    void EditEnded(const std::string& text);

    std::string editText;
};

// A tap on a field that is selected already brings the on-screen keyboard back.
class ClickSelectInputField : public engine::EventTrigger {
    TARN_TYPE(ClickSelectInputField, engine::EventTrigger, "ClickSelectInputField")
  public:
    void Started() override;
    void HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) override;

  private:
    void ClickAgain();

    engine::Ref<engine::InputField> inputField;
    double onInput = 0;  // time of the selection or the first tap; 0: none
};
