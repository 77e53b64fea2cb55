/*
 * Passes on a component's destruction and the application's quitting as events.
 */
#include "resources/loaders/z_behaviour.h"

#include "engine/scene/scene_object.h"
#include "resources/loaders/log.h"

namespace Corvel {

engine::Event<ZBehaviour*> ZBehaviour::StaticDestroyEvent;
engine::Event<> ZBehaviour::ApplicationQuitEvent;

void ZBehaviour::Delete(float delay) {
    if (_isApplicationQuited) return;
    if (delay > 0) {
        Owner()->Destroy(delay);
    } else {
        Owner()->Destroy();
    }
}

void ZBehaviour::Destroyed() {
    // Set before the events, so handlers already find IsDestroyed true.
    isDestroyed_ = true;
    DestroyEvent(this);
    StaticDestroyEvent(this);
}

void ZBehaviour::Quitting() {
    // The flag is shared, so the message comes once, the event on every call.
    if (!_isApplicationQuited) Log::Info("The application quits");
    _isApplicationQuited = true;
    ApplicationQuitEvent();
}

}  // namespace Corvel
