#pragma once
// Collects for developers which resources a run loads.

#include "engine/scene/component.h"

class CollectingData : public engine::Component {
    TARN_TYPE(CollectingData, engine::Component, "CollectingData")
  public:
    static void SetLevelId(int) {}
};
