#pragma once
// Plays the game's movies.

#include "core/i_module_initable.h"
#include "core/singleton.h"

namespace Vosk::Manager {

class CutSceneManager : public VoskSingleton<CutSceneManager>, public IModuleInitable {
    TARN_TYPE(CutSceneManager, VoskSingleton, "Vosk.Manager.CutSceneManager")
  public:
    engine::Routine Init() override {
        progress = 1;
        co_return;
    }
    double InitProgress() const override { return progress; }

  private:
    double progress = 0;
};

}  // namespace Vosk::Manager
