/*
 * Plays the states of a controller on the layers of one object. Enabled animators stand in a
 * common list, and StepAll steps them by the time of the frame. A step advances each layer, starts
 * what was wished for or what a transition asks for, tells the states' behaviours, and then sends
 * the clips' events. Play and CrossFade only leave a wish, which the next step takes up. As
 * callbacks may replace the controller or skeleton in the middle of a step, isStepping_ puts such
 * changes off until its end.
 */
#include "engine/animation/animator.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/look_at_ik.h"
#include "engine/base/console.h"
#include "engine/base/time.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"

namespace engine {

namespace {

std::vector<Animator*>& Live() {
    // Never deleted, so animators that are disabled while the program shuts down still find a list
    // to leave.
    static auto* live = new std::vector<Animator*>;
    return *live;
}

}  // namespace

void Animator::Describe(TypeBuilder<Animator>& type) {
    type.Fields<&Animator::skeleton_, &Animator::controller_>(fieldReadOnly)
        .Fields<&Animator::speed, &Animator::applyRootMotion, &Animator::logWarnings>();
}

// --- Its life

void Animator::Created() {
    AdoptSockets();
}

void Animator::Enabled() {
    Live().push_back(this);
    for (Socket& socket : sockets_) socket.isMovedByOthers = false;
    if (!lookAt_) lookAt_ = GetComponent<LookAtIK>();
    // If it is enabled by a callback of its own step, Step begins anew at its end instead.
    if (restarts_ && !isStepping_) Begin();
    PoseChanged();
}

void Animator::Disabled() {
    std::erase(Live(), this);
    // When the object goes inactive, the states start over at the next enabling. When only the
    // component is switched off, they go on where they were.
    if (!Owner()->IsActiveInHierarchy()) {
        restarts_ = true;
    } else if (!sockets_.empty()) {
        PlaceSockets();  // from here on others may move them
    }
}

void Animator::Destroyed() {
    sockets_.clear();
}

void Animator::SetController(std::shared_ptr<RuntimeAnimatorController> controller) {
    // A step in progress still uses the layers and behaviours of the present controller. The
    // waiting one is optional, so that having no controller can wait as well.
    if (isStepping_) {
        nextController_ = std::move(controller);
        return;
    }
    // Controllers with the same base share states and parameters. Their behaviour objects are then
    // kept, though Begin still sets the parameters and states back.
    const bool isSamePlan = controller && controller_ && &controller->Base() == &controller_->Base();
    if (!isSamePlan) {  // what it knows of the old plan's states means nothing in the new one
        layers_.clear();
        parameters_.clear();
        behavioursOf_ = nullptr;
    }
    controller_ = std::move(controller);
    restarts_ = true;
    if (IsActiveAndEnabled()) Begin();
}

// What was worked out for the old bones is dropped, the frozen poses of the layers too, and the
// layers' shares are looked up again by bone name.
void Animator::SetSkeleton(std::shared_ptr<Skeleton> skeleton) {
    skeleton_ = std::move(skeleton);
    pose_.Resize(0);
    bones_.clear();
    objectRig_ = nullptr;
    objects_.clear();
    sockets_.clear();
    skins_.clear();
    for (size_t l = 0; l < layers_.size(); ++l) {
        layers_[l].isFrozen = layers_[l].isHeld = false;
        FindShares(l);
    }
    PoseChanged();
    AdoptSockets();
    restarts_ = true;
    if (IsActiveAndEnabled() && !isStepping_) Begin();
}

// Parameters and states as the controller has them at first.
void Animator::Begin() {
    restarts_ = false;
    if (!controller_) return;
    const AnimatorController& plan = controller_->Base();
    if (!skeleton_ && !objectRig_) FindObjects();
    parameters_.resize(plan.parameters.size());
    for (size_t i = 0; i < parameters_.size(); ++i) parameters_[i] = plan.parameters[i].value;
    layers_.resize(plan.layers.size());
    for (size_t l = 0; l < layers_.size(); ++l) {
        const AnimatorLayer& from = plan.layers[l];
        Layer& layer = layers_[l];
        layer.now = layer.next = {};
        layer.isFrozen = layer.isLeft = layer.isHeld = false;
        layer.weight = from.weight;
        // The first state is only wished for. The next step enters it and tells its behaviours; a
        // Play before that takes its place, and the first state is then never entered. A layer
        // without states gets -1, which means no wish.
        layer.wish = {from.states.empty() ? -1 : from.firstIndex, 0, 0};
        FindShares(l);
    }
    if (behavioursOf_ != &plan) MakeBehaviours();
    PoseChanged();
}

// Works out which bones a layer moves: each bone it names, with the whole branch below it, gets 1
// and the others 0. The shares stay empty when the layer names no bones.
void Animator::FindShares(size_t l) {
    std::vector<Float4>& shares = layers_[l].shares;
    shares.clear();
    const std::shared_ptr<Skeleton>& rig = Rig();
    if (Plan(l).bones.empty() || !rig) return;
    shares.assign((rig->BoneCount() + 3) / 4, Float4{});
    for (const std::string& name : Plan(l).bones) {
        const int bone = rig->FindBone(name);
        if (bone < 0) continue;
        const size_t end = rig->BranchEnd(static_cast<size_t>(bone));
        // Four bones share one Float4: bone 5 is number 1 in group 1.
        for (auto i = static_cast<size_t>(bone); i < end; ++i) shares[i / 4][i % 4] = 1;
    }
}

// Each animator gets its own copies, since the plan's behaviours are shared by all that use the
// controller and may keep values of their own.
void Animator::MakeBehaviours() {
    behavioursOf_ = &controller_->Base();
    behaviours_.clear();
    for (size_t l = 0; l < layers_.size(); ++l) {
        std::vector<uint32_t>& starts = layers_[l].behaviourStarts;
        // One entry more than there are states, so that the behaviours of state s run from
        // starts[s] up to starts[s + 1]. States with 2, 0 and 1 behaviours give 0, 2, 2, 3 in the
        // first layer.
        starts.assign(1, static_cast<uint32_t>(behaviours_.size()));
        for (const AnimatorState& state : Plan(l).states) {
            for (const std::shared_ptr<StateBehaviour>& setting : state.behaviours) {
                if (!setting->Type().create) continue;
                std::shared_ptr<StateBehaviour> own(static_cast<StateBehaviour*>(setting->Type().create()));
                for (const FieldInfo* field : setting->Type().AllFields()) {
                    if (field->IsStored())
                        field->type->assign(field->In(own.get()), field->In(setting.get()));
                }
                // Comes after the copying, so that it sees the final fields.
                own->FinishLoad();
                behaviours_.push_back(std::move(own));
            }
            starts.push_back(static_cast<uint32_t>(behaviours_.size()));
        }
    }
}

// --- Parameters

const double* Animator::FindParameter(int hash) const {
    const int index = controller_ ? controller_->Base().FindParameter(hash) : -1;
    // The size is tested as well because a new controller may be set while the animator is
    // disabled; its parameters have no values until Begin.
    return index < 0 || static_cast<size_t>(index) >= parameters_.size() ? nullptr : &parameters_[index];
}

bool Animator::HasParameter(int hash) const {
    return controller_ && controller_->Base().FindParameter(hash) >= 0;
}

// Ignored while the animator is disabled, whereas Get answers even then. The cast only takes off
// the const that the shared look-up adds.
void Animator::Set(int hash, double value) {
    const double* found = IsActiveAndEnabled() ? FindParameter(hash) : nullptr;
    if (found) *const_cast<double*>(found) = value;
}

double Animator::Get(int hash) const {
    const double* found = FindParameter(hash);
    return found ? *found : 0;
}

// --- What is asked for

void Animator::Want(int stateHash, int layer, float fade, bool isShare, float normalizedTime) {
    // A negative layer means the first one that has the state. A later wish replaces an earlier
    // one that no step has taken up yet. Times below 0 and those that aren't finite start at 0.
    if (!IsActiveAndEnabled() || !controller_) return;
    for (size_t l = 0; l < layers_.size(); ++l) {
        if (layer >= 0 && static_cast<size_t>(layer) != l) continue;
        const int state = Plan(l).FindState(stateHash);
        if (state < 0) continue;
        // A share is measured by the new state's length at its own speed: 0.25 of a state of 2
        // seconds fades for 0.5 seconds.
        if (isShare) fade *= InfoOf(l, {state}).length;
        layers_[l].wish = {state, std::isfinite(normalizedTime) ? std::max(normalizedTime, 0.f) : 0, fade};
        PoseChanged();
        return;
    }
}

// Only the calls by name come through here, so a state that doesn't exist is logged for them, but
// passed over silently when asked for by hash.
bool Animator::CheckState(std::string_view state, int layer) const {
    if (!IsActiveAndEnabled() || !controller_) return false;
    const int hash = AnimatorHash(state);
    for (size_t l = 0; l < layers_.size(); ++l) {
        if ((layer < 0 || static_cast<size_t>(layer) == l) && Plan(l).FindState(hash) >= 0) return true;
    }
    if (logWarnings) LogWarning("{0} has no state {1} to play", DisplayText(), state);
    return false;
}

void Animator::Play(int stateHash, int layer, float normalizedTime) {
    Want(stateHash, layer, 0, false, normalizedTime);
}
void Animator::CrossFade(int stateHash, float share, int layer, float normalizedTime) {
    Want(stateHash, layer, share, true, normalizedTime);
}
void Animator::CrossFadeInFixedTime(int stateHash, float seconds, int layer, float normalizedTime) {
    Want(stateHash, layer, seconds, false, normalizedTime);
}
void Animator::Play(std::string_view state, int layer, float normalizedTime) {
    if (CheckState(state, layer)) Play(AnimatorHash(state), layer, normalizedTime);
}
void Animator::CrossFade(std::string_view state, float share, int layer, float normalizedTime) {
    if (CheckState(state, layer)) CrossFade(AnimatorHash(state), share, layer, normalizedTime);
}
void Animator::CrossFadeInFixedTime(std::string_view state, float seconds, int layer, float normalizedTime) {
    if (CheckState(state, layer)) CrossFadeInFixedTime(AnimatorHash(state), seconds, layer, normalizedTime);
}

float Animator::LayerWeight(int layer) const {
    return layer >= 0 && layer < LayerCount() ? layers_[static_cast<size_t>(layer)].weight : 0;
}

void Animator::SetLayerWeight(int layer, float weight) {
    if (layer >= 0 && layer < LayerCount()) layers_[static_cast<size_t>(layer)].weight = Clamp01(weight);
}

AnimatorStateInfo Animator::CurrentState(int layer) const {
    if (layer < 0 || layer >= LayerCount()) return {};
    return InfoOf(static_cast<size_t>(layer), layers_[static_cast<size_t>(layer)].now);
}

AnimatorStateInfo Animator::NextState(int layer) const {
    if (layer < 0 || layer >= LayerCount()) return {};
    return InfoOf(static_cast<size_t>(layer), layers_[static_cast<size_t>(layer)].next);
}

bool Animator::IsInTransition(int layer) const {
    return layer >= 0 && layer < LayerCount() && layers_[static_cast<size_t>(layer)].next.state >= 0;
}

// --- Steps

void Animator::StepAll() {
    // Works on a copy of references: one that was destroyed by an earlier callback tests as false,
    // and one that was disabled is skipped. Being static, the copy keeps its memory from frame to
    // frame.
    static std::vector<Ref<Animator>> animators;  // callbacks may change the list
    animators.assign(Live().begin(), Live().end());
    const float seconds = Time::Delta();
    for (const Ref<Animator>& animator : animators) {
        if (animator && animator->IsActiveAndEnabled()) animator->Step(seconds);
    }
}

void Animator::Step(float seconds) {
    if (isStepping_ || !IsActiveAndEnabled()) return;
    isStepping_ = true;
    // A negative speed stands still instead of running backwards, and so does one that isn't
    // finite.
    const float passed = std::isfinite(speed) ? seconds * std::max(speed, 0.f) : 0;
    for (size_t l = 0; l < layers_.size() && !IsInterrupted(); ++l) StepLayer(l, passed);
    if (!calls_.empty()) SendEvents();
    // Has to be cleared before the waiting controller is set, or SetController would put it off
    // again.
    isStepping_ = false;
    if (nextController_) {
        // SetController begins anew by itself, so the other branch is for a restart without a new
        // controller. The waiting one is taken out before it is set.
        SetController(*std::exchange(nextController_, std::nullopt));
    } else if (restarts_ && IsActiveAndEnabled()) {
        Begin();
    }
    PoseChanged();
    if (!sockets_.empty() && !IsOutOfSight()) PlaceSockets();
    if (objectRig_) MoveObjects();
}

// One step of a layer: time passes, a finished fade ends, and at most one new state starts.
void Animator::StepLayer(size_t l, float seconds) {
    Layer& layer = layers_[l];
    const double before = layer.now.time;
    const bool isFading = layer.next.state >= 0;
    // From the middle of a fade on, the new state leads: 0.2 seconds into a fade of 0.3, 0.4 > 0.3
    // holds. Only the leading state calls events and moves the root, so the two don't do it twice.
    const bool nextLeads = isFading && layer.faded * 2 > layer.fadeSeconds;
    if (layer.now.state >= 0) Advance(l, layer.now, seconds, !nextLeads);
    if (isFading) {
        Advance(l, layer.next, seconds, nextLeads);
        layer.faded += seconds;
        if (layer.faded >= layer.fadeSeconds) FinishFade(l);
        if (IsInterrupted()) return;
    }
    // A wish goes before any transition. It is taken out before the state starts, so one that a
    // callback makes meanwhile stays for the next step.
    if (layer.wish.state >= 0) {
        StartState(l, std::exchange(layer.wish, {}));
    } else if (!isFading && layer.now.state >= 0) {
        if (const AnimatorTransition* way = FindTransition(l, before)) {
            TakeTriggers(*way);
            StartState(l, {way->target, way->offset, way->seconds});
        }
    }
    // A held pose serves only a fade that starts in this step.
    layer.isHeld = false;
    for (Playing* playing : {&layer.now, &layer.next}) {
        if (IsInterrupted()) return;
        // A state that was entered in this step has just been told so and gets its first update in
        // the next one.
        if (playing->state < 0 || std::exchange(playing->isNew, false)) continue;
        const AnimatorStateInfo info = InfoOf(l, *playing);
        TellBehaviours(l, playing->state, [&](StateBehaviour& behaviour) {
            behaviour.StateUpdated(*this, info, static_cast<int>(l));
        });
    }
}

const std::shared_ptr<AnimationClip>& Animator::ClipOf(size_t layer, const Playing& playing) const {
    static const std::shared_ptr<AnimationClip> none;
    if (playing.state < 0) return none;
    const AnimatorState& state = Plan(layer).states[static_cast<size_t>(playing.state)];
    return controller_->ClipIn(static_cast<size_t>(state.slotIndex));
}

AnimatorStateInfo Animator::InfoOf(size_t layer, const Playing& playing) const {
    if (playing.state < 0) return {};
    const AnimationClip* clip = ClipOf(layer, playing).get();
    const AnimatorState& state = Plan(layer).states[static_cast<size_t>(playing.state)];
    // The time counts rounds: 2.25 is a quarter into the third. The length allows for the state's
    // speed, so a clip of 2 seconds at speed 2 has 1; a speed of 0 or below counts as 1 here.
    return {state.hash, static_cast<float>(playing.time),
            clip ? clip->Length() / (state.speed > 0 ? state.speed : 1) : 0};
}

void Animator::Advance(size_t l, Playing& playing, float seconds, bool leads) {
    const std::shared_ptr<AnimationClip>& clip = ClipOf(l, playing);
    const float length = clip ? clip->Length() : 1;
    const double from = playing.time;
    // Seconds become rounds: 0.1 seconds of a clip of 2 seconds add 0.05. Without a clip a round
    // takes one second.
    playing.time += seconds * Plan(l).states[static_cast<size_t>(playing.state)].speed / length;
    playing.time = std::isfinite(playing.time) ? std::max(playing.time, 0.0) : 0;
    if (!clip || !leads || playing.time == from) return;
    if (applyRootMotion && l == 0) MoveByRoot(*clip, from, playing.time);
    const std::vector<ClipEvent>& events = clip->Events();
    for (size_t i = 0; i < events.size(); ++i) {
        // In (from, to], in every round of a clip that loops.
        double at = std::clamp(events[i].time / length, 0.f, 1.f);
        // Moves the event to its first time after from. With an event at 0.25 and a step from 1.9
        // to 2.3, floor(1.65) + 1 = 2 gives 2.25, which lies in the step. From exactly 0.25 it
        // gives 1.25, so the event isn't called again.
        if (clip->Loops()) at += std::max(std::floor(from - at) + 1, 0.0);
        const bool isFirst = from == 0 && at == 0;
        // Only noted here; the listeners are called by SendEvents once the layers are done.
        if ((at > from || isFirst) && at <= playing.time) calls_.push_back({clip, i});
    }
}

// Without a fade, or with nothing playing, the new state replaces both the present and the next
// one. Otherwise it becomes the next one and fades in. Left states are told before the new one is.
void Animator::StartState(size_t l, const Wish& wish) {
    Layer& layer = layers_[l];
    const Playing started{wish.state, wish.time, true};
    int left = -1, alsoLeft = -1;
    if (!(wish.fade > 0) || layer.now.state < 0) {
        // isLeft says that the present state was already told it is left, when it began to fade
        // into itself, so it isn't told a second time.
        left = std::exchange(layer.isLeft, false) ? -1 : layer.now.state;
        alsoLeft = std::exchange(layer.next, {}).state;
        layer.now = started;
        layer.isFrozen = false;
    } else {
        // HoldPose has stored a pose for this case, and the fade starts from it instead of the
        // moving state.
        if (layer.isHeld) layer.isFrozen = true;
        if (layer.next.state >= 0) {
            // What is to be seen at this moment stands still and makes room for the new state.
            if (!layer.isHeld) Freeze(l);
            layer.isFrozen = true;
            // If A was fading into B when C comes, A is left now, B takes its place as the present
            // state, and C becomes the next.
            left = layer.isLeft ? -1 : layer.now.state;
            layer.now = layer.next;
        }
        // Into itself: it is left before it is entered again.
        layer.isLeft = layer.now.state == started.state;
        if (layer.isLeft) alsoLeft = started.state;
        layer.next = started;
        layer.faded = 0;
        layer.fadeSeconds = wish.fade;
    }
    // Comes after the layer is up to date, so a behaviour that asks for the current or next state
    // already gets the new ones.
    for (const int state : {left, alsoLeft}) {
        if (state >= 0) TellLeft(l, state);
    }
    if (IsInterrupted()) return;
    const AnimatorStateInfo info = InfoOf(l, started);
    TellBehaviours(l, wish.state, [&](StateBehaviour& behaviour) {
        behaviour.StateEntered(*this, info, static_cast<int>(l));
    });
}

void Animator::Freeze(size_t l) {
    Layer& layer = layers_[l];
    // The stored pose is reused and made anew only when the count of bones has changed.
    if (layer.frozen.BoneCount() != Rig()->BoneCount()) layer.frozen = Rig()->RestPose();
    SampleLayer(l, layer.frozen);
}

// Keeps what the first layer shows now, as the start of a fade in the next step. If none starts
// there, the pose is dropped again.
void Animator::HoldPose() {
    if (layers_.empty() || !Rig() || !IsActiveAndEnabled()) return;
    Freeze(0);
    layers_[0].isHeld = true;
}

void Animator::FinishFade(size_t l) {
    Layer& layer = layers_[l];
    // From the inside out: next is emptied, its old value becomes the present state, and the one
    // that was present is returned as left.
    const int left = std::exchange(layer.now, std::exchange(layer.next, {})).state;
    layer.isFrozen = false;
    if (!std::exchange(layer.isLeft, false)) TellLeft(l, left);
}

void Animator::TellLeft(size_t l, int state) {
    const AnimatorStateInfo info = InfoOf(l, {state});
    // Holds the controller during the calls, which get a reference to it.
    const std::shared_ptr<RuntimeAnimatorController> controller = controller_;
    TellBehaviours(l, state, [&](StateBehaviour& behaviour) {
        behaviour.StateLeft(*this, info, static_cast<int>(l));
        behaviour.StateLeftFor(*this, info, static_cast<int>(l), *controller);
    });
}

// Exceptions are caught for each behaviour, so the others are still told. One that got out of Step
// would also leave isStepping_ set, and every later step would return at once.
template <class F>
void Animator::TellBehaviours(size_t l, int state, F&& call) {
    const uint32_t* starts = &layers_[l].behaviourStarts[static_cast<size_t>(state)];
    for (uint32_t i = starts[0]; i < starts[1] && !IsInterrupted(); ++i) {
        try {
            call(*behaviours_[i]);
        } catch (...) {
            World::Get().ReportException(this, std::current_exception());
        }
    }
}

// The first open transition wins, those from any state before the state's own, so their order in
// the plan is their rank.
const AnimatorTransition* Animator::FindTransition(size_t l, double timeBefore) const {
    const AnimatorLayer& plan = Plan(l);
    const int state = layers_[l].now.state;
    for (const AnimatorTransition& way : plan.fromAny) {
        if ((way.toItself || way.target != state) && IsOpen(way, l, timeBefore)) return &way;
    }
    for (const AnimatorTransition& way : plan.states[static_cast<size_t>(state)].transitions) {
        if (IsOpen(way, l, timeBefore)) return &way;
    }
    return nullptr;
}

bool Animator::IsOpen(const AnimatorTransition& way, size_t l, double timeBefore) const {
    // A negative exit time means that the transition doesn't wait for a moment in the clip.
    if (way.exitTime >= 0) {
        const double now = layers_[l].now.time;
        double exit = way.exitTime;
        // A share of a clip that loops comes by in every round.
        if (exit < 1 && timeBefore > exit) {
            const AnimationClip* clip = ClipOf(l, layers_[l].now).get();
            // Moves the exit to the first round after the last step's time. With an exit at 0.9
            // and a step from 1.85 to 1.95, floor(0.95) + 1 = 1 gives 1.9, so it is open. From
            // 1.95 on it is 2.9, and conditions that come true too late wait for the next round.
            if (clip && clip->Loops()) exit += std::floor(timeBefore - exit) + 1;
        }
        if (now < exit) return false;
    }
    // All conditions must hold, so a transition without conditions depends on its exit time alone.
    return std::all_of(way.when.begin(), way.when.end(), [this](const AnimatorCondition& condition) {
        const double value = parameters_[static_cast<size_t>(condition.index)];
        using Test = AnimatorCondition::Test;
        switch (condition.test) {
            case Test::NotSet:
                return value == 0;
            case Test::Greater:
                return value > condition.value;
            case Test::Less:
                return value < condition.value;
            case Test::Equals:
                return value == condition.value;
            case Test::NotEqual:
                return value != condition.value;
            default:
                return value != 0;
        }
    });
}

// Only the triggers that the chosen transition asks for are used up; others stay set. This happens
// before the new state starts, so a trigger that a behaviour sets on entering isn't lost.
void Animator::TakeTriggers(const AnimatorTransition& way) {
    for (const AnimatorCondition& condition : way.when) {
        const auto index = static_cast<size_t>(condition.index);
        if (controller_->Base().parameters[index].kind == AnimatorParameter::Kind::Trigger) {
            parameters_[index] = 0;
        }
    }
}

void Animator::SendEvents() {
    // When a listener disables the animator, the remaining calls are dropped.
    for (size_t i = 0; i < calls_.size() && IsActiveAndEnabled(); ++i) {
        const Call call = calls_[i];
        // Goes by index and asks for the count each time, because a listener may add or remove
        // components during its call.
        for (size_t c = 0; c < Owner()->Components().size(); ++c) {
            auto* listener = dynamic_cast<ClipListener*>(Owner()->Components()[c]);
            if (!listener) continue;
            try {
                listener->ClipCalled(call.clip->Events()[call.event]);
            } catch (...) {
                World::Get().ReportException(this, std::current_exception());
            }
        }
    }
    calls_.clear();
}

}  // namespace engine
