/*
 * Starts tweens on behalf of scripts: an operation finds the part it works on, sets a start value
 * if it has one, starts the engine's tween and hangs the script's function on its end. A target
 * without the needed part starts nothing, and then its function isn't called. No state is kept
 * between calls; DoKill, DoFlip and StopTweens reach running tweens through the target they were
 * started on. BindTweenHelper at the end decides which arguments a script may leave out.
 */
#include "ui/widgets/tween_helper.h"

#include "core/log.h"
#include "effects/base_effect.h"
#include "engine/gfx/camera.h"
#include "engine/script/binder.h"
#include "engine/ui/animate.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_rect.h"
#include "engine/ui/slider.h"
#include "engine/ui/text.h"
#include "ui/widgets/tween_ends.h"

using engine::Ease;
using engine::Graphic;
using engine::Image;
using engine::Loop;
using engine::RectTransform;
using engine::Text;
using engine::Transform;
using engine::Tween;
using namespace tween_ends;

namespace {

// Scripts may pass an object or one of its components; a component leads to its owner. Anything
// else gives null, which the callers check.
engine::SceneObject* ObjectOf(engine::Object* target) {
    const auto* component = engine::As<engine::Component>(target);
    return component ? component->Owner() : engine::As<engine::SceneObject>(target);
}

// The target itself, or that part of its object.
template <class T>
T* PartOf(engine::Object* target) {
    // The target comes first, so that of several such parts on one object the one that was passed
    // is used.
    if (T* part = engine::As<T>(target)) return part;
    const engine::SceneObject* object = ObjectOf(target);
    return object ? object->GetComponent<T>() : nullptr;
}

Transform* TransformOf(engine::Object* target) {
    const engine::SceneObject* object = ObjectOf(target);
    return object ? object->GetTransform() : nullptr;
}

// Does nothing for an object whose transform isn't a RectTransform. `call` runs before this
// returns, so the callers' lambdas may capture their arguments by reference; what outlives them is
// copied into the End.
template <class F>
void WithRect(engine::Object* trans, const F& call) {
    if (auto* rect = engine::As<RectTransform>(TransformOf(trans))) call(*rect);
}

void SetAlpha(Graphic& graphic, float alpha) {
    engine::Color color = graphic.GetColor();
    color.a = alpha;
    graphic.SetColor(color);
}

using Shake = Tween (*)(engine::Component&, float, const engine::Shaking&);
// A camera on the target's object is preferred to its transform. `loop` counts only for a
// transform; a camera ignores it.
void ShakeTarget(Shake shake, engine::Object* target, float duration, const engine::Shaking& shaking,
                 bool loop, std::function<void()> end) {
    if (auto* camera = PartOf<engine::Camera>(target)) {
        // Killing with completion can run the end of an earlier shake, and a script called there
        // may destroy the camera, so it is checked again before use.
        const engine::Ref<engine::Camera> kept = camera;
        Tween::Kill(camera, true);
        if (kept) shake(*camera, duration, shaking).OnComplete(std::move(end));
    } else if (Transform* transform = TransformOf(target)) {
        Tween tween = shake(*transform, duration, shaking);
        if (loop) tween.SetLoops(-1, Loop::Incremental);
        tween.OnComplete(std::move(end));
    }
}

// Axis 0 is horizontal and 1 vertical, as the two callers below pass them. The function is called
// without arguments.
void ScrollTo(engine::Object* trans, int axis, float endValue, float duration,
              const TweenHelper::Function& func) {
    auto* scroll = PartOf<engine::ScrollRect>(trans);
    if (scroll) engine::Scroll(*scroll, axis, endValue, duration).OnComplete(CallAlone(func));
}

}  // namespace

// --- Places

void TweenHelper::DoLocalMoveWithOffset(Object* target, float x, float y, float z, float duration,
                                        const Table& table, const Function& func) {
    // Relative: the offset is added to the local place. Any transform will do here, while the
    // three moves below want a RectTransform.
    if (Transform* at = TransformOf(target))
        engine::MoveLocalBy(*at, {x, y, z}, duration).OnComplete(CallMethod(table, func));
}

void TweenHelper::DoLocalMove(Object* trans, const Vec3& pos, float dt, const Table& table,
                              const Function& func) {
    // Also relative, whatever the name suggests: from (10, 0, 0) a pos of (5, 0, 0) leads to (15,
    // 0, 0). DoLocalMoveTo is the one that takes pos as the end. These three tell the script
    // func(table, transform), not just func(table).
    WithRect(trans, [&](RectTransform& rect) {
        engine::MoveLocalBy(rect, pos, dt).OnComplete(CallMethodWith(table, func, rect));
    });
}

void TweenHelper::DoLocalMoveByLinear(Object* trans, const Vec3& pos, float dt, const Table& table,
                                      const Function& func) {
    WithRect(trans, [&](RectTransform& rect) {
        engine::MoveLocalBy(rect, pos, dt)
            .SetEase(Ease::Linear)
            .OnComplete(CallMethodWith(table, func, rect));
    });
}

void TweenHelper::DoLocalMoveTo(Object* trans, const Vec3& pos, float dt, const Table& table,
                                const Function& func) {
    WithRect(trans, [&](RectTransform& rect) {
        engine::MoveLocal(rect, pos, dt).OnComplete(CallMethodWith(table, func, rect));
    });
}

void TweenHelper::DoMoveTo(Object* target, float x, float y, float z, float duration, const Table& table,
                           const Function& func) {
    // Both DoMoveTo forms end in DoPosition, so a change there reaches all three. The place is in
    // world space.
    DoPosition(target, {x, y, z}, duration, table, func);
}

void TweenHelper::DoMoveTo(Object* target, const Vec3& pos, float duration, const Table& table,
                           const Function& func) {
    DoPosition(target, pos, duration, table, func);
}

void TweenHelper::DoPosition(Object* target, const Vec3& end, float duration, const Table& table,
                             const Function& func) {
    if (Transform* at = TransformOf(target))
        engine::MoveWorld(*at, end, duration).OnComplete(CallMethod(table, func));
}

void TweenHelper::DoMoveToAndDestroy(Object* target, BaseEffect* effect, const Vec3& pos, float duration) {
    Transform* at = TransformOf(target);
    if (!at) return;
    // Without an effect this is a plain move; nothing is recycled and nobody is told.
    if (!effect) {
        engine::MoveWorld(*at, pos, duration);
        return;
    }
    // Once the effect has ended, its object is somebody else's.
    const PoolRef<BaseEffect> flying = effect;
    // MoveWorld would go on moving the object after the effect had given it up. Here each step
    // asks first whether the effect is still the one that was sent off, and the end recycles it
    // only under the same condition.
    engine::Tween::Values(at, at->Position(), pos, duration,
                          [flying, at = engine::Ref(at)](const Vec3& place) {
                              if (flying && flying->gameObject()) at->SetPosition(place);
                          })
        .OnComplete([flying] {
            if (flying) flying->RecycleMe();
        });
}

void TweenHelper::DoAnchoredPosition(Object* target, const Vec2& dest, float duration, const Table& lua,
                                     const Function& func) {
    WithRect(target, [&](RectTransform& rect) {
        engine::MoveAnchored(rect, dest, duration).OnComplete(CallMethod(lua, func));
    });
}

void TweenHelper::DoMaskSize(Object* trans, float x, float y, float xEnd, float yEnd, float dt,
                             const Table& lua, const Function& func) {
    WithRect(trans, [&](RectTransform& rect) {
        // The start size is set at once, so the tween runs from (x, y) to (xEnd, yEnd) whatever
        // the size was before. Unlike most ends here, this one calls the function even without a
        // table.
        rect.SetSizeDelta({x, y});
        engine::Resize(rect, {xEnd, yEnd}, dt).SetEase(Ease::OutCubic).OnComplete(CallFunction(lua, func));
    });
}

// --- Rotation and scale

void TweenHelper::DoRotate(Object* target, float x, float y, float z, float duration, const Table& table,
                           const Function& func) {
    // The three angles become one rotation, so an end with a full turn added is the same end. The
    // form with a Vec3 hands the angles themselves to the tween.
    if (Transform* at = TransformOf(target))
        engine::Turn(*at, engine::FromEuler({x, y, z}), duration).OnComplete(CallMethod(table, func));
}

void TweenHelper::DoRotate(Object* target, float x, float y, float z, float duration, const Table& table,
                           const Function& func, bool loop) {
    Transform* at = TransformOf(target);
    if (!at) return;
    // Linear, so that repeated turns join at an even speed; an eased one would slow down and speed
    // up at each seam.
    Tween tween = engine::Turn(*at, engine::FromEuler({x, y, z}), duration).SetEase(Ease::Linear);
    if (loop) tween.SetLoops(-1);
    tween.OnComplete(CallMethod(table, func));
}

void TweenHelper::DoRotate(Object* target, const Vec3& vec3, float duration, const Table& table,
                           const Function& func) {
    if (Transform* at = TransformOf(target))
        engine::TurnEuler(*at, vec3, duration).OnComplete(CallMethod(table, func));
}

void TweenHelper::DoScale(Object* target, float x, float y, float z, float duration, const Table& table,
                          const Function& func) {
    if (Transform* at = TransformOf(target))
        engine::Scale(*at, {x, y, z}, duration).OnComplete(CallMethod(table, func));
}

void TweenHelper::DoScale(Object* target, float end, float duration, const Table& table,
                          const Function& func) {
    // One value for all three axes.
    DoScale(target, end, end, end, duration, table, func);
}

// --- Shaking

void TweenHelper::DoShakePosition(Object* target, float duration, float strength, int vibrato,
                                  float randomNess, const Table& table, const Function& func) {
    // The same strength on each axis. The function gets no argument, yet it is called only if a
    // table was given too; the same holds for the rotations below.
    ShakeTarget(engine::ShakePosition, target, duration, {Vec3(strength), vibrato, randomNess}, false,
                CallBare(table, func));
}

void TweenHelper::DOShakeRotation(Object* target, float duration, float strength, int vibrato,
                                  float randomNess, const Table& table, const Function& func) {
    DOShakeRotation(target, duration, Vec3(strength), vibrato, randomNess, table, func, false);
}

void TweenHelper::DOShakeRotation(Object* target, float duration, const Vec3& strength, int vibrato,
                                  float randomNess, const Table& table, const Function& func, bool loop) {
    ShakeTarget(engine::ShakeRotation, target, duration, {strength, vibrato, randomNess}, loop,
                CallBare(table, func));
}

// --- Colours and values

void TweenHelper::DoColor(Object* target, Name type, float duration, float r, float g, float b, float a,
                          const Table& table, const Function& func) {
    // The target must itself be the component that `type` names; its object isn't searched, so a
    // scene object passed here changes nothing. The cast gives the branches a common type, which
    // Image* and Text* don't have by themselves.
    Graphic* graphic = type == "Image"  ? engine::As<Image>(target)
                       : type == "Text" ? static_cast<Graphic*>(engine::As<Text>(target))
                                        : nullptr;
    if (graphic) engine::ChangeColor(*graphic, {r, g, b, a}, duration).OnComplete(CallMethod(table, func));
}

void TweenHelper::DoFade(Object* target, Name type, float startVal, float endVal, float duration,
                         const Table& table, const Function& func) {
    Graphic* graphic = type == "Image"      ? engine::As<Image>(target)
                       : type == "Text"     ? static_cast<Graphic*>(engine::As<Text>(target))
                       : type == "RawImage" ? engine::As<engine::RawImage>(target)
                                            : nullptr;
    if (!graphic) return;
    // An image with a startVal of 0 or less keeps its present alpha and fades from there: at 0.6
    // with an endVal of 1 it goes from 0.6 to 1. A text or raw image jumps to startVal first, also
    // to 0.
    if (type != "Image" || startVal > 0) SetAlpha(*graphic, startVal);
    engine::Fade(*graphic, endVal, duration).OnComplete(CallMethod(table, func));
}

void TweenHelper::ImageDoFade(Image* image, float start, float end, float dt, const Table& table,
                              const Function& func) {
    if (!image) return;
    // Set in any case, also to 0, unlike the image in DoFade.
    SetAlpha(*image, start);
    engine::Fade(*image, end, dt).OnComplete(CallMethod(table, func));
}

void TweenHelper::TextDoFade(Text* text, float start, float end, float dt, const Table& lua,
                             const Function& func) {
    if (!text) return;
    // An earlier tween on this text would go on writing to it beside the new one. Kill goes by the
    // target, not by the kind of tween, and it comes first so that the start alpha has the last
    // word.
    Tween::Kill(text);
    SetAlpha(*text, start);
    engine::Fade(*text, end, dt).OnComplete(CallFunction(lua, func));
}

void TweenHelper::DOFadeTo(Object* trans, float alpha, float duration, const Table& table,
                           const Function& func) {
    // Fades the whole group with one alpha. The script gets the transform of the group that was
    // found, which needn't be the very thing it passed.
    if (auto* group = PartOf<engine::CanvasGroup>(trans))
        engine::Fade(*group, alpha, duration).OnComplete(CallMethodWith(table, func, *group->GetTransform()));
}

void TweenHelper::ImageColorChange(Image* image, float r, float g, float b, float dt, const Table& table,
                                   const Function& func) {
    // The end colour has alpha 1, so a half-transparent image becomes opaque on the way.
    // RawImageColorChange does the same.
    if (image) engine::ChangeColor(*image, {r, g, b, 1}, dt).OnComplete(CallMethod(table, func));
}

void TweenHelper::RawImageColorChange(engine::RawImage* rimage, float r, float g, float b, float dt,
                                      const Table& table, const Function& func) {
    if (rimage) engine::ChangeColor(*rimage, {r, g, b, 1}, dt).OnComplete(CallMethod(table, func));
}

void TweenHelper::DoImageFillAmount(Image* target, float endVal, float startVal, float duration,
                                    const Table& table, const Function& func) {
    if (!target) return;
    // The old fill must stop before the start value is set, or it could overwrite it. Mind the
    // arguments: the end comes before the start.
    Tween::Kill(target);
    target->SetFillAmount(startVal);
    engine::Fill(*target, endVal, duration).OnComplete(CallMethod(table, func));
}

void TweenHelper::ImageFillAmountChange(Object* trans, float end, float dt, float start, const Table& table,
                                        const Function& func) {
    auto* image = PartOf<Image>(trans);
    if (!image) return;
    Tween::Kill(image);
    // A start of -1 means from where the image stands: filled to 0.4 with an end of 1, it runs
    // from 0.4 to 1. Any other start is set first.
    if (start != -1) image->SetFillAmount(start);
    engine::Fill(*image, end, dt).SetEase(Ease::Linear).OnComplete(CallMethod(table, func));
}

void TweenHelper::DoSliderValueTo(Object* trans, float numT, float duration, const Table& table,
                                  const Function& func) {
    if (auto* slider = PartOf<engine::Slider>(trans))
        engine::Slide(*slider, numT, duration).SetEase(Ease::Linear).OnComplete(CallMethod(table, func));
}

void TweenHelper::DOVerticalNormalizedPos(Object* trans, float endValue, float duration,
                                          const Function& func) {
    ScrollTo(trans, 1, endValue, duration, func);
}

void TweenHelper::DOHorizontalNormalizedPos(Object* trans, float endValue, float duration,
                                            const Function& func) {
    ScrollTo(trans, 0, endValue, duration, func);
}

// --- Texts

void TweenHelper::DoText(Text* target, Name text, float duration, bool isRichText, const Table& table,
                         const Function& func) {
    if (target)
        engine::TypeOut(*target, text, duration, isRichText)
            .SetEase(Ease::Linear)
            .OnComplete(CallMethod(table, func));
}

void TweenHelper::TypewriterForText(Text* text, Name content, float time) {
    // A missing text is logged here, while DoText passes over it in silence.
    if (!text) {
        LogMgr::LogError(" TyperForText function : text is null");
        return;
    }
    engine::TypeOut(*text, content, time);
}

// --- Delays, and what runs already

void TweenHelper::DoDelay(Object* trans, float dt, const Table& lua, const Function& func) {
    Transform* at = TransformOf(trans);
    if (!at) return;
    // A tween used as a timer: after the delay its setter runs and the end calls the script. The
    // setter puts the local z to 0, and it reads x and y at that moment, so an object moved
    // meanwhile isn't pulled back. As the tween belongs to the transform, DoKill with "Transform"
    // and StopTweens with type 1 also take the delay away.
    Tween::Start(at, 0, nullptr,
                 [at](float) {
                     const Vec3& place = at->LocalPosition();
                     at->SetLocalPosition({place.x, place.y, 0});
                 })
        .SetDelay(dt)
        .SetUiTime(engine::RectOf(at->Owner()))  // as the window's other tweens
        .OnComplete(CallMethod(lua, func));
}

void TweenHelper::DoKill(Object* target, Name type, bool complete) {
    // The target must be of the named kind itself; another kind, or a name TakenAs doesn't know,
    // leaves everything running.
    if (Object* known = TakenAs(target, type)) Tween::Kill(known, complete);
}

void TweenHelper::DoFlip(Object* target, Name type) {
    // Turns round each tween found for this target, whichever operation started it.
    if (Object* known = TakenAs(target, type)) Tween::ForEach(known, [](Tween& tween) { tween.Reverse(); });
}

void TweenHelper::StopTweens(Object* target, int type, bool isComplete, const Table& lua,
                             const Function& func) {
    Transform* at = TransformOf(target);
    if (!at) return;
    // The type picks the component whose tweens stop: 1 the transform, 2 the canvas group, 3 the
    // slider, 4 the image. Tweens on the object's other components run on.
    Object* stopped = type == 1   ? at
                      : type == 2 ? static_cast<Object*>(at->GetComponent<engine::CanvasGroup>())
                      : type == 3 ? static_cast<Object*>(at->GetComponent<engine::Slider>())
                      : type == 4 ? static_cast<Object*>(at->GetComponent<Image>())
                                  : nullptr;
    // Only a missing canvas group ends the call without telling the script. For a missing slider
    // or image, or an unknown type, nothing is stopped but the function is still called.
    if (type == 2 && !stopped) return;
    if (stopped) Tween::Kill(stopped, isComplete);
    // Called right here, not at the end of a tween, and after the kill, so a tween the script
    // starts in it isn't stopped by this call.
    func.Call(lua);
}

namespace {

// Whoever needn't hear of the end leaves out the last two arguments.
template <auto... methods>
void BindTelling(engine::script::ClassBuilder<TweenHelper>& shown) {
    (shown.Method<methods>(TweenHelper::Table(), TweenHelper::Function()), ...);
}

}  // namespace

void BindTweenHelper(engine::script::Binder& binder) {
    using T = TweenHelper;
    using engine::Vec3;
    using engine::script::Overload;
    using Object = engine::Object*;
    using Table = const T::Table&;
    using Func = const T::Function&;
    auto shown = binder.Class<T>("TweenHelper");
    // These names have several forms, so Overload must say which one is meant. BindTelling
    // supplies an empty table and function for the last two arguments, so only forms that end in
    // those two may stand in its lists.
    BindTelling<Overload<Object, float, float, float, float, Table, Func>(&T::DoMoveTo),
                Overload<Object, const Vec3&, float, Table, Func>(&T::DoMoveTo),
                Overload<Object, float, float, float, float, Table, Func>(&T::DoRotate),
                Overload<Object, const Vec3&, float, Table, Func>(&T::DoRotate),
                Overload<Object, float, float, float, float, Table, Func>(&T::DoScale),
                Overload<Object, float, float, Table, Func>(&T::DoScale),
                Overload<Object, float, float, int, float, Table, Func>(&T::DOShakeRotation)>(shown);
    BindTelling<&T::DoLocalMoveWithOffset, &T::DoLocalMove, &T::DoLocalMoveByLinear, &T::DoLocalMoveTo,
                &T::DoPosition, &T::DoAnchoredPosition, &T::DoMaskSize, &T::ImageDoFade, &T::DoShakePosition,
                &T::DoColor, &T::DoFade, &T::TextDoFade, &T::DOFadeTo, &T::ImageColorChange,
                &T::RawImageColorChange, &T::DoImageFillAmount, &T::ImageFillAmountChange,
                &T::DoSliderValueTo, &T::DoText, &T::DoDelay, &T::StopTweens>(shown);
    // These don't end in a table and a function: two have `loop` behind them and the others take
    // neither, so a script gives all their arguments. The scrolling ones can leave out just the
    // function.
    shown
        .Methods<Overload<Object, float, float, float, float, Table, Func, bool>(&T::DoRotate),
                 Overload<Object, float, const Vec3&, int, float, Table, Func, bool>(&T::DOShakeRotation),
                 &T::DoMoveToAndDestroy, &T::TypewriterForText, &T::DoKill, &T::DoFlip>()
        .Method<&T::DOVerticalNormalizedPos>(T::Function())
        .Method<&T::DOHorizontalNormalizedPos>(T::Function())
        .TakesNil();
}
