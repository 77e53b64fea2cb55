/*
 * Three independent components that change how an object's image looks or takes touches.
 * ButtonScal leads from pointer events through Zoom to a tween, and isPressed_ tells Disabled
 * whether there is a shrink to undo. ImageSpriteSelector picks a sprite by the toggle's state, and
 * ImageWithAlphaTouch sets one threshold at the start.
 */
#include "ui/input/button_parts.h"

#include <utility>

#include "core/log.h"
#include "engine/tween/tween.h"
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
    // A fixed 0.1 is taken off, not a share: a scale of 1 becomes 0.9, one of 2 becomes 1.9.
    zoomScale = Vec3(originalScale.x - shrinking, originalScale.y - shrinking, 1);
}

Vec3 ButtonScal::ScaleWhen(bool isPressed) const {
    const Vec3& own = isPressed ? zoomScale : originalScale;
    return isAutoZoom ? Vec3(own.x, own.y, 1) : Vec3(isPressed ? OnDownScale : OnUpScale);
}

void ButtonScal::Zoom(bool isPressed) {
    if (!TargetButton || !TargetImg) return;
    // One that was switched off by its own press still grows back.
    if (!TargetButton->IsInteractable() && (isPressed || !isPressed_)) return;
    // Kept for the release of a button that is switched off by then, and for Disabled.
    isPressed_ = isPressed;
    const Vec3 scale = ScaleWhen(isPressed);
    TweenHelper::DoScale(TargetImg->GetTransform(), scale.x, scale.y, scale.z, TweenTime);
}

// It won't hear of the release.
void ButtonScal::Disabled() {
    if (!std::exchange(isPressed_, false) || !TargetImg) return;
    engine::Transform* transform = TargetImg->GetTransform();
    // A tween still running would write its own scale over the one set next.
    engine::Tween::Kill(transform);
    transform->SetLocalScale(ScaleWhen(false));
}

// --- ImageSpriteSelector

void ImageSpriteSelector::Describe(engine::TypeBuilder<ImageSpriteSelector>& type) {
    using T = ImageSpriteSelector;
    type.Fields<&T::normalSprite, &T::selectSprite, &T::disableSprite>();
}

void ImageSpriteSelector::ShowToggleState(bool isOn) {
    if (!IsActiveAndEnabled() || !toggle) {
        LogMgr::ErrorParam(LogMgr::UI, "ShowToggleState is error !!!");
    } else if (!toggle->Interactable() && disableSprite) {
        // Comes before isOn: a toggle that can't be used shows this sprite whether it is on or
        // off. Without a disableSprite it gets one of the two below.
        SetDisableSprite();
    } else if (isOn) {
        SetSelectSprite();
    } else {
        SetNormalSprite();
    }
}

void ImageSpriteSelector::Show(const std::shared_ptr<engine::Sprite>& sprite) {
    auto* image = GetComponent<engine::Image>();
    // A sprite that isn't set leaves the former picture in place.
    if (image && sprite) image->SetSprite(sprite);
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
