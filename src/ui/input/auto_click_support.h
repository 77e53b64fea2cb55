#pragma once
// Counts down in sight of the player and then clicks a button by itself. A click on it or on a related one before that ends
// the count, too.

#include <vector>

#include "engine/ui/selectable.h"
#include "engine/ui/text.h"

class AutoClickSupport : public engine::Component {
    TARN_TYPE(AutoClickSupport, engine::Component, "AutoClickSupport")
  public:
    static void Describe(engine::TypeBuilder<AutoClickSupport>& type);

    bool PauseWhenDead = true;  // while the player is
    engine::Ref<engine::Button> clickButton;
    std::vector<engine::Ref<engine::Button>> relatedButtons;
    float clickTime = 3;  // seconds
    engine::Ref<engine::Text> timeText, timeText_1;
    std::string timeTextFormat = "{0}s";
    bool restartOnCompleted = false;
    bool activeWhenEnable = true;

    bool Active() const { return active; }
    void SetActive(bool on) { active = on; }
    void SetClickTime(float click_time);
    void SetEnable(bool enable);
    void ReleaseAutoClick();  // as a click on one of the buttons does

    void Enabled() override;
    void Started() override;
    void Update() override;
    void Disabled() override { active = false; }

  private:
    void ListenToButtons();
    void Reset();
    void WriteTexts();

    bool active = false;
    float currentTime = 0;
    int second = 0;                                   // that was written last
    std::vector<engine::Ref<engine::Button>> heard_;  // the buttons whose clicks it hears of
};
