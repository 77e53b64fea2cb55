#pragma once
// Base of what scripts and the game show on the screen for a while and give back to the asset pool.

#include "engine/scene/component.h"

class BaseHud : public engine::Component {
    TARN_TYPE(BaseHud, engine::Component, "BaseHud")
  public:
    std::string HudAssetName;  // from which it was made; empty: it stands in the scene
    int InstanceHudId = 0;     // of the object, set by whoever has loaded it
    void HandleHudDestroy();   // once for each time that it was loaded
    virtual void CustomLateUpdate() {}
};
