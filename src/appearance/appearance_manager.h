#pragma once
// Which models and parts a character wears, by its shape, face and class.

#include "core/i_module_initable.h"
#include "core/singleton.h"

class AppearanceManager : public VoskSingleton<AppearanceManager>, public ReadyModule {
    TARN_TYPE(AppearanceManager, VoskSingleton, "AppearanceManager")
  public:
    void LoadAllAppearanceConfig() {}
};
