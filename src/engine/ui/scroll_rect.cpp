/*
 * Moves the content by its anchored position and reports where it stands. HandleEvent and the bars
 * move it at once; LateUpdate takes the speed from a running drag or, without one, lets Glide move
 * it on or back, then sets the bars and raises onValueChanged if the position differs from the
 * last one reported. SpanAlong measures view and content in the view's space, and from that come
 * Overshoot, the normalized position and the size of the bars. velocity_ links the two phases: a
 * drag leaves it behind and Glide uses it up.
 */
#include "engine/ui/scroll_rect.h"

#include <algorithm>
#include <cmath>

#include "engine/base/time.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/screen_points.h"

namespace engine {

namespace {

constexpr float slowest = 1;  // units a second; below it the content rests

// Pulled further, it gives way less and less.
float RubberBand(float overshoot, float viewSize) {
    // An overshoot of 100 in a view of 500 becomes about 50, and none reaches the size of the
    // view. That size must be above zero.
    return (1 - 1 / (std::fabs(overshoot) * 0.55f / viewSize + 1)) * viewSize *
           (overshoot < 0 ? -1.0f : 1.0f);
}

// Towards the target like a critically damped spring that needs about `seconds`.
float Spring(float from, float to, float& velocity, float seconds, float step) {
    const float omega = 2 / std::max(seconds, 0.0001f), x = omega * step;
    // Close to exp(-x): a spring of 0.1 seconds and a step of 0.02 make x 0.4 and the decay 0.67.
    // From rest, an offset of 100 shrinks to about 94 in that step.
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    const float offset = from - to, pull = (velocity + omega * offset) * step;
    velocity = (velocity - omega * pull) * decay;
    return to + (offset + pull) * decay;
}

}  // namespace

void ScrollRect::Describe(TypeBuilder<ScrollRect>& type) {
    type.Fields<&ScrollRect::content, &ScrollRect::viewport, &ScrollRect::horizontalScrollbar,
                &ScrollRect::verticalScrollbar, &ScrollRect::horizontal, &ScrollRect::vertical,
                &ScrollRect::movementType, &ScrollRect::elasticity, &ScrollRect::inertia,
                &ScrollRect::decelerationRate, &ScrollRect::scrollSensitivity>();
}

ScrollRect::ScrollRect()
    : UiEventHandler({UiEventKind::InitializePotentialDrag, UiEventKind::BeginDrag, UiEventKind::Drag,
                      UiEventKind::EndDrag, UiEventKind::Scroll}) {}

RectTransform* ScrollRect::View() const {
    return viewport ? viewport.Get() : RectOf(Owner());
}

void ScrollRect::Enabled() {
    if (horizontalScrollbar) horizontalScrollbar->onValueChanged.Add(this, &ScrollRect::HorizontalBarMoved);
    if (verticalScrollbar) verticalScrollbar->onValueChanged.Add(this, &ScrollRect::VerticalBarMoved);
}

void ScrollRect::Disabled() {
    if (horizontalScrollbar)
        horizontalScrollbar->onValueChanged.Remove(this, &ScrollRect::HorizontalBarMoved);
    if (verticalScrollbar) verticalScrollbar->onValueChanged.Remove(this, &ScrollRect::VerticalBarMoved);
    // HandleEvent ignores an EndDrag while this is disabled, so a drag left open here would keep
    // Glide from running later.
    isDragging_ = false;
    velocity_ = {0, 0};
}

ScrollRect::Span ScrollRect::SpanAlong(int axis) const {
    const RectTransform* view = View();
    const Rect rect = view->LocalRect();
    Span span{axis == 0 ? rect.x : rect.y, axis == 0 ? rect.Right() : rect.Top(), 0, 0};
    if (!content) return span;
    // An inverted range, so the first corner sets both ends.
    span.contentLow = std::numeric_limits<float>::max();
    span.contentHigh = -span.contentLow;
    for (const Vec3& corner : content->WorldCorners()) {
        const float at = view->PointToLocal(corner)[axis];
        span.contentLow = std::min(span.contentLow, at);
        span.contentHigh = std::max(span.contentHigh, at);
    }
    return span;
}

float ScrollRect::Overshoot(int axis, float delta) const {
    const Span span = SpanAlong(axis);
    const float low = span.contentLow + delta, high = span.contentHigh + delta;
    // A content smaller than the view stands at the left or at the top.
    const float spare = std::max(0.0f, (span.viewHigh - span.viewLow) - (high - low));
    // With a view of 0 to 100 and a content of 60, the spare 40 narrows the view to 0 to 60
    // across, or to 40 to 100 upwards.
    const float viewLow = axis == 0 ? span.viewLow : span.viewLow + spare;
    const float viewHigh = axis == 0 ? span.viewHigh - spare : span.viewHigh;
    // Positive for a gap at the low edge, negative for one at the high edge; taken off the delta,
    // it puts the content right at the edge.
    if (low > viewLow + 0.001f) return low - viewLow;
    if (high < viewHigh - 0.001f) return high - viewHigh;
    return 0;
}

void ScrollRect::MoveContent(int axis, float delta) {
    Vec2 place = content->AnchoredPosition();
    place[axis] += delta;
    content->SetAnchoredPosition(place);
}

float ScrollRect::NormalizedPosition(int axis) const {
    const Span span = SpanAlong(axis);
    // A view of 0 to 100 and a content of -50 to 250 hide 200 and stand 50 past the low edge, so
    // the position is 0.25.
    const float hidden = (span.contentHigh - span.contentLow) - (span.viewHigh - span.viewLow);
    const float past = span.viewLow - span.contentLow;
    constexpr float inexact = 0.001f;  // places come from the world; who asks compares with 0 and 1
    if (hidden <= inexact) return past > inexact ? 1 : 0;
    if (std::fabs(past) < inexact) return 0;
    return std::fabs(past - hidden) < inexact ? 1 : past / hidden;
}

void ScrollRect::SetNormalizedPosition(const Vec2& position) {
    SetNormalizedPosition(0, position.x);
    SetNormalizedPosition(1, position.y);
}

void ScrollRect::SetNormalizedPosition(int axis, float position) {
    if (!content || !std::isfinite(position)) return;
    const Span span = SpanAlong(axis);
    const float hidden = (span.contentHigh - span.contentLow) - (span.viewHigh - span.viewLow);
    const float delta = span.viewLow - position * hidden - span.contentLow;
    // Returns before the speed is cleared, so a bar that repeats the current position doesn't stop
    // a glide.
    if (hidden <= 0.001f || std::fabs(delta) < 0.01f) return;
    velocity_[axis] = 0;
    MoveContent(axis, delta);
}

void ScrollRect::PinContent(int axis) {
    const auto edge = static_cast<float>(axis);
    Vec2 least = content->AnchorMin(), greatest = content->AnchorMax(), pivot = content->Pivot();
    least[axis] = greatest[axis] = pivot[axis] = edge;
    // Read before the anchors change and set again afterwards, so the content keeps its size along
    // the axis.
    const Vec2 size = content->Size();
    content->SetAnchors(least, greatest);
    content->SetPivot(pivot);
    content->SetSize(axis, size[axis]);
    SetContentOffset(axis, 0);
}

float ScrollRect::ContentOffset(int axis) const {
    const float place = content->AnchoredPosition()[axis];
    // Scrolled on by 120, the content stands at -120 across but at 120 upwards.
    return axis == 0 ? -place : place;
}

void ScrollRect::SetContentOffset(int axis, float offset) {
    const float way = (offset - ContentOffset(axis)) * (axis == 0 ? -1.0f : 1.0f);
    if (way == 0 || !std::isfinite(way)) return;
    MoveContent(axis, way);
    // Both places a drag reckons with move along: without the first the next Drag would pull the
    // content back, without the second LateUpdate would take the jump for speed.
    contentStart_[axis] += way;
    if (isDragging_) lastContent_[axis] += way;
}

void ScrollRect::HandleEvent(UiEventKind kind, UiEvent& event) {
    if (!content || !IsActiveAndEnabled()) return;  // code passes events on as well
    switch (kind) {
        case UiEventKind::InitializePotentialDrag:
            velocity_ = {0, 0};
            break;
        case UiEventKind::BeginDrag: {
            const auto start = ScreenToLocalPoint(*View(), event.position, event.PressCamera());
            if (!start) return;
            dragStart_ = *start;
            contentStart_ = lastContent_ = content->AnchoredPosition();
            isDragging_ = true;
            break;
        }
        case UiEventKind::Drag:
            Drag(event);
            break;
        case UiEventKind::EndDrag:
            // velocity_ stays, so Glide carries on with the speed of the drag.
            isDragging_ = false;
            break;
        case UiEventKind::Scroll:
            Wheel(event);
            break;
        default:
            break;
    }
}

void ScrollRect::Drag(const UiEvent& event) {
    const auto now = ScreenToLocalPoint(*View(), event.position, event.PressCamera());
    if (!isDragging_ || !now) return;
    for (int axis = 0; axis < 2; ++axis) {
        if (!Moves(axis)) continue;
        // Counted from the start of the drag, not from the last event, so the content finds the
        // pointer again after being held at an edge. Started at 0 and pulled by 30, with the
        // content at 20, it moves 10.
        float delta =
            contentStart_[axis] + (*now)[axis] - dragStart_[axis] - content->AnchoredPosition()[axis];
        if (movementType != MovementType::Unrestricted) {
            if (const float over = Overshoot(axis, delta); over != 0) {
                delta -= over;
                if (movementType == MovementType::Elastic)
                    delta += RubberBand(over, std::max(View()->Size()[axis], 1.0f));
            }
        }
        MoveContent(axis, delta);
    }
}

void ScrollRect::Wheel(const UiEvent& event) {
    Vec2 way = -event.scroll;
    if (!vertical)
        way = {way.x != 0 ? way.x : way.y, 0};  // a view that moves sideways only takes a plain wheel too
    for (int axis = 0; axis < 2; ++axis) {
        if (!Moves(axis) || way[axis] == 0) continue;
        float delta = way[axis] * scrollSensitivity;
        // With 12 left to the edge and a step of 30, the overshoot of 18 is taken off. Elastic
        // content stops there too.
        if (movementType != MovementType::Unrestricted) delta -= Overshoot(axis, delta);
        MoveContent(axis, delta);
    }
}

void ScrollRect::Glide(int axis, float seconds) {
    const float over = movementType == MovementType::Unrestricted ? 0 : Overshoot(axis, 0);
    if (over != 0 && movementType == MovementType::Elastic) {
        const float place = content->AnchoredPosition()[axis];
        const float next = Spring(place, place - over, velocity_[axis], elasticity, seconds);
        if (std::fabs(next - (place - over)) < 0.1f && std::fabs(velocity_[axis]) < slowest) {
            velocity_[axis] = 0;
            return MoveContent(axis, -over);
        }
        return MoveContent(axis, next - place);
    }
    if (over != 0) return MoveContent(axis, -over);
    if (!inertia) velocity_[axis] = 0;
    if (velocity_[axis] == 0) return;
    // The power makes the loss independent of the frame rate: at 0.135, a speed of 1000 falls to
    // about 367 in half a second, in however many steps.
    velocity_[axis] *= std::pow(decelerationRate, seconds);
    if (std::fabs(velocity_[axis]) < slowest) velocity_[axis] = 0;
    MoveContent(axis, velocity_[axis] * seconds);
    if (movementType == MovementType::Clamped) MoveContent(axis, -Overshoot(axis, 0));
}

void ScrollRect::LateUpdate() {
    if (!content) return;
    const float seconds = Time::UnscaledDelta();
    if (isDragging_) {
        if (inertia && seconds > 0) {
            const Vec2 speed = (content->AnchoredPosition() - lastContent_) / seconds;
            // A frame of 0.02 seconds takes over a fifth of the new speed, which evens out jerks;
            // a pointer held still lets the speed fade before the release.
            velocity_ = glm::mix(velocity_, speed, Clamp01(seconds * 10));
        }
    } else {
        for (int axis = 0; axis < 2; ++axis) {
            if (Moves(axis)) Glide(axis, seconds);
        }
    }
    UpdateBars();
    lastContent_ = content->AnchoredPosition();
    const Vec2 position = NormalizedPosition();
    if (position == lastPosition_) return;
    lastPosition_ = position;
    onValueChanged(position);
}

void ScrollRect::UpdateBars() {
    if (!horizontalScrollbar && !verticalScrollbar) return;
    // SetValue may report back through BarMoved, which would then move the content to the bar's
    // value.
    updatingBars_ = true;
    for (int axis = 0; axis < 2; ++axis) {
        Scrollbar* bar = (axis == 0 ? horizontalScrollbar : verticalScrollbar).Get();
        if (!bar) continue;
        const Span span = SpanAlong(axis);
        const float whole = span.contentHigh - span.contentLow;
        // A view of 500 on a content of 2000 gives 0.25, and 0.2 while the content is pulled 100
        // off the edge.
        bar->SetSize(
            whole > 0 ? Clamp01((span.viewHigh - span.viewLow - std::fabs(Overshoot(axis, 0))) / whole) : 1);
        bar->SetValue(NormalizedPosition(axis));
    }
    updatingBars_ = false;
}

void ScrollRect::BarMoved(int axis, float value) {
    if (!updatingBars_) SetNormalizedPosition(axis, value);
}

}  // namespace engine
