#include "ui/text/text_show_controller.h"

#include "engine/scene/scene_object.h"

void TextShowController::Describe(engine::TypeBuilder<TextShowController>& type) {
    using T = TextShowController;
    type.Fields<&T::color1, &T::color2, &T::colorDisable1, &T::color3, &T::color4, &T::colorDisable2,
                &T::toggle>();
}

void TextShowController::Started() {
    text = GetComponent<engine::Text>();
    shadow = GetComponent<engine::Shadow>();
    outline = GetComponent<engine::Outline>();
    if (!toggle) return;
    toggle->onValueChanged.Add(this, &TextShowController::SetToggleTextColor);
    SetToggleTextColor(toggle->IsOn());
}

// The toggle may have changed while this was hidden.
void TextShowController::Enabled() {
    if (toggle) SetToggleTextColor(toggle->IsOn());
}

void TextShowController::SetToggleTextColor(bool isOn) {
    if (!IsActiveAndEnabled() || !toggle || !text) return;
    const bool canBeUsed = toggle->Interactable();
    text->SetColor(!canBeUsed ? colorDisable1 : isOn ? color1 : color2);
    const engine::Color& around = !canBeUsed ? colorDisable2 : isOn ? color3 : color4;
    if (shadow) shadow->SetEffectColor(around);
    if (outline) outline->SetEffectColor(around);
}

void TextShowController::SetButtonTextColor(bool buttonEnable) {
    if (!text) text = GetComponent<engine::Text>();
    if (text) text->SetColor(buttonEnable ? color1 : color2);
}
