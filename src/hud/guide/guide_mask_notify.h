#pragma once
// Draws the player's eye to the guided control: the hole in the guide's mask closes in on it. The mask's material has the
// hole's place, "_Center", and its size, "_Slider", both in units of the mask's rectangle.

#include "engine/ui/image.h"

class GuideMaskNotify : public engine::Component {
    TARN_TYPE(GuideMaskNotify, engine::Component, "GuideMaskNotify")
  public:
    static void Describe(engine::TypeBuilder<GuideMaskNotify>& type);
    float maxScope = 1000;  // size of the hole at first
    float minScope = 0;     // and in the end
    engine::Curve animationCurve;
    float duration = 1;  // seconds

    void StartAnimation();

    void Created() override;
    void Enabled() override;
    void Update() override;

  private:
    void Surround(const engine::RectTransform& control);
    void SetScope(float scope);
    void ShowMask(float alpha);

    engine::Ref<engine::Image> maskImage;
    std::shared_ptr<engine::Material> maskMaterial;
    engine::Color maskColor;
    engine::Ref<class GuideNode> shown_;  // what the hole closes in on
    float animateTime = -1;               // -1: stands still
};
