#pragma once

namespace engine::script {
class State;
}

// Shows the scripts everything that they may use: whatever the build has found (engine/script/binder.h), and the files
// that are the app's own.
void BindAll(engine::script::State& state);
