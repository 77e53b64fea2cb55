/*
 * Adds behaviour to input fields through the events they raise. The filter answers the field's
 * check of each typed unit, while the counter and the limit listen for changed text. The limit
 * controller sets the field's own limit to 0 as soon as the text changes, so the counter prefers
 * the controller's number. Cutting waits for the end of the edit. The second tap works apart from
 * these, by deselecting the field and selecting it anew.
 */
#include "ui/text/input_field_parts.h"

#include "core/wrap_add.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "engine/scene/scene_object.h"
#include "script/lua_manager.h"
#include "ui/text/chat_markup.h"

using engine::InputField;

// --- Filters

void CharacterFilter::AddPatterns(const std::string& pattern) {
    patterns.push_back(pattern);
    compiled_.Add(pattern);
}

void CharacterFilter::ClearPatterns() {
    patterns.clear();
    compiled_.Clear();
}

void CharacterFilter::Watch(engine::Component& owner, InputField& field) {
    // Patterns from the content are filled in without AddPatterns, so they are compiled here. This
    // must come before the emoji patterns are added, or those would be compiled twice.
    for (const std::string& stored : patterns) compiled_.Add(stored);
    for (const char* pattern : emojiPatterns) AddPatterns(pattern);
    field.onValidateInput = {&owner, [this](const std::string&, int, char16_t unit) {
                                 // A zero unit refuses the character. A character beyond the basic
                                 // plane is judged as two halves, one unit at a time.
                                 return compiled_.Match(unit) ? u'\0' : unit;
                             }};
}

void InputDelEmoji::Describe(engine::TypeBuilder<InputDelEmoji>& type) {
    using T = InputDelEmoji;
    type.Fields<&T::patterns, &T::input, &T::tex, &T::tex1>();
}

void InputDelEmoji::Created() {
    if (!input) return;
    Watch(*this, *input);
    const auto copyTo = [](const engine::Ref<engine::Text>& shown) {
        // The closure outlives this call, so it must refer to a member, never to a local. A text
        // assigned later is used, too.
        return [&shown](const std::string& typed) {
            if (shown) shown->SetText(typed);
        };
    };
    input->onEndEdit.Add({this, copyTo(tex)});
    input->onValueChanged.Add({this, copyTo(tex1)});
}

void FilterInputField::Describe(engine::TypeBuilder<FilterInputField>& type) {
    type.Fields<&FilterInputField::patterns>();
}

void FilterInputField::Created() {
    Super::Created();
    Watch(*this, *this);
}

// --- Counter

void InputFieldHelper::Describe(engine::TypeBuilder<InputFieldHelper>& type) {
    type.Fields<&InputFieldHelper::inputField, &InputFieldHelper::txtNum>();
}

void InputFieldHelper::Started() {
    if (!inputField) return;
    inputField->onValueChanged.Add({this, [this](const std::string&) { ShowCount(); }});
    ShowCount();
}

void InputFieldHelper::ShowCount() {
    if (!txtNum || !inputField) return;
    const auto* limit = inputField->GetComponent<InputFieldLimitController>();  // it lifts the field's own
    txtNum->SetText(engine::Format(
        "{0}/{1}", engine::CountUtf16(inputField->GetText()),
        limit && limit->characterLimit > 0 ? limit->characterLimit : inputField->CharacterLimit()));
}

// --- Limit

namespace {

// Reads on until the next character would pass the limit. With a limit of 4, "ab中文" adds up to 1,
// 2, 4 and 6, so "ab中" is kept. Blanks use up width but are left out: "a b c" with 3 gives "ab".
std::string CutToWidth(const std::string& text, int32_t limit) {
    constexpr char32_t lastNarrow = 254, lastOfBasicPlane = 0xFFFF;
    std::string kept;
    int32_t width = 0;
    for (size_t at = 0; at < text.size();) {
        const char32_t character = engine::ReadCharacter(text, at);
        width += character <= lastNarrow         ? 1
                 : character <= lastOfBasicPlane ? 2
                                                 : 4;  // two units of two each
        if (width > limit) break;
        if (!IsBlank(character)) engine::AppendCharacter(kept, character);
    }
    return kept;
}

}  // namespace

void InputFieldLimitController::Describe(engine::TypeBuilder<InputFieldLimitController>& type) {
    using T = InputFieldLimitController;
    type.Fields<&T::inputField, &T::characterLimit>();
}

void InputFieldLimitController::Started() {
    if (!inputField) return;
    inputField = GetComponent<InputField>();
    if (!inputField) return;
    // Has to be read before the first change, when TextChanged sets the field's limit to 0.
    if (characterLimit == 0) characterLimit = inputField->CharacterLimit();
    inputField->onValueChanged.Add(this, &InputFieldLimitController::TextChanged);
    inputField->onEndEdit.Add(this, &InputFieldLimitController::EditEnded);
}

void InputFieldLimitController::TextChanged(const std::string& text) {
    editText = text;
    inputField->SetCharacterLimit(0);
}

void InputFieldLimitController::EditEnded(const std::string&) {
    if (characterLimit <= 0) return;
    // With a limit of 10, ten Chinese characters stay, but eleven are cut to five, since each is 2
    // wide. The answer is kept because SetText may replace editText by way of TextChanged.
    const bool isTooLong = engine::CountUtf16(editText) > static_cast<size_t>(characterLimit);
    if (isTooLong) inputField->SetText(CutToWidth(inputField->GetText(), characterLimit));
    // Comes after SetText, whose change event may set the limit to 0. The one unit more lets a
    // full field take another character, and that change lifts the limit again.
    inputField->SetCharacterLimit(WrapAdd(characterLimit, 1));
    if (isTooLong)
        TarnGame::LuaManager::CallMethod("Game.Fight", "InputFieldCharsLimitTip", {characterLimit});
}

// --- Second tap

void ClickSelectInputField::Started() {
    inputField = GetComponent<InputField>();
    if (inputField) inputField->onEndEdit.Add({this, [this](const std::string&) { onInput = 0; }});
}

void ClickSelectInputField::HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) {
    if (kind == engine::UiEventKind::PointerClick) {
        ClickAgain();
    } else if (kind == engine::UiEventKind::Select) {
        Super::HandleEvent(engine::UiEventKind::Deselect, event);  // what the field's triggers are made for
        onInput = engine::Time::UiNow();
    } else {
        Super::HandleEvent(kind, event);
    }
}

void ClickSelectInputField::ClickAgain() {
    constexpr float sameTapSeconds = 0.2f;
    if (onInput <= 0) {
        onInput = engine::Time::UiNow();
        return;
    }
    engine::EventSystem* events = engine::EventSystem::Current();
    // The click of the tap that selected the field must not count: selected at 10.0, a click at
    // 10.1 is passed over, one at 11.0 goes on.
    if (!events || !inputField || engine::Time::UiNow() - onInput <= sameTapSeconds) return;
    events->SetSelected(nullptr);
    // Deselecting may run listeners that destroy the field, so it is tested again.
    if (inputField) events->SetSelected(inputField->Owner());
}
