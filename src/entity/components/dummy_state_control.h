#pragma once
// Marks the animators of dummy roles, whose state changes belong to no actor.

#include "engine/scene/component.h"

class DummyStateControl : public engine::Component {
    TARN_TYPE(DummyStateControl, engine::Component, "DummyStateControl")
};
