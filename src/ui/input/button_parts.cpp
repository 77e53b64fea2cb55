#include "ui/input/button_parts.h"

#include "core/log.h"
#include "ui/widgets/tween_helper.h"

using engine::Vec3;

// --- ButtonScal

void ButtonScal::Describe(engine::TypeBuilder<ButtonScal>& type) {
    type.Fields<&ButtonScal::TargetImg, &ButtonScal::OnDownScale, &ButtonScal::OnUpScale,
                &ButtonScal::TweenTime, &ButtonScal::isAutoZoom>();
}

void ButtonScal::Started() {
    constexpr float shrinking = 0.1f;
    TargetButton = GetComponent<engine::Button>();
    if (!TargetImg) TargetImg = GetComponent<engine::Image>();
    originalScale = GetTransform()->LocalScale();
    zoomScale = Vec3(originalScale.x - shrinking, originalScale.y - shrinking, 1);
}

void ButtonScal::Zoom(bool isPressed) {
    if (!TargetButton || !TargetImg || !TargetButton->IsInteractable()) return;
    const Vec3& own = isPressed ? zoomScale : originalScale;
    const Vec3 scale = isAutoZoom ? Vec3(own.x, own.y, 1) : Vec3(isPressed ? OnDownScale : OnUpScale);
    TweenHelper::DoScale(TargetImg->GetTransform(), scale.x, scale.y, scale.z, TweenTime);
}

// --- ImageSpriteSelector

void ImageSpriteSelector::Describe(engine::TypeBuilder<ImageSpriteSelector>& type) {
    using T = ImageSpriteSelector;
    type.Fields<&T::normalSprite, &T::selectSprite, &T::disableSprite, &T::toggle>();
}

void ImageSpriteSelector::Started() {
    image = GetComponent<engine::Image>();
    if (!toggle) return;
    toggle->onValueChanged.Add(this, &ImageSpriteSelector::ShowToggleState);
    ShowToggleState(toggle->IsOn());
}

void ImageSpriteSelector::ShowToggleState(bool isOn) {
    if (!IsActiveAndEnabled() || !toggle) {
        LogMgr::ErrorParam(LogMgr::UI, "ShowToggleState is error !!!");
    } else if (!toggle->Interactable() && disableSprite) {
        SetDisableSprite();
    } else if (isOn) {
        SetSelectSprite();
    } else {
        SetNormalSprite();
    }
}

// --- ImageWithAlphaTouch

void ImageWithAlphaTouch::Started() {
    constexpr float leastAlpha = 0.1f;
    if (auto* image = GetComponent<engine::Image>()) image->alphaHitThreshold = leastAlpha;
}

void BindButtonParts(engine::script::Binder& binder) {
    using Selector = ImageSpriteSelector;
    binder.Class<Selector>()
        .Methods<&Selector::ShowToggleState, &Selector::SetNormalSprite, &Selector::SetSelectSprite,
                 &Selector::SetDisableSprite>();
}
