#pragma once
// Controls whose value is a place along a line. They set the anchors of the rectangles that they are given, a
// fill or a handle, so these may look like anything. Setting the value from code raises the event when it
// changes.

#include "engine/reflect/enum.h"
#include "engine/ui/selectable.h"

namespace engine {

TARN_ENUM(SlideDirection, uint8_t, LeftToRight, RightToLeft, BottomToTop, TopToBottom)

class Slider : public Selectable {
    TARN_TYPE(Slider, Selectable, "Slider")
  public:
    static void Describe(TypeBuilder<Slider>& type);
    Slider();

    float Value() const { return value_; }
    void SetValue(float value);  // clamped to the limits
    float NormalizedValue() const;
    void SetNormalizedValue(float share) { SetValue(minValue_ + (maxValue_ - minValue_) * share); }
    void SetLimits(float least, float greatest);
    void SetMinValue(float least) { SetLimits(least, maxValue_); }
    void SetMaxValue(float greatest) { SetLimits(minValue_, greatest); }
    Event<float> onValueChanged;

    void HandleEvent(UiEventKind kind, UiEvent& event) override;
    void Enabled() override;
    void FieldsLoaded() override { ShowValue(); }

  private:
    void ShowValue();
    void FollowPointer(const UiEvent& event);

    Ref<RectTransform> fillRect_, handleRect_;
    SlideDirection direction_ = SlideDirection::LeftToRight;
    float minValue_ = 0, maxValue_ = 1, value_ = 0;
    bool wholeNumbers_ = false;
    Vec2 grip_{0, 0};  // where the handle was taken, from its middle
};

// Value 0 to 1 and a handle whose size shows how much of the whole is in view.
class Scrollbar : public Selectable {
    TARN_TYPE(Scrollbar, Selectable, "Scrollbar")
  public:
    static void Describe(TypeBuilder<Scrollbar>& type);
    Scrollbar();

    float Value() const { return value_; }
    void SetValue(float value);
    float Size() const { return size_; }
    void SetSize(float size);
    Event<float> onValueChanged;

    void HandleEvent(UiEventKind kind, UiEvent& event) override;
    void Enabled() override;
    void FieldsLoaded() override { ShowValue(); }

  private:
    void ShowValue();
    void FollowPointer(const UiEvent& event);

    Ref<RectTransform> handleRect_;
    SlideDirection direction_ = SlideDirection::LeftToRight;
    float value_ = 0, size_ = 0.2f;
    float grip_ = 0;
};

}  // namespace engine
