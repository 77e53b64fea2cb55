#pragma once
// All sound: banks, events, volumes.

#include "core/i_module_initable.h"
#include "core/singleton.h"

namespace TarnGame {

class WwiseManager : public VoskSingleton<WwiseManager>, public ReadyModule {
    TARN_TYPE(WwiseManager, VoskSingleton, "TarnGame.WwiseManager")
  public:
    bool PostEvent(std::string_view eventName, engine::SceneObject* object = nullptr) { return false; }
};

}  // namespace TarnGame
