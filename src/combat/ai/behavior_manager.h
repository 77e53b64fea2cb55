#pragma once
// Does nothing, since behaviour trees run by themselves, but start-up counts it.

#include "engine/scene/component.h"

class BehaviorManager : public engine::Component {
    TARN_TYPE(BehaviorManager, engine::Component, "BehaviorManager")
};
