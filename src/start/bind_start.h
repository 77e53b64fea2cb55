#pragma once

namespace engine::script {
class Binder;
}

// Shows the scripts the states, constants, timers, managers and common operations.
void BindCore(engine::script::Binder& binder);
