/*
 * Drives two animations by the UI clock, each with elapsedTime below 0 as its idle mark.
 * WindowFrameAnimator decides in Enabled whether a frame comes in at all, by two static maps that
 * its instances share under the frame's name; Disabled must therefore run for each frame that was
 * counted. UIRotationHelper keeps the angle at which a turn began and works out each step from it,
 * so errors do not add up within one turn.
 */
#include "ui/widgets/window_frame_animator.h"

#include "core/log.h"
#include "engine/base/time.h"
#include "engine/script/binder.h"
#include "engine/ui/canvas.h"

using engine::Time;
using Mode = WindowFrameAnimationMode;

void WindowFrameAnimation::Describe(engine::TypeBuilder<WindowFrameAnimation>& type) {
    using T = WindowFrameAnimation;
    type.Fields<&T::mode, &T::name, &T::moveOffset, &T::animationCurve, &T::duration, &T::angleOffset>();
}

// --- Frames

void WindowFrameAnimator::Describe(engine::TypeBuilder<WindowFrameAnimator>& type) {
    using T = WindowFrameAnimator;
    type.Fields<&T::frameName, &T::finalAnchoredPosition, &T::mode, &T::moveOffset, &T::animationCurve,
                &T::duration, &T::animationTemplate, &T::playOnEnable, &T::delayTime>();
}

void WindowFrameAnimator::Created() {
    canvasGroup = GetComponent<engine::CanvasGroup>();
    rectTransform = engine::RectOf(Owner());
    // A final place of (0, 0) counts as not set. It is read here, before PlaceAtStart moves the
    // element away from it.
    if (rectTransform && finalAnchoredPosition == engine::Vec2(0))
        finalAnchoredPosition = rectTransform->AnchoredPosition();
}

void WindowFrameAnimator::Enabled() {
    constexpr float stillSeen = 0.5f;  // seconds after the last one of that name has gone
    if (frameName.empty() || !playOnEnable) return;
    // Counted before the checks that follow, so that Disabled can take the frame off again even if
    // it did not animate.
    if (showingFrames[frameName]++ > 0) return;
    const auto gone = hidingFrames.find(frameName);
    // If the last one went at 10.0, a frame enabled at 10.3 stays as it is, and one at 10.5 comes
    // in anew.
    if (gone != hidingFrames.end() && gone->second > 0 && Time::UiNow() < gone->second + stillSeen) return;
    PlaceAtStart();
    elapsedTime = 0;
    if (animationTemplate) {
        mode = animationTemplate->mode;
        moveOffset = animationTemplate->moveOffset;
        animationCurve = animationTemplate->animationCurve;
        duration = animationTemplate->duration;
    }
    if (Fades()) SetAlpha(0);  // not only from its first step on
}

void WindowFrameAnimator::Update() {
    if (elapsedTime < 0) return;
    elapsedTime += Time::UiDelta();
    const float time = elapsedTime - delayTime;
    // During the delay the frame waits as it was placed, still transparent if it fades.
    if (time < 0) return;
    // A duration of 0 ends here, before the division below.
    if (time >= duration) {
        ResetPosition();
        SetAlpha(1);
        elapsedTime = -1;
        return;
    }
    const float share = time / duration;
    // With a final x of 100, an offset of -40 and a curve value of 0.25, x is 100 + 0.75 * -40 =
    // 70.
    if (Moves())
        rectTransform->SetAnchoredPosition(finalAnchoredPosition +
                                           (1 - animationCurve.Evaluate(share)) * moveOffset);
    if (Fades()) SetAlpha(share);
}

void WindowFrameAnimator::Disabled() {
    if (frameName.empty()) return;
    int32_t& showing = showingFrames[frameName];
    showing = std::max(showing - 1, 0);
    hidingFrames[frameName] = static_cast<float>(Time::UiNow());
    ResetPosition();
    // A fade that is cut short would leave the frame half transparent; an idle one keeps the alpha
    // that it has.
    if (elapsedTime >= 0) SetAlpha(1);
    elapsedTime = -1;
}

// Plays whatever the shared counts say, with the values that the fields hold now; the template is
// not copied here.
void WindowFrameAnimator::Preview() {
    if (!rectTransform) return;
    PlaceAtStart();
    if (Fades()) SetAlpha(0);
    elapsedTime = 0;
}

void WindowFrameAnimator::ResetPosition() {
    if (rectTransform) rectTransform->SetAnchoredPosition(finalAnchoredPosition);
}

bool WindowFrameAnimator::Moves() const {
    return mode == Mode::MoveIn || mode == Mode::MoveFadeIn;
}

bool WindowFrameAnimator::Fades() const {
    return mode == Mode::FadeIn || mode == Mode::MoveFadeIn;
}

void WindowFrameAnimator::PlaceAtStart() {
    rectTransform->SetAnchoredPosition(Moves() ? finalAnchoredPosition + moveOffset : finalAnchoredPosition);
}

void WindowFrameAnimator::SetAlpha(float alpha) {
    if (canvasGroup) canvasGroup->SetAlpha(alpha);
}

// --- Rotations

void UIRotationHelper::Describe(engine::TypeBuilder<UIRotationHelper>& type) {
    using T = UIRotationHelper;
    type.Fields<&T::rotationCurve, &T::angleOffset, &T::duration, &T::animationList, &T::delayTime,
                &T::playOnEnable>();
}

void UIRotationHelper::Preview() {
    if (elapsedTime >= 0) return;
    elapsedTime = 0;
    // Taken anew for each turn, so turns add up: two full ones with an angleOffset of 90 make 180.
    originalAngle = GetTransform()->LocalEuler();
}

void UIRotationHelper::PlayAnim(const std::string& name) {
    if (elapsedTime >= 0) {
        LogMgr::LogWarningFormat(
            "UIRotationHelperWarn:动画{0}播放失败，因为上一个旋转动画没有播完，不能播放下一个动画！", name);
        return;
    }
    // The first entry of that name counts. If there is none, the turn still starts, with the angle
    // and duration set before; the curve is the component's own in either case.
    for (const auto& animation : animationList) {
        if (!animation || animation->name != name) continue;
        angleOffset = animation->angleOffset;
        duration = animation->duration;
        break;
    }
    Preview();
}

// An original z of 10, an angleOffset of 90 and a share of 0.5 give 55.
void UIRotationHelper::Apply(float share) {
    rotate = originalAngle + engine::Vec3(0, 0, share * angleOffset);
    GetTransform()->SetLocalEuler(rotate);
}

void UIRotationHelper::Enabled() {
    if (playOnEnable) Preview();
}

void UIRotationHelper::Update() {
    if (elapsedTime < 0) return;
    const float time = elapsedTime - delayTime;
    if (time > duration) {
        elapsedTime = -1;
        Apply(1);
        return;
    }
    // Here time is above 0 and not above duration, so duration cannot be 0. A curve that
    // overshoots is held at the full turn.
    if (time > 0) Apply(std::min(rotationCurve.Evaluate(time / duration), 1.0f));
    elapsedTime += Time::UiDelta();
}

void UIRotationHelper::Disabled() {
    elapsedTime = -1;
    Apply(1);
}

void BindWindowFrames(engine::script::Binder& binder) {
    using T = WindowFrameAnimator;
    binder.Class<T>()
        .Methods<&T::Preview, &T::SetDelayTime, &T::ResetPosition>()
        .Fields<&T::showingFrames, &T::hidingFrames>();
    binder.Class<UIRotationHelper>().Methods<&UIRotationHelper::Preview, &UIRotationHelper::PlayAnim>();
}
