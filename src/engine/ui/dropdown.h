#pragma once

#include <string>
#include <vector>

#include "engine/ui/selectable.h"
#include "engine/ui/text.h"
#include "engine/ui/toggle.h"

namespace engine {

// Shows the chosen option; pressed, it opens a copy of its template with a row for each option. The template
// is a child that stays inactive: its first Toggle is the row, and the row's first Text the option's text.
class Dropdown : public Selectable {
    TARN_TYPE(Dropdown, Selectable, "Dropdown")
  public:
    struct Option {
        static void Describe(TypeBuilder<Option>& type);
        std::string text;
        std::shared_ptr<Sprite> image;
    };

    static void Describe(TypeBuilder<Dropdown>& type);
    Dropdown();

    const std::vector<Option>& Options() const { return options_; }
    void AddOptions(const std::vector<std::string>& texts);
    void SetOptions(const std::vector<std::string>& texts);  // the same place stays chosen
    void AddOptions(const std::vector<Option>& options);
    void ClearOptions();
    int Value() const { return value_; }
    void SetValue(int value);  // clamped to the options
    Event<int> onValueChanged;

    void Show();
    void Hide();
    bool IsShown() const { return static_cast<bool>(list_); }

    void HandleEvent(UiEventKind kind, UiEvent& event) override;
    void Enabled() override;
    void Disabled() override;

  private:
    void ShowCaption();
    void AddRow(Toggle& pattern, int index);
    void StackRows(SceneObject& rows, float inset);

    Ref<SceneObject> template_, list_;
    Ref<Text> captionText_;
    std::vector<Option> options_;
    int value_ = 0;
};

}  // namespace engine
