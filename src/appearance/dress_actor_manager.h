#pragma once
// Display copies of characters for studios and windows.

#include "core/i_module_initable.h"
#include "core/singleton.h"

class DressActorManager : public VoskSingleton<DressActorManager>, public ReadyModule {
    TARN_TYPE(DressActorManager, VoskSingleton, "DressActorManager")
  public:
    DressActorManager() : ReadyModule(100) {}
};
