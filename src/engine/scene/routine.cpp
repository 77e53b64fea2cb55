#include "engine/scene/routine.h"

#include "engine/base/time.h"
#include "engine/scene/component.h"
#include "engine/scene/world.h"

namespace engine {

namespace detail {

struct RoutineState {
    Routine root;
    RoutinePromise* leaf = nullptr;  // the innermost routine that is waiting or running
    RoutineWait* wait = nullptr;     // lives in the leaf's frame
    Ref<Component> host;
    bool hasHost = false;
    bool resuming = false;
    bool ended = false;
    bool awaited = false;  // by another routine
};

void SuspendRoutine(RoutineState* state, RoutineWait* wait) {
    state->wait = wait;
}

FrameWait::FrameWait(float seconds, bool endOfFrame)
    : due_(Time::NowExact() + seconds), frame_(Time::Frame()), endOfFrame_(endOfFrame) {}

RoutineEnd::RoutineEnd(const RoutineHandle& handle) : handle_(handle) {
    if (handle_.state_) handle_.state_->awaited = true;
}

bool FrameWait::IsOver() {
    // Asked this way round, a wait for no number of seconds ends, too.
    return endOfFrame_ || (Time::Frame() > frame_ && !(Time::NowExact() < due_));
}

}  // namespace detail

using detail::RoutineState;

bool RoutineHandle::IsRunning() const {
    return state_ && !state_->ended;
}

void RoutineHandle::Stop() {
    if (state_)
        state_->ended = true;  // the scheduler lets go of it; one that is running ends at its next wait
}

namespace {

// A condition is the game's own code: it may fail, and it may end the routine that asks.
bool IsWaitOver(RoutineState& state) {
    try {
        return state.wait->IsOver() && !state.ended;
    } catch (...) {
        state.ended = true;
        World::Get().ReportException(state.host.Get(), std::current_exception());
        return false;
    }
}

}  // namespace

bool detail::EnterRoutine(RoutinePromise& parent, RoutinePromise& child) {
    RoutineState* state = parent.state;
    child.state = state;
    child.parent = &parent;
    state->leaf = &child;
    child.coroutine.resume();
    if (!child.coroutine.done()) return true;
    state->leaf = &parent;
    return false;
}

void RoutineScheduler::Start(Component* host, RoutineHandle& handle, Routine routine) {
    auto state = std::make_shared<RoutineState>();
    handle.state_ = state;
    state->ended = !routine || (host && !host->Owner()->IsActiveInHierarchy());
    if (state->ended) return;
    state->leaf = &routine.coroutine_.promise();
    state->leaf->state = state.get();
    state->root = std::move(routine);
    state->host = host;
    state->hasHost = host != nullptr;
    running_.push_back(state);
    Resume(state);
}

void RoutineScheduler::Resume(const std::shared_ptr<RoutineState>& state) {
    state->resuming = true;
    state->wait = nullptr;
    std::exception_ptr error;
    for (;;) {
        detail::RoutinePromise* running = state->leaf;
        running->coroutine.resume();
        if (!running->coroutine.done()) break;
        state->leaf = running->parent;
        if (!state->leaf) {
            state->ended = true;
            error = running->error;
            break;
        }
    }
    state->resuming = false;
    if (error) World::Get().ReportException(state->host.Get(), error);
    // Its locals go now, not when the last handle does; they may start or stop other routines.
    if (!state->ended) return;
    { const Routine last = std::move(state->root); }
    if (state->awaited) ResumeWaitingFor(*state);
}

void RoutineScheduler::ResumeWaitingFor(const RoutineState& ended) {
    for (size_t i = 0; i < running_.size(); ++i) {
        const std::shared_ptr<RoutineState> state = running_[i];
        if (state->ended || state->resuming || !state->wait->IsForEndOf(ended)) continue;
        Resume(state);
    }
}

void RoutineScheduler::Run(bool endOfFrame) {
    const size_t count = running_.size();  // those started meanwhile have had their turn
    for (size_t i = 0; i < count; ++i) {
        const std::shared_ptr<RoutineState>& entry = running_[i];
        if (entry->ended || entry->resuming || entry->wait->IsForEndOfFrame() != endOfFrame) continue;
        const std::shared_ptr<RoutineState> state = entry;
        if (IsWaitOver(*state)) Resume(state);
    }
}

void RoutineScheduler::Sweep() {
    // The end of one may stop others that were passed already.
    for (bool again = true; again;) {
        again = false;
        for (size_t i = 0; i < running_.size(); ++i) {
            if (!running_[i]->ended || running_[i]->resuming || !running_[i]->root) continue;
            const Routine last = std::move(running_[i]->root);
            again = true;
        }
    }
    std::erase_if(running_, [](const auto& state) { return state->ended && !state->resuming; });
}

void RoutineScheduler::StopAll(const Component* host) {
    for (size_t i = 0; i < running_.size(); ++i) {
        if (running_[i]->hasHost && running_[i]->host == host) running_[i]->ended = true;
    }
}

void RoutineScheduler::Clear() {
    std::vector<std::shared_ptr<RoutineState>> last = std::move(running_);
    running_.clear();
    for (const auto& state : last) state->ended = true;
}

}  // namespace engine
