#pragma once
// Values that change over time:
//     Tween::To(door, [=] { return door->Angle(); }, [=](float a) { door->SetAngle(a); }, 90.0f, 0.5f)
//         .SetEase(Ease::OutCubic).OnComplete([=] { door->Creak(); });
// A tween belongs to a target, an engine object, and ends without a word when that is destroyed; an image and
// its transform are different targets. It starts with the next update, at the value that holds then. Tweens
// follow the game's time unless told otherwise. A Tween is a handle: copies mean the same one, and one that
// has ended ignores every call.

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/base/maths.h"
#include "engine/base/ref.h"

namespace engine {

enum class Ease : uint8_t {
    Default,  // OutQuad
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InBack,
    OutBack,
    InOutBack,
    OutElastic,
    OutBounce,
};
float Eased(Ease ease, float share);

enum class Loop : uint8_t {
    Restart,      // each cycle begins again at the start value
    Yoyo,         // there and back
    Incremental,  // each cycle goes on from where the last one ended
};

namespace detail {
// Unlike Lerp, these go beyond the ends, as easing and incremental loops do.
template <class T>
T Mix(const T& from, const T& to, float share) {
    return from + (to - from) * share;
}
inline Color Mix(const Color& a, const Color& b, float share) {
    return {Mix(a.r, b.r, share), Mix(a.g, b.g, share), Mix(a.b, b.b, share), Mix(a.a, b.a, share)};
}
inline Quat Mix(const Quat& a, const Quat& b, float share) {
    return glm::slerp(a, b, share);
}
}  // namespace detail

class Tween {
  public:
    Tween() = default;

    // From the value that `get` gives when it starts.
    template <class T, class Get, class Set>
    static Tween To(Object* target, Get get, Set set, const T& end, float seconds) {
        auto from = std::make_shared<T>(end);
        return Start(
            target, seconds, [from, get] { *from = get(); },
            [from, end, set](float share) { set(detail::Mix(*from, end, share)); });
    }
    template <class T, class Set>
    static Tween Values(Object* target, const T& from, const T& end, float seconds, Set set) {
        return Start(target, seconds, nullptr, [=](float share) { set(detail::Mix(from, end, share)); });
    }
    // The general form: `apply` gets the eased share of the way, which may lie outside 0 to 1.
    static Tween Start(Object* target, float seconds, std::function<void()> begin,
                       std::function<void(float)> apply);

    Tween& SetEase(Ease ease);
    Tween& SetEase(const Curve& curve);
    Tween& SetDelay(float seconds);
    Tween& SetLoops(int count, Loop kind = Loop::Restart);  // -1: for ever
    Tween& SetId(std::string_view id);
    Tween& SetUiTime(bool uiTime = true);  // for windows: see Time::UiDelta
    Tween& SetPrivate();                   // found by its id only, not with the target's other tweens
    Tween& OnComplete(std::function<void()> call);  // not after a plain kill
    Tween& OnUpdate(std::function<void()> call);

    bool IsRunning() const;
    void Kill(bool complete = false);  // completing sets the end value and runs the end callback
    void Restart();                    // from its beginning, with its delay
    void Reverse();                    // runs back to the start from where it is

    static int Kill(const Object* target, bool complete = false);  // how many there were
    static int KillById(const Object* target, std::string_view id, bool complete = false);
    static void ForEach(const Object* target, const std::function<void(Tween&)>& call);

    static void UpdateAll();  // once a frame
    static int Count();

  private:
    struct State;
    static std::vector<std::unique_ptr<State>>& States();
    static void Advance(State& state);
    static void Apply(State& state, float time);
    static int KillAll(const Object* target, const std::string_view* id, bool complete);
    State* Find() const;

    uint32_t id_ = 0;
};

}  // namespace engine
