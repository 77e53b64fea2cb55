#pragma once
// Runs the behaviour trees of the automatic play.

#include "engine/scene/component.h"

class BehaviorManager : public engine::Component {
    TARN_TYPE(BehaviorManager, engine::Component, "BehaviorManager")
};
