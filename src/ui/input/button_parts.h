#pragma once
// Small companions of buttons, toggles and images in windows.

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/input/pointer_methods.h"
#include "ui/widgets/toggle_follower.h"

// The picture of a pressed button shrinks.
class ButtonScal : public engine::Component, public PointerMethods<ButtonScal> {
    TARN_TYPE(ButtonScal, engine::Component, "ButtonScal")
  public:
    static void Describe(engine::TypeBuilder<ButtonScal>& type);
    engine::Ref<engine::Image> TargetImg;  // none: the button's own
    float OnDownScale = 0.9f, OnUpScale = 1;
    float TweenTime = 0.1f;   // seconds
    bool isAutoZoom = false;  // by a tenth of the button's own scale instead

    void OnPointerDown(engine::UiEvent&) { Zoom(true); }
    void OnPointerUp(engine::UiEvent&) { Zoom(false); }
    void Started() override;
    void Disabled() override;

  private:
    void Zoom(bool isPressed);
    engine::Vec3 ScaleWhen(bool isPressed) const;

    bool isPressed_ = false;
    engine::Ref<engine::Button> TargetButton;
    engine::Vec3 originalScale{1, 1, 1}, zoomScale{1, 1, 1};
};

// Shows one of three sprites on its object's image, as the toggle stands.
class ImageSpriteSelector : public OneToggleFollower {
    TARN_TYPE(ImageSpriteSelector, OneToggleFollower, "ImageSpriteSelector")
  public:
    static void Describe(engine::TypeBuilder<ImageSpriteSelector>& type);
    std::shared_ptr<engine::Sprite> normalSprite, selectSprite, disableSprite;

    void ShowToggleState(bool isOn);
    void SetNormalSprite() { Show(normalSprite); }
    void SetSelectSprite() { Show(selectSprite); }
    void SetDisableSprite() { Show(disableSprite); }

  private:
    void ShowState(bool isOn) override { ShowToggleState(isOn); }
    void Show(const std::shared_ptr<engine::Sprite>& sprite);
};

// Its object's image doesn't take touches where it is transparent.
class ImageWithAlphaTouch : public engine::Component {
    TARN_TYPE(ImageWithAlphaTouch, engine::Component, "ImageWithAlphaTouch")
  public:
    void Started() override;
};
