#pragma once
// The connection to the game server; what arrives goes to the scripts.

#include "core/i_module_initable.h"
#include "core/singleton.h"

namespace TarnGame {

class NetworkManager : public VoskSingleton<NetworkManager>, public IModuleInitable {
    TARN_TYPE(NetworkManager, VoskSingleton, "TarnGame.NetworkManager")
  public:
    engine::Routine Init() override {
        progress = 100;
        co_return;
    }
    double InitProgress() const override { return progress; }

  private:
    double progress = 0;
};

}  // namespace TarnGame
