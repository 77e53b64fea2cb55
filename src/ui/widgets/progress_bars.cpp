/*
 * Holds two kinds of bars. AnchorSlider shifts one edge of a rectangle and runs its own animation
 * in Update. ProgressBar changes how far an image is filled, at once or by a tween, and its Update
 * compares the filling with that of the last frame to carry the light along, whoever changed it.
 */
#include "ui/widgets/progress_bars.h"

#include <cmath>

#include "core/log.h"
#include "engine/base/time.h"
#include "engine/script/binder.h"
#include "engine/tween/tween.h"

using engine::Image;
using engine::RectOf;
using engine::RectTransform;
using engine::Vec2;

void AnchorSlider::Describe(engine::TypeBuilder<AnchorSlider>& type) {
    type.Fields<&AnchorSlider::slider, &AnchorSlider::bg, &AnchorSlider::sliderType>();
}

void AnchorSlider::SetPercent(float toPercent, float duration) {
    const RectTransform *rect = RectOf(slider.Get()), *back = RectOf(bg.Get());
    if (!rect) return LogMgr::LogAlert("AnchorSlider: slider is null");
    if (!back) return LogMgr::LogAlert("AnchorSlider: bg is null");
    const float share = engine::Clamp01(toPercent);
    const float full = back->Size().x;
    const bool isLeft = sliderType == SliderType::Left;
    const Vec2 now = isLeft ? rect->OffsetMin() : rect->OffsetMax();
    // The offset is how far the edge is drawn in from the full width: a share of 0.25 on 200 gives
    // -150 for the right edge and 150 for the left.
    targetValue = {(isLeft ? 1 - share : share - 1) * full, now.y};
    // Also ends a move that is still running. Update divides by durationTime, which holds because
    // only a positive duration sets this.
    isMove = duration > 0;
    if (!isMove) return SetEdge(targetValue);
    beginValue = now;
    animationTime = 0;
    durationTime = duration;
}

void AnchorSlider::SetEdge(const Vec2& offset) {
    RectTransform* rect = RectOf(slider.Get());
    if (!rect) return;
    sliderType == SliderType::Left ? rect->SetOffsetMin(offset) : rect->SetOffsetMax(offset);
}

void AnchorSlider::Update() {
    if (!isMove) return;
    animationTime += engine::Time::Delta();
    const Vec2 now = glm::mix(beginValue, targetValue, engine::Clamp01(animationTime / durationTime));
    SetEdge(now);
    if (!engine::SameVector(engine::Vec3(now, 0), engine::Vec3(targetValue, 0))) return;
    SetEdge(targetValue);
    isMove = false;
    beginValue = targetValue = {0, 0};
    animationTime = 0;
}

void ProgressBar::Describe(engine::TypeBuilder<ProgressBar>& type) {
    using T = ProgressBar;
    type.Fields<&T::bar1, &T::bar2, &T::text, &T::barLight1, &T::barLight2>();
}

void ProgressBar::ProgressMoveTo(float value, float dt, bool layer) {
    Image* bar = (layer ? bar2 : bar1).Get();
    if (!bar) return;
    // An earlier tween on the same bar has to go first, or both would write the filling in turn.
    engine::Tween::Kill(bar);
    engine::Tween::To(
        bar, [bar] { return bar->FillAmount(); }, [bar](float amount) { bar->SetFillAmount(amount); }, value,
        dt);
}

void ProgressBar::ProgressSetTo(float value, bool layer) {
    Image* bar = (layer ? bar2 : bar1).Get();
    if (!bar) return;
    engine::Tween::Kill(bar);
    bar->SetFillAmount(value);
}

void ProgressBar::SetProgressText(const std::string& shown) {
    if (text) text->SetText(shown);
}

void ProgressBar::Update() {
    FollowFill(bar1.Get(), barLight1.Get(), lastFillAmount1);
    FollowFill(bar2.Get(), barLight2.Get(), lastFillAmount2);
}

// Shifts the light by the change in filling, not to a fixed place: on a bar 300 wide, going from
// 0.2 to 0.5 moves it by 90. As the remembered amount starts at 0, the light must first be placed
// where an empty bar ends.
void ProgressBar::FollowFill(const Image* bar, const Image* light, float& lastFillAmount) {
    if (!bar || !light || bar->FillAmount() == lastFillAmount) return;
    const float way = RectOf(bar->Owner())->Size().x * (bar->FillAmount() - lastFillAmount);
    // Remembered for other fill methods, too, so that a later change to Horizontal does not make
    // the light jump by all that was missed.
    lastFillAmount = bar->FillAmount();
    if (bar->GetFillMethod() != Image::FillMethod::Horizontal) return;
    engine::Transform* transform = light->GetTransform();
    const bool fromLeft = bar->FillOrigin() == 0;
    transform->SetLocalPosition(transform->LocalPosition() + engine::Vec3(fromLeft ? way : -way, 0, 0));
}

void BindProgressBars(engine::script::Binder& binder) {
    binder.Class<AnchorSlider>().Methods<&AnchorSlider::SetPercent>();
    using Bar = ProgressBar;
    binder.Class<Bar>().Methods<&Bar::ProgressMoveTo, &Bar::ProgressSetTo, &Bar::SetProgressText>();
}
