#pragma once
// Which things of the world the player has operated already.

#include "core/i_module_initable.h"
#include "core/singleton.h"

class DoodadManager : public VoskSingleton<DoodadManager>, public IModuleInitable {
    TARN_TYPE(DoodadManager, VoskSingleton, "DoodadManager")
  public:
    engine::Routine Init() override { co_return; }
    double InitProgress() const override { return 1; }
};
