#pragma once
// Bars that show a share of something: one by its edge, one by how far its picture is filled.

#include "engine/ui/image.h"
#include "engine/ui/text.h"

// Moves its left or right edge so that it covers a share of what lies behind it.
class AnchorSlider : public engine::Component {
    TARN_TYPE(AnchorSlider, engine::Component, "AnchorSlider")
  public:
    static void Describe(engine::TypeBuilder<AnchorSlider>& type);
    TARN_CLASS_ENUM(SliderType, int32_t, Right, Left)
    engine::Ref<engine::SceneObject> slider, bg;
    SliderType sliderType = SliderType::Right;  // the edge that moves

    void SetPercent(float toPercent, float duration);
    void Update() override;

  private:
    void SetEdge(const engine::Vec2& offset);

    engine::Vec2 targetValue{0, 0}, beginValue{0, 0};
    float durationTime = 0, animationTime = 0;
    bool isMove = false;
};

// One or two filled images, each with a light at the end of its filling.
class ProgressBar : public engine::Component {
    TARN_TYPE(ProgressBar, engine::Component, "ProgressBar")
  public:
    static void Describe(engine::TypeBuilder<ProgressBar>& type);
    engine::Ref<engine::Image> bar1, bar2;
    engine::Ref<engine::Text> text;
    engine::Ref<engine::Image> barLight1, barLight2;

    void ProgressMoveTo(float value, float dt, bool layer);  // layer: the second bar
    void ProgressSetTo(float value, bool layer);
    void SetProgressText(const std::string& shown);
    void Update() override;

  private:
    static void FollowFill(const engine::Image* bar, const engine::Image* light, float& lastFillAmount);
    float lastFillAmount1 = 0, lastFillAmount2 = 0;
};
