#pragma once
// Collects for developers which resources a run loads. Bare so far.

#include "engine/scene/component.h"

class CollectingData : public engine::Component {
    TARN_TYPE(CollectingData, engine::Component, "CollectingData")
  public:
    static void SetLevelId(int) {}
};
