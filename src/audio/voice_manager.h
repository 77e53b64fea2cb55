#pragma once
// Voice messages and the team's voice channels, for the scripts.

#include "core/i_module_initable.h"
#include "core/singleton.h"

namespace TarnGame {

class VoiceManager : public VoskSingleton<VoiceManager>, public IModuleInitable {
    TARN_TYPE(VoiceManager, VoskSingleton, "TarnGame.VoiceManager")
  public:
    engine::Routine Init() override { co_return; }
    double InitProgress() const override { return 1; }
};

}  // namespace TarnGame
