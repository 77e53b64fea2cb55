#pragma once
// Drives the scripts' per-frame lists (UpdateBeat, LateUpdateBeat, FixedUpdateBeat) and their routines. Its
// scene object is theirs, too: while that is inactive, neither runs. Add it to the script host's object and
// give it the state, which must live as long; a disposed one is no trouble.

#include "engine/scene/component.h"
#include "engine/script/state.h"

namespace engine::script {

class Looper : public Component {
    TARN_TYPE(Looper, Component, "Looper")
  public:
    void SetState(const State& state);

    void Enabled() override;
    void FixedUpdate() override;
    void Update() override;
    void LateUpdate() override;

  private:
    Routine RunRoutines();

    std::array<Function, State::stepCount> steps_;
};

}  // namespace engine::script
