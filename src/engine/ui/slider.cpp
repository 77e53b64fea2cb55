/*
 * Turns presses, drags and moves into a value along one axis, and shows that value through the
 * anchors of a fill or handle within its parent. Pointer input goes from HandleEvent to
 * FollowPointer, which measures the place on the track, and on to SetValue. SetValue clamps, shows
 * the value and raises the event, in that order, so listeners find everything up to date. The grip
 * noted at a press is used by the drags that follow it, so each press must set it anew.
 */
#include "engine/ui/slider.h"

#include <cmath>

#include "engine/scene/scene_object.h"
#include "engine/ui/screen_points.h"

namespace engine {

namespace {

// Relies on the order of SlideDirection: the two horizontal directions stand before BottomToTop.
int AxisOf(SlideDirection direction) {
    return direction < SlideDirection::BottomToTop ? 0 : 1;
}
bool IsReversed(SlideDirection direction) {
    return direction == SlideDirection::RightToLeft || direction == SlideDirection::TopToBottom;
}

// Sets the anchors along the slide axis only; those across it stay. Reversed directions mirror the
// span: 0 to 0.3 from right to left becomes 0.7 to 1.
void SpanParent(RectTransform* rect, SlideDirection direction, float from, float to) {
    if (!rect) return;
    const int axis = AxisOf(direction);
    Vec2 least = rect->AnchorMin(), greatest = rect->AnchorMax();
    least[axis] = IsReversed(direction) ? 1 - to : from;
    greatest[axis] = IsReversed(direction) ? 1 - from : to;
    rect->SetAnchors(least, greatest);
}

}  // namespace

// --- Slider

void Slider::Describe(TypeBuilder<Slider>& type) {
    type.Fields<&Slider::fillRect_, &Slider::handleRect_>()
        .Fields<&Slider::direction_, &Slider::minValue_, &Slider::maxValue_>(fieldReadOnly)
        .Fields<&Slider::wholeNumbers_>()
        .Fields<&Slider::value_>(fieldReadOnly);
}

Slider::Slider() {
    AlsoHandle({UiEventKind::Drag, UiEventKind::InitializePotentialDrag, UiEventKind::Move});
}

void Slider::Enabled() {
    Super::Enabled();
    ShowValue();
}

float Slider::NormalizedValue() const {
    // Equal limits would divide by zero, so the share is 0 then.
    return maxValue_ == minValue_ ? 0 : Clamp01((value_ - minValue_) / (maxValue_ - minValue_));
}

void Slider::SetLimits(float least, float greatest) {
    minValue_ = least;
    maxValue_ = greatest;
    SetValue(value_);
    // Needed even if the value stayed the same, since its share may have changed: 5 is at 0.5
    // between 0 and 10, but at 0.25 between 0 and 20.
    ShowValue();
}

void Slider::SetValue(float value) {
    // NaN fails every comparison, so it would pass through the clamp and be stored.
    if (std::isnan(value)) return;
    if (wholeNumbers_) value = std::round(value);
    // The inner min and max put the limits in order, so a minimum above the maximum works too.
    value = std::min(std::max(value, std::min(minValue_, maxValue_)), std::max(minValue_, maxValue_));
    // Without a change there is no event, so a listener that sets the same value again doesn't
    // start a loop.
    if (value == value_) return;
    value_ = value;
    ShowValue();
    onValueChanged(value_);
}

void Slider::ShowValue() {
    SpanParent(fillRect_.Get(), direction_, 0, NormalizedValue());
    // The handle's anchors meet in one point along the axis, so it moves with the value without
    // being stretched.
    SpanParent(handleRect_.Get(), direction_, NormalizedValue(), NormalizedValue());
}

void Slider::FollowPointer(const UiEvent& event) {
    // The track is the parent of the handle, or of the fill if there is no handle. With neither,
    // the pointer has no effect on the value.
    const RectTransform* part = handleRect_ ? handleRect_.Get() : fillRect_.Get();
    const RectTransform* track = part ? RectOf(part->Owner()->Parent()) : nullptr;
    if (!track) return;
    const std::optional<Vec2> local = ScreenToLocalPoint(*track, event.position, event.PressCamera());
    const int axis = AxisOf(direction_);
    if (!local || track->Size()[axis] <= 0) return;
    const Rect rect = track->LocalRect();
    // On a track 200 wide whose left edge is at -100, a pointer at 50 with a grip of 10 gives (50
    // - 10 + 100) / 200 = 0.7.
    const float share =
        Clamp01(((*local)[axis] - grip_[axis] - (axis == 0 ? rect.x : rect.y)) / track->Size()[axis]);
    SetNormalizedValue(IsReversed(direction_) ? 1 - share : share);
}

void Slider::HandleEvent(UiEventKind kind, UiEvent& event) {
    if (kind == UiEventKind::InitializePotentialDrag) event.useDragThreshold = false;
    if (!IsInteractable()) return Super::HandleEvent(kind, event);
    if (kind == UiEventKind::PointerDown) {
        Super::HandleEvent(kind, event);
        grip_ = {0, 0};
        if (handleRect_ && ContainsScreenPoint(*handleRect_, event.position, event.PressCamera())) {
            // Taken off its middle, the handle doesn't jump.
            if (const auto local = ScreenToLocalPoint(*handleRect_, event.position, event.PressCamera()))
                grip_ = *local;
        } else {
            // A press beside the handle brings the value there at once, with no grip.
            FollowPointer(event);
        }
    } else if (kind == UiEventKind::Drag) {
        FollowPointer(event);
    } else if (kind == UiEventKind::Move) {
        // One move is a whole number or a tenth of the range: 0.1 between 0 and 1. In reversed
        // directions a positive move lowers the value.
        const float step = wholeNumbers_ ? 1 : (maxValue_ - minValue_) * 0.1f;
        const float way = event.move[AxisOf(direction_)] * (IsReversed(direction_) ? -1.0f : 1.0f);
        SetValue(value_ + step * way);
    } else {
        Super::HandleEvent(kind, event);
    }
}

// --- Scrollbar

void Scrollbar::Describe(TypeBuilder<Scrollbar>& type) {
    type.Fields<&Scrollbar::handleRect_>()
        .Fields<&Scrollbar::direction_, &Scrollbar::value_, &Scrollbar::size_>(fieldReadOnly);
}

Scrollbar::Scrollbar() {
    AlsoHandle({UiEventKind::Drag, UiEventKind::InitializePotentialDrag});
}

void Scrollbar::Enabled() {
    Super::Enabled();
    ShowValue();
}

void Scrollbar::SetValue(float value) {
    value = Clamp01(value);
    if (value == value_) return;
    value_ = value;
    ShowValue();
    onValueChanged(value_);
}

void Scrollbar::SetSize(float size) {
    if (size_ == Clamp01(size)) return;
    size_ = Clamp01(size);
    ShowValue();
}

void Scrollbar::ShowValue() {
    // The handle's start only has the room that its size leaves: value 0.5 with size 0.2 spans 0.4
    // to 0.6, value 1 spans 0.8 to 1.
    const float start = value_ * (1 - size_);
    SpanParent(handleRect_.Get(), direction_, start, start + size_);
}

void Scrollbar::FollowPointer(const UiEvent& event) {
    const RectTransform* track = handleRect_ ? RectOf(handleRect_->Owner()->Parent()) : nullptr;
    if (!track) return;
    const std::optional<Vec2> local = ScreenToLocalPoint(*track, event.position, event.PressCamera());
    const int axis = AxisOf(direction_);
    // A handle that fills the track has no room to move; leaving here also avoids a division by
    // zero.
    const float room = track->Size()[axis] * (1 - size_);
    if (!local || room <= 0) return;
    const Rect rect = track->LocalRect();
    // Half the handle is taken off because the grip counts from its middle. On a track of 200 from
    // -100, with size 0.2 and no grip, a pointer at 20 gives 20 + 100 - 20 = 100; of 160 units of
    // room that is 0.625.
    const float start =
        (*local)[axis] - grip_ - (axis == 0 ? rect.x : rect.y) - track->Size()[axis] * size_ / 2;
    SetValue(IsReversed(direction_) ? 1 - start / room : start / room);
}

void Scrollbar::HandleEvent(UiEventKind kind, UiEvent& event) {
    if (kind == UiEventKind::InitializePotentialDrag) event.useDragThreshold = false;
    if (!IsInteractable() || (kind != UiEventKind::PointerDown && kind != UiEventKind::Drag)) {
        return Super::HandleEvent(kind, event);
    }
    if (kind == UiEventKind::PointerDown) {
        // The base comes first to mark the press and select the object.
        Super::HandleEvent(kind, event);
        grip_ = 0;
        if (handleRect_ && ContainsScreenPoint(*handleRect_, event.position, event.PressCamera())) {
            const auto local = ScreenToLocalPoint(*handleRect_, event.position, event.PressCamera());
            const Rect rect = handleRect_->LocalRect();
            // Measured from the centre of the rectangle, wherever the pivot is: with x 0 and width
            // 40, a point at 30 gives 10.
            if (local)
                grip_ = AxisOf(direction_) == 0 ? local->x - rect.x - rect.width / 2
                                                : local->y - rect.y - rect.height / 2;
            // Taking the handle only notes the grip; the value waits for a drag.
            return;
        }
    }
    FollowPointer(event);
}

}  // namespace engine
