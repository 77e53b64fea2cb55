#pragma once

namespace engine::script {
class Binder;
class State;
}  // namespace engine::script

// Shows the scripts everything that they may use. Each subsystem binds its own classes; a new one is added to
// the list in bindings.cpp.
void BindAll(engine::script::State& state);

// The script host and its helpers
void BindScripts(engine::script::Binder& binder);
