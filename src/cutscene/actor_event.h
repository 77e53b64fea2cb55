#pragma once
// Base of what a movie makes happen at a moment of an actor's track. Bare so far.

#include "engine/scene/component.h"

class ActorEvent : public engine::Component {
    TARN_TYPE(ActorEvent, engine::Component, "ActorEvent")
  public:
    virtual void Trigger(engine::SceneObject* actor) {}
};
