/*
 * Builds ready-made tweens for transforms, graphics, sliders and texts on top of Tween::Start and
 * Tween::To. Change serves what has a getter and a setter: it reads the start value when the tween
 * begins and then overwrites the property at each update. MoveLocalBy and the shakes add just the
 * difference to their previous step, so they can run along with other motions. Targets with a
 * RectTransform get UI time, except in Fill and Slide. The returned handle lets callers go on to
 * set ease, delay or loops.
 */
#include "engine/ui/animate.h"

#include <cmath>
#include <random>
#include <string>

#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_rect.h"
#include "engine/ui/slider.h"
#include "engine/ui/text.h"

namespace engine {

namespace {

// Parts of windows don't wait for a game that stands still, else one that opens then would never be seen.
bool IsInWindow(const Component& target) {
    return As<RectTransform>(target.GetTransform()) != nullptr;
}

Tween Start(Component& target, float seconds, std::function<void()> begin, std::function<void(float)> apply) {
    return Tween::Start(&target, seconds, std::move(begin), std::move(apply)).SetUiTime(IsInWindow(target));
}

// Changes what a pair of getter and setter stands for.
template <class T, class Get, class Set, class V>
Tween Change(T& target, Get get, Set set, const V& end, float seconds) {
    T* object = &target;  // a tween asks its target's handle before it calls these
    return Tween::To(
               object, [object, get] { return V(std::invoke(get, object)); },
               [object, set](const V& value) { std::invoke(set, object, value); }, end, seconds)
        .SetUiTime(IsInWindow(target));
}

// Byte positions at which a text may be cut while it is typed.
std::vector<size_t> CutsOf(std::string_view text, bool wholeTags) {
    std::vector<size_t> cuts;
    for (size_t at = 0; at < text.size();) {
        // A tag gets no cut of its own and appears together with the next character. A '<' that is
        // never closed is typed like any other character.
        const size_t end = wholeTags && text[at] == '<' ? text.find('>', at) : std::string_view::npos;
        if (end != std::string_view::npos) {
            at = end + 1;
            // A tag at the very end has no next character to come with, so it gets a cut: two
            // letters between a tag of 3 bytes and one of 4 are cut at 4, 5 and 9.
            if (at == text.size()) cuts.push_back(at);
            continue;
        }
        do {
            // Bytes of the form 10xxxxxx continue a UTF-8 character, which must not be cut in the
            // middle.
            ++at;
        } while (at < text.size() && (text[at] & 0xC0) == 0x80);
        cuts.push_back(at);
    }
    return cuts;
}

// There and back through the middle, a little aside each time, ever shorter. A long shake goes the same ways again.
class Swings {
  public:
    // At least 2 swings: both ends are at rest, so a single one would show no movement. The
    // randomness must not be negative, as it bounds the distribution on both sides.
    Swings(float seconds, const Shaking& shaking)
        : count_(std::clamp(std::floor(static_cast<float>(shaking.vibrato) * seconds), 2.0f, mostSwings)) {
        // One generator with a fixed seed serves all shakes, so they differ from each other, yet
        // the same calls give the same shakes in every run.
        static std::minstd_rand random(20);
        std::uniform_real_distribution<float> aside(-shaking.randomness, shaking.randomness);
        float angle = aside(random);
        ways_.resize(static_cast<size_t>(std::min(count_, 256.0f)));
        for (Vec3& way : ways_) {
            angle += 180 + aside(random);
            const float turn = angle * pi / 180, tilt = aside(random) * pi / 180;
            way = shaking.strength * Vec3(std::cos(turn), std::sin(turn), std::sin(tilt));
        }
    }
    Vec3 At(float share) const {
        // Only the fraction counts, so share 1 is at rest again and further incremental cycles
        // shake anew. With 5 swings a share of 0.3 gives 1.5, halfway between the ends of swings 1
        // and 2.
        const float at = (share - std::floor(share)) * count_, before = std::floor(at);
        return Lerp(End(before), End(before + 1), at - before);
    }

  private:
    static constexpr float mostSwings = 1e6f;  // a share tells no more of them apart
    Vec3 End(float swing) const {
        if (swing <= 0 || swing >= count_) return zero3;
        // Shrinks evenly: of 5 swings the first has 0.8 of its way left and the fourth 0.2.
        return ways_[static_cast<size_t>(swing) % ways_.size()] * (1 - swing / count_);
    }

    float count_;
    std::vector<Vec3> ways_;
};

// The lambda keeps in done what it has added so far. Completing takes that out again, while a
// plain kill leaves the last offset in place. The ease is linear because the default one would
// crowd the swings into the beginning.
template <class Move>
Tween Shake(Component& target, float seconds, const Shaking& shaking, Move move) {
    Transform* transform = target.GetTransform();
    return Start(target, seconds, nullptr,
                 [transform, move, swings = Swings(seconds, shaking), done = zero3](float share) mutable {
                     const Vec3 now = swings.At(share);
                     move(*transform, now - done);
                     done = now;
                 })
        .SetEase(Ease::Linear);
}

}  // namespace

Tween MoveLocal(Transform& transform, const Vec3& end, float seconds) {
    return Change(transform, &Transform::LocalPosition, &Transform::SetLocalPosition, end, seconds);
}

Tween MoveWorld(Transform& transform, const Vec3& end, float seconds) {
    return Change(transform, &Transform::Position, &Transform::SetPosition, end, seconds);
}

Tween MoveLocalBy(Transform& transform, const Vec3& way, float seconds) {
    // A way of 10 at shares 0.3 and 0.5 adds 3 and then 2, on top of whatever else moved the
    // transform in between.
    return Start(transform, seconds, nullptr, [at = &transform, way, done = zero3](float share) mutable {
        at->SetLocalPosition(at->LocalPosition() + way * share - done);
        done = way * share;
    });
}

Tween MoveAnchored(RectTransform& rect, const Vec2& end, float seconds) {
    return Change(rect, &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition, end, seconds);
}

Tween Resize(RectTransform& rect, const Vec2& sizeDelta, float seconds) {
    return Change(rect, &RectTransform::SizeDelta, &RectTransform::SetSizeDelta, sizeDelta, seconds);
}

Tween Turn(Transform& transform, const Quat& end, float seconds) {
    return Change(transform, &Transform::Rotation, &Transform::SetRotation, end, seconds);
}

// Mixes angles axis by axis, where Turn goes by slerp from one rotation to the other. Both lambdas
// need the start and the way, which are known only once the tween begins, so they share them
// through pointers.
Tween TurnEuler(Transform& transform, const Vec3& degrees, float seconds) {
    const auto from = std::make_shared<Vec3>();
    const auto way = std::make_shared<Vec3>();
    Transform* at = &transform;
    return Start(
        transform, seconds,
        [=] {
            *from = at->Euler();
            for (int i = 0; i < 3; ++i) (*way)[i] = DeltaAngle((*from)[i], degrees[i]);
        },
        [=](float share) { at->SetEuler(*from + *way * share); });
}

Tween Scale(Transform& transform, const Vec3& end, float seconds) {
    return Change(transform, &Transform::LocalScale, &Transform::SetLocalScale, end, seconds);
}

Tween ChangeColor(Graphic& graphic, const Color& end, float seconds) {
    return Change(graphic, &Graphic::GetColor, &Graphic::SetColor, end, seconds);
}

Tween Fade(Graphic& graphic, float alpha, float seconds) {
    const auto set = [](Graphic* at, float value) {
        // The colour is read again at each step, so red, green and blue may change while the alpha
        // fades.
        Color color = at->GetColor();
        color.a = value;
        at->SetColor(color);
    };
    return Change(
        graphic, [](Graphic* at) { return at->GetColor().a; }, set, alpha, seconds);
}

Tween Fade(CanvasGroup& group, float alpha, float seconds) {
    return Change(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, alpha, seconds);
}

Tween Fill(Image& image, float amount, float seconds) {
    // Overrides the choice made in Change: this follows the game's time even in a window.
    return Change(image, &Image::FillAmount, &Image::SetFillAmount, amount, seconds).SetUiTime(false);
}

Tween Slide(Slider& slider, float value, float seconds) {
    return Change(slider, &Slider::Value, &Slider::SetValue, value, seconds).SetUiTime(false);
}

Tween Scroll(ScrollRect& scroll, int axis, float normalizedPosition, float seconds) {
    return Change(
        scroll, [axis](ScrollRect* at) { return at->NormalizedPosition(axis); },
        [axis](ScrollRect* at, float value) { at->SetNormalizedPosition(axis, value); }, normalizedPosition,
        seconds);
}

Tween TypeOut(Text& text, std::string_view content, float seconds, bool wholeTags) {
    // Keeps its own copy of the content, since the view may be gone before the tween ends. The
    // default ease types fast at first; Ease::Linear gives an even pace.
    return Start(
        text, seconds, nullptr,
        [at = &text, whole = std::string(content), cuts = CutsOf(content, wholeTags)](float share) {
            // Clamped, since an ease may overshoot and there is no cut beyond the last. With 3
            // cuts a share of 0.5 gives 1, so the text ends at the first cut.
            const auto shown = static_cast<size_t>(Clamp01(share) * static_cast<float>(cuts.size()));
            at->SetText(shown == 0 ? std::string_view() : std::string_view(whole).substr(0, cuts[shown - 1]));
        });
}

Tween ShakePosition(Component& target, float seconds, const Shaking& shaking) {
    return Shake(target, seconds, shaking, [](Transform& transform, const Vec3& way) {
        transform.SetLocalPosition(transform.LocalPosition() + way);
    });
}

// Here the strength is an amount added to the local Euler angles, not a distance.
Tween ShakeRotation(Component& target, float seconds, const Shaking& shaking) {
    return Shake(target, seconds, shaking, [](Transform& transform, const Vec3& way) {
        transform.SetLocalEuler(transform.LocalEuler() + way);
    });
}

}  // namespace engine
