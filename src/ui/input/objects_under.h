#pragma once
// For whoever lets touches through to what lies behind.

#include <vector>

#include "engine/ui/event_system.h"

// Everything under the pointer, front first. As handles, since whoever gets the event may destroy those behind it.
std::vector<engine::Ref<engine::SceneObject>> ObjectsUnder(const engine::UiEvent& event);

// Presses that went through. Whoever took one also gets its release, wherever the finger is by then.
class PassedPresses {
  public:
    void PassTo(engine::SceneObject& object, engine::UiEvent& event);
    void Release(engine::UiEvent& event);
    void ReleaseAll();  // for a mask that goes with fingers still down

  private:
    struct Press {
        engine::Ref<engine::SceneObject> taker;
        engine::UiEvent event;
    };
    std::vector<Press> presses_;
};
