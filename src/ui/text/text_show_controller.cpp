/*
 * Colours a text from one of two sources: the toggle it follows, or a caller that says whether a
 * button is enabled. Both write color1 or color2 to the same text, so the later call decides.
 */
#include "ui/text/text_show_controller.h"

#include "engine/scene/scene_object.h"

void TextShowController::Describe(engine::TypeBuilder<TextShowController>& type) {
    using T = TextShowController;
    type.Fields<&T::color1, &T::color2, &T::colorDisable1, &T::color3, &T::color4, &T::colorDisable2>();
}

void TextShowController::SetToggleTextColor(bool isOn) {
    auto* text = GetComponent<engine::Text>();
    if (!IsActiveAndEnabled() || !toggle || !text) return;
    const bool canBeUsed = toggle->Interactable();
    // A toggle that can't be used outranks its state: even when on, it gives colorDisable1, and
    // colorDisable2 around the text.
    text->SetColor(!canBeUsed ? colorDisable1 : isOn ? color1 : color2);
    const engine::Color& around = !canBeUsed ? colorDisable2 : isOn ? color3 : color4;
    if (auto* shadow = GetComponent<engine::Shadow>()) shadow->SetEffectColor(around);
    if (auto* outline = GetComponent<engine::Outline>()) outline->SetEffectColor(around);
}

void TextShowController::SetButtonTextColor(bool buttonEnable) {
    if (auto* text = GetComponent<engine::Text>()) text->SetColor(buttonEnable ? color1 : color2);
}
