#pragma once
// For whoever lets touches through to what lies behind.

#include <vector>

#include "engine/ui/event_system.h"

// Everything under the pointer, front first. As handles, since whoever gets the event may destroy those behind it.
std::vector<engine::Ref<engine::SceneObject>> ObjectsUnder(const engine::UiEvent& event);

// Presses and drags that went through. Whoever took one also gets its end, wherever the finger is by then.
class PassedPresses {
  public:
    using Kind = engine::UiEventKind;
    void PassTo(engine::SceneObject& object, engine::UiEvent& event, Kind begin = Kind::PointerDown);
    void Release(engine::UiEvent& event, Kind end = Kind::PointerUp);
    void ReleaseAll();  // for a mask that goes with fingers still down

  private:
    struct Press {
        engine::Ref<engine::SceneObject> taker;
        engine::UiEvent event;
        Kind end;
    };
    std::vector<Press> presses_;
};
