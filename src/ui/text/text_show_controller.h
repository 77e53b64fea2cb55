#pragma once
// Colours a text, its shadow and its outline by the state of a toggle; or the text alone by whether a button can be
// pressed.

#include "engine/ui/shadow.h"
#include "engine/ui/text.h"
#include "ui/widgets/toggle_follower.h"

class TextShowController : public OneToggleFollower {
    TARN_TYPE(TextShowController, OneToggleFollower, "TextShowController")
  public:
    static void Describe(engine::TypeBuilder<TextShowController>& type);

    engine::Color color1, color2;  // of the text: on or enabled, off or disabled
    engine::Color colorDisable1{0.5f, 0.5f, 0.5f, 1};
    engine::Color color3{0, 0, 0, 0}, color4{0, 0, 0, 0};  // of shadow and outline: on, off
    engine::Color colorDisable2{0.5f, 0.5f, 0.5f, 1};

    void SetToggleTextColor(bool isOn);
    void SetButtonTextColor(bool buttonEnable);

  private:
    void ShowState(bool isOn) override { SetToggleTextColor(isOn); }
};
