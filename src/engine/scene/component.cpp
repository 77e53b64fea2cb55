/*
 * Turns a component's flags into hook calls and hands its routines, delayed calls and removal to
 * the World, which holds their lists. Sync is the centre: it compares the state that the flags ask
 * for with on_ and runs only the hooks that bridge the difference. Outside the world, SetEnabled
 * just records the flag and the two destroy calls do nothing.
 */
#include "engine/scene/component.h"

#include "engine/base/format.h"
#include "engine/base/time.h"
#include "engine/scene/world.h"

namespace engine {

void Component::Describe(TypeBuilder<Component>& type) {
    // Read-only, because a direct write would skip Sync and its hooks.
    type.Fields<&Component::enabled_>(fieldReadOnly);
}

Transform* Component::GetTransform() const {
    return owner_->GetTransform();
}

void Component::SetEnabled(bool enabled) {
    if (enabled_ == enabled) return;
    enabled_ = enabled;
    if (inWorld_) Sync();
}

void Component::Destroy() {
    if (inWorld_) World::Get().goingComponents_.push_back(this);
}

void Component::DestroyNow() {
    if (inWorld_) World::Get().Remove(this);  // an asset stays whole
}

std::string Component::DisplayText() const {
    return Format("{0}({1})", owner_ ? owner_->name : "", Type().name);
}

RoutineHandle Component::StartRoutine(Routine routine) {
    RoutineHandle handle;
    StartRoutine(handle, std::move(routine));
    return handle;
}

void Component::StartRoutine(RoutineHandle& handle, Routine routine) {
    if (gone_) routine = Routine();  // its last hooks begin nothing new
    // Set before Start, which runs the first segment at once: that segment may call
    // StopAllRoutines, which passes over the scheduler while this is false.
    hasRoutines_ = true;
    World::Get().routines_.Start(this, handle, std::move(routine));
}

void Component::StopAllRoutines() {
    if (hasRoutines_) World::Get().routines_.StopAll(this);
    hasRoutines_ = false;
}

void Component::CallLater(float seconds, std::function<void()> call, std::string_view name) {
    World::Get().calls_.push_back({this, std::string(name), Time::NowExact() + seconds, 0, Time::Frame(),
                                   false, false, std::move(call)});
}

void Component::CallLaterRealTime(float seconds, std::function<void()> call, std::string_view name) {
    World::Get().calls_.push_back({this, std::string(name), Time::RealExact() + seconds, 0, Time::Frame(),
                                   true, false, std::move(call)});
}

void Component::CallEvery(float seconds, std::function<void()> call, std::string_view name) {
    // Due now, with the interval beside it: at time 10, 2 seconds give 10 and 2 here, but 12 and 0
    // in CallLater.
    World::Get().calls_.push_back(
        {this, std::string(name), Time::NowExact(), seconds, Time::Frame(), false, false, std::move(call)});
}

void Component::CancelCalls(std::string_view name) {
    for (World::LaterCall& call : World::Get().calls_) {
        if (call.host == this && (name.empty() || call.name == name)) call.cancelled = true;
    }
}

void Component::Call(void (Component::*hook)()) {
    CallGuarded([this, hook] { (this->*hook)(); });
}

void Component::Sync() {
    World& world = World::Get();
    if (!created_ && !gone_ && owner_->activeInHierarchy_) {
        created_ = true;
        Call(&Component::Created);
    }
    // Asked anew each time: the hook before may have changed it.
    const bool on = !gone_ && enabled_ && owner_->activeInHierarchy_;
    // Comes before the early return, so routines also end on a disabled component. Disabling alone
    // doesn't stop them.
    if (!owner_->activeInHierarchy_ || gone_) StopAllRoutines();
    if (on == on_) return;
    // Set before the hook runs: a hook that calls SetEnabled enters Sync again and must find the
    // new state.
    on_ = on;
    world.SetRuns(this, on_ && started_);
    if (on && !started_) world.QueueStart(this);
    Call(on ? &Component::Enabled : &Component::Disabled);
}

}  // namespace engine
