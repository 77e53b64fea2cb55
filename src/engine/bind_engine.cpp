/*
 * Hands one binder to the parts in turn, so a single call registers the classes of every area.
 */
#include "engine/bind_engine.h"

namespace engine {

void BindEngine(script::Binder& binder) {
    BindMaths(binder);
    BindTime(binder);
    BindScene(binder);
    BindGfx(binder);
    BindAnimation(binder);
    BindUi(binder);
    BindNavigation(binder);
    BindAudio(binder);
    BindParticles(binder);
    BindBehavior(binder);
}

}  // namespace engine
