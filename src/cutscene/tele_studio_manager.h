#pragma once
// The photo studios in which windows show characters, pets and mounts. Bare so far.

#include "core/i_module_initable.h"
#include "core/singleton.h"

class TeleStudioManager : public VoskSingleton<TeleStudioManager>, public ReadyModule {
    TARN_TYPE(TeleStudioManager, VoskSingleton, "TeleStudioManager")
  public:
    void LoadAllStudios() {}
    // The layers of all studios, and of those that the game scene's lights leave alone.
    static uint32_t AllStudioLayerMask() { return 0; }
    static uint32_t AllNotReceiveGameSceneLightMask() { return 0; }
};
