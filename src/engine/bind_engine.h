#pragma once

namespace engine {

namespace script {
class Binder;
}

// Shows the scripts the engine's own classes, for script::State::Bind. Their fields and properties begin with
// a small letter, their methods with a capital.
void BindEngine(script::Binder& binder);

// Its parts, each beside the classes that it binds.
void BindMaths(script::Binder& binder);
void BindTime(script::Binder& binder);
void BindScene(script::Binder& binder);
void BindGfx(script::Binder& binder);
void BindAnimation(script::Binder& binder);
void BindUi(script::Binder& binder);
void BindNavigation(script::Binder& binder);
void BindAudio(script::Binder& binder);
void BindParticles(script::Binder& binder);
void BindBehavior(script::Binder& binder);

}  // namespace engine
