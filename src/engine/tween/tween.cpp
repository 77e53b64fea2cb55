/*
 * Runs all tweens from one list of states, which Start appends to and UpdateAll walks and then
 * clears of ended ones. A handle holds just an id and looks its state up when it is used, so it
 * may outlive the tween. Advance takes a state through its delay, begin, apply and onUpdate, then
 * on to the next cycle or to onComplete. Ending only sets a flag; removal waits for the end of
 * UpdateAll, so callbacks can kill or start tweens in the middle of a pass.
 */
#include "engine/tween/tween.h"

#include <cmath>
#include <string>
#include <vector>

#include "engine/base/time.h"
#include "engine/scene/world.h"

namespace engine {

struct Tween::State {
    uint32_t id;
    Ref<Object> target;
    std::string name;
    float seconds, delay = 0, waited = 0, elapsed = 0;
    int loops = 1, cycle = 0;
    Loop loop = Loop::Restart;
    Ease ease = Ease::Default;
    bool isPrivate = false;
    bool uiTime = false, begun = false, backwards = false, ended = false;
    Curve curve;
    std::function<void()> begin;
    std::function<void(float)> apply;
    std::function<void()> onComplete, onUpdate;

    // The share of the way at a time within the current cycle. Time past the end counts as the
    // end, and a tween of zero seconds is there at once. An eased 0.25 becomes 2.25 in cycle 2 of
    // Incremental, and 0.75 in cycle 1 of Yoyo.
    float ShareAt(float time) const {
        const float plain = seconds > 0 ? Clamp01(time / seconds) : 1;
        const float eased = curve.keys.empty() ? Eased(ease, plain) : curve.Evaluate(plain);
        if (loop == Loop::Incremental) return static_cast<float>(cycle) + eased;
        return loop == Loop::Yoyo && cycle % 2 == 1 ? 1 - eased : eased;
    }
};

namespace {

uint32_t lastId = 0;

// An exception from a callback is reported and goes no further, so one broken tween doesn't stop
// the others in the same update. An empty std::function is skipped.
template <class F>
void Guarded(const Ref<Object>& target, const F& call) {
    if constexpr (std::is_same_v<F, std::function<void()>>) {
        if (!call) return;
    }
    try {
        call();
    } catch (...) {
        World::Get().ReportException(As<Component>(target.Get()), std::current_exception());
    }
}

// Four parabolas that meet at 1: strength is span squared, so the first gets there at t = 1 /
// span. The others dip to 0.75, 0.9375 and 0.984375, and the last is back at 1 when t is 1.
float Bounce(float t) {
    constexpr float strength = 7.5625f, span = 2.75f;
    if (t < 1 / span) return strength * t * t;
    const auto hop = [t](float middle, float height) {
        const float from = t - middle / span;
        return strength * from * from + height;
    };
    if (t < 2 / span) return hop(1.5f, 0.75f);
    if (t < 2.5f / span) return hop(2.25f, 0.9375f);
    return hop(2.625f, 0.984375f);
}

// Makes both halves from the ease-in: with Square, 0.25 gives 0.125 and 0.75 gives 0.875.
template <class F>
float InOut(float t, F in) {
    return t < 0.5f ? in(t * 2) / 2 : 1 - in(2 - t * 2) / 2;
}

float Square(float t) {
    return t * t;
}
float Cube(float t) {
    return t * t * t;
}
float Sine(float t) {
    return 1 - std::cos(t * pi / 2);
}
// Dips below 0 before it rises: about -0.088 at t = 0.5.
float Back(float t) {
    return t * t * (2.70158f * t - 1.70158f);
}

}  // namespace

float Eased(Ease ease, float t) {
    switch (ease) {
        case Ease::Linear:
            return t;
        case Ease::InSine:
            return Sine(t);
        case Ease::OutSine:
            return 1 - Sine(1 - t);
        case Ease::InOutSine:
            return InOut(t, Sine);
        case Ease::InQuad:
            return Square(t);
        case Ease::Default:
        case Ease::OutQuad:
            return 1 - Square(1 - t);
        case Ease::InOutQuad:
            return InOut(t, Square);
        case Ease::InCubic:
            return Cube(t);
        case Ease::OutCubic:
            return 1 - Cube(1 - t);
        case Ease::InOutCubic:
            return InOut(t, Cube);
        case Ease::InBack:
            return Back(t);
        case Ease::OutBack:
            return 1 - Back(1 - t);
        case Ease::InOutBack:
            return InOut(t, Back);
        case Ease::OutElastic:
            // The ends are pinned, since the formula alone gives about 1.0005 at t = 1.
            return t <= 0 || t >= 1 ? Clamp01(t)
                                    : std::exp2(-10 * t) * std::sin((t - 0.075f) * 2 * pi / 0.3f) + 1;
        case Ease::OutBounce:
            return Bounce(t);
    }
    return t;
}

// In the order of their start. A state keeps its address until the update that finds it ended, so callbacks
// may start and kill tweens, also the one they belong to.
std::vector<std::unique_ptr<Tween::State>>& Tween::States() {
    static auto* states = new std::vector<std::unique_ptr<State>>;
    return *states;
}

Tween Tween::Start(Object* target, float seconds, std::function<void()> begin,
                   std::function<void(float)> apply) {
    auto state = std::make_unique<State>();
    // The first id is 1, so a default handle, with id 0, finds nothing.
    state->id = ++lastId;
    state->target = target;
    state->seconds = seconds;
    state->begin = std::move(begin);
    state->apply = std::move(apply);
    States().push_back(std::move(state));
    Tween tween;
    tween.id_ = lastId;
    return tween;
}

// Ids grow along the list, so the search is quick even with hundreds of tweens.
Tween::State* Tween::Find() const {
    auto& states = States();
    const auto at = std::lower_bound(states.begin(), states.end(), id_,
                                     [](const auto& state, uint32_t id) { return state->id < id; });
    return at != states.end() && (*at)->id == id_ && !(*at)->ended ? at->get() : nullptr;
}

Tween& Tween::SetEase(Ease ease) {
    if (State* state = Find()) state->ease = ease;
    return *this;
}

Tween& Tween::SetEase(const Curve& curve) {
    // ShareAt prefers a curve with keys to the named ease, also to one set later.
    if (State* state = Find()) state->curve = curve;
    return *this;
}

Tween& Tween::SetDelay(float seconds) {
    if (State* state = Find()) state->delay = seconds;
    return *this;
}

Tween& Tween::SetLoops(int count, Loop kind) {
    if (State* state = Find()) {
        // With a negative count no cycle is the last one while the tween runs forwards.
        state->loops = count == 0 ? 1 : count;
        state->loop = kind;
    }
    return *this;
}

Tween& Tween::SetId(std::string_view id) {
    if (State* state = Find()) state->name = id;
    return *this;
}

Tween& Tween::SetUiTime(bool uiTime) {
    if (State* state = Find()) state->uiTime = uiTime;
    return *this;
}

Tween& Tween::SetPrivate() {
    if (State* state = Find()) state->isPrivate = true;
    return *this;
}

Tween& Tween::OnComplete(std::function<void()> call) {
    if (State* state = Find()) state->onComplete = std::move(call);
    return *this;
}

Tween& Tween::OnUpdate(std::function<void()> call) {
    if (State* state = Find()) state->onUpdate = std::move(call);
    return *this;
}

bool Tween::IsRunning() const {
    return Find() && Find()->target;
}

void Tween::Kill(bool complete) {
    State* state = Find();
    if (!state) return;
    // Set before the callbacks run, so a Kill from inside them finds nothing and can't complete it
    // twice.
    state->ended = true;
    if (!complete || !state->target) return;
    // A tween killed during its delay hasn't read its start value yet.
    if (!state->begun) Guarded(state->target, state->begin);
    // With 3 incremental loops the cycle becomes 2 and the share 3, the far end. Endless tweens
    // finish the cycle they are in.
    if (state->loops > 0) state->cycle = state->loops - 1;
    Apply(*state, state->seconds);
    Guarded(state->target, state->onComplete);
}

// A tween that has begun stays so and doesn't call begin again: one made by To goes back to the
// value it read the first time.
void Tween::Restart() {
    State* state = Find();
    if (!state) return;
    state->waited = state->elapsed = 0;
    state->cycle = 0;
    state->backwards = false;
}

void Tween::Reverse() {
    if (State* state = Find()) state->backwards = !state->backwards;
}

int Tween::KillAll(const Object* target, const std::string_view* id, bool complete) {
    int killed = 0;
    const size_t count = States().size();  // what an end callback starts goes on
    for (size_t i = 0; i < count; ++i) {
        const State& state = *States()[i];
        // Without an id private tweens are passed over; with one they are found too.
        if (state.ended || state.target != target || (id ? state.name != *id : state.isPrivate)) continue;
        Tween tween;
        tween.id_ = state.id;
        tween.Kill(complete);
        ++killed;
    }
    return killed;
}

int Tween::Kill(const Object* target, bool complete) {
    return KillAll(target, nullptr, complete);
}

int Tween::KillById(const Object* target, std::string_view id, bool complete) {
    return KillAll(target, &id, complete);
}

void Tween::ForEach(const Object* target, const std::function<void(Tween&)>& call) {
    // The size is read anew each time, so tweens that the call starts for the same target are
    // visited as well, unless private.
    for (size_t i = 0; i < States().size(); ++i) {
        const State& state = *States()[i];
        if (state.ended || state.target != target || state.isPrivate) continue;
        Tween tween;
        tween.id_ = state.id;
        call(tween);
    }
}

int Tween::Count() {
    return static_cast<int>(States().size());
}

void Tween::UpdateAll() {
    // Tweens started during this pass wait for the next one.
    const size_t count = States().size();
    for (size_t i = 0; i < count; ++i) {
        State& state = *States()[i];
        if (!state.target) state.ended = true;
        if (!state.ended) Advance(state);
    }
    std::erase_if(States(), [](const auto& state) { return state->ended; });
}

void Tween::Apply(State& state, float time) {
    const float share = state.ShareAt(time);
    Guarded(state.target, [&] { state.apply(share); });
}

void Tween::Advance(State& state) {
    float step = state.uiTime ? Time::UiDelta() : Time::Delta();
    if (state.waited < state.delay) {
        state.waited += step;
        if (state.waited < state.delay) return;
        // Only the time beyond the delay counts: 0.45 waited of 0.5 and a step of 0.1 leave 0.05.
        step = state.waited - state.delay;
    }
    if (!state.begun) Guarded(state.target, state.begin);
    state.begun = true;
    state.elapsed += state.backwards ? -step : step;
    const bool cycleOver = state.backwards ? state.elapsed <= 0 : state.elapsed >= state.seconds;
    Apply(state, state.elapsed);
    Guarded(state.target, state.onUpdate);
    if (!cycleOver || state.ended) return;
    // Backwards even an endless tween ends, at the start of cycle 0.
    const bool last = state.backwards ? state.cycle == 0 : state.loops > 0 && state.cycle + 1 >= state.loops;
    if (last) {
        state.ended = true;
        Guarded(state.target, state.onComplete);
        return;
    }
    state.cycle += state.backwards ? -1 : 1;
    // The excess is carried over: 0.53 of 0.5 seconds goes on at 0.03, and backwards -0.03 goes on
    // at 0.47. One update passes at most one cycle end.
    state.elapsed =
        state.seconds > 0 ? state.elapsed + (state.backwards ? state.seconds : -state.seconds) : 0;
}

}  // namespace engine
