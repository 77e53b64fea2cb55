#pragma once
// Marks a control that guides may point at: it stands on a button or toggle, or above one. The guide manager knows it while
// its window is in sight.

#include "hud/guide/guide_info.h"
#include "ui/input/custom_toggle_a.h"

namespace engine {
class Toggle;
}

class GuideNode : public engine::Component {
    TARN_TYPE(GuideNode, engine::Component, "GuideNode")
  public:
    static void Describe(engine::TypeBuilder<GuideNode>& type);
    std::string buttonKey;  // steps name it by both
    int buttonId = 0;
    bool IsSmallWinGuide = false;  // counts as shown while its window is put away
    float minScope = 0;            // size of the hole in the guide's mask; 0: by its own size
    HintType hintType = HintType::Button_1;
    bool nodeClicked = false;  // or switched on, since the guide points at it

    void ToggleState(bool on);
    void OnClick();
    void OnValueChange(bool isOn);
    bool IsVaildButton() const;  // it takes taps
    engine::RectTransform* GetGuideRect() const;
    bool IsShowGuideNode() const;
    void InvokeManually();  // as if the player had tapped it

    void Enabled() override { ToggleState(true); }
    void Started() override;
    void Update() override;
    void Disabled() override;

  private:
    engine::Selectable* Control() const;
    bool IsInSight() const;

    engine::Ref<engine::Button> guideButton;
    engine::Ref<engine::Toggle> guideToggle;
    engine::Ref<CustomToggleA> guideToggleA;
    bool isOn = false;  // the manager knows it
};
