#pragma once
// A view onto a content larger than itself, moved by drags, the wheel, its bars and code. Released in motion,
// the content glides on; pulled beyond its end, it springs back. Positions are shares of the way: 0 is left
// or bottom, 1 is right or top. Without a viewport of its own the view is its own rectangle. However it was
// moved, the event comes once a frame, after the late updates of other components have had their say.

#include "engine/reflect/enum.h"
#include "engine/ui/event_system.h"
#include "engine/ui/layout.h"
#include "engine/ui/slider.h"

namespace engine {

class ScrollRect : public Component, public UiEventHandler {
    TARN_TYPE(ScrollRect, Component, "ScrollRect")
  public:
    using NeededTransform = RectTransform;
    static void Describe(TypeBuilder<ScrollRect>& type);
    ScrollRect();

    TARN_CLASS_ENUM(MovementType, uint8_t, Unrestricted, Elastic, Clamped)

    Ref<RectTransform> content, viewport;
    Ref<Scrollbar> horizontalScrollbar, verticalScrollbar;
    bool horizontal = true, vertical = true;
    MovementType movementType = MovementType::Elastic;
    float elasticity = 0.1f;  // seconds until an overshoot has sprung back
    bool inertia = true;
    float decelerationRate = 0.135f;  // share of the speed that is left after a second
    float scrollSensitivity = 30;

    RectTransform* View() const;
    Vec2 NormalizedPosition() const { return {NormalizedPosition(0), NormalizedPosition(1)}; }
    float NormalizedPosition(int axis) const;
    void SetNormalizedPosition(const Vec2& position);
    void SetNormalizedPosition(int axis, float position);
    // For lists: the content begins at the view's left (axis 0) or top edge and grows from there. The offset
    // is how far it has moved on. Setting it doesn't count as motion, and a drag goes on from the new place.
    void PinContent(int axis);
    float ContentOffset(int axis) const;
    void SetContentOffset(int axis, float offset);
    const Vec2& Velocity() const { return velocity_; }
    void SetVelocity(const Vec2& velocity) { velocity_ = velocity; }
    void StopMovement() { velocity_ = {0, 0}; }
    bool IsDragging() const { return isDragging_; }
    Event<const Vec2&> onValueChanged;

    void HandleEvent(UiEventKind kind, UiEvent& event) override;
    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;

  private:
    struct Span {
        float viewLow, viewHigh, contentLow, contentHigh;  // in the space of the view
    };
    Span SpanAlong(int axis) const;
    bool Moves(int axis) const { return axis == 0 ? horizontal : vertical; }
    // How far the content, moved by `delta`, would stand off the view's edges.
    float Overshoot(int axis, float delta) const;
    void MoveContent(int axis, float delta);
    void Drag(const UiEvent& event);
    void Wheel(const UiEvent& event);
    void Glide(int axis, float seconds);
    void UpdateBars();
    void BarMoved(int axis, float value);
    void HorizontalBarMoved(float value) { BarMoved(0, value); }
    void VerticalBarMoved(float value) { BarMoved(1, value); }

    Vec2 velocity_{0, 0}, dragStart_{0, 0}, contentStart_{0, 0};
    Vec2 lastContent_{0, 0}, lastPosition_{0, 0};
    bool isDragging_ = false, updatingBars_ = false;
};

}  // namespace engine
