#pragma once
// Plays the game's movies.

#include "core/i_module_initable.h"
#include "core/singleton.h"

namespace Vosk::Manager {

class CutSceneManager : public VoskSingleton<CutSceneManager>, public ReadyModule {
    TARN_TYPE(CutSceneManager, VoskSingleton, "Vosk.Manager.CutSceneManager")
};

}  // namespace Vosk::Manager
