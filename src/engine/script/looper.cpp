#include "engine/script/looper.h"

#include "engine/base/time.h"

namespace engine::script {

void Looper::SetState(const State& state) {
    for (int i = 0; i < State::stepCount; ++i) steps_[i] = state.StepFunction(static_cast<State::Step>(i));
}

void Looper::Enabled() {
    StartRoutine(RunRoutines());
}

// As a routine of its own it takes the scripts' turn in the frame's step for routines.
Routine Looper::RunRoutines() {
    while (true) {
        co_await NextFrame{};
        CallGuarded([this] { steps_[State::stepRoutines].Call(); });
    }
}

void Looper::FixedUpdate() {
    steps_[State::stepFixedUpdate].Call(Time::FixedDelta());
}

void Looper::Update() {
    steps_[State::stepUpdate].Call(Time::Delta());
}

void Looper::LateUpdate() {
    steps_[State::stepLateUpdate].Call(Time::Delta());
}

}  // namespace engine::script
